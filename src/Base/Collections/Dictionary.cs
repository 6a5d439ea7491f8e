using System;
using System.Diagnostics.CodeAnalysis;
using System.Runtime.CompilerServices;

namespace Morvek.Collections.Generic;

/// <summary>
/// A hash map that is walked without allocating and that may change while it is walked: entries keep their slots, also
/// when the map grows.
/// </summary>
public partial class Dictionary<TKey, TValue>
{
    const float LoadFactor = 0.9f;
    const int HashFlag = int.MinValue;
    const int InitialSize = 10;
    const int NoSlot = -1;

    Sys.IEqualityComparer<TKey>? _comparer;
    int _count;
    /// <summary>The table grows when there are so many.</summary>
    int _mostEntries;

    /// <summary>The entries, and one place more than the table has buckets, which stays empty: an iterator at the end reads it.</summary>
    Slot[] _slots;
    /// <summary>All slots before this one are or were in use.</summary>
    int _touchedSlots;
    /// <summary>The first of the slots whose entries were removed.</summary>
    int _freeSlot;

    /// <summary>For each bucket the index of its first slot plus 1; 0 for an empty bucket.</summary>
    int[] _buckets;

    struct Slot
    {
        /// <summary>The key's hash with the top bit set; 0 while the slot is free.</summary>
        public int HashCode;

        /// <summary>The next slot of the bucket, or of the free slots.</summary>
        public int Next;
        public TKey Key;
        public TValue Value;
    }

    public Dictionary() => Init(InitialSize, null);

    public Dictionary(int capacity, Sys.IEqualityComparer<TKey>? comparer = null) => Init(capacity, comparer);

    /// <summary>Makes an empty table for so many entries. A derived map can begin anew with it, also with another comparer.</summary>
    [MemberNotNull(nameof(_slots), nameof(_buckets))]
    protected void Init(int capacity, Sys.IEqualityComparer<TKey>? hcp)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(capacity);
        _comparer = HashHelpers.Kept(hcp);
        (_count, _touchedSlots, _freeSlot) = (0, 0, NoSlot);
        int size = (int)((capacity == 0 ? InitialSize : capacity) / LoadFactor) + 1;
        _buckets = new int[size];
        _slots = new Slot[size + 1];
        _mostEntries = MostEntries(size);
    }

    static int MostEntries(int size) => Math.Max(1, (int)(size * LoadFactor));

    public int Count => _count;

    /// <summary>Removes every entry and keeps the size of the table.</summary>
    public void Clear()
    {
        _count = 0;
        Array.Clear(_buckets);
        Array.Clear(_slots);
        _touchedSlots = 0;
        _freeSlot = NoSlot;
    }

    public void CopyValuesTo(TValue[] array, int index)
    {
        CopyToCheck(array, index);
        foreach (ref readonly Slot slot in _slots.AsSpan(0, _touchedSlots))
            if (slot.HashCode != 0) array[index++] = slot.Value;
    }

    void CopyToCheck(Array array, int index)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(index);
        if (index > array.Length) throw new ArgumentException("index larger than largest valid index of array");
        if (array.Length - index < _count)
            throw new ArgumentException("Destination array cannot hold the requested elements!");
    }

    public Iterator Begin() => new(this);

    public Iterator End() => new(this, true);

    public TValue this[TKey key]
    {
        set => Store(key, value, replace: true);
    }

    public void Add(TKey key, TValue value) => Store(key, value, replace: false);

    public bool TryGetValue(TKey key, [MaybeNullWhen(false)] out TValue value)
    {
        Sys.IEqualityComparer<TKey>? comparer = _comparer;
        int hash = HashHelpers.Hash(comparer, key) | HashFlag;
        Slot[] slots = _slots;
        int i = Bucket(hash) - 1;
        while ((uint)i < (uint)slots.Length)
        {
            ref Slot slot = ref slots[i];
            if (slot.HashCode == hash && HashHelpers.AreEqual(comparer, slot.Key, key))
            {
                value = slot.Value;
                return true;
            }
            i = slot.Next;
        }
        value = default;
        return false;
    }

    public bool ContainsKey(TKey key) => TryGetValue(key, out _);

    public bool Remove(TKey key)
    {
        int hash = Hash(key);
        ref int bucket = ref Bucket(hash);
        int previous = NoSlot;
        for (int i = bucket - 1; i != NoSlot; previous = i, i = _slots[i].Next)
        {
            ref Slot slot = ref _slots[i];
            if (!Matches(ref slot, hash, key)) continue;
            Unlink(ref bucket, ref slot, previous);
            slot = default;
            slot.Next = _freeSlot;
            _freeSlot = i;
            _count--;
            return true;
        }
        return false;
    }

    void Store(TKey key, TValue value, bool replace)
    {
        int hash = Hash(key);
        ref int bucket = ref Bucket(hash);
        int previous = NoSlot;
        for (int i = bucket - 1; i != NoSlot; previous = i, i = _slots[i].Next)
        {
            ref Slot slot = ref _slots[i];
            if (!Matches(ref slot, hash, key)) continue;
            if (!replace) throw new ArgumentException("An element with the same key already exists in the dictionary.");
            slot.Value = value;
            if (previous == NoSlot) return;
            // The entry moves to the front of its bucket: what was written last is looked for first.
            Unlink(ref bucket, ref slot, previous);
            PutFirst(ref bucket, ref slot, i);
            return;
        }
        if (_count == _mostEntries)
        {
            Resize();
            bucket = ref Bucket(hash);
        }
        ref Slot added = ref TakeSlot(out int index);
        PutFirst(ref bucket, ref added, index);
        added.HashCode = hash;
        added.Key = key;
        added.Value = value;
        _count++;
    }

    ref Slot TakeSlot(out int index)
    {
        index = _freeSlot;
        if (index == NoSlot) return ref _slots[index = _touchedSlots++];
        ref Slot slot = ref _slots[index];
        _freeSlot = slot.Next;
        return ref slot;
    }

    /// <summary>Grows the table. It only happens when every touched slot is in use, so there are no free ones to carry over.</summary>
    void Resize()
    {
        int size = Hashtable.ToPrime(checked(2 * _buckets.Length + 1));
        // The table last: without memory for both, the map stays as it is.
        Array.Resize(ref _slots, size + 1);
        _buckets = new int[size];
        _mostEntries = MostEntries(size);
        for (int i = 0; i < _touchedSlots; i++)
        {
            ref Slot slot = ref _slots[i];
            // A key that has changed since it was added is found again from here on.
            slot.HashCode = Hash(slot.Key);
            PutFirst(ref Bucket(slot.HashCode), ref slot, i);
        }
    }

    static void PutFirst(ref int bucket, ref Slot slot, int index)
    {
        slot.Next = bucket - 1;
        bucket = index + 1;
    }

    void Unlink(ref int bucket, ref Slot slot, int previous)
    {
        if (previous == NoSlot) bucket = slot.Next + 1;
        else _slots[previous].Next = slot.Next;
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    bool Matches(ref Slot slot, int hash, TKey key) => slot.HashCode == hash && HashHelpers.AreEqual(_comparer, slot.Key, key);

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    int Hash(TKey key) => HashHelpers.Hash(_comparer, key) | HashFlag;

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    ref int Bucket(int hash) => ref _buckets[HashHelpers.Bucket(hash, _buckets.Length)];
}
