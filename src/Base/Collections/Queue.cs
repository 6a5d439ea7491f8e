using System;
using System.Runtime.CompilerServices;

namespace Morvek.Collections.Generic;

/// <summary>
/// A queue in a ring buffer. <see cref="DequeueEnd"/> takes the newest element, so it also serves as a stack of spares.
/// </summary>
public class Queue<T>
{
    T[] _array;
    int _head;
    int _size;
    int _tail;

    public Queue() => _array = [];

    public Queue(int count)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(count);
        _array = new T[count];
    }

    public int Count => _size;

    /// <summary>The oldest element, or the default value when the queue is empty.</summary>
    public T? First => _size == 0 ? default : _array[_head];

    public void Enqueue(T item)
    {
        if (_size == _array.Length || _tail == _array.Length) SetCapacity(Math.Max(2 * Math.Max(_size, _tail), 4));
        _array[_tail] = item;
        if (++_tail == _array.Length) _tail = 0;
        _size++;
    }

    public T Peek()
    {
        if (_size == 0) throw new InvalidOperationException();
        return _array[_head];
    }

    public T Dequeue()
    {
        T item = Peek();
        _array[_head] = default!;
        if (++_head == _array.Length) _head = 0;
        _size--;
        return item;
    }

    /// <summary>Takes the newest element.</summary>
    public T DequeueEnd()
    {
        if (_size == 0) throw new InvalidOperationException();
        _tail = (_tail == 0 ? _array.Length : _tail) - 1;
        _size--;
        T item = _array[_tail];
        _array[_tail] = default!;
        return item;
    }

    public void Clear()
    {
        Array.Clear(_array);
        _head = _size = _tail = 0;
    }

    public void CopyTo(T[] array, int idx)
    {
        if (array == null) throw new ArgumentNullException();
        for (Iterator i = Begin(); i; i.Next()) array[idx++] = i.Value;
    }

    public void TrimExcess()
    {
        if (_array.Length * 0.9 > _size) SetCapacity(_size);
    }

    public Iterator Begin() => new(this);

    void SetCapacity(int new_size)
    {
        if (new_size == _array.Length) return;
        if (new_size < _size) throw new InvalidOperationException("shouldnt happen");
        var array = new T[new_size];
        CopyTo(array, 0);
        _array = array;
        _head = 0;
        _tail = _size;
    }

    /// <summary>A position in a queue, oldest element first: <c>for (var i = queue.Begin(); i; i.Next())</c>.</summary>
    public struct Iterator : IEquatable<Iterator>
    {
        readonly Queue<T> _queue;
        int _place, _step;

        internal Iterator(Queue<T> queue)
        {
            _queue = queue;
            _place = queue._head;
        }

        public readonly T Value => this ? _queue._array[_place] : default!;

        public Iterator Next()
        {
            if (_step >= _queue._size) return this;
            _step++;
            // The queue may have got smaller meanwhile. A division at every step would take longer than all the rest.
            if (++_place >= _queue._array.Length) _place %= _queue._array.Length;
            return this;
        }

        public static implicit operator bool(Iterator iterator) => (uint)iterator._step < (uint)iterator._queue._size;

        public static bool operator ==(Iterator a, Iterator b) =>
            a._place == b._place && a._step == b._step && ReferenceEquals(a._queue, b._queue);

        public static bool operator !=(Iterator a, Iterator b) => !(a == b);

        public readonly bool Equals(Iterator other) => this == other;

        public readonly override bool Equals(object? obj) => obj is Iterator other && this == other;

        public readonly override int GetHashCode() => _place ^ _step ^ RuntimeHelpers.GetHashCode(_queue);
    }
}
