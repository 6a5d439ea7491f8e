using System;
using System.IO;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Morvek.Base;

/// <summary>
/// Reads from memory. Every step is checked against the end: what is read often comes from a server, and states its own lengths.
/// </summary>
public unsafe class FastestBinaryReader : IDisposable
{
    GCHandle _gcHandle;
    byte[]? _source;
    byte* m_current, m_head, m_end;

    public FastestBinaryReader(byte[] buff) => Bind(buff);

    /// <summary>The caller keeps the memory alive and in place.</summary>
    public FastestBinaryReader(byte[]? buff, byte* _buff, int length) => Bind(buff, _buff, length);

    ~FastestBinaryReader() => Unpin();

    public byte* Current => m_current;
    public _BaseStream BaseStream => new(this);

    public void BindBuffer(byte[] buff)
    {
        Reset();
        Bind(buff);
    }

    public void BindBuffer(byte[]? buff, byte* _buff)
    {
        Reset();
        Bind(buff, _buff, int.MaxValue);
    }

    public void Reset()
    {
        Unpin();
        _source = null;
        m_current = m_head = m_end = null;
    }

    public void Dispose()
    {
        if (m_head == null) return;
        Reset();
        GC.SuppressFinalize(this);
    }

    public void Close() => Dispose();

    public byte[]? GetBuffer() => _source;
    public int GetOffset() => (int)GetOffsetL();
    public long GetOffsetL() => m_current - m_head;

    public bool ReadBoolean() => Take<byte>() != 0;
    public byte ReadByte() => Take<byte>();
    public sbyte ReadSByte() => Take<sbyte>();
    public char ReadChar() => Take<char>();
    public short ReadInt16() => Take<short>();
    public ushort ReadUInt16() => Take<ushort>();
    public int ReadInt32() => Take<int>();
    public uint ReadUInt32() => Take<uint>();
    public long ReadInt64() => Take<long>();
    public ulong ReadUInt64() => Take<ulong>();
    public float ReadSingle() => Take<float>();
    public double ReadDouble() => Take<double>();

    public byte[] ReadBytes(int length) => new ReadOnlySpan<byte>(Forward(length), length).ToArray();

    public int Read(byte[] buffer, int index, int count) => Read(buffer.AsSpan(index, count));

    public int Read(Span<byte> span)
    {
        new ReadOnlySpan<byte>(Forward(span.Length), span.Length).CopyTo(span);
        return span.Length;
    }

    /// <summary>Passes over bytes and gives the place of the first, to be read there.</summary>
    public byte* Forward(int size)
    {
        if (size < 0 || size > m_end - m_current) Fail(size);
        byte* place = m_current;
        m_current += size;
        return place;
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    T Take<T>() where T : unmanaged => SysUnsafe.ReadUnaligned<T>(Forward(sizeof(T)));

    void Fail(int size) => throw new EndOfStreamException($"{size} bytes were to be read at {GetOffsetL()}, where {m_end - m_current} are left");

    void Bind(byte[] buff)
    {
        _gcHandle = GCHandle.Alloc(buff, GCHandleType.Pinned);
        Bind(buff, (byte*)_gcHandle.AddrOfPinnedObject(), buff.Length);
    }

    void Bind(byte[]? buff, byte* start, int length)
    {
        _source = buff;
        m_head = m_current = start;
        m_end = start + (buff == null ? length : Math.Min(buff.Length - PlaceIn(buff, start), length));
    }

    /// <summary>How far into the array the memory begins; 0 when it is a block of its own.</summary>
    static int PlaceIn(byte[] buff, byte* start)
    {
        fixed (byte* first = buff) return start > first && start <= first + buff.Length ? (int)(start - first) : 0;
    }

    void Unpin()
    {
        if (_gcHandle.IsAllocated) _gcHandle.Free();
    }

    void MoveTo(byte* place) =>
        m_current = place >= m_head && place <= m_end ? place : throw new ArgumentOutOfRangeException(nameof(place), "the position lies outside of the data");

    /// <summary>The position of the reader, as streams have it.</summary>
    public readonly struct _BaseStream
    {
        readonly FastestBinaryReader _this;

        internal _BaseStream(FastestBinaryReader reader) => _this = reader;

        public long Position { get => _this.GetOffsetL(); set => _this.MoveTo(_this.m_head + value); }

        public long Seek(long offset, SeekOrigin opt)
        {
            switch (opt)
            {
                case SeekOrigin.Begin: _this.MoveTo(_this.m_head + offset); break;
                case SeekOrigin.Current: _this.MoveTo(_this.m_current + offset); break;
                case SeekOrigin.End: _this.MoveTo(_this.m_head + (_this._source?.Length ?? 0) + offset); break;
            }
            return Position;
        }
    }
}
