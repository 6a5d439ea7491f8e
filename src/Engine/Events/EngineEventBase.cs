using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>The listeners that are stored with a scene. They are called before those that were added at run time.</summary>
public abstract class EngineEventBase
{
    [Stored] List<StoredListener> _listeners = [];
    BoundListener[]? _calls;
    NestedCalls _nested;

    /// <summary>Listeners added at run time do not count.</summary>
    public int storedListenerCount => _listeners.Count;

    /// <summary>Takes away those that were added at run time.</summary>
    public abstract void RemoveAllListeners();

    private protected abstract Type DelegateType { get; }

    /// <summary>Bound at the first call, when everything that the scene refers to is there. Targets that are gone by their turn are passed over.</summary>
    private protected LiveCalls StoredCalls
    {
        get
        {
            _calls ??= Bind();
            return _calls.Length > 0 && _nested.TryBegin("An event", _calls[0].Target) ? new LiveCalls(this, _calls) : default;
        }
    }

    internal void Add(StoredListener listener)
    {
        _listeners.Add(listener);
        _calls = null;
    }

    void OnAfterDeserialize() => _calls = null;

    BoundListener[] Bind()
    {
        if (_listeners.Count == 0) return [];
        Type[] arguments = DelegateType.GenericTypeArguments;
        var calls = new List<BoundListener>();
        foreach (StoredListener listener in _listeners)
        {
            if (listener.Bind(DelegateType, arguments, out EngineObject? called) is { } call) calls.Add(new BoundListener(called!, call));
        }
        return [.. calls];
    }

    private protected readonly record struct BoundListener(EngineObject Target, Delegate Call);

    /// <summary>By default there are none.</summary>
    private protected struct LiveCalls(EngineEventBase? owner, BoundListener[]? calls) : IDisposable
    {
        int _next;

        public Delegate Current { get; private set; } = null!;

        public readonly LiveCalls GetEnumerator() => this;

        public bool MoveNext()
        {
            while (_next < calls?.Length)
            {
                BoundListener listener = calls[_next++];
                if (!listener.Target) continue;
                Current = listener.Call;
                return true;
            }
            return false;
        }

        public readonly void Dispose() => owner?._nested.End();
    }
}
