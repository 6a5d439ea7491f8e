using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace GOActions;

/// <summary>Plays clips of the animation on its object by name or by command, and tells when they begin and end.</summary>
public sealed class GOA_PlayAnimation : Behaviour, ISpawnable
{
    [Stored] Animation? m_animation;
    [Stored] WrapMode m_wrapMode;
    /// <summary>The clip that plays.</summary>
    [Stored] string m_name = "";
    [Stored] List<Command>? m_cmdList;
    [Stored] float m_speed = 1;
    /// <summary>Whether the owner advances the clip by <see cref="ManuallyUpdate"/>, in place of the engine.</summary>
    [Stored] bool m_manuallyUpdate;
    /// <summary>Listeners get the clip's name.</summary>
    public EngineEvent_String onStart = new(), onAnimEvent = new();
    /// <summary>A clip that stays on its last pose has ended too, when the owner advances it.</summary>
    [Stored] bool m_triggerOnOnceEnd = true;
    public EngineEvent_String onStop = new();
    public EngineEvent onResetToInitialStatus = new();

    AnimationState? _currentState;
    /// <summary>The names of the clips; null until the animation was looked through.</summary>
    string[]? _animationList;
    Progress _callbackState;
    string _lastPlayAnim = "";
    /// <summary>Listeners of an end cannot start a clip while the next one is chosen already, or the component is being destroyed.</summary>
    bool _refusesPlay;
    /// <summary>As the component woke, before anybody gave it commands; null until then.</summary>
    (string Name, WrapMode Wrap, bool IsManual)? _own;
    /// <summary>How often the object went back to its pool.</summary>
    int _returns;

    /// <summary>The last thing that the listeners were told about the clip.</summary>
    enum Progress { ReachedEnd = -1, Armed = 0, Started = 1, StopTold = 2 }

    public struct Command
    {
        public string? name;
        /// <summary>The clip.</summary>
        public string? animation;
        /// <summary>Default leaves it as it is.</summary>
        public WrapMode wrapMode;
        public GOA_PlayAnimation? owner;
    }

    /// <summary>The clip of the last start; "" once its end was told.</summary>
    public string lastPlayAnim => _lastPlayAnim;
    public bool isPlaying => IsMoving();

    public bool IsMoving() => _currentState is { enabled: true };
    public bool IsStationary() => !IsMoving();

    public void Play()
    {
        if (_refusesPlay) return;
        // A clip that ended by itself since the last update is told, too.
        int returns = _returns;
        if (_currentState is { } last) EndForNext(last);
        // Whoever heard of it may have given the object back.
        if (returns != _returns) return;
        (_callbackState, _currentState) = (Progress.Armed, null);
        if (!this || m_animation == null || string.IsNullOrEmpty(m_name)) return;
        m_animation.Stop();
        m_animation.wrapMode = m_wrapMode;
        if (m_animation[m_name] is not { } state) return;
        _currentState = state;
        (state.time, state.speed, state.weight) = (0, m_manuallyUpdate ? 0 : m_speed, 1);
        // The component's mode applies.
        (state.enabled, state.wrapMode) = (true, WrapMode.Default);
        if (m_manuallyUpdate) m_animation.Sample();
        m_animation.enabled = !m_manuallyUpdate;
        (_lastPlayAnim, _callbackState) = (m_name, Progress.Started);
        Utils.PCall(onStart.Invoke, m_name);
    }

    public void Stop()
    {
        if (m_animation == null || !m_animation.isPlaying) return;
        AnimationState? stopped = _currentState is { enabled: true } state ? state : null;
        _currentState = null;
        m_animation.Stop();
        if (m_manuallyUpdate) m_animation.Sample();
        if (stopped != null) TellStop(stopped);
    }

    /// <summary>Plays the clip of a command, or of that name; for one that is not known, the same as before.</summary>
    public void DoCommand(string? cmd)
    {
        if (string.IsNullOrEmpty(cmd)) return;
        Bind();
        if (m_cmdList != null) Choose(cmd);
        else if (_animationList != null && Array.IndexOf(_animationList, cmd) >= 0) m_name = cmd;
        Play();
    }

    /// <summary>Shows the pose that the animation's own clip begins or, when it stays there, ends with.</summary>
    public void ResetToInitialStatus()
    {
        Stop();
        if (m_animation != null && m_animation.clip is { legacy: true } clip)
            Show(clip, m_animation.wrapMode is WrapMode.ClampForever or WrapMode.Once ? 1 : 0);
        Utils.PCall(onResetToInitialStatus.Invoke);
    }

    /// <summary>Called by events of the clips.</summary>
    public void OnAnimationEvent(string? msg)
    {
        if (_currentState?.clip is { } clip) TellQuietly(onAnimEvent, string.IsNullOrEmpty(msg) ? clip.name : $"{clip.name}:{msg}");
    }

    /// <summary>The step of a frame, for the owner that advances the clip itself.</summary>
    public void ManuallyUpdate(float deltaTime)
    {
        if (!m_manuallyUpdate && _currentState is { } state)
        {
            // The engine has moved the clip so far.
            state.speed = 0;
            m_animation!.enabled = false;
        }
        m_manuallyUpdate = true;
        Step(deltaTime);
    }

