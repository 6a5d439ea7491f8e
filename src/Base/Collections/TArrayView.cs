using System;
using System.Collections.Generic;

namespace Morvek.Base;

/// <summary>The first elements of an array, passed by value without copying them.</summary>
public readonly struct TArrayView<T> : IArrayView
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

    public int IndexOf(T item) => IndexOf(item, 0, _count);

    public int IndexOf(T value, int startIndex) => IndexOf(value, startIndex, _count);

    public int IndexOf(T value, int startIndex, int count) =>
        Array.IndexOf(_items!, value, startIndex, Cut(startIndex, count));

    public bool Contains(T value) => IndexOf(value) >= 0;

    public int LastIndexOf(T value) => HasNothing ? -1 : LastIndexOf(value, _count - 1, _count);

    public int LastIndexOf(T value, int startIndex) => LastIndexOf(value, startIndex, startIndex + 1);

    /// <summary>Searches count elements from startIndex down; the array's length is the bound, not the view's.</summary>
    public int LastIndexOf(T value, int startIndex, int count) => Array.LastIndexOf(_items!, value, startIndex, count);

    public int FindIndex(Predicate<T> match) => FindIndex(0, _count, match);

    public int FindIndex(int startIndex, Predicate<T> match) => FindIndex(startIndex, _count, match);

    public int FindIndex(int startIndex, int count, Predicate<T> match) =>
        Array.FindIndex(_items!, startIndex, Cut(startIndex, count), match);

    /// <summary>Hands the predicate a value of the caller, so that it needs to capture nothing.</summary>
    public int FindIndex<C>(C ctx, Func<T, C, bool> match, int startIndex = 0)
    {
        for (int i = startIndex; i < _count; i++)
            if (match(_items![i], ctx)) return i;
        return -1;
    }

    public int FindLastIndex(Predicate<T> match) => HasNothing ? -1 : FindLastIndex(_count - 1, _count, match);

    public int FindLastIndex(int startIndex, Predicate<T> match) => FindLastIndex(startIndex, startIndex + 1, match);

    /// <inheritdoc cref="LastIndexOf(T,int,int)"/>
    public int FindLastIndex(int startIndex, int count, Predicate<T> match) =>
        Array.FindLastIndex(_items!, startIndex, count, match);

    /// <summary>Searches from the end down to startIndex, which is the lowest index tested.</summary>
    public int FindLastIndex<C>(C ctx, Func<T, C, bool> match, int startIndex = 0)
    {
        for (int i = _count - 1; i >= startIndex; i--)
            if (match(_items![i], ctx)) return i;
        return -1;
    }

    public bool Exists(Predicate<T> match)
    {
        for (int i = 0; i < _count; i++)
            if (match(_items![i])) return true;
        return false;
    }

    /// <summary>Whether there are elements and all of them match: false for an empty view.</summary>
    public bool TrueForAll(Predicate<T> match)
    {
        for (int i = 0; i < _count; i++)
            if (!match(_items![i])) return false;
        return _count > 0;
    }

    public int BinarySearch(T value) => BinarySearch(0, _count, value, null);

    public int BinarySearch(T value, IComparer<T>? comparer) => BinarySearch(0, _count, value, comparer);

    public int BinarySearch(int index, int length, T value) => BinarySearch(index, length, value, null);

    public int BinarySearch(int index, int length, T value, IComparer<T>? comparer) =>
        Array.BinarySearch(_items!, index, Cut(index, length), value, comparer);

    /// <summary>An array is there but nothing of it is viewed, a range that a search from the end cannot express.</summary>
    bool HasNothing => _count == 0 && _items != null;

    int Cut(int start, int count) => Math.Min(count, _count - start);
}

/// <summary>What code that does not know the element type sees of an array view.</summary>
public interface IArrayView
{
    /// <summary>1 for a view of elements, 2 for a view of rows.</summary>
    int Dimension { get; }

    int Length { get; }

    /// <summary>An element, boxed when it is a value.</summary>
    object? Get(int index);
}

/// <summary>An array, held as a value that is no view.</summary>
public readonly struct TArray<T>
{
    /// <param name="readOnly">Tells readers of the calling code; nothing looks at it.</param>
    public TArray(T[]? raw, bool readOnly) => InternalData = raw;

    public T[]? InternalData { get; }
}
