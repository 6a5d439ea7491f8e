using System;

namespace Engine;

/// <summary>Growing list in native memory. Pointers and spans into it hold until it grows. Whoever made it disposes it.</summary>
public sealed unsafe class NativeList<T>(int capacity = 0) : IDisposable where T : unmanaged
{
    NativeArray<T> _items = new(capacity);

    public int Length { get; private set; }
    public int Capacity => _items.Length;
    public T* Pointer => _items.Pointer;
    public Span<T> Span => _items.Span[..Length];
    public ref T this[int index] => ref Span[index];

    public void Add(in T item)
    {
        // Taken first, because growing would free the memory of an item of this very list.
        T copy = item;
        if (Length == Capacity) Reserve(Length + 1);
        _items[Length++] = copy;
    }

    public void AddRange(ReadOnlySpan<T> items)
    {
        int start = Length;
        Resize(start + items.Length);
        items.CopyTo(_items.Span[start..]);
    }

    /// <summary>Items that are new by this are zero.</summary>
    public void Resize(int length)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(length);
        Reserve(length);
        if (length > Length) _items.Span[Length..length].Clear();
        Length = length;
    }

    public void Clear() => Length = 0;

    void Reserve(int capacity)
    {
        if (capacity <= Capacity) return;
        var larger = new NativeArray<T>(Math.Max(capacity, (int)Math.Min(Capacity * 2L, Array.MaxLength)));
        Span.CopyTo(larger.Span);
        _items.Dispose();
        _items = larger;
    }

    public void Dispose()
    {
        _items.Dispose();
        Length = 0;
    }
}
