using System;
using System.Runtime.CompilerServices;

namespace Morvek.Collections.Generic;

partial class Queue<T>
{
    /// <summary>A position in a queue, oldest element first: <c>for (var i = queue.Begin(); i; i.Next())</c>.</summary>
    public struct Iterator : IEquatable<Iterator>
    {
        int index;
        int i;
        readonly Queue<T> _this;

        internal Iterator(Queue<T> queue)
        {
            _this = queue;
            index = queue._size == 0 ? -1 : queue._head;
        }

        public readonly T Value => this ? _this._array[index] : default!;

        public Iterator Next()
        {
            if (i >= _this._size) return this;
            i++;
            // The queue may have got smaller meanwhile. A division at every step would take longer than all the rest.
            if (++index >= _this._array.Length) index %= _this._array.Length;
            return this;
        }

        public static implicit operator bool(Iterator iterator) => (uint)iterator.i < (uint)iterator._this._size;

        public static bool operator ==(Iterator a, Iterator b) =>
            a.index == b.index && a.i == b.i && ReferenceEquals(a._this, b._this);

        public static bool operator !=(Iterator a, Iterator b) => !(a == b);

        public readonly bool Equals(Iterator other) => this == other;

        public readonly override bool Equals(object? obj) => obj is Iterator other && this == other;

        public readonly override int GetHashCode() => index ^ i ^ RuntimeHelpers.GetHashCode(_this);
    }
}
