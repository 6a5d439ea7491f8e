using System;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>All uniform blocks of one picture, gathered so that they reach the device in one piece.</summary>
sealed class UniformData
{
    static int s_lastSerial;

    byte[] _bytes = new byte[1 << 16];
    int _length;

    /// <summary>Another number for every use, so that others can tell whether a place they remember is still theirs.</summary>
    internal int Serial { get; private set; } = ++s_lastSerial;

    internal ReadOnlySpan<byte> Bytes
    {
        get
        {
            // Every block may be read to its full declared length, also the last one.
            Require(ObjectBlock.Size);
            return _bytes.AsSpan(0, _length + ObjectBlock.Size);
        }
    }

    internal void Clear() => (_length, Serial) = (0, ++s_lastSerial);

    internal Span<byte> At(int offset, int size) => _bytes.AsSpan(offset, size);

    /// <summary>The room is valid until the next call.</summary>
    internal Span<byte> Add(int size, out int offset)
    {
        int alignment = Graphics.Device.UniformAlignment;
        _length = (_length + alignment - 1) / alignment * alignment;
        Require(size);
        offset = _length;
        _length += size;
        return _bytes.AsSpan(offset, size);
    }

    internal int Add(ReadOnlySpan<byte> data)
    {
        data.CopyTo(Add(data.Length, out int offset));
        return offset;
    }

    internal int Add<T>(in T block) where T : unmanaged => Add(MemoryMarshal.AsBytes(new ReadOnlySpan<T>(in block)));

    void Require(int size)
    {
        if (_length + size > _bytes.Length) Array.Resize(ref _bytes, Math.Max(_bytes.Length * 2, _length + size));
    }
}
