/*
 * Events with zero to four arguments, which share one way of calling. Invoke first runs the
 * listeners stored with the scene, which the base class binds and hands out through StoredCalls,
 * and then the delegate built up by AddListener. When the base class refuses a call that is nested
 * too deeply, the stored listeners are left out but the added ones still run. The variant with one
 * argument also has Tell, for values that listeners may change while they hear of them.
 */
using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>An event whose listeners are stored with the scene, or added at run time. What a listener throws reaches the caller.</summary>
public class EngineEvent : EngineEventBase
{
    Action? _added;

    private protected override Type DelegateType => typeof(Action);

    public void AddListener(Action listener) => _added += listener;
    public void RemoveListener(Action listener) => _added -= listener;
    public override void RemoveAllListeners() => _added = null;

    public void Invoke()
    {
        // The loop disposes of the enumerator even when a listener throws, and that ends the
        // nested call which StoredCalls began.
        foreach (Delegate call in StoredCalls) ((Action)call)();
        _added?.Invoke();
    }
}

public class EngineEvent<T1> : EngineEventBase
{
    /// <summary>Listeners that correct each other would hold the frame for ever.</summary>
    const int MostCorrections = 50;

    Action<T1>? _added;
    T1 _latest = default!;
    bool _isTelling;

    private protected override Type DelegateType => typeof(Action<T1>);

    public void AddListener(Action<T1> listener) => _added += listener;
    public void RemoveListener(Action<T1> listener) => _added -= listener;
    public override void RemoveAllListeners() => _added = null;

    public void Invoke(T1 first)
    {
        foreach (Delegate call in StoredCalls)
        {
            // A stored listener with a constant argument, or with none, is bound as a plain Action
            // and does not get the event's value.
            if (call is Action<T1> own) own(first);
            else ((Action)call)();
        }
        // Read only after the stored listeners have run, so one that they add is called in this
        // same round.
        _added?.Invoke(first);
    }

    /// <summary>For a value that a listener may correct at once: all hear of that next, so that nobody is left with the older one.</summary>
    internal void Tell(T1 value)
    {
        _latest = value;
        // A call from within a listener only leaves its value behind; the outer loop picks it up
        // once the present round is over.
        if (_isTelling) return;
        _isTelling = true;
        try
        {
            for (int corrections = 0; corrections <= MostCorrections; corrections++)
            {
                // Kept apart from _latest, which listeners may change during the round. Tell(5)
                // with a listener that answers Tell(3) gives a round with 5, then one with 3, and
                // stops there.
                T1 told = _latest;
                Invoke(told);
                if (EqualityComparer<T1>.Default.Equals(told, _latest)) return;
            }
            // Reached after 51 rounds, the first and 50 corrections, if the last one changed the
            // value too.
            Debug.LogError($"Listeners of an event change its value again and again; it stays at '{_latest}'");
        }
        finally
        {
            _isTelling = false;
        }
    }
}

public class EngineEvent<T1, T2> : EngineEventBase
{
    Action<T1, T2>? _added;

    /// <summary>
    /// The base class takes the parameter types for its method search from the type arguments of
    /// this delegate.
    /// </summary>
    private protected override Type DelegateType => typeof(Action<T1, T2>);

    public void AddListener(Action<T1, T2> listener) => _added += listener;
    public void RemoveListener(Action<T1, T2> listener) => _added -= listener;
    public override void RemoveAllListeners() => _added = null;

    public void Invoke(T1 first, T2 second)
    {
        foreach (Delegate call in StoredCalls)
        {
            if (call is Action<T1, T2> own) own(first, second);
            else ((Action)call)();
        }
        _added?.Invoke(first, second);
    }
}

public class EngineEvent<T1, T2, T3> : EngineEventBase
{
    Action<T1, T2, T3>? _added;

    private protected override Type DelegateType => typeof(Action<T1, T2, T3>);

    public void AddListener(Action<T1, T2, T3> listener) => _added += listener;
    /// <summary>
    /// Takes away one occurrence, the last, if the same listener was added several times.
    /// </summary>
    public void RemoveListener(Action<T1, T2, T3> listener) => _added -= listener;
    public override void RemoveAllListeners() => _added = null;

    public void Invoke(T1 first, T2 second, T3 third)
    {
        foreach (Delegate call in StoredCalls)
        {
            if (call is Action<T1, T2, T3> own) own(first, second, third);
            else ((Action)call)();
        }
        _added?.Invoke(first, second, third);
    }
}

public class EngineEvent<T1, T2, T3, T4> : EngineEventBase
{
    Action<T1, T2, T3, T4>? _added;

    private protected override Type DelegateType => typeof(Action<T1, T2, T3, T4>);

    public void AddListener(Action<T1, T2, T3, T4> listener) => _added += listener;
    public void RemoveListener(Action<T1, T2, T3, T4> listener) => _added -= listener;
    /// <summary>
    /// Listeners stored with the scene stay.
    /// </summary>
    public override void RemoveAllListeners() => _added = null;

    public void Invoke(T1 first, T2 second, T3 third, T4 fourth)
    {
        foreach (Delegate call in StoredCalls)
        {
            if (call is Action<T1, T2, T3, T4> own) own(first, second, third, fourth);
            else ((Action)call)();
        }
        _added?.Invoke(first, second, third, fourth);
    }
}
