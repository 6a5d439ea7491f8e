using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>The listeners that are stored with a scene. They are called before those that were added at run time.</summary>
public abstract class EngineEventBase
{
    /// <summary>An event may lead to itself again, but the events of a scene can also lead in a circle.</summary>
    const int MostNestedCalls = 50;

    [Stored] List<StoredListener> _listeners = [];
    BoundListener[]? _calls;
    int _nestedCalls;
    bool _isCircle;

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
            if (_calls.Length == 0 || _isCircle) return default;
            if (_nestedCalls < MostNestedCalls) return new LiveCalls(this);
            _isCircle = true;
            Debug.LogError($"An event calls itself without end, through {_calls[0].Target}. It is left at that");
            return default;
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

    private protected struct LiveCalls : IDisposable
    {
        readonly EngineEventBase? _owner;
        readonly BoundListener[]? _calls;
        int _next;

        internal LiveCalls(EngineEventBase owner)
        {
            (_owner, _calls) = (owner, owner._calls);
            owner._nestedCalls++;
        }

        public Delegate Current { get; private set; } = null!;

        public readonly LiveCalls GetEnumerator() => this;

        public bool MoveNext()
        {
            while (_next < _calls?.Length)
            {
                BoundListener listener = _calls[_next++];
                if (!listener.Target) continue;
                Current = listener.Call;
                return true;
            }
            return false;
        }

        public readonly void Dispose()
        {
            if (_owner != null && --_owner._nestedCalls == 0) _owner._isCircle = false;
        }
    }
}
