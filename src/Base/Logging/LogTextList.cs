using System;
using System.Collections.Generic;

namespace Morvek.Base;

/// <summary>Entries that wait for their file. Whoever uses the list locks it.</summary>
sealed class LogTextList
{
    const int MaxSpares = 32;

    readonly Queue<LogChunk> m_chunks = new();
    readonly Stack<LogChunk> m_spares = new();
    LogChunk? m_last;
    /// <summary>The chunk that is being written. It stays until all of it is in the file.</summary>
    LogChunk? m_inWork;
    int m_lost;

    /// <summary>How many chunks <see cref="Next"/> has to give until all entries so far are written.</summary>
    public int ChunkCount => m_chunks.Count + (m_inWork is { IsWritten: false } ? 1 : 0) + (m_lost > 0 ? 1 : 0);

    /// <summary>Memory that the waiting entries take.</summary>
    public long Bytes { get; private set; }

    public void Add(ReadOnlySpan<byte> entry)
    {
        while (m_last == null || !m_last.TryAdd(entry)) AddChunk(entry.Length);
    }

    void AddChunk(int bytes)
    {
        m_last = bytes <= LogChunk.UsualSize && m_spares.TryPop(out LogChunk? spare) ? spare : new LogChunk(bytes);
        m_chunks.Enqueue(m_last);
        Bytes += m_last.Size;
    }

    /// <summary>What is to be written next: the same chunk again until it is written.</summary>
    public LogChunk? Next()
    {
        if (m_inWork is { IsWritten: false }) return m_inWork;
        if (m_inWork != null) Recycle(m_inWork);
        m_inWork = m_lost > 0 ? LossNotice() : Take();
        return m_inWork;
    }

    LogChunk? Take()
    {
        if (!m_chunks.TryDequeue(out LogChunk? chunk)) return null;
        Bytes -= chunk.Size;
        if (chunk == m_last) m_last = null;
        return chunk;
    }

    void Recycle(LogChunk chunk)
    {
        if (chunk.Size != LogChunk.UsualSize || m_spares.Count == MaxSpares) return;
        chunk.Clear();
        m_spares.Push(chunk);
    }

    public void DropOldest() => m_lost += Take()?.EntryCount ?? 0;

    LogChunk LossNotice()
    {
        var notice = new LogEntry();
        notice.Text.AppendFormat("{0} entries are missing here: the file could not be written.", m_lost);
        notice.End();
        var chunk = new LogChunk(notice.Text.Length);
        chunk.TryAdd(notice.Text.Text);
        notice.Dispose();
        m_lost = 0;
        return chunk;
    }
}
