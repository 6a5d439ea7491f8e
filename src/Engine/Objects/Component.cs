using System;
using System.Collections;
using System.Collections.Generic;
using System.Diagnostics.CodeAnalysis;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>
/// A part of a <see cref="GameObject"/>. Callbacks (Awake, OnEnable, Update, ...) are private or public methods found by name.
/// The engine's own components override the Engine... methods below instead; they run just before the callback of the same step.
/// </summary>
public abstract class Component : EngineObject
{
    // Both are set before the constructor runs and must have no initialiser.
    GameObject? _gameObject;
    ComponentType? _class;

    bool _isInPlace;
    bool _switchedOn = true;
    bool _isInsideAwake;
    bool _isDestroySent;

    public GameObject gameObject => _gameObject!;
    public Transform transform => _gameObject!.transform;

    /// <summary>A component goes by the name of its object.</summary>
    public override string name { get => gameObject.name; set => gameObject.name = value; }

    public string tag { get => gameObject.tag; set => gameObject.tag = value; }

    /// <summary>Stored fields have been written past the properties; runs before anything wakes, also in templates.</summary>
    internal virtual void EngineLoaded() { }

    /// <summary>First activation in the hierarchy; once.</summary>
    internal virtual void EngineAwake() { }

    /// <summary>The component takes part from now on: its object is active and it is enabled itself.</summary>
    internal virtual void EngineEnable() { }

    internal virtual void EngineDisable() { }

    public bool CompareTag(string tag) => gameObject.CompareTag(tag);
    public Component? GetComponent(Type type) => gameObject.GetComponent(type);
    public Component? GetComponent(string typeName) => gameObject.GetComponent(typeName);
    public T? GetComponent<T>() where T : class => gameObject.GetComponent<T>();
    public bool TryGetComponent(Type type, [NotNullWhen(true)] out Component? component) => gameObject.TryGetComponent(type, out component);
    public bool TryGetComponent<T>([NotNullWhen(true)] out T? component) where T : class => gameObject.TryGetComponent(out component);
    public Component[] GetComponents(Type type) => gameObject.GetComponents(type);
    public T[] GetComponents<T>() where T : class => gameObject.GetComponents<T>();
    public void GetComponents<T>(List<T> results) where T : class => gameObject.GetComponents(results);
    public Component? GetComponentInChildren(Type type, bool inactive = false) => gameObject.GetComponentInChildren(type, inactive);
    public T? GetComponentInChildren<T>(bool inactive = false) where T : class => gameObject.GetComponentInChildren<T>(inactive);
    public Component[] GetComponentsInChildren(Type type, bool inactive = false) => gameObject.GetComponentsInChildren(type, inactive);
    public T[] GetComponentsInChildren<T>(bool inactive = false) where T : class => gameObject.GetComponentsInChildren<T>(inactive);
    public void GetComponentsInChildren<T>(bool inactive, List<T> results) where T : class => gameObject.GetComponentsInChildren(inactive, results);
    public Component? GetComponentInParent(Type type) => gameObject.GetComponentInParent(type);
    public T? GetComponentInParent<T>() where T : class => gameObject.GetComponentInParent<T>();
    public void SendMessage(string method, object? argument = null) => gameObject.SendMessage(method, argument);
    public void Broadcast(string method) => gameObject.Broadcast(method);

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
