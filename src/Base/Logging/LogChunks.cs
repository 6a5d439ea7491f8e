using System;
using System.Collections.Generic;

namespace Morvek.Base;

/// <summary>Entries that wait, in the order in which they came.</summary>
sealed class LogChunks
{
    readonly Queue<LogChunk> m_chunks = new();
    LogChunk? m_last;

    public bool IsEmpty => m_chunks.Count == 0;
    public int Count => m_chunks.Count;

    /// <summary>Memory that the entries take.</summary>
    public int Bytes { get; private set; }

    public void Add(ReadOnlySpan<byte> entry, LogFile.Group group, long time)
    {
        while (m_last == null || !m_last.TryAdd(entry, group, time))
        {
            m_last = LogChunk.Rent(entry.Length);
            m_chunks.Enqueue(m_last);
            Bytes += m_last.Size;
        }
    }

    public LogChunk? Take()
    {
        if (!m_chunks.TryDequeue(out LogChunk? chunk)) return null;
        Bytes -= chunk.Size;
        if (chunk == m_last) m_last = null;
        return chunk;
    }
}
