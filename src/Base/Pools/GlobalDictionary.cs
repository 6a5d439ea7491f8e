using System;
using System.Collections.Generic;

namespace Morvek.Base;

/// <summary>A dictionary taken with <see cref="Get"/> for a short time and given back with <see cref="Dispose"/>. Any thread.</summary>
public sealed class GlobalDictionary<TKey, TValue> : Dictionary<TKey, TValue>, IDisposable where TKey : notnull
{
    const int MaxStackSize = 16;

    static readonly SpareStack<GlobalDictionary<TKey, TValue>> s_poolOnStack = new(MaxStackSize);
    public static readonly int ElementSize = GlobalBufferManager.SizeOfElement<TValue>();

    bool _dispose;

    static GlobalDictionary() => GlobalBufferManager.Register(ClearAll, static () => (typeof(TValue), GetTotalMemoryUsed()));

    GlobalDictionary() { }

    public static GlobalDictionary<TKey, TValue> Get()
    {
        GlobalDictionary<TKey, TValue> lease = s_poolOnStack.Take() ?? new GlobalDictionary<TKey, TValue>();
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
