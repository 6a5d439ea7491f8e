/*
 * Runs an effect made of animators, animations, particle systems and trails through its states.
 * CacheComponents collects the parts, OnPlay starts them, and Tick then steps the playing or the
 * finishing state until nothing plays. Stop ends or halts the effect at once, while Finish first
 * lets a finishing animation run if there is one. Level and density changes act on the same
 * particle lists. OnRelease undoes what a play changed, so that the next one starts from the
 * template's values.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Gfx;

namespace Morvek.Core;

/// <summary>An effect of particles, trails and animations. It has ended when nothing of it plays any more.</summary>
public class VFXffect : VFXBase
{
    public const string AnimatorStateName_finishing = "finishing", AnimatorStateName_finished = "finished";

    /// <summary>
    /// The part lists are null when nothing was found, and their entries can be destroyed while the
    /// effect lives. Loops therefore use an empty list for null and test the entries.
    /// </summary>
    public Animator[]? m_animators;
    public Engine.Animation[]? m_animations;
    public ParticleSystem[]? m_particleSystems;
    public TrailRenderer[]? m_trailRenderers;
    /// <summary>
    /// Entry i describes m_particleSystems[i]. Its index turns to -1 once that system is found
    /// destroyed, and its maxParticle keeps the full limit that thinning starts from.
    /// </summary>
    public VFXInfo_PS[]? m_particleSystemsInfo;
    public VFXInfo_TR[]? m_trailRenderersInfo;
    public VFXAnimatorStateInfo[]? m_animatorStatesInfo;
    /// <summary>
    /// Has to be in order of timeInMS, since PassKeyFrames stops at the first frame that is not
    /// due.
    /// </summary>
    public VFXInfo_ActiveKeyFrame[]? m_particleSystemTimeline;
    /// <summary>
    /// The next frame to pass. It is kept between ticks and goes back to 0 only together with the
    /// renderers, in RewindKeyFrames, or on creation.
    /// </summary>
    int _particleSystemTimelineKeyFrameIndex;
    /// <summary>Whether the effect plays its last animation.</summary>
    bool _isFinishing;
    /// <summary>What <see cref="StopEmitting"/> switched off: the next play has it again.</summary>
    List<ParticleSystem>? _silenced;
    /// <summary>None before the effect plays faster or slower than its template.</summary>
    ParticleSpeeds? _particleSpeeds;
    /// <summary>The density that the particle systems of each level have now.</summary>
    Vector3 _curParticleDensityLOD = Vector3.one;

    /// <summary>False for an effect that has ended.</summary>
    public override bool OnPlay(bool playOnce)
    {
        if (state == VFXState.Finished) return false;
        // Read before Stop changes the state. An effect that has played before needs its particle
        // systems started by hand.
        bool isAgain = state >= VFXState.Playing;
        // Stop still sees the m_playOnce of the previous play here, because the new value is set
        // on the next line.
        if (state == VFXState.Playing) Stop();
        (m_lastTime, m_time, m_playOnce, _isFinishing) = (0, 0, playOnce, false);
        SetSpeed(baseSpeedScale);
        if (isAgain) RestartParticles();
        // Listed states take precedence. The animators replay whatever state they are in only when
        // there is no list.
        bool isPlaying = m_animatorStatesInfo is { Length: > 0 } ? PlayListedStates() : ReplayAnimators();
        foreach (Engine.Animation animation in m_animations ?? [])
        {
            if (animation == null || animation.clip is not { } clip || animation[clip.name] is not { } clipState) continue;
            animation.Play(clip.name);
            // Puts the clip back to its start, wherever an earlier play left it.
            clipState.time = 0;
            isPlaying |= animation.isPlaying;
        }
        // What has begun again does so at the speed of the template.
        if (m_speed != 1) OnSpeedChanged();
        ChangeState(VFXState.Playing);
        // Particle systems and trails count by being there at all, because they may not have begun
        // yet. Find gives null rather than an empty array, which makes these tests work.
        return isPlaying || m_particleSystems != null || m_trailRenderers != null;
    }

    /// <summary>False for an effect that never played. One that is ending already does not wait any more, and ends now.</summary>
    public override bool Stop()
    {
        if (!StopParts()) return false;
        // A play-once effect goes to Finished, which OnPlay refuses. Any other becomes Stoped on
        // its first stop and can be played again.
        if (m_playOnce || state >= VFXState.Finishing)
        {
            ChangeState(VFXState.Finished);
            return true;
        }
        foreach (ParticleSystem system in m_particleSystems ?? [])
        {
            // False leaves out the children of the system. They are in the list themselves, as
            // Find searches the whole hierarchy.
            if (system != null) system.Stop(false);
        }
        ChangeState(VFXState.Stoped);
        return true;
    }

    public override bool Finish()
    {
        if (state == VFXState.Finished) return false;
        // A second call must not restart the last animation or set m_finishingTime back, which
        // would put off the time limit.
        if (_isFinishing) return true;
        // StopParts also sets the animators back to speed 1, so the last animation does not take
        // over the speed of the play. An effect that never played has nothing to show and ends
        // here.
        if (!StopParts()) return ChangeState(VFXState.Finished);
        foreach (VFXAnimatorStateInfo info in m_animatorStatesInfo ?? [])
        {
            if (info.layer != 0 || info.animator is not { } animator || animator == null || info.name != AnimatorStateName_finishing) continue;
            animator.Play(info.name);
            // The update makes the animator enter the state now. Without it, the test on the next
            // line could still see the previous state.
            animator.Update(0);
            _isFinishing |= animator.GetState(0).IsName(AnimatorStateName_finishing);
        }
        // No animator on layer 0 reached the finishing state, so there is nothing to wait for.
        if (!_isFinishing) return ChangeState(VFXState.Finished);
        m_finishingTime = 0;
        return ChangeState(VFXState.Finishing);
    }

    public override void StopEmitting()
    {
        foreach (ParticleSystem system in m_particleSystems ?? [])
        {
            // Systems whose emission is already off are not recorded, or EndSilence would later
            // switch on what the template had off.
            if (system == null || !system.gameObject.activeSelf || !system.emission.enabled) continue;
            // From here on IsAnyParticleSystemPlaying no longer counts this system, so the effect
            // can end on a following tick if nothing else plays.
            system.emission.enabled = false;
            (_silenced ??= []).Add(system);
        }
    }

    /// <summary>
    /// Other states are left alone: a paused or stopped effect keeps its time until something
    /// changes its state.
    /// </summary>
    public override void Tick(float deltaTime)
    {
        if (state == VFXState.Playing) StepPlaying(deltaTime);
        else if (state == VFXState.Finishing && _isFinishing) StepFinishing(deltaTime);
    }

    /// <summary>
    /// Asks for both states on layer 0, whereas Finish itself plays only the finishing one.
    /// </summary>
    public override bool HasFinishingState() => HasState(AnimatorStateName_finishing) && HasState(AnimatorStateName_finished);

    /// <summary>Shows the effect as it is at some time.</summary>
    public override void Sample(float time, float dt)
    {
        foreach (Engine.Animation animation in m_animations ?? [])
        {
            if (animation == null || animation.clip is not { } clip || animation[clip.name] is not { } clipState) continue;
            clipState.enabled = true;
            AnimationPlayer.SetNewTimeToAnimStateSafe(clipState, time);
        }
        foreach (ParticleSystem system in m_particleSystems ?? [])
        {
            // Particle systems are not moved to the time, only started if they stand still and are
            // not over: with a duration of 2, a time of 1.5 starts one and a time of 2 does not.
            if (system != null && system.isStopped && time < system.main.duration) system.Play(false);
        }
    }

    public override void CacheComponents()
    {
        m_animations = Find<Engine.Animation>(static animation => animation.clipCount > 0);
        m_animators = Find<Animator>(static animator => animator.controller != null);
        m_particleSystems = Find<ParticleSystem>();
        m_trailRenderers = Find<TrailRenderer>();
        // A trail with autodestruct would destroy its own object once idle, and the next play
        // would miss it.
        foreach (TrailRenderer trail in m_trailRenderers ?? []) trail.autodestruct = false;
        // The particle systems tell whether the effect still plays.
        m_particleSystemsInfo = new VFXInfo_PS[m_particleSystems?.Length ?? 0];
        // Has to follow the search for particle systems, because each info stores the position of
        // its system in that list.
        for (int i = 0; i < m_particleSystemsInfo.Length; i++) m_particleSystemsInfo[i].Init(i, m_particleSystems![i], transform);
        (m_trailRenderersInfo, m_time) = (null, 0);
        base.CacheComponents();
    }

    /// <summary>How long one play lasts, and whether it goes on for ever.</summary>
    protected override (float duration, bool isLoop) GetDuration()
    {
        (float duration, bool isLoop) = EffectDuration.Measure(m_particleSystems);
        foreach (Engine.Animation animation in m_animations ?? [])
        {
            if (animation.clip is not { } clip) continue;
            // The longest part decides: particles of 2 seconds and a clip of 3 give 3. Any wrap
            // mode but Once makes the whole effect a loop.
            duration = Math.Max(duration, clip.length);
            isLoop |= clip.wrapMode != WrapMode.Once;
        }
        return (duration, isLoop);
    }

    protected override void OnCreate() => (_isFinishing, _particleSystemTimelineKeyFrameIndex) = (false, 0);

    /// <summary>
    /// Takes back what the play changed: particle limits, shown levels, renderers of the timeline,
    /// trails, emission and speeds. A change that a new feature makes during play needs its
    /// counterpart here, or it carries over into the next use.
    /// </summary>
    protected override void OnRelease()
    {
        EndThinning();
        if (m_lodGroups.valid)
        {
            // Level 1 stays as it is. The higher levels wait for OnLODChanged to show them again.
            Show(m_lodGroups._2, false);
            Show(m_lodGroups._3, false);
        }
        RewindKeyFrames();
        _isFinishing = false;
        foreach (TrailRenderer trail in m_trailRenderers ?? [])
        {
            // Otherwise the old trail would still be there when the object turns up at another
            // place.
            if (trail != null) trail.Clear();
        }
        EndSilence();
        _particleSpeeds?.Forget();
        LayerUtils.EndKeeping(this);
    }

    void OnEnable()
    {
        // Counterpart of StepPlaying, which pauses an effect that is not play-once when it has run
        // out or its object is switched off. The time is not reset, so the clock goes on from
        // where it stood.
        if (state == VFXState.Pause) ChangeState(VFXState.Playing);
    }

    /// <summary>Plays the first listed state of each animator layer.</summary>
    bool PlayListedStates()
    {
        int layers = 0;
        foreach (VFXAnimatorStateInfo info in m_animatorStatesInfo!)
        {
            // One bit for each layer, shared by all animators. Entries with layers 0, 0 and 1 play
            // the first and the third and leave layers at 3, even if the second belongs to another
            // animator.
            int layer = 1 << (info.layer & 31);
            if (info.animator is not { } animator || animator == null || (layers & layer) != 0) continue;
            layers |= layer;
            animator.Play(info.name, info.layer, 0);
            // Without an update the animator still reports the end of its last play.
            animator.Update(0);
        }
        return layers != 0;
    }

    bool ReplayAnimators()
    {
        bool isPlaying = false;
        foreach (Animator animator in m_animators ?? [])
        {
            if (animator == null) continue;
            animator.speed = m_speed;
            for (int layer = 0; layer < animator.layerCount; layer++)
            {
                // Starts the state that the layer is in now from its beginning, so the animator
                // need not know its entry state.
                animator.Play(animator.GetState(layer).id, layer, 0);
                isPlaying = true;
            }
            animator.Update(0);
        }
        return isPlaying;
    }

    /// <summary>False for an effect that never played.</summary>
    bool StopParts()
    {
        if (state < VFXState.Playing) return false;
        m_time = 0;
        foreach (Animator animator in m_animators ?? [])
        {
            if (animator == null) continue;
            animator.StopPlayback();
            animator.speed = 1;
        }
        foreach (Engine.Animation animation in m_animations ?? [])
        {
            if (animation != null) animation.Stop();
        }
        return true;
    }

    /// <summary>For an effect that plays again. The first time they begin by themselves, as they do here.</summary>
    void RestartParticles()
    {
        // Emission comes back and the timed renderers go off before any system plays, so the play
        // begins like the first one.
        EndSilence();
        RewindKeyFrames();
        foreach (ParticleSystem system in m_particleSystems ?? [])
        {
            // Systems without playOnAwake did not begin by themselves the first time, so they are
            // not started here either.
            if (system != null && system.main.playOnAwake) system.Play(false);
        }
    }

    void EndSilence()
    {
        for (int i = 0; i < _silenced?.Count; i++)
        {
            if (_silenced[i] != null) _silenced[i].emission.enabled = true;
        }
        // The list is emptied but kept for the next StopEmitting. Left filled, it would switch
        // emission on again at a later replay.
        _silenced?.Clear();
    }

    protected override void OnSpeedChanged()
    {
        foreach (Animator animator in m_animators ?? [])
        {
            if (animator != null) animator.speed = m_speed;
        }
        foreach (Engine.Animation animation in m_animations ?? [])
        {
            // Only the default clip gets the speed, which is the one that OnPlay starts.
            if (animation != null && animation.clip is { } clip && animation[clip.name] is { } clipState) clipState.speed = m_speed;
        }
        (_particleSpeeds ??= new ParticleSpeeds(transform)).Set(m_particleSystems, m_speed);
    }

    bool HasState(string name) => Array.Exists(m_animatorStatesInfo ?? [], info => info.layer == 0 && info.animator != null && info.name == name);

    T[]? Find<T>(Predicate<T>? match = null) where T : Component
    {
        // True includes inactive children, so the parts of hidden levels are found too.
        T[] found = GetComponentsInChildren<T>(true);
        if (match != null) found = Array.FindAll(found, match);
        return found.Length > 0 ? found : null;
    }

    void StepPlaying(float deltaTime)
    {
        _UpdateRotate();
        m_lastTime = m_time;
        // The user's clock can correct m_time before the step is added, and the key frames below
        // then see the final time.
        if (userClockSynchronizer) Synchronize();
        m_time += StepTime(deltaTime);
        bool areKeyFramesDone = PassKeyFrames();
        // Particle systems are checked first, as most effects have nothing else.
        if (gameObject.activeSelf
            && (!areKeyFramesDone || IsAnyParticleSystemPlaying() || IsAnyAnimationPlaying() || IsAnyAnimatorPlaying() || IsWaiting())) return;
        // Reached when nothing plays, waits or is still due, and at once when the object itself is
        // switched off. An inactive parent alone does not end a looping effect, because IsWaiting
        // holds it.
        ChangeState(m_playOnce ? VFXState.Finished : VFXState.Pause);
    }

    /// <summary>Until it is seen again, as one that goes on for ever is together with what it hangs on, or until the real effect is there.</summary>
    bool IsWaiting() => m_isLoop && !gameObject.activeInHierarchy || AwaitedPath != null && m_time < MaxLifeTime;

    void StepFinishing(float deltaTime)
    {
        m_lastTime = m_time;
        // However slow the effect is.
        m_finishingTime += m_timeline != null ? m_timeline.deltaTime : deltaTime;
        bool isLate = m_finishingTime > MaxLifeTime;
        if (isLate) ULogFile.Shared.instance.LogError("finishing state timeout.");
        // An inactive object does not play its last animation, so it ends at once.
        if (isLate || !gameObject.activeInHierarchy || !IsFinishingAnimationPlaying()) ChangeState(VFXState.Finished);
    }

    bool IsFinishingAnimationPlaying()
    {
        foreach (VFXAnimatorStateInfo info in m_animatorStatesInfo ?? [])
        {
            // The effect ends when layer 0 has left this state, so the controller needs a way out
            // of it. Otherwise MaxLifeTime ends the wait.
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
            // Looping states run past 1 and count for as long as they have a clip. A looping state
            // without one would otherwise keep the effect alive for ever.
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
            if (SystemOf(ref m_particleSystemsInfo[i]) is { isStopped: false } system && system.emission.enabled && system.gameObject.activeSelf) return true;
        }
        return false;
    }

    /// <summary>Null for a destroyed system, whose index is set to -1.</summary>
    ParticleSystem? SystemOf(ref VFXInfo_PS info)
    {
        if (info.index < 0) return null;
        ParticleSystem system = m_particleSystems![info.index];
        if (system != null) return system;
        // Remembering the loss spares later calls the lookup. ReplaceParticleSystem sets the index
        // again.
        info.index = -1;
        return null;
    }

    void RewindKeyFrames()
    {
        foreach (VFXInfo_ActiveKeyFrame frame in m_particleSystemTimeline ?? [])
        {
            // Frames marked None have no particle system, and PassKeyFrames would not switch their
            // renderers on again, so they are not switched off.
            if (frame.componentIndex != VFXInfo_ActiveKeyFrame.None && frame.renderer != null) frame.renderer.enabled = false;
        }
        _particleSystemTimelineKeyFrameIndex = 0;
    }

    /// <summary>Enables the renderers whose time has come. True when none is left.</summary>
    bool PassKeyFrames()
    {
        if (m_particleSystemTimeline == null) return true;
        // Whole milliseconds: 0.0999 seconds gives 99, so a frame at 100 waits for the next tick.
        for (int now = (int)(m_time * 1000); _particleSystemTimelineKeyFrameIndex < m_particleSystemTimeline.Length; _particleSystemTimelineKeyFrameIndex++)
        {
            VFXInfo_ActiveKeyFrame frame = m_particleSystemTimeline[_particleSystemTimelineKeyFrameIndex];
            if (frame.timeInMS > now) return false;
            if (frame.componentIndex < m_particleSystems?.Length && m_particleSystems[frame.componentIndex] != null && frame.renderer != null)
                frame.renderer.enabled = true;
        }
        return true;
    }

    // How much of the effect is shown, and how dense it is.

    protected override void OnLODChanged()
    {
        if (!m_lodGroups.valid)
        {
            CountActive((m_particleSystems?.Length ?? 0) + (m_trailRenderers?.Length ?? 0), m_complexRenderPassCount);
            return;
        }
        int emitters = 0, passes = 0;
        ApplyLevel(m_lodGroups._1, ref emitters, ref passes);
        ApplyLevel(m_lodGroups._2, ref emitters, ref passes);
        ApplyLevel(m_lodGroups._3, ref emitters, ref passes);
        CountActive(emitters, passes);
    }

    protected override void OnParticleDensityChanged()
    {
        if (m_lodGroups.valid)
        {
            ApplyDensity(m_lodGroups._1);
            ApplyDensity(m_lodGroups._2);
            ApplyDensity(m_lodGroups._3);
            return;
        }
        // All of them are shown on all levels.
        for (int i = 0; i < Math.Min(m_particleSystemsInfo?.Length ?? 0, m_particleSystems?.Length ?? 0); i++) Thin(ref m_particleSystemsInfo![i]);
    }

    /// <summary>After a reset, the particle systems have their full limits again.</summary>
    public void ForgetDensity() => (m_curParticleDensity, _curParticleDensityLOD) = (1, Vector3.one);

    /// <summary>Replaces a particle system that was removed.</summary>
    public void ReplaceParticleSystem(int index, ParticleSystem system)
    {
        if (m_particleSystems == null) return;
        m_particleSystems[index] = system;
        // The index may be -1 since the old system was lost. The stored maxParticle stays, so the
        // new system is thinned from the same full limit.
        if (index < m_particleSystemsInfo?.Length) m_particleSystemsInfo[index].index = (short)index;
    }

    void EndThinning()
    {
        // At full density no limit was changed, so the walk through the systems can be left out.
        if (m_curParticleDensity == 1 && _curParticleDensityLOD == Vector3.one) return;
        for (int i = 0; i < m_particleSystemsInfo?.Length; i++)
        {
            if (SystemOf(ref m_particleSystemsInfo[i]) is { } system) system.main.maxParticles = m_particleSystemsInfo[i].maxParticle;
        }
        ForgetDensity();
    }

    void ApplyLevel(in VFXLOD_Groups.Group part, ref int emitters, ref int passes)
    {
        // Parts without an object for their level are always shown.
        bool isShown = part.childCount > 0 && (part.group == null || m_curLOD >= part.lod);
        // With m_curLOD at 2, parts of lod 1 and 2 add their children and passes to the totals,
        // and a part of lod 3 adds nothing unless it has no group object.
        if (isShown) (emitters, passes) = (emitters + part.childCount, passes + part.complexRenderPassCount);
        Show(part, isShown);
        if (isShown) ApplyDensity(part);
    }

    void ApplyDensity(in VFXLOD_Groups.Group part)
    {
        // A hidden part is skipped before its density is recorded, so it is brought up to date
        // when ApplyLevel shows it.
        if (part.particleCount == 0 || part.lod == 0 || part.group != null && (part.lod > m_curLOD || !part.group.activeSelf)) return;
        int level = (int)part.lod - 1;
        if (_curParticleDensityLOD[level] == m_curParticleDensity) return;
        // Lets the next call with the same density return early. ForgetDensity has to reset it
        // whenever the systems get their full limits back.
        _curParticleDensityLOD[level] = m_curParticleDensity;
        for (int i = part.particleOffset; i < part.particleOffset + part.particleCount && i < m_particleSystemsInfo?.Length; i++)
            Thin(ref m_particleSystemsInfo[i]);
    }

    void Thin(ref VFXInfo_PS info)
    {
        // Scales the stored full limit and not the current one, so going from 1 to 0.5 and on to
        // 0.25 does not multiply the steps.
        if (SystemOf(ref info) is { } system) system.main.maxParticles = VFXInfo_Utils.ScaleLimit(info.maxParticle, m_curParticleDensity);
    }

    static void Show(in VFXLOD_Groups.Group part, bool isShown)
    {
        // SetActive is called only on a real change.
        if (part.childCount > 0 && part.group != null && part.group.activeSelf != isShown) part.group.SetActive(isShown);
    }
}
