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
        int index;
        readonly Dictionary<TKey, TValue> _this;

        internal Iterator(Dictionary<TKey, TValue> _t) : this(_t, false)
        {
        }

        internal Iterator(Dictionary<TKey, TValue> _t, bool end)
        {
            _this = _t;
            index = _t.touchedSlots;
            if (end || _t.count == 0) return;
            index = -1;
            Next();
        }

        public readonly TKey Key => _this._slots[index].Key;

        public readonly TValue Value => _this._slots[index].Value;

        /// <summary>Moves to the next entry; false when there is none.</summary>
        public bool Next()
        {
            Slot[] slots = _this._slots;
            int next = index + 1;
            if ((uint)next >= (uint)slots.Length || slots[next].HashCode == 0) return SkipFree(next);
            index = next;
            return true;
        }

        bool SkipFree(int next)
        {
            int end = _this.touchedSlots;
            while (next < end && _this._slots[next].HashCode == 0) next++;
            index = Math.Min(next, end);
            return next < end;
        }

        public static implicit operator bool(Iterator iterator) =>
            (uint)iterator.index < (uint)iterator._this.touchedSlots;

        public static bool operator ==(Iterator a, Iterator b) => ReferenceEquals(a._this, b._this) && a.index == b.index;

        public static bool operator !=(Iterator a, Iterator b) => !(a == b);

        public readonly bool Equals(Iterator other) => this == other;

        public readonly override bool Equals(object? obj) => obj is Iterator other && this == other;

        public readonly override int GetHashCode() => index ^ RuntimeHelpers.GetHashCode(_this);
    }
}
