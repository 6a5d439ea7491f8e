using System;
using System.Collections.Generic;

namespace Morvek.Base;

/// <summary>A dictionary taken with <see cref="Get"/> for a short time and given back with <see cref="Dispose"/>. Any thread.</summary>
public sealed class GlobalDictionary<TKey, TValue> : Dictionary<TKey, TValue>, IDisposable where TKey : notnull
{
    const int MaxStackSize = 16;

    static readonly List<GlobalDictionary<TKey, TValue>> _poolOnStack = [];
    public static readonly int ElementSize = GlobalBufferManager.SizeOfElement<TValue>();

    bool _dispose;

    static GlobalDictionary() => GlobalBufferManager.Register(ClearAll, static () => (typeof(TValue), GetTotalMemoryUsed()));

    GlobalDictionary() { }

    public static GlobalDictionary<TKey, TValue> Get()
    {
        lock (_poolOnStack)
        {
            if (_poolOnStack.Count == 0) return new GlobalDictionary<TKey, TValue>();
            GlobalDictionary<TKey, TValue> spare = _poolOnStack[^1];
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
            foreach (GlobalDictionary<TKey, TValue> spare in _poolOnStack) bytes += spare.Count * ElementSize;
            return bytes;
        }
    }
}
