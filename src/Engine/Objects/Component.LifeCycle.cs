using System;
using System.Collections;
using System.Runtime.CompilerServices;

namespace Engine;

public abstract partial class Component
{
    // Both are set before the constructor runs and must have no initialiser.
    GameObject? _gameObject;
    ComponentType? _class;

    bool _isInPlace;
    bool _switchedOn = true;
    bool _isInsideAwake;
    bool _isDestroySent;

    internal ComponentType Class => _class!;

    /// <summary>Awake has begun.</summary>
    internal bool IsAwake { get; private set; }

    /// <summary>Between OnEnable and OnDisable.</summary>
    internal bool TakesPart { get; private set; }

    internal bool IsStarted { get; private set; }

    /// <summary>Enabled, but not yet part of the phases of a frame.</summary>
    internal bool IsWaiting { get; set; }

    internal FramePlaces Places;

    /// <summary>Its destruction has begun; it never takes part again.</summary>
    internal bool IsDying { get; private set; }

    /// <summary>The component's own switch, behind the <c>enabled</c> of behaviours, renderers and colliders.</summary>
    internal bool IsSwitchedOn
    {
        get => _switchedOn;
        set
        {
            if (_switchedOn == value) return;
            _switchedOn = value;
            Refresh();
        }
    }

    internal void Attach(GameObject owner, ComponentType type) => (_gameObject, _class) = (owner, type);

    /// <summary>The constructor has run and the object lists the component; callbacks may begin.</summary>
    internal void SetInPlace() => _isInPlace = true;

    internal void CopySwitch(Component source) => _switchedOn = source._switchedOn;

    /// <summary>The stored fields have been written, by a load or a copy.</summary>
    internal void FinishLoad()
    {
        Call(static component => component.EngineLoaded(), nameof(EngineLoaded));
        Class.Stored.AfterLoad(this);
    }

    /// <summary>
    /// Wakes, enables or disables the component until it agrees with its object and its switch.
    /// Callbacks may change both again: each nested change settles itself, so enabling and disabling stay paired.
    /// </summary>
    internal void Refresh()
    {
        if (!_isInPlace || _isInsideAwake || IsDestroyed) return;
        if (!IsAwake)
        {
            if (!gameObject.activeInHierarchy || IsDying) return;
            Wake();
        }
        bool wanted = _switchedOn && !IsDying && gameObject.activeInHierarchy;
        if (wanted == TakesPart) return;
        TakesPart = wanted;
        if (wanted) Enable();
        else Disable();
    }

    void Wake()
    {
        IsAwake = _isInsideAwake = true;
        Call(static component => component.EngineAwake(), nameof(EngineAwake));
        Call(Callback.Awake);
        _isInsideAwake = false;
    }

    void Enable()
    {
        Call(static component => component.EngineEnable(), nameof(EngineEnable));
        LifeCycle.Admit(this);
        Call(Callback.OnEnable);
    }

    void Disable()
    {
        LifeCycle.Dismiss(this);
        Call(static component => component.EngineDisable(), nameof(EngineDisable));
        Call(Callback.OnDisable);
    }

    /// <summary>The component still reads as live inside its last callback.</summary>
    internal void SendDestroy()
    {
        IsDying = true;
        Refresh();
        if (_isDestroySent) return;
        _isDestroySent = true;
        if (IsAwake) Call(Callback.OnDestroy);
        if (this is Behaviour behaviour) behaviour.StopAllRoutines();
    }

    internal unsafe void Call(Callback callback)
    {
        nint method = Class[callback];
        if (method == 0) return;
        try
        {
            // A callback that calls itself through the engine without end fails alone instead of ending the process.
            RuntimeHelpers.EnsureSufficientExecutionStack();
            ((delegate*<Component, void>)method)(this);
        }
        catch (Exception failure)
        {
            Failures.Report(failure, this, callback.ToString());
        }
    }

    internal unsafe void Call<T>(Callback callback, T argument)
    {
        nint method = Class[callback];
        if (method == 0) return;
        try
        {
            ((delegate*<Component, T, void>)method)(this, argument);
        }
        catch (Exception failure)
        {
            Failures.Report(failure, this, callback.ToString());
        }
    }

    internal unsafe void Call<T1, T2>(Callback callback, T1 first, T2 second)
    {
        nint method = Class[callback];
        if (method == 0) return;
        try
        {
            ((delegate*<Component, T1, T2, void>)method)(this, first, second);
        }
        catch (Exception failure)
        {
            Failures.Report(failure, this, callback.ToString());
        }
    }

    internal unsafe void CallStart()
    {
        IsStarted = true;
        if (!Class.StartIsRoutine)
        {
            Call(Callback.Start);
            return;
        }
        try
        {
            IEnumerator steps = ((delegate*<Component, IEnumerator>)Class[Callback.Start])(this);
            if (this is Behaviour behaviour && steps != null) behaviour.StartRoutine(steps);
        }
        catch (Exception failure)
        {
            Failures.Report(failure, this, nameof(Callback.Start));
        }
    }

    void Call(Action<Component> engineStep, string name)
    {
        try
        {
            engineStep(this);
        }
        catch (Exception failure)
        {
            Failures.Report(failure, this, name);
        }
    }
}
