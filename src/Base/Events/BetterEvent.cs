using System;
using System.Collections.Generic;
using Morvek.Generators;

namespace Morvek.Base;

/// <summary>
/// A multicast event that is a plain field of its owner: <c>onChanged += listener</c>. Listeners may come and go, and may
/// raise the event again, while it is being raised; the ones added meanwhile are first called by the next pass. A failing
/// listener is logged and stops nothing. Copies share one list of listeners once it exists.
/// </summary>
public struct BetterEvent
{
    ListenerList<Action>? _listeners;

    public readonly int count => _listeners?.Count ?? 0;

    public static BetterEvent operator +(BetterEvent lhs, Action? rhs)
    {
        ListenerList<Action>.Join(ref lhs._listeners, rhs);
        return lhs;
    }

    public static BetterEvent operator -(BetterEvent lhs, Action? rhs)
    {
        lhs._listeners?.Leave(rhs);
        return lhs;
    }

    public static implicit operator bool(BetterEvent exists) => exists.count > 0;

    public readonly void Invoke()
    {
        if (_listeners is not { } listeners) return;
        listeners.BeginPass();
        try
        {
            int count = listeners.Count;
            for (int i = 0; i < count; i++)
            {
                Action? listener = listeners[i];
                try
                {
                    listener?.Invoke();
                }
                catch (Exception e)
                {
                    ULogFile.Shared.instance.LogException(e);
                }
            }
        }
        finally
        {
            listeners.EndPass();
        }
    }

    public void Reset() => _listeners = null;

    /// <summary>Makes the listener the only one of this event; copies of the event keep theirs.</summary>
    public void Set(Action? e)
    {
        Reset();
        ListenerList<Action>.Join(ref _listeners, e);
    }

    /// <summary>Adds the listeners of the other event.</summary>
    public void Combine(BetterEvent e) => ListenerList<Action>.Join(ref _listeners, e._listeners);

    /// <summary>The list itself, not a copy; null before the first listener. Entries removed during a pass are null.</summary>
    public readonly List<Action?>? GetInvocationList() => _listeners;
}

/// <inheritdoc cref="BetterEvent"/>
[Overloads(4)]
public struct BetterEvent<T1>
{
    ListenerList<Action<T1>>? _listeners;

    public readonly int count => _listeners?.Count ?? 0;

    public static BetterEvent<T1> operator +(BetterEvent<T1> lhs, Action<T1>? rhs)
    {
        ListenerList<Action<T1>>.Join(ref lhs._listeners, rhs);
        return lhs;
    }

    public static BetterEvent<T1> operator -(BetterEvent<T1> lhs, Action<T1>? rhs)
    {
        lhs._listeners?.Leave(rhs);
        return lhs;
    }

    public static implicit operator bool(BetterEvent<T1> exists) => exists.count > 0;

    public readonly void Invoke(T1 arg1)
    {
        if (_listeners is not { } listeners) return;
        listeners.BeginPass();
        try
        {
            int count = listeners.Count;
            for (int i = 0; i < count; i++)
            {
                Action<T1>? listener = listeners[i];
                try
                {
                    listener?.Invoke(arg1);
                }
                catch (Exception e)
                {
                    ULogFile.Shared.instance.LogException(e);
                }
            }
        }
        finally
        {
            listeners.EndPass();
        }
    }

    public void Reset() => _listeners = null;

    /// <summary>Makes the listener the only one of this event; copies of the event keep theirs.</summary>
    public void Set(Action<T1>? e)
    {
        Reset();
        ListenerList<Action<T1>>.Join(ref _listeners, e);
    }

    /// <summary>Adds the listeners of the other event.</summary>
    public void Combine(BetterEvent<T1> e) => ListenerList<Action<T1>>.Join(ref _listeners, e._listeners);

    /// <summary>The list itself, not a copy; null before the first listener. Entries removed during a pass are null.</summary>
    public readonly List<Action<T1>?>? GetInvocationList() => _listeners;
}
