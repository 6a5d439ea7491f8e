using System;
using System.IO;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Morvek.Base;

/// <summary>Writes into memory of a fixed size; what does not fit is refused as a whole.</summary>
public unsafe class FastestBinaryWriter : IDisposable
{
    GCHandle _gcHandle;
    byte[]? _source;
    byte* m_current, m_head, m_end;
    long _length;

    public FastestBinaryWriter(byte[] buff)
    {
        _gcHandle = GCHandle.Alloc(buff, GCHandleType.Pinned);
        Bind(buff, (byte*)_gcHandle.AddrOfPinnedObject());
    }

    /// <summary>The caller keeps the memory alive and in place.</summary>
    public FastestBinaryWriter(byte[] buff, byte* _buff) => Bind(buff, _buff);

    ~FastestBinaryWriter() => Unpin();

    public byte* Current => m_current;
    public _BaseStream BaseStream => new(this);

    public void Dispose()
    {
        if (_source == null) return;
        Unpin();
        (_source, _length) = (null, 0);
        // The array may move from now on, so nothing more can be written. The offset stays readable.
        m_end = m_head;
        GC.SuppressFinalize(this);
    }

    public void Close() => Dispose();

    public byte[]? GetBuffer() => _source;
    public int GetOffset() => (int)GetOffsetL();
    public long GetOffsetL() => m_current - m_head;

    public void Write(bool value) => Put(value ? (byte)1 : (byte)0);
    public void Write(byte value) => Put(value);
    public void Write(sbyte value) => Put(value);
    public void Write(char value) => Put(value);
    public void Write(short value) => Put(value);
    public void Write(ushort value) => Put(value);
    public void Write(int value) => Put(value);
    public void Write(uint value) => Put(value);
    public void Write(long value) => Put(value);
    public void Write(ulong value) => Put(value);
    public void Write(float value) => Put(value);
    public void Write(double value) => Put(value);

    public void Write(byte[] bytes) => Write(bytes.AsSpan());
    public void Write(byte[] bytes, int startIndex, int length) => Write(bytes.AsSpan(startIndex, length));
    public void Write(byte* bytes, int size) => Write(new ReadOnlySpan<byte>(bytes, size));
    public void Write(ReadOnlySpan<byte> span) => span.CopyTo(new Span<byte>(Forward(span.Length), span.Length));

    /// <summary>Passes over bytes and gives the place of the first, to be written there.</summary>
    public byte* Forward(int size)
    {
        if (size < 0 || size > m_end - m_current) Fail(size);
        byte* place = m_current;
        m_current += size;
        return place;
    }

    public long Seek(long offset, SeekOrigin opt)
    {
        switch (opt)
        {
            case SeekOrigin.Begin: MoveTo(m_head + offset); break;
            case SeekOrigin.Current: MoveTo(m_current + offset); break;
            case SeekOrigin.End: MoveTo(m_head + (_source?.Length ?? 0) + offset); break;
        }
        return GetOffsetL();
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    void Put<T>(T value) where T : unmanaged => SysUnsafe.WriteUnaligned(Forward(sizeof(T)), value);

    void Fail(int size) => throw new EndOfStreamException($"{size} bytes do not fit at {GetOffsetL()}, where {m_end - m_current} are left");

    void Bind(byte[] buff, byte* start)
    {
        _source = buff;
        m_head = m_current = start;
        m_end = start + buff.Length;
    }

    void Unpin()
    {
        if (_gcHandle.IsAllocated) _gcHandle.Free();
    }

    void MoveTo(byte* place) =>
        m_current = place >= m_head && place <= m_end ? place : throw new ArgumentOutOfRangeException(nameof(place), "the position lies outside of the buffer");

    /// <summary>The position and content of the writer, as streams have them.</summary>
    public readonly struct _BaseStream
    {
        readonly FastestBinaryWriter _this;

        internal _BaseStream(FastestBinaryWriter writer) => _this = writer;

        public long Position { get => _this.GetOffsetL(); set => _this.MoveTo(_this.m_head + value); }

        public long Seek(long offset, SeekOrigin opt) => _this.Seek(offset, opt);

        /// <summary>How much of the buffer is content, for <see cref="CopyTo(Stream)"/>.</summary>
        public void SetLength(long value) => _this._length = Math.Clamp(value, 0, _this.m_end - _this.m_head);

        public void CopyTo(Stream destination) => destination.Write(Content);
        public void CopyTo(_BaseStream destination) => destination._this.Write(Content);

        ReadOnlySpan<byte> Content => new(_this.m_head, (int)_this._length);
    }
}
