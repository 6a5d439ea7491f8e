using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>The listeners that are stored with a scene. They are called before those that were added at run time.</summary>
public abstract class EngineEventBase
{
    [Stored] List<StoredListener> _listeners = [];
    Delegate[]? _calls;

    /// <summary>Listeners added at run time do not count.</summary>
    public int storedListenerCount => _listeners.Count;

    /// <summary>Takes away those that were added at run time.</summary>
    public abstract void RemoveAllListeners();

    private protected abstract Type DelegateType { get; }

    /// <summary>Bound at the first call, when everything that the scene refers to is there.</summary>
    private protected Delegate[] StoredCalls => _calls ??= Bind();

    internal void Add(StoredListener listener)
    {
        _listeners.Add(listener);
        _calls = null;
    }

    void OnAfterDeserialize() => _calls = null;

    Delegate[] Bind()
    {
        if (_listeners.Count == 0) return [];
        Type[] arguments = DelegateType.GenericTypeArguments;
        var calls = new List<Delegate>();
        foreach (StoredListener listener in _listeners)
        {
            if (listener.Bind(DelegateType, arguments) is { } call) calls.Add(call);
        }
        return [.. calls];
    }
}
