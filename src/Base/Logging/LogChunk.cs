using System;
using System.Collections.Generic;
using System.Threading;

namespace Morvek.Base;

/// <summary>Some entries in a row, as the bytes that the file gets. Chunks are lent and come back.</summary>
sealed class LogChunk
{
    public const int UsualSize = 32 << 10;

    const int MaxSpares = 64;

    readonly record struct Mark(int End, LogFile.Group Group, long Time);

    static readonly Lock s_lock = new();
    static readonly Stack<LogChunk> s_spares = new();

    readonly byte[] m_bytes;
    readonly List<Mark> m_marks = [];
    int m_length, m_read, m_next;

    LogChunk(int size) => m_bytes = GC.AllocateUninitializedArray<byte>(size);

    public int Size => m_bytes.Length;
    public int EntryCount => m_marks.Count;
    public bool IsRead => m_read == m_length;
    public ReadOnlySpan<byte> Unread => m_bytes.AsSpan(m_read..m_length);
    public ReadOnlySpan<byte> NextEntry => m_bytes.AsSpan(m_read..m_marks[m_next].End);
    public LogFile.Group NextGroup => m_marks[m_next].Group;
    public long NextTime => m_marks[m_next].Time;

    /// <summary>An empty chunk with room for at least one entry of this size.</summary>
    public static LogChunk Rent(int bytes)
    {
        if (bytes > UsualSize) return new LogChunk(bytes);
        lock (s_lock) return s_spares.TryPop(out LogChunk? spare) ? spare : new LogChunk(UsualSize);
    }

    public void Return()
    {
        if (Size != UsualSize) return;
        m_marks.Clear();
        m_length = m_read = m_next = 0;
        lock (s_lock)
        {
            if (s_spares.Count < MaxSpares) s_spares.Push(this);
        }
    }

    /// <summary>False when the entry does not fit.</summary>
    public bool TryAdd(ReadOnlySpan<byte> entry, LogFile.Group group, long time)
    {
        if (!entry.TryCopyTo(m_bytes.AsSpan(m_length))) return false;
        m_length += entry.Length;
        m_marks.Add(new Mark(m_length, group, time));
        return true;
    }

    /// <summary>Goes on behind the next bytes: everything, or one entry.</summary>
    public void Skip(int bytes)
    {
        m_read += bytes;
        while (m_next < m_marks.Count && m_marks[m_next].End <= m_read) m_next++;
    }
}