    /// <summary>Stops without a word: what the end of a clip means to its listeners would meet the next user.</summary>
    public void OnDespawned()
    {
        _returns++;
        (_currentState, _callbackState, _lastPlayAnim) = (null, Progress.Armed, "");
        if (m_animation != null)
        {
            m_animation.Stop();
            if (m_manuallyUpdate && _own is { IsManual: false }) m_animation.enabled = true;
        }
        if (_own is { } own) (m_name, m_wrapMode, m_manuallyUpdate) = own;
    }

    void Update()
    {
        if (!m_manuallyUpdate) Step(0);
    }

    void Step(float deltaTime)
    {
        Bind();
        if (m_animation == null || _currentState is not { } state) return;
        WrapMode wrap = state.wrapMode != WrapMode.Default ? state.wrapMode : m_animation.wrapMode != WrapMode.Default ? m_animation.wrapMode : WrapMode.Once;
        if (m_manuallyUpdate) Advance(state, wrap, deltaTime);
        bool staysOn = wrap is WrapMode.Loop or WrapMode.PingPong or WrapMode.ClampForever;
        if (staysOn && m_triggerOnOnceEnd && _callbackState == Progress.ReachedEnd) TellStop(state);
        if (state.enabled || _currentState != state) return;
        _currentState = null;
        TellStop(state);
    }

    void Advance(AnimationState state, WrapMode wrap, float deltaTime)
    {
        state.time += m_speed * deltaTime;
        bool isOver = wrap is WrapMode.ClampForever or WrapMode.Once && state.time >= state.length;
        if (isOver) state.time = state.length;
        m_animation!.Sample();
        if (!isOver) return;
        if (wrap == WrapMode.Once) state.enabled = false;
        if (_callbackState == Progress.Started) _callbackState = Progress.ReachedEnd;
    }

    /// <summary>Looks the animation's clips through, again when their number has changed.</summary>
    void Bind()
    {
        if (m_animation == null && !TryGetComponent(out m_animation) || _animationList?.Length == m_animation!.clipCount) return;
        m_animation.Stop();
        if (string.IsNullOrEmpty(m_name) && m_animation.clip is { legacy: true } first) m_name = first.name;
        using var names = GlobalBuffer<string>.Get();
        foreach (AnimationState state in m_animation.states)
        {
            if (state.clip.legacy && !names.Contains(state.clip.name)) names.Add(state.clip.name);
        }
        int known = names.Count;
        for (int i = known; i < m_animation.clipCount; i++) names.Add($"<invalid>:{i}");
        _animationList = names.ToArray();
        if (known < names.Count && UDebug.enabled)
        {
            ULogFile.Shared.instance.LogError("GOA_PlayAnimation: invalid animation clip found at: {0}, '{1}'",
                EngineUtils.GetHierarchyPath(transform), string.Join('|', _animationList.AsSpan(known)!));
        }
        if (known > 0 && !string.IsNullOrEmpty(m_name) && !names.Contains(m_name)) m_name = names[0];
    }

    void EndForNext(AnimationState last)
    {
        (string name, WrapMode wrap, int returns) = (m_name, m_wrapMode, _returns);
        last.enabled = false;
        if (m_animation != null) m_animation.Stop();
        _refusesPlay = true;
        TellStop(last);
        _refusesPlay = false;
        if (returns == _returns) (m_name, m_wrapMode) = (name, wrap);
    }

    void Choose(string cmd)
    {
        foreach (Command command in m_cmdList!)
        {
            if (!cmd.Equals(command.name, StringComparison.OrdinalIgnoreCase) && !cmd.Equals(command.animation, StringComparison.OrdinalIgnoreCase)) continue;
            m_name = command.animation ?? "";
            if (command.wrapMode != WrapMode.Default) m_wrapMode = command.wrapMode;
            return;
        }
    }

    void Awake()
    {
        Bind();
        _own = (m_name, m_wrapMode, m_manuallyUpdate);
    }

    void Start()
    {
        if (m_animation != null && m_animation.clip is { } clip && m_animation.wrapMode == WrapMode.ClampForever) Show(clip, 1);
    }

    void OnDestroy()
    {
        _refusesPlay = true;
        if (!GlobalStatus.appQuited) Stop();
    }

    void Show(AnimationClip clip, float normalizedTime)
    {
        if (m_animation![clip.name] is not { } state) return;
        (state.enabled, state.weight, state.normalizedTime) = (true, 1, normalizedTime);
        m_animation.Sample();
        (state.enabled, state.normalizedTime) = (false, 0);
    }

    void TellStop(AnimationState state)
    {
        if (_callbackState is not (Progress.Started or Progress.ReachedEnd)) return;
        _callbackState = Progress.StopTold;
        // A listener may start the next clip.
        _lastPlayAnim = "";
        TellQuietly(onStop, state.clip.name);
    }

    static void TellQuietly(EngineEvent_String listeners, string text)
    {
        try
        {
            listeners.Invoke(text);
        }
        catch (Exception) { }
    }
}
