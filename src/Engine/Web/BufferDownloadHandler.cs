using System;
using System.Threading;

namespace Engine;

/// <summary>Keeps the answer in memory.</summary>
public class BufferDownloadHandler : DownloadHandler
{
    readonly Lock _lock = new();
    byte[] _buffer = [];
    byte[]? _data;

    /// <summary>Asked for again it gives the same array until more has arrived.</summary>
    public override byte[] data
    {
        get
        {
            lock (_lock)
            {
                if (_data?.Length != Count) _data = Count == _buffer.Length ? _buffer : _buffer[..(int)Count];
                return _data;
            }
        }
    }

    internal override long UsualLimit => 256 << 20;

    internal override void Begin(bool isSuccess, long length)
    {
        // The stated length may be wrong: no more than 64 MB are reserved for it.
        if (length > 0) _buffer = new byte[Math.Min(length, 64 << 20)];
    }

    internal override void Receive(ReadOnlySpan<byte> part)
    {
        lock (_lock)
        {
            int end = checked((int)Count + part.Length);
            if (end > _buffer.Length) Array.Resize(ref _buffer, Math.Max(end, (int)Math.Min(Array.MaxLength, _buffer.Length * 2L)));
            part.CopyTo(_buffer.AsSpan((int)Count));
            Count = end;
        }
    }
}
