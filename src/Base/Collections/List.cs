using System;

namespace Morvek.Collections.Generic;

/// <summary>
/// A growable list without an enumerator: walk it by index, or take <see cref="InternalData"/>. Large values are built in
/// place: fill what <see cref="PreAdd"/> returns, then call <see cref="Advance"/>.
/// </summary>
public class List<T>
{
    const int DefaultCapacity = 4;
    static readonly T[] s_emptyArray = [];

    T[] _items;
    int _size;

    public List() => _items = s_emptyArray;

    public List(int capacity)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(capacity);
        _items = new T[capacity];
    }

    public int Count => _size;

    /// <summary>The backing array, longer than the list; the next growth replaces it.</summary>
    public T[] InternalData => _items;

    /// <summary>Sets the count for callers that fill <see cref="InternalData"/> themselves; it is not checked.</summary>
    public int InternalCount
    {
        set => _size = value;
    }

    public int Capacity
    {
        get => _items.Length;
        set
        {
            if (value < _size) throw new ArgumentOutOfRangeException();
            if (value == _items.Length) return;
            var items = new T[value];
            Array.Copy(_items, items, _size);
            _items = items;
        }
    }

    public T this[int index]
    {
        get
        {
            if (index >= _size) ThrowIndex();
            return _items[index];
        }
        set
        {
            if ((uint)index >= (uint)_size) ThrowIndex();
            _items[index] = value;
        }
    }

    public void Add(T item)
    {
        T[] items = _items;
        int size = _size;
        if ((uint)size >= (uint)items.Length) Add(ref item);
        else
        {
            items[size] = item;
            _size = size + 1;
        }
    }

    /// <summary>The same for large values, which are copied only once.</summary>
    public void Add(ref T item)
    {
        PreAdd() = item;
        _size++;
    }

    /// <summary>The slot behind the last element, not yet counted; valid until the list grows.</summary>
    public ref T PreAdd()
    {
        GrowIfNeeded(1);
        return ref _items[_size];
    }

    /// <summary>Counts the slot that <see cref="PreAdd"/> returned.</summary>
    public void Advance()
    {
        GrowIfNeeded(1);
        _size++;
    }

    /// <summary>Empties the list and resets its whole backing array, which it keeps.</summary>
    public void Clear()
    {
        Array.Clear(_items);
        _size = 0;
    }

    public void RemoveAt(int index)
    {
        if ((uint)index >= (uint)_size) ThrowIndex();
        Shift(index, 1);
    }

    public void RemoveRange(int index, int count)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(index);
        ArgumentOutOfRangeException.ThrowIfNegative(count);
        if (count > _size - index) throw new ArgumentException("index and count exceed length of list");
        Shift(index, count);
    }

    public void Sort() => Array.Sort(_items, 0, _size);

    public T[] ToArray() => _items.AsSpan(0, _size).ToArray();

    void GrowIfNeeded(int newCount)
    {
        int needed = _size + newCount;
        if (needed > _items.Length) Capacity = Math.Max(needed, Math.Max(DefaultCapacity, 2 * _items.Length));
    }

    void Shift(int start, int removed)
    {
        _size -= removed;
        Array.Copy(_items, start + removed, _items, start, _size - start);
        Array.Clear(_items, _size, removed);
    }

    static void ThrowIndex() => throw new ArgumentOutOfRangeException("index");
}
