using System;
using System.Collections.Generic;

namespace Morvek.Base;

/// <summary>A set taken with <see cref="Get"/> for a short time and given back with <see cref="Dispose"/>. Any thread.</summary>
public sealed class GlobalHashSet<T> : HashSet<T>, IDisposable
{
    const int MaxStackSize = 16;

    static readonly SpareStack<GlobalHashSet<T>> s_poolOnStack = new(MaxStackSize);
    public static readonly int ElementSize = GlobalBufferManager.SizeOfElement<T>();

    bool _dispose;

    static GlobalHashSet() => GlobalBufferManager.Register(ClearAll, static () => (typeof(T), GetTotalMemoryUsed()));

    GlobalHashSet() { }

    public static GlobalHashSet<T> Get()
    {
        GlobalHashSet<T> lease = s_poolOnStack.Take() ?? new GlobalHashSet<T>();
        lease._dispose = false;
        return lease;
    }

    public void Dispose()
    {
        if (_dispose) return;
        _dispose = true;
        Clear();
        s_poolOnStack.Give(this);
    }

    public static void ClearAll() => s_poolOnStack.Clear();

    /// <summary>Bytes of elements held by the spares, which are empty.</summary>
    public static int GetTotalMemoryUsed() => s_poolOnStack.Sum(static spare => spare.Count * ElementSize);
}
