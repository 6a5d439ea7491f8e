/*
 * Advances an effect by one tick and decides when it has ended. StepPlaying moves the clock,
 * switches on the renderers that are due and then looks for anything that still plays.
 * StepFinishing waits for the last animation, within a time limit. The tests share SystemOf, which
 * marks destroyed particle systems so that later ticks pass over them.
 */
using Engine;
using Morvek.Base;
using Morvek.Gfx;

namespace Morvek.Core;

partial class VFXffect
{
    void StepPlaying(float deltaTime)
    {
        _UpdateRotate();
        m_lastTime = m_time;
        if (userClockSynchronizer) Synchronize();
        m_time += StepTime(deltaTime);
        // This comes before the tests for an end, because a renderer that is still to be switched
        // on keeps the effect going even when nothing else plays.
        bool areKeyFramesDone = PassKeyFrames();
        // Particles first: most effects are nothing else.
        if (gameObject.activeSelf && (!areKeyFramesDone || IsAnyParticleSystemPlaying() || IsAnyAnimationPlaying() || IsAnyAnimatorPlaying())) return;
        ChangeState(m_playOnce ? VFXState.Finished : VFXState.Pause);
    }

    void StepFinishing(float deltaTime)
    {
        m_lastTime = m_time;
        m_finishingTime += StepTime(deltaTime);
        // The limit ends an effect whose animator never leaves the finishing state.
        bool isLate = m_finishingTime > MaxLifeTime;
        if (isLate) ULogFile.Shared.instance.LogError("finishing state timeout.");
        // Nobody sees the last animation of an inactive object, which stands still.
        if (isLate || !gameObject.activeInHierarchy || !IsFinishingAnimationPlaying()) ChangeState(VFXState.Finished);
    }

    bool IsFinishingAnimationPlaying()
    {
        foreach (VFXAnimatorStateInfo info in m_animatorStatesInfo ?? [])
        {
            if (info.layer == 0 && info.animator != null && info.animator.GetState(0).IsName(AnimatorStateName_finishing)) return true;
        }
        return false;
    }

    bool IsAnyAnimationPlaying()
    {
        foreach (Animation animation in m_animations ?? [])
        {
            if (animation != null && animation.isPlaying) return true;
        }
        return false;
    }

    bool IsAnyAnimatorPlaying()
    {
        foreach (Animator animator in m_animators ?? [])
        {
            if (animator == null || animator.controller == null) continue;
            AnimatorStateInfo current = animator.GetState(0);
            // A normalizedTime of 0.8 is still in the first pass and counts as playing. At 1.3 the
            // state counts only if it loops and layer 0 has a clip.
            if (current.normalizedTime < 1 || current.loop && HasClip(animator)) return true;
        }
        return false;
    }

    static bool HasClip(Animator animator)
    {
        using GlobalBuffer<AnimationClip> clips = GlobalBuffer<AnimationClip>.Get();
        animator.GetClips(0, clips);
        return clips.Count > 0 && clips[0] != null;
    }

    bool IsAnyParticleSystemPlaying()
    {
        for (int i = 0; i < m_particleSystemsInfo?.Length; i++)
        {
            // A system with its emission switched off does not count, even if it has not stopped.
            if (SystemOf(ref m_particleSystemsInfo[i]) is { isStopped: false } system && system.emission.enabled && system.gameObject.activeSelf) return true;
        }
        return false;
    }

    /// <summary>Null for one that has gone, which is remembered.</summary>
    ParticleSystem? SystemOf(ref VFXInfo_PS info)
    {
        if (info.index < 0) return null;
        ParticleSystem system = m_particleSystems![info.index];
        if (system != null) return system;
        info.index = -1;
        return null;
    }

    /// <summary>Switches on what is due; true when nothing is left.</summary>
    bool PassKeyFrames()
    {
        if (m_particleSystemTimeline == null) return true;
        // The index outlives the call, so each frame is passed once. At m_time 0.25 now is 250: a
        // frame at 250 is due, one at 300 waits.
        for (int now = (int)(m_time * 1000); m_particleSystemTimelineKeyFrameIndex < m_particleSystemTimeline.Length; m_particleSystemTimelineKeyFrameIndex++)
        {
            VFXInfo_ActiveKeyFrame frame = m_particleSystemTimeline[m_particleSystemTimelineKeyFrameIndex];
            // Leaving at the first frame that is not due relies on the timeline being in order of
            // time.
            if (frame.timeInMS > now) return false;
            if (frame.componentIndex < m_particleSystems?.Length && m_particleSystems[frame.componentIndex] != null && frame.renderer != null) frame.renderer.enabled = true;
        }
        return true;
    }
}
