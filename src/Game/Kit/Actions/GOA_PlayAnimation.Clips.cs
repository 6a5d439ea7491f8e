/*
 * Moves the current clip on by one step and notices when it ends. Update takes the step while the
 * engine advances the clip; once ManuallyUpdate has been called, the owner's calls take it instead
 * and Update does nothing. Each step first binds the clip names, then advances the time if that is
 * manual, and last tells the listeners of an end.
 */
using System;
using Engine;
using Morvek.Base;

namespace GOActions;

// The clips of the animation, and how they go on.
partial class GOA_PlayAnimation
{
    /// <summary>The step of a frame, for the owner that advances the clip itself.</summary>
    public void ManuallyUpdate(float deltaTime)
    {
        m_manuallyUpdate = true;
        Step(deltaTime);
    }

    void Update()
    {
        if (!m_manuallyUpdate) Step(0);
    }

    void Step(float deltaTime)
    {
        Bind();
        if (m_animation == null || m_currentState is not { } state) return;
        WrapMode wrap = state.wrapMode != WrapMode.Default ? state.wrapMode : m_animation.wrapMode != WrapMode.Default ? m_animation.wrapMode : WrapMode.Once;
        if (m_manuallyUpdate) Advance(state, wrap, deltaTime);
        bool staysOn = wrap is WrapMode.Loop or WrapMode.PingPong or WrapMode.ClampForever;
        if (staysOn && m_triggerOnOnceEnd && m_callbackState == Progress.ReachedEnd) TellStop(state);
        // A listener told just above may have started or stopped a clip, so the state is compared
        // again before it is dropped.
        if (state.enabled || m_currentState != state) return;
        m_currentState = null;
        TellStop(state);
    }

    void Advance(AnimationState state, WrapMode wrap, float deltaTime)
    {
        state.time += m_speed * deltaTime;
        bool isOver = wrap is WrapMode.ClampForever or WrapMode.Once && state.time >= state.length;
        // With length 2, a step from 1.9 to 2.15 is set back to 2, so Sample shows the last pose
        // before a Once clip is disabled.
        if (isOver) state.time = state.length;
        m_animation!.Sample();
        if (!isOver) return;
        if (wrap == WrapMode.Once) state.enabled = false;
        // Only from Started: a ClampForever clip stays enabled and comes here again, but its end
        // is told once.
        if (m_callbackState == Progress.Started) m_callbackState = Progress.ReachedEnd;
    }

    /// <summary>Looks the animation's clips through, again when their number has changed.</summary>
    void Bind()
    {
        if (m_animation == null && !TryGetComponent(out m_animation) || m_animationList?.Length == m_animation!.clipCount) return;
        m_animation.Stop();
        if (string.IsNullOrEmpty(m_name) && m_animation.clip is { legacy: true } first) m_name = first.name;
        using var names = GlobalBuffer<string>.Get();
        foreach (AnimationState state in m_animation.states)
        {
            if (state.clip.legacy && !names.Contains(state.clip.name)) names.Add(state.clip.name);
        }
        int known = names.Count;
        // Fills up to clipCount, else the length test above would fail and stop the animation at
        // every step. Two usable names of three clips give a third, "<invalid>:2".
        for (int i = known; i < m_animation.clipCount; i++) names.Add($"<invalid>:{i}");
        m_animationList = names.ToArray();
        if (known < names.Count && UDebug.enabled)
        {
            ULogFile.Shared.instance.LogError("GOA_PlayAnimation: invalid animation clip found at: {0}, '{1}'",
                EngineUtils.GetHierarchyPath(transform), string.Join('|', m_animationList.AsSpan(known)!));
        }
        if (known > 0 && !string.IsNullOrEmpty(m_name) && !names.Contains(m_name)) m_name = names[0];
    }
}
