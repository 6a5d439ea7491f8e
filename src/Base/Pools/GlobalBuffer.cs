using System;
using System.Collections.Generic;

namespace Morvek.Base;

/// <summary>A list taken with <see cref="Get"/> for a short time and given back with <see cref="Dispose"/>. Any thread.</summary>
public sealed class GlobalBuffer<T> : List<T>, IDisposable
{
    const int MaxStackSize = 8, MaxCapacity = 1024;

    static readonly List<GlobalBuffer<T>> _poolOnStack = [];
    public static readonly int ElementSize = GlobalBufferManager.SizeOfElement<T>();

    bool _dispose;

    static GlobalBuffer() => GlobalBufferManager.Register(ClearAll, static () => (typeof(T), GetTotalMemoryUsed()));

    GlobalBuffer() { }

    public static GlobalBuffer<T> Get()
    {
        lock (_poolOnStack)
        {
            if (_poolOnStack.Count == 0) return new GlobalBuffer<T>();
            GlobalBuffer<T> spare = _poolOnStack[^1];
            _poolOnStack.RemoveAt(_poolOnStack.Count - 1);
            spare._dispose = false;
            return spare;
        }
    }

    public void Dispose()
    {
        if (_dispose) return;
        _dispose = true;
        Clear();
        lock (_poolOnStack)
        {
            // One spare may stay large; every further one is cut.
            if (_poolOnStack.Count > 0 && Capacity > MaxCapacity + MaxCapacity / 2) Capacity = MaxCapacity;
            if (_poolOnStack.Count < MaxStackSize) _poolOnStack.Add(this);
        }
    }

    public static void ClearAll()
    {
        lock (_poolOnStack)
        {
            _poolOnStack.Clear();
            _poolOnStack.Capacity = 0;
        }
    }

    /// <summary>Bytes held by the spares; what is on lease does not count.</summary>
    public static int GetTotalMemoryUsed()
    {
        lock (_poolOnStack)
        {
            int bytes = 0;
            foreach (GlobalBuffer<T> spare in _poolOnStack) bytes += spare.Capacity * ElementSize;
            return bytes;
        }
    }

    public List<T> ToList()
    {
        var copy = new List<T>(Count);
        copy.AddRange(this);
        return copy;
    }

    public List<T>? CopyTo(List<T>? _out)
    {
        if (_out == null) return null;
        _out.Clear();
        _out.AddRange(this);
        return _out;
    }
}
