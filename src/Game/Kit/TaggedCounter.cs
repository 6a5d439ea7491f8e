using System;
using System.Collections.Generic;

namespace Morvek.Core;

/// <summary>Counts by tag; those of the tags 0 to 31 never make garbage.</summary>
public sealed class TaggedCounter
{
    bool m_dirty;
    readonly int[] m_arrayPart = new int[32];
    Dictionary<int, int>? m_hashPart;

    bool IsInArray(int tag) => (uint)tag < (uint)m_arrayPart.Length;

    /// <summary>Gives the new count.</summary>
    public int Add(int tag)
    {
        m_dirty = true;
        if (IsInArray(tag)) return ++m_arrayPart[tag];
        m_hashPart ??= [];
        return m_hashPart[tag] = m_hashPart.GetValueOrDefault(tag) + 1;
    }

    /// <summary>Gives the new count, or -1 when there was nothing to take away.</summary>
    public int Remove(int tag)
    {
        int left = Get(tag) - 1;
        if (left < 0) return -1;
        m_dirty = true;
        if (IsInArray(tag)) m_arrayPart[tag] = left;
        else if (left == 0) m_hashPart!.Remove(tag);
        else m_hashPart![tag] = left;
        return left;
    }

    /// <summary>-1 for a tag beyond 31 that was never counted.</summary>
    public int Get(int tag) => IsInArray(tag) ? m_arrayPart[tag] : m_hashPart != null && m_hashPart.TryGetValue(tag, out int count) ? count : -1;

    public void Clear(int tag)
    {
        if (IsInArray(tag)) m_arrayPart[tag] = 0;
        else m_hashPart?.Remove(tag);
    }

    public void ClearAll()
    {
        if (!m_dirty) return;
        m_dirty = false;
        Array.Clear(m_arrayPart);
        m_hashPart?.Clear();
    }

    public int GetTotalCount()
    {
        int total = 0;
        foreach (int count in m_arrayPart) total += count;
        if (m_hashPart == null) return total;
        foreach (int count in m_hashPart.Values) total += count;
        return total;
    }
}
