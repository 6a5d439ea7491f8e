using System;
using System.Collections.Generic;

namespace Morvek.Base;

/// <summary>
/// A multicast event that is a plain field of its owner: <c>onChanged += listener</c>. Listeners may come and go, and may
/// raise the event again, while it is being raised; the ones added meanwhile are first called by the next pass. A failing
/// listener is logged and stops nothing. Copies share one list of listeners once it exists.
/// </summary>
public struct BetterEvent
{
    ListenerList<Action> _listeners;

    public readonly int count => _listeners.Count;

    public static BetterEvent operator +(BetterEvent lhs, Action? rhs)
    {
        lhs._listeners.Add(rhs);
        return lhs;
    }

    public static BetterEvent operator -(BetterEvent lhs, Action? rhs)
    {
        lhs._listeners.Remove(rhs);
        return lhs;
    }

    public static implicit operator bool(BetterEvent exists) => exists.count > 0;

    public void Invoke()
    {
        if (_listeners.All == null) return;
        List<Action?> listeners = _listeners.BeginPass();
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
            _listeners.EndPass(listeners);
        }
    }

    public void Reset() => _listeners = default;

    /// <summary>Makes the listener the only one of this event; copies of the event keep theirs.</summary>
    public void Set(Action? e)
    {
        Reset();
        _listeners.Add(e);
    }

    /// <summary>Adds the listeners of the other event.</summary>
    public void Combine(BetterEvent e) => _listeners.Append(e._listeners.All);

    /// <summary>The list itself, not a copy; null before the first listener. Entries removed during a pass are null.</summary>
    public readonly List<Action?>? GetInvocationList() => _listeners.All;
}
