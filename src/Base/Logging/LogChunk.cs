using System;
using System.Collections.Generic;

namespace Morvek.Base;

/// <summary>Some entries in a row, as the bytes that the file gets.</summary>
sealed class LogChunk(int size)
{
    public const int UsualSize = 64 << 10;

    readonly byte[] m_bytes = GC.AllocateUninitializedArray<byte>(Math.Max(size, UsualSize));
    readonly List<int> m_ends = [];
    int m_length, m_written, m_writtenEntries;

    public int Size => m_bytes.Length;
    public int EntryCount => m_ends.Count;
    public bool IsWritten => m_written == m_length;
    public ReadOnlySpan<byte> Unwritten => m_bytes.AsSpan(m_written..m_length);
    public ReadOnlySpan<byte> NextEntry => m_bytes.AsSpan(m_written..m_ends[m_writtenEntries]);

    /// <summary>False when the entry does not fit.</summary>
    public bool TryAdd(ReadOnlySpan<byte> entry)
    {
        if (!entry.TryCopyTo(m_bytes.AsSpan(m_length))) return false;
        m_length += entry.Length;
        m_ends.Add(m_length);
        return true;
    }

    /// <summary>Marks the next bytes as written: everything, or one entry.</summary>
    public void MarkWritten(int bytes)
    {
        m_written += bytes;
        while (m_writtenEntries < m_ends.Count && m_ends[m_writtenEntries] <= m_written) m_writtenEntries++;
    }

    public void Clear()
    {
        m_ends.Clear();
        m_length = m_written = m_writtenEntries = 0;
    }
}
