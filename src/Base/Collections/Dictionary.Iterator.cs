using System;
using System.Runtime.CompilerServices;

namespace Morvek.Collections.Generic;

partial class Dictionary<TKey, TValue>
{
    /// <summary>
    /// A position in a map: <c>for (var i = map.Begin(); i; i.Next())</c>. Entries may come and go during the walk; on a
    /// removed entry the key and the value read as defaults.
    /// </summary>
    public struct Iterator : IEquatable<Iterator>
    {
        readonly Dictionary<TKey, TValue> _map;
        int _index;

        internal Iterator(Dictionary<TKey, TValue> map, bool atEnd = false)
        {
            _map = map;
            _index = map._touchedSlots;
            if (atEnd || map._count == 0) return;
            _index = -1;
            Next();
        }

        public readonly TKey Key => _map._slots[_index].Key;

        public readonly TValue Value => _map._slots[_index].Value;

        /// <summary>Moves to the next entry; false when there is none.</summary>
        public bool Next()
        {
            Slot[] slots = _map._slots;
            int next = _index + 1;
            if ((uint)next >= (uint)slots.Length || slots[next].HashCode == 0) return SkipFree(next);
            _index = next;
            return true;
        }

        bool SkipFree(int next)
        {
            int end = _map._touchedSlots;
            while (next < end && _map._slots[next].HashCode == 0) next++;
            _index = Math.Min(next, end);
            return next < end;
        }

        public static implicit operator bool(Iterator iterator) =>
            (uint)iterator._index < (uint)iterator._map._touchedSlots;

        public static bool operator ==(Iterator a, Iterator b) => ReferenceEquals(a._map, b._map) && a._index == b._index;

        public static bool operator !=(Iterator a, Iterator b) => !(a == b);

        public readonly bool Equals(Iterator other) => this == other;

        public readonly override bool Equals(object? obj) => obj is Iterator other && this == other;

        public readonly override int GetHashCode() => _index ^ RuntimeHelpers.GetHashCode(_map);
    }
}
