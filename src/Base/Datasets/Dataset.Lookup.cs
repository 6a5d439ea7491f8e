using System;
using System.Collections.Generic;

namespace Morvek.Base;

partial class Dataset
{
    public Value? GetValue(string? name) => name != null && m_table != null && m_table.TryGetValue(name, out Value? entry) ? entry : null;

    public Value? GetValue(int index) => m_array != null && (uint)index < (uint)m_array.Count ? m_array[index] : null;

    public ValueView RawGet(string? name) => GetValue(name);
    public ValueView RawGet(int index) => GetValue(index);

    public bool TryGetValue(string? name, out SValue value) => Copy(GetValue(name), out value);
    public bool TryGetValue(int index, out SValue value) => Copy(GetValue(index), out value);

    static bool Copy(Value? entry, out SValue value)
    {
        value = entry?._value ?? default;
        return value.HasValue;
    }

    public bool Contains(string? name) => GetValue(name) is { HasValue: true };
    public bool Contains(int index) => GetValue(index) is { HasValue: true };

    /// <summary>Positions, empty ones included.</summary>
    public int GetArrayCount() => m_array?.Count ?? 0;
    public int GetTableCount() => m_table?.Count ?? 0;

    public List<string>? GetTableKeys() => m_table == null ? null : [.. m_table.Keys];

    /// <summary>Appends the names to a list, sorts the whole list when asked to, and tells its length.</summary>
    public int GetTableKeys(List<string>? keys, bool sort)
    {
        if (keys == null || m_table == null) return 0;
        keys.AddRange(m_table.Keys);
        if (sort) keys.Sort();
        return keys.Count;
    }

    /// <summary>
    /// Walks the array part, then the table part, each until the function answers false, and tells how often it answered true.
    /// It must not add or remove names.
    /// </summary>
    public int ForEach(Func<DatasetKey, ValueView, bool> func) => ForEach(func, static (func, key, view) => func(key, view));

    /// <inheritdoc cref="ForEach"/>
    public int ForEach<CTX>(CTX ctx, Func<CTX, DatasetKey, ValueView, bool> func)
    {
        int accepted = 0;
        for (int i = 0; i < GetArrayCount() && func(ctx, new DatasetKey(null, i), m_array![i]); i++) accepted++;
        if (m_table == null) return accepted;
        foreach ((string name, Value entry) in m_table)
        {
            if (!func(ctx, new DatasetKey(name, 0), entry)) break;
            accepted++;
        }
        return accepted;
    }
}
