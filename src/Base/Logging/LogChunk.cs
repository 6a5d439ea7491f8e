using System;
using System.Collections.Generic;
using System.Text;

namespace Morvek.Base;

/// <summary>Some entries in a row, as the bytes that the file gets.</summary>
sealed class LogChunk(int size)
{
    public const int UsualSize = 64 << 10;

    /// <summary>Room for time, frame and line breaks around a text.</summary>
    const int Frame = 64;

    static readonly byte[] s_newLine = Encoding.UTF8.GetBytes(Environment.NewLine);

    readonly byte[] m_bytes = new byte[Math.Max(size, UsualSize)];
    readonly List<int> m_ends = [];
    int m_length, m_written, m_writtenEntries;

    public int Size => m_bytes.Length;
    public int EntryCount => m_ends.Count;
    public bool IsWritten => m_written == m_length;
    public ReadOnlySpan<byte> Unwritten => m_bytes.AsSpan(m_written..m_length);
    public ReadOnlySpan<byte> NextEntry => m_bytes.AsSpan(m_written..m_ends[m_writtenEntries]);

    public static int SizeOf(ReadOnlySpan<char> text) => Frame + Encoding.UTF8.GetByteCount(text);

    /// <summary>False when the entry does not fit.</summary>
    public bool TryAdd(ReadOnlySpan<char> text, in LogFile.Timestamp timestamp)
    {
        int room = m_bytes.Length - m_length;
        // To count the bytes of a text takes as long as to write them, and only matters near the end.
        if (room < Frame + 3L * text.Length && room < SizeOf(text)) return false;
        Append("<"u8);
        Append(timestamp.formatedDateTime);
        Append(">: "u8);
        if (timestamp.frameCount >= 0) AppendFrame(timestamp.frameCount);
        Append(s_newLine);
        Append(text);
        Append(s_newLine);
        Append(s_newLine);
        m_ends.Add(m_length);
        return true;
    }

    void AppendFrame(int frameCount)
    {
        Append("(frame:"u8);
        frameCount.TryFormat(m_bytes.AsSpan(m_length), out int digits);
        m_length += digits;
        Append(")"u8);
    }

    void Append(ReadOnlySpan<char> text) => m_length += Encoding.UTF8.GetBytes(text, m_bytes.AsSpan(m_length));

    void Append(ReadOnlySpan<byte> utf8)
    {
        utf8.CopyTo(m_bytes.AsSpan(m_length));
        m_length += utf8.Length;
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
