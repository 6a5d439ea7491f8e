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

    int count;
    int emptySlot;
    Sys.IEqualityComparer<TKey> hcp = null!;
    TKey[] keySlots = null!;
    Link[] linkSlots = null!;
    int[] table = null!;
    int threshold;
    int touchedSlots;
    TValue[] valueSlots = null!;
    ulong _bucketFactor;
    bool _plainKeys;

    public Dictionary() => Init(INITIAL_SIZE, null);

    public Dictionary(int capacity, Sys.IEqualityComparer<TKey>? comparer = null) => Init(capacity, comparer);

    protected void Init(int capacity, Sys.IEqualityComparer<TKey>? hcp)
    {
        ArgumentOutOfRangeException.ThrowIfNegative(capacity);
        this.hcp = hcp ?? Sys.EqualityComparer<TKey>.Default;
        // The compiler inlines the default comparer of a value type, which a call through the field would prevent.
        _plainKeys = typeof(TKey).IsValueType && ReferenceEquals(this.hcp, Sys.EqualityComparer<TKey>.Default);
        if (capacity == 0) capacity = INITIAL_SIZE;
        InitArrays((int)(capacity / DEFAULT_LOAD_FACTOR) + 1);
    }

    void InitArrays(int size)
    {
        table = new int[size];
        linkSlots = new Link[size];
        keySlots = new TKey[size];
        valueSlots = new TValue[size];
        emptySlot = NO_SLOT;
        touchedSlots = 0;
        SizeChanged();
    }

    void SizeChanged()
    {
        threshold = Math.Max(1, (int)(table.Length * DEFAULT_LOAD_FACTOR));
        _bucketFactor = HashHelpers.BucketFactor(table.Length);
    }

    public int Count => count;

    /// <summary>Removes every entry and keeps the size of the table.</summary>
    public void Clear()
    {
        count = 0;
        Array.Clear(table);
        Array.Clear(linkSlots);
        Array.Clear(keySlots);
        Array.Clear(valueSlots);
        touchedSlots = 0;
        emptySlot = NO_SLOT;
    }

    public void CopyValuesTo(TValue[] array, int index)
    {
        CopyToCheck(array, index);
        for (int slot = 0; slot < touchedSlots; slot++)
            if (linkSlots[slot].HashCode < 0) array[index++] = valueSlots[slot];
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
