/*
 * Leases argument arrays by length, so that a call with few arguments need not allocate. The
 * constructor takes the spare of that length out of the shared list, and Dispose clears it and
 * puts it back; when there is no spare, the lease gets a plain new array.
 */
using System;
using System.Collections.Generic;

namespace Morvek.Base;

partial class GlobalBufferManager
{
    /// <summary>A lease of an argument array. Copies share it; one of them is disposed, once.</summary>
    public struct TempArray : IDisposable
    {
        const int PooledLengths = 32;

        /// <summary>One argument array of each length, null while it is on lease; the list is also its lock.</summary>
        static readonly List<object?[]?> s_spares = MakeArrays();

        object?[]? _array;
        int _index;

        public TempArray(int sizeIndex)
        {
            _index = -1;
            if (sizeIndex < PooledLengths)
            {
                lock (s_spares)
                {
                    _array = s_spares[sizeIndex];
                    s_spares[sizeIndex] = null;
                }
                // Stays -1 for a new array, which Dispose then leaves to the garbage collector. A
                // second lease of length 3 beside the first is such a case, and so is any length
                // from 32 up.
                if (_array != null) _index = sizeIndex;
            }
            _array ??= new object?[sizeIndex];
        }

        public readonly int Length => _array?.Length ?? 0;

        public object? this[int index]
        {
            // The cast to uint makes a negative index huge, so one comparison covers both ends.
            readonly get => (uint)index < (uint)Length ? _array![index] : null;
            set => Set(index, value);
        }

        public readonly void Set(int index, object? value)
        {
            if ((uint)index < (uint)Length) _array![index] = value;
        }

        /// <summary>The leased array itself.</summary>
        public readonly object?[]? ToArray() => _array;

        public static implicit operator object?[]?(TempArray lease) => lease._array;

        public void Dispose()
        {
            if (_array != null && _index >= 0)
            {
                // Cleared before it goes back, since from then on another thread may lease it.
                Array.Clear(_array);
                lock (s_spares) s_spares[_index] = _array;
            }
            _index = -1;
            _array = null;
        }

        static List<object?[]?> MakeArrays()
        {
            var arrays = new List<object?[]?>(PooledLengths);
            for (int length = 0; length < PooledLengths; length++) arrays.Add(new object?[length]);
            return arrays;
        }
    }
}
