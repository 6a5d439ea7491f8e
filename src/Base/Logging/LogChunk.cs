using System;
using System.Collections.Generic;
using System.Threading;

namespace Morvek.Base;

/// <summary>
/// A buffer with some log entries in a row, as the bytes that the file gets. Buffers are reused, see <see cref="Rent"/> and <see cref="Return"/>.
/// </summary>
sealed class LogChunk
{
    public const int UsualSize = 32 << 10;

    const int MaxSpares = 64;

    readonly record struct Mark(int End, LogGroup Group, long Time);

    static readonly Lock s_lock = new();
    static readonly Stack<LogChunk> s_spares = new();

    readonly byte[] _bytes;
    readonly List<Mark> _marks = [];
    int _length, _read, _next;

    LogChunk(int size) => _bytes = GC.AllocateUninitializedArray<byte>(size);

    public int Size => _bytes.Length;
    public int EntryCount => _marks.Count;
    public bool IsRead => _read == _length;
    public ReadOnlySpan<byte> Unread => _bytes.AsSpan(_read.._length);
    public ReadOnlySpan<byte> NextEntry => _bytes.AsSpan(_read.._marks[_next].End);
    public LogGroup NextGroup => _marks[_next].Group;
    public long NextTime => _marks[_next].Time;

    /// <summary>An empty chunk with room for at least one entry of this size.</summary>
    public static LogChunk Rent(int bytes)
    {
        if (bytes > UsualSize) return new LogChunk(bytes);
        lock (s_lock) return s_spares.TryPop(out LogChunk? spare) ? spare : new LogChunk(UsualSize);
    }

    public void Return()
    {
        if (Size != UsualSize) return;
        _marks.Clear();
        _length = _read = _next = 0;
        lock (s_lock)
        {
            if (s_spares.Count < MaxSpares) s_spares.Push(this);
        }
    }

    /// <summary>False when the entry does not fit.</summary>
    public bool TryAdd(ReadOnlySpan<byte> entry, LogGroup group, long time)
    {
        if (!entry.TryCopyTo(_bytes.AsSpan(_length))) return false;
        _length += entry.Length;
        _marks.Add(new Mark(_length, group, time));
        return true;
    }

    /// <summary>Marks the next bytes as read: all that are left, or one entry.</summary>
    public void Skip(int bytes)
    {
        _read += bytes;
        while (_next < _marks.Count && _marks[_next].End <= _read) _next++;
    }
}
