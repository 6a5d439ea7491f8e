/*
 * Hands out an entry's unpacked bytes and checks them on the way: Read adds each piece to a
 * running check sum and compares the total with the entry's when the last byte arrives. Damage may
 * therefore show only after earlier pieces were used.
 */
using System;
using System.IO;

namespace Engine;

/// <summary>Unpacks an entry; ends with an error when the bytes are not those, or not as many, as the archive says.</summary>
sealed class ZipInflateStream(Stream inflated, ZipEntry entry) : Stream
{
    long _position;
    uint _crc;

    public override bool CanRead => true;
    public override bool CanSeek => false;
    public override bool CanWrite => false;
    public override long Length => entry.Size;
    public override long Position { get => _position; set => throw new NotSupportedException(); }

    public override int Read(Span<byte> buffer)
    {
        // Bytes beyond the stated size are not asked for; the cast fits because the smaller value
        // is at most the buffer's length.
        int wanted = (int)Math.Min(buffer.Length, entry.Size - _position);
        // Must come before the read: further down, a count of 0 means that the data stopped early,
        // say after 6 of 10 bytes, and throws.
        if (wanted == 0) return 0;
        int count = inflated.Read(buffer[..wanted]);
        _crc = Crc32.Compute(buffer[..count], _crc);
        _position += count;
        bool isWhole = _position == entry.Size;
        if (count == 0 || isWhole && _crc != entry.Crc) throw new InvalidDataException($"zip entry '{entry.Name}' is damaged");
        return count;
    }

    public override int Read(byte[] buffer, int offset, int count) => Read(buffer.AsSpan(offset, count));

    protected override void Dispose(bool disposing)
    {
        if (disposing) inflated.Dispose();
        base.Dispose(disposing);
    }

    public override void Flush() { }
    public override long Seek(long offset, SeekOrigin origin) => throw new NotSupportedException();
    public override void SetLength(long value) => throw new NotSupportedException();
    public override void Write(byte[] buffer, int offset, int count) => throw new NotSupportedException();
}
