using System;
using System.Collections.Generic;

namespace Morvek.Base;

/// <summary>Log entries that wait, in the order in which they came.</summary>
sealed class LogChunks
{
    readonly Queue<LogChunk> _chunks = new();
    LogChunk? _last;

    public bool IsEmpty => _chunks.Count == 0;
    public int Count => _chunks.Count;

    /// <summary>Memory that the entries take.</summary>
    public int Bytes { get; private set; }

    public void Add(ReadOnlySpan<byte> entry, LogGroup group, long time)
    {
        while (_last == null || !_last.TryAdd(entry, group, time))
        {
            _last = LogChunk.Rent(entry.Length);
            _chunks.Enqueue(_last);
            Bytes += _last.Size;
        }
    }

    public LogChunk? Take()
    {
        if (!_chunks.TryDequeue(out LogChunk? chunk)) return null;
        Bytes -= chunk.Size;
        if (chunk == _last) _last = null;
        return chunk;
    }
}
