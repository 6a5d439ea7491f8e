using System;

namespace Morvek.Collections.Generic;

/// <summary>
/// A hash map that is walked without allocating and that may change while it is walked: entries keep their slots, also
/// when the map grows.
/// </summary>
public partial class Dictionary<TKey, TValue>
{
    const float DEFAULT_LOAD_FACTOR = 0.9f;
    const int HASH_FLAG = int.MinValue;
    const int INITIAL_SIZE = 10;
    const int NO_SLOT = -1;

    struct Slot
    {
        /// <summary>The key's hash with the top bit set; 0 while the slot is free.</summary>
        public int HashCode;

        /// <summary>The next slot of the bucket, or of the free slots.</summary>
        public int Next;
        public TKey Key;
        public TValue Value;
    }

    int count;
    int emptySlot;
    Sys.IEqualityComparer<TKey>? hcp;

    /// <summary>One more than the table has, never used: there an iterator at the end reads defaults.</summary>
    Slot[] _slots = null!;

    /// <summary>Per bucket its first slot plus 1.</summary>
    int[] table = null!;
    int threshold;
    int touchedSlots;

    public Dictionary() => Init(INITIAL_SIZE, null);

    public Dictionary(int capacity, Sys.IEqualityComparer<TKey>? comparer = null) => Init(capacity, comparer);

    protected void Init(int capacity, Sys.IEqualityComparer<TKey>? hcp)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(capacity);
        this.hcp = HashHelpers.Kept(hcp);
        if (capacity == 0) capacity = INITIAL_SIZE;
        InitArrays((int)(capacity / DEFAULT_LOAD_FACTOR) + 1);
    }

    void InitArrays(int size)
    {
        table = new int[size];
        _slots = new Slot[size + 1];
        emptySlot = NO_SLOT;
        touchedSlots = 0;
        threshold = ThresholdOf(size);
    }

    static int ThresholdOf(int size) => Math.Max(1, (int)(size * DEFAULT_LOAD_FACTOR));

    public int Count => count;

    /// <summary>Removes every entry and keeps the size of the table.</summary>
    public void Clear()
    {
        count = 0;
        Array.Clear(table);
        Array.Clear(_slots);
        touchedSlots = 0;
        emptySlot = NO_SLOT;
    }

    public void CopyValuesTo(TValue[] array, int index)
    {
        CopyToCheck(array, index);
        foreach (ref readonly Slot slot in _slots.AsSpan(0, touchedSlots))
            if (slot.HashCode != 0) array[index++] = slot.Value;
    }

    void CopyToCheck(Array array, int index)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(index);
        if (index > array.Length) throw new ArgumentException("index larger than largest valid index of array");
        if (array.Length - index < count)
            throw new ArgumentException("Destination array cannot hold the requested elements!");
    }

    public Iterator Begin() => new(this);

    public Iterator End() => new(this, true);
}
