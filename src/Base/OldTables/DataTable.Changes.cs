using System.Collections.Generic;

namespace Morvek.Base;

public sealed partial class DataTable
{
    /// <summary>Writes into the entry of that name, which stays the same object, or makes one.</summary>
    public void Set<T>(string name, T? value)
    {
        if (m_table?.GetValueOrDefault(name) is { } entry) Writer<T>.invoke(entry, value);
        else Add(name, value);
    }

    /// <summary>False when the name exists.</summary>
    public bool Add<T>(string name, T? value)
    {
        m_table ??= [];
        if (m_table.ContainsKey(name)) return false;
        var entry = new Value();
        Writer<T>.invoke(entry, value);
        m_table.Add(name, entry);
        return true;
    }

    /// <summary>Grows the array part as far as needed; false for a negative index.</summary>
    public bool Set<T>(int index, T? value)
    {
        if (index < 0) return false;
        m_array ??= [];
        while (m_array.Count <= index) m_array.Add(null);
        Value? entry = m_array[index];
        if (entry == null || entry == m_defaultValue) m_array[index] = entry = new Value();
        Writer<T>.invoke(entry, value);
        return true;
    }

    /// <summary>The same as <see cref="Set{T}(int, T)"/>: an entry that exists is overwritten.</summary>
    public bool Add<T>(int index, T? value) => Set(index, value);

    public bool Remove(string name) => m_table != null && m_table.Remove(name);

    /// <summary>Empties the slot; the others keep their places.</summary>
    public bool Remove(int index)
    {
        if (m_array == null || index >= m_array.Count) return false;
        m_array[index] = m_defaultValue;
        return true;
    }

    /// <summary>Makes room for that many slots, or gives spare room back when there is enough.</summary>
    public void SetArrayCapacity(int size)
    {
        m_array ??= [];
        if (m_array.Capacity < size) m_array.Capacity = size;
        else m_array.TrimExcess();
    }

    /// <summary>Empty slots count.</summary>
    public int GetArrayCount() => m_array?.Count ?? 0;

    public int GetTableCount() => m_table?.Count ?? 0;

    /// <summary>Null when nothing was ever written by name.</summary>
    public List<string>? GetTableKeys() => m_table == null ? null : [.. m_table.Keys];

    public void ClearArray() => m_array?.Clear();
    public void ClearTable() => m_table?.Clear();

    public void Clear()
    {
        m_array?.Clear();
        m_array?.TrimExcess();
        m_table?.Clear();
    }

    /// <summary>
    /// One line per entry, nested tables indented. Not the general text: as user data a table may well hold itself, and would never end.
    /// </summary>
    public new string ToString() => ToString(0);

    internal string ToString(int level) => TableText.Write(m_table, m_array, level);
}
