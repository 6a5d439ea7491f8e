using System;
using System.Collections.Generic;

namespace Morvek.Base;

/// <summary>A list taken with <see cref="Get"/> for a short time and given back with <see cref="Dispose"/>. Any thread.</summary>
public sealed class GlobalBuffer<T> : List<T>, IDisposable
{
    const int MaxStackSize = 8, MaxCapacity = 1024;

    static readonly SpareStack<GlobalBuffer<T>> s_poolOnStack = new(MaxStackSize);
    public static readonly int ElementSize = GlobalBufferManager.SizeOfElement<T>();

    bool _dispose;

    static GlobalBuffer() => GlobalBufferManager.Register(ClearAll, static () => (typeof(T), GetTotalMemoryUsed()));

    GlobalBuffer() { }

    public static GlobalBuffer<T> Get()
    {
        GlobalBuffer<T> lease = s_poolOnStack.Take() ?? new GlobalBuffer<T>();
        lease._dispose = false;
        return lease;
    }

    public void Dispose()
    {
        if (_dispose) return;
        _dispose = true;
        Clear();
        // One spare may stay large; every further one is cut.
        if (!s_poolOnStack.IsEmpty && Capacity > MaxCapacity + MaxCapacity / 2) Capacity = MaxCapacity;
        s_poolOnStack.Give(this);
    }

    public static void ClearAll() => s_poolOnStack.Clear();

    /// <summary>Bytes held by the spares; what is on lease does not count.</summary>
    public static int GetTotalMemoryUsed() => s_poolOnStack.Sum(static spare => spare.Capacity * ElementSize);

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
