using System;
using System.Collections.Generic;

namespace Morvek.Base;

/// <summary>A set taken with <see cref="Get"/> for a short time and given back with <see cref="Dispose"/>. Any thread.</summary>
public sealed class GlobalHashSet<T> : HashSet<T>, IDisposable
{
    const int MaxStackSize = 16;

    static readonly List<GlobalHashSet<T>> _poolOnStack = [];
    public static readonly int ElementSize = GlobalBufferManager.SizeOfElement<T>();

    bool _dispose;

    static GlobalHashSet() => GlobalBufferManager.Register(ClearAll, static () => (typeof(T), GetTotalMemoryUsed()));

    GlobalHashSet() { }

    public static GlobalHashSet<T> Get()
    {
        lock (_poolOnStack)
        {
            if (_poolOnStack.Count == 0) return new GlobalHashSet<T>();
            GlobalHashSet<T> spare = _poolOnStack[^1];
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

    /// <summary>Bytes of elements held by the spares, which are empty.</summary>
    public static int GetTotalMemoryUsed()
    {
        lock (_poolOnStack)
        {
            int bytes = 0;
            foreach (GlobalHashSet<T> spare in _poolOnStack) bytes += spare.Count * ElementSize;
            return bytes;
        }
    }
}
