using System;
using System.Runtime.CompilerServices;

namespace Morvek.Collections.Generic;

/// <summary>A set that is walked in place with <see cref="ForEach(Action{T})"/>; nothing is allocated before the first element.</summary>
public class HashSet<T>
{
    const int GrowthFactor = 2;
    const int Lower31BitMask = int.MaxValue;

    struct Slot
    {
        /// <summary>-1 while the slot is free.</summary>
        public int hashCode;
        public T value;
        public int next;
    }

    int[]? _buckets;
    /// <summary>
    /// The reciprocal of the number of buckets, to find remainders by multiplication. That number is prime, so remainders spread the keys well.
    /// </summary>
    ulong _reciprocal;
    readonly Sys.IEqualityComparer<T>? _comparer;
    int _count;
    int _freeList = -1;
    int _lastIndex;
    Slot[] _slots = [];

    public HashSet() : this(null)
    {
    }

    public HashSet(Sys.IEqualityComparer<T>? comparer) => _comparer = HashHelpers.Kept(comparer);

    public int Count => _count;

    public bool Add(T item) => AddIfNotPresent(item);

    public bool Contains(T item) => _buckets != null && Find(item, InternalGetHashCode(item), out _) >= 0;

    public bool Remove(T item)
    {
        if (_buckets == null) return false;
        int hash = InternalGetHashCode(item);
        int index = Find(item, hash, out int previous);
        if (index < 0) return false;

        ref Slot slot = ref _slots[index];
        if (previous < 0) Bucket(hash) = slot.next + 1;
        else _slots[previous].next = slot.next;
        slot = new Slot { hashCode = -1, value = default!, next = _freeList };
        _freeList = index;
        _count--;
        return true;
    }

    public void Clear()
    {
        if (_lastIndex == 0) return;
        Array.Clear(_slots, 0, _lastIndex);
        Array.Clear(_buckets!);
        _lastIndex = 0;
        _count = 0;
        _freeList = -1;
    }

    /// <summary>
    /// Calls the function for every element. It may add elements, but a removal can end the walk early: collect what is to
    /// go, and remove it afterwards.
    /// </summary>
    public void ForEach(Action<T> func) => ForEach(func, static (func, item) => func(item));

    /// <summary>The same, handing the function a value of the caller, so that it needs to capture nothing.</summary>
    public void ForEach<C>(C ctx, Action<C, T> func)
    {
        int visited = 0;
        for (int i = 0; i < _lastIndex && visited < _count; i++)
        {
            ref Slot slot = ref _slots[i];
            if (slot.hashCode < 0) continue;
            func(ctx, slot.value);
            visited++;
        }
    }

    bool AddIfNotPresent(T value)
    {
        if (_buckets == null) Initialize(0);
        int hash = InternalGetHashCode(value);
        if (Find(value, hash, out _) >= 0) return false;

        int index = _freeList;
        if (index >= 0) _freeList = _slots[index].next;
        else
        {
            if (_lastIndex == _slots.Length) IncreaseCapacity();
            index = _lastIndex++;
        }
        _slots[index].value = value;
        Link(index, hash);
        _count++;
        return true;
    }

    void Initialize(int capacity) => SetSize(HashHelpers.GetPrime(capacity));

    void IncreaseCapacity()
    {
        int doubled = _count * GrowthFactor;
        int size = HashHelpers.GetPrime(doubled < 0 ? _count : doubled);
        if (size <= _count) throw new ArgumentException("Arg_HSCapacityOverflow");
        SetSize(size);
        for (int i = 0; i < _lastIndex; i++) Link(i, _slots[i].hashCode);
    }

    void SetSize(int size)
    {
        Array.Resize(ref _slots, size);
        _buckets = new int[size];
        _reciprocal = HashHelpers.Reciprocal(size);
    }

    void Link(int index, int hash)
    {
        ref int bucket = ref Bucket(hash);
        _slots[index].hashCode = hash;
        _slots[index].next = bucket - 1;
        bucket = index + 1;
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    int Find(T item, int hash, out int previous)
    {
        previous = -1;
        Sys.IEqualityComparer<T>? comparer = _comparer;
        Slot[] slots = _slots;
        int index = Bucket(hash) - 1;
        while ((uint)index < (uint)slots.Length)
        {
            ref Slot slot = ref slots[index];
            if (slot.hashCode == hash && HashHelpers.AreEqual(comparer, slot.value, item)) return index;
            previous = index;
            index = slot.next;
        }
        return -1;
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    ref int Bucket(int hash)
    {
        int[] buckets = _buckets!;
        return ref buckets[HashHelpers.Remainder(hash, buckets.Length, _reciprocal)];
    }

    int InternalGetHashCode(T item) => item == null ? 0 : HashHelpers.Hash(_comparer, item) & Lower31BitMask;
}
