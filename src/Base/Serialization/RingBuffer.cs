using System;

namespace Morvek.Base;

/// <summary>Bytes that leave in the order in which they came. Grows when needed; has no lock.</summary>
public class RingBuffer(int capacity)
{
    int _head, _tail, _size;
    byte[] _buffer = new byte[capacity];

    public int Count => _size;
    public int Capacity { get => _buffer.Length; set => SetCapacity(value); }

    public void Clear() => _head = _tail = _size = 0;

    public void SetCapacity(int capacity)
    {
        if (capacity == _buffer.Length) return;
        ArgumentOutOfRangeException.ThrowIfLessThan(capacity, _size);
        byte[] buffer = new byte[capacity];
        Copy(buffer.AsSpan(0, _size));
        (_buffer, _head, _tail) = (buffer, 0, _size);
    }

    public void Write(byte[] buffer, int size)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(size);
        ReadOnlySpan<byte> source = buffer.AsSpan(0, Math.Min(size, buffer.Length));
        if (source.IsEmpty) return;
        if (_size + source.Length > _buffer.Length) SetCapacity((_size + source.Length + 3) & ~3);
        int start = _tail % _buffer.Length, first = Math.Min(source.Length, _buffer.Length - start);
        source[..first].CopyTo(_buffer.AsSpan(start));
        source[first..].CopyTo(_buffer);
        _tail = (start + source.Length) % _buffer.Length;
        _size += source.Length;
    }

    /// <summary>Gives the count of bytes, which may be fewer than wanted.</summary>
    public int Read(byte[] buffer, int size)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(size);
        int count = Math.Min(Math.Min(_size, size), buffer.Length);
        if (count == 0) return 0;
        Copy(buffer.AsSpan(0, count));
        _head = (_head + count) % _buffer.Length;
        _size -= count;
        if (_size == 0) _head = _tail = 0;
        return count;
    }

    /// <summary>The oldest bytes, as many as fit.</summary>
    void Copy(Span<byte> target)
    {
        int first = Math.Min(target.Length, _buffer.Length - _head);
        _buffer.AsSpan(_head, first).CopyTo(target);
        _buffer.AsSpan(0, target.Length - first).CopyTo(target[first..]);
    }
}
