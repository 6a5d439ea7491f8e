using System;
using System.Collections.Generic;

namespace Morvek.Base;

/// <summary>A set taken with <see cref="Get"/> for a short time and given back with <see cref="Dispose"/>. Any thread.</summary>
public sealed class GlobalHashSet<T> : HashSet<T>, IDisposable
{
    const int MaxStackSize = 16;

    static readonly SpareStack<GlobalHashSet<T>> _poolOnStack = new(MaxStackSize);
    public static readonly int ElementSize = GlobalBufferManager.SizeOfElement<T>();

    bool _dispose;

    static GlobalHashSet() => GlobalBufferManager.Register(ClearAll, static () => (typeof(T), GetTotalMemoryUsed()));

    GlobalHashSet() { }

    public static GlobalHashSet<T> Get()
    {
        GlobalHashSet<T> lease = _poolOnStack.Take() ?? new GlobalHashSet<T>();
        lease._dispose = false;
        return lease;
    }

    public void Dispose()
    {
        if (_dispose) return;
        _dispose = true;
        Clear();
        _poolOnStack.Give(this);
    }

    public static void ClearAll() => _poolOnStack.Clear();

    /// <summary>Bytes of elements held by the spares, which are empty.</summary>
    public static int GetTotalMemoryUsed() => _poolOnStack.Sum(static spare => spare.Count * ElementSize);
}
