using System;
using System.Collections.Generic;

namespace Morvek.Base;

/// <inheritdoc cref="BetterEvent"/>
public struct BetterEvent<T1, T2, T3>
{
    ListenerList<Action<T1, T2, T3>> _listeners;

    public readonly int count => _listeners.Count;

    public static BetterEvent<T1, T2, T3> operator +(BetterEvent<T1, T2, T3> lhs, Action<T1, T2, T3>? rhs)
    {
        lhs._listeners.Add(rhs);
        return lhs;
    }

    public static BetterEvent<T1, T2, T3> operator -(BetterEvent<T1, T2, T3> lhs, Action<T1, T2, T3>? rhs)
    {
        lhs._listeners.Remove(rhs);
        return lhs;
    }

    public static implicit operator bool(BetterEvent<T1, T2, T3> exists) => exists.count > 0;

    public void Invoke(T1 arg1, T2 arg2, T3 arg3)
    {
        if (_listeners.All == null) return;
        List<Action<T1, T2, T3>?> listeners = _listeners.BeginPass();
        try
        {
            int count = listeners.Count;
            for (int i = 0; i < count; i++)
            {
                Action<T1, T2, T3>? listener = listeners[i];
                try
                {
                    listener?.Invoke(arg1, arg2, arg3);
                }
                catch (Exception e)
                {
                    ULogFile.Shared.instance.LogException(e);
                }
            }
        }
        finally
        {
            _listeners.EndPass(listeners);
        }
    }

    public void Reset() => _listeners = default;

    /// <summary>Makes the listener the only one of this event; copies of the event keep theirs.</summary>
    public void Set(Action<T1, T2, T3>? e)
    {
        Reset();
        _listeners.Add(e);
    }

    /// <summary>Adds the listeners of the other event.</summary>
    public void Combine(BetterEvent<T1, T2, T3> e) => _listeners.Append(e._listeners.All);

    /// <summary>The list itself, not a copy; null before the first listener. Entries removed during a pass are null.</summary>
    public readonly List<Action<T1, T2, T3>?>? GetInvocationList() => _listeners.All;
}
