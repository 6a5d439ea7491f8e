using System;
using System.Diagnostics;
using System.Threading;

namespace Morvek.Base;

/// <summary>
/// The entries that one thread made and the <see cref="LogWriter"/> has not collected. Each thread has its own, so that none waits for another
/// to log.
/// </summary>
sealed class ThreadEntries
{
    const int MaxBytes = 2 << 20;

    readonly Thread _thread = Thread.CurrentThread;
    readonly Lock _lock = new();
    readonly LogChunks _added = new();
    /// <summary>Belongs to whoever holds the lock of the writer.</summary>
    LogChunk? _collected;

    /// <summary>Whether the thread has ended and left nothing.</summary>
    public bool IsOver => !_thread.IsAlive && NextTime == long.MaxValue;

    /// <summary>Adds an entry of the calling thread. False when so much waits that the thread should help to write.</summary>
    /// <param name="entry">The bytes that the file gets.</param>
    /// <param name="group">Whose file that is.</param>
    /// <param name="isFirst">The writer does not know yet that something waits.</param>
    public bool Add(ReadOnlySpan<byte> entry, LogGroup group, out bool isFirst)
    {
        lock (_lock)
        {
            isFirst = _added.IsEmpty;
            // Taken inside the lock: who reads the clock and then asks for older entries gets all of them.
            _added.Add(entry, group, Stopwatch.GetTimestamp());
            return _added.Bytes < MaxBytes;
        }
    }

    /// <summary>When the next entry to collect was made; the largest number when there is none.</summary>
    public long NextTime
    {
        get
        {
            if (_collected == null)
            {
                lock (_lock) _collected = _added.Take();
            }
            return _collected?.NextTime ?? long.MaxValue;
        }
    }

    /// <summary>Gives the length of the entry.</summary>
    public int MoveNextToGroup()
    {
        ReadOnlySpan<byte> entry = _collected!.NextEntry;
        int length = entry.Length;
        _collected.NextGroup.Add(entry);
        _collected.Skip(length);
        if (!_collected.IsRead) return length;
        _collected.Return();
        _collected = null;
        return length;
    }
}
