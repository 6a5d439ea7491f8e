using System;

namespace Morvek.Base;

/// <summary>The first elements of an array, passed by value without copying them.</summary>
public readonly partial struct TArrayView<T> : IArrayView
{
    /// <summary>A view of an array without elements; the default value, in contrast, has no array.</summary>
    public static readonly TArrayView<T> Empty = new([], -1);

    readonly T[]? _items;
    readonly int _count;

    /// <summary>A view of at most count elements; a negative count takes the whole array.</summary>
    public TArrayView(T[]? raw, int count)
    {
        _items = raw;
        int length = raw?.Length ?? 0;
        _count = count < 0 ? length : Math.Min(count, length);
    }

    public static implicit operator TArrayView<T>(T[]? v) => new(v, -1);

    public int Dimension => 1;

    public int Length => _count;

    /// <summary>The viewed array, which may be longer than the view.</summary>
    public T[]? InternalData => _items;

    /// <summary>An element of the array; the array's length is the bound, not the view's.</summary>
    public T this[int index] => _items![index];

    public object? Get(int index) => this[index];

    public void ForEach(Action<T> action)
    {
        for (int i = 0; i < _count; i++) action(_items![i]);
    }

    public void ForEach<C>(C ctx, Action<T, C> action)
    {
        for (int i = 0; i < _count; i++) action(_items![i], ctx);
    }

    /// <summary>Resets the viewed elements in the array.</summary>
    public void Clear()
    {
        if (_count > 0) Array.Clear(_items!, 0, _count);
    }
}
