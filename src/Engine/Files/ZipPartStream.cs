/*
 * Shows a range of the archive's file as a stream that starts at 0. The position is kept here and
 * each Read passes an absolute place to the archive, which seeks and reads under a lock, so
 * several parts can share one file stream.
 */
using System;
using System.IO;

namespace Engine;

/// <summary>A part of an archive's file, with a place of its own in it.</summary>
sealed class ZipPartStream(ZipPackage archive, long start, long length) : Stream
{
    long _position;

    public override bool CanRead => true;
    public override bool CanSeek => true;
    public override bool CanWrite => false;
    public override long Length => length;

    public override long Position
    {
        get => _position;
        set => _position = value >= 0 ? value : throw new IOException("a place before the beginning");
    }

    public override int Read(Span<byte> buffer)
    {
        // A position beyond the end is allowed and reads nothing: with length 100, position 90
        // gives at most 10 bytes and position 120 gives 0.
        int count = (int)Math.Clamp(length - _position, 0, buffer.Length);
        if (count == 0) return 0;
        archive.ReadAt(start + _position, buffer[..count]);
        _position += count;
        return count;
    }

    public override int Read(byte[] buffer, int offset, int count) => Read(buffer.AsSpan(offset, count));

    public override long Seek(long offset, SeekOrigin origin) =>
        Position = offset + origin switch { SeekOrigin.Begin => 0, SeekOrigin.Current => _position, _ => length };

    public override void Flush() { }
    public override void SetLength(long value) => throw new NotSupportedException();
    public override void Write(byte[] buffer, int offset, int count) => throw new NotSupportedException();
}
