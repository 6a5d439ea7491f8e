using System;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Engine;

/// <summary>
/// Zero-filled memory that the garbage collector neither moves nor frees. Copies and sub-ranges show the same memory; whoever made
/// it disposes it once, and then no copy may be used any more.
/// </summary>
public unsafe struct NativeArray<T> : IDisposable where T : unmanaged
{
    // A cache line, so that arrays used by several threads do not share one.
    const int Alignment = 64;

    T* _items;
    int _length;
    readonly bool _isPart;

    public NativeArray(int length)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(length);
        nuint bytes = (nuint)length * (nuint)sizeof(T);
        _items = (T*)NativeMemory.AlignedAlloc(Math.Max(bytes, 1), Alignment);
        NativeMemory.Clear(_items, bytes);
        _length = length;
    }

    NativeArray(T* items, int length)
    {
        _items = items;
        _length = length;
        _isPart = true;
    }

    public readonly bool IsCreated => _items != null;
    public readonly int Length => _length;
    public readonly T* Pointer => _items;
    public readonly Span<T> Span => new(_items, _length);

    public readonly ref T this[int index]
    {
        [MethodImpl(MethodImplOptions.AggressiveInlining)]
        get
        {
            if ((uint)index >= (uint)_length) ThrowOutside(index, _length);
            return ref _items[index];
        }
    }

    /// <summary>A view of some of the items; disposing it frees nothing.</summary>
    public readonly NativeArray<T> Slice(int start, int length)
    {
        if ((uint)start > (uint)_length || (uint)length > (uint)(_length - start))
            throw new ArgumentOutOfRangeException(nameof(start), $"items {start} to {(long)start + length} of an array of {_length}");
        return new NativeArray<T>(_items + start, length);
    }

    public void Dispose()
    {
        if (!_isPart) NativeMemory.AlignedFree(_items);
        _items = null;
        _length = 0;
    }

    static void ThrowOutside(int index, int length) => throw new IndexOutOfRangeException($"item {index} of a native array of {length}");
}
