using System;
using System.Collections.Generic;

namespace Morvek.Base;

/// <inheritdoc cref="BetterEvent"/>
public struct BetterEvent<T>
{
    ListenerList<Action<T>> _listeners;

    public readonly int count => _listeners.Count;

    public static BetterEvent<T> operator +(BetterEvent<T> lhs, Action<T>? rhs)
    {
        lhs._listeners.Add(rhs);
        return lhs;
    }

    public static BetterEvent<T> operator -(BetterEvent<T> lhs, Action<T>? rhs)
    {
        lhs._listeners.Remove(rhs);
        return lhs;
    }

    public static implicit operator bool(BetterEvent<T> exists) => exists.count > 0;

    public void Invoke(T arg)
    {
        if (_listeners.All == null) return;
        List<Action<T>?> listeners = _listeners.BeginPass();
        try
        {
            int count = listeners.Count;
            for (int i = 0; i < count; i++)
            {
                Action<T>? listener = listeners[i];
                try
                {
                    listener?.Invoke(arg);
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
    public void Set(Action<T>? e)
    {
        Reset();
        _listeners.Add(e);
    }

    /// <summary>Adds the listeners of the other event.</summary>
    public void Combine(BetterEvent<T> e) => _listeners.Append(e._listeners.All);

    /// <summary>The list itself, not a copy; null before the first listener. Entries removed during a pass are null.</summary>
    public readonly List<Action<T>?>? GetInvocationList() => _listeners.All;
}
