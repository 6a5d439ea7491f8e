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

    int[]? m_buckets;
    /// <summary>
    /// The reciprocal of the number of buckets, to find remainders by multiplication. That number is prime, so remainders spread the keys well.
    /// </summary>
    ulong m_reciprocal;
    readonly Sys.IEqualityComparer<T>? m_comparer;
    int m_count;
    int m_freeList = -1;
    int m_lastIndex;
    Slot[] m_slots = [];

    public HashSet() : this(null)
    {
    }

    public HashSet(Sys.IEqualityComparer<T>? comparer) => m_comparer = HashHelpers.Kept(comparer);

    public int Count => m_count;

    public bool Add(T item) => AddIfNotPresent(item);

    public bool Contains(T item) => m_buckets != null && Find(item, InternalGetHashCode(item), out _) >= 0;

    public bool Remove(T item)
    {
        if (m_buckets == null) return false;
        int hash = InternalGetHashCode(item);
        int index = Find(item, hash, out int previous);
        if (index < 0) return false;

        ref Slot slot = ref m_slots[index];
        if (previous < 0) Bucket(hash) = slot.next + 1;
        else m_slots[previous].next = slot.next;
        slot = new Slot { hashCode = -1, value = default!, next = m_freeList };
        m_freeList = index;
        m_count--;
        return true;
    }

    public void Clear()
    {
        if (m_lastIndex == 0) return;
        Array.Clear(m_slots, 0, m_lastIndex);
        Array.Clear(m_buckets!);
        m_lastIndex = 0;
        m_count = 0;
        m_freeList = -1;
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
        for (int i = 0; i < m_lastIndex && visited < m_count; i++)
        {
            ref Slot slot = ref m_slots[i];
            if (slot.hashCode < 0) continue;
            func(ctx, slot.value);
            visited++;
        }
    }

    bool AddIfNotPresent(T value)
    {
        if (m_buckets == null) Initialize(0);
        int hash = InternalGetHashCode(value);
        if (Find(value, hash, out _) >= 0) return false;

        int index = m_freeList;
        if (index >= 0) m_freeList = m_slots[index].next;
        else
        {
            if (m_lastIndex == m_slots.Length) IncreaseCapacity();
            index = m_lastIndex++;
        }
        m_slots[index].value = value;
        Link(index, hash);
        m_count++;
        return true;
    }

    void Initialize(int capacity) => SetSize(HashHelpers.GetPrime(capacity));

    void IncreaseCapacity()
    {
        int doubled = m_count * GrowthFactor;
        int size = HashHelpers.GetPrime(doubled < 0 ? m_count : doubled);
        if (size <= m_count) throw new ArgumentException("Arg_HSCapacityOverflow");
        SetSize(size);
        for (int i = 0; i < m_lastIndex; i++) Link(i, m_slots[i].hashCode);
    }

    void SetSize(int size)
    {
        Array.Resize(ref m_slots, size);
        m_buckets = new int[size];
        m_reciprocal = HashHelpers.Reciprocal(size);
    }

    void Link(int index, int hash)
    {
        ref int bucket = ref Bucket(hash);
        m_slots[index].hashCode = hash;
        m_slots[index].next = bucket - 1;
        bucket = index + 1;
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    int Find(T item, int hash, out int previous)
    {
        previous = -1;
        Sys.IEqualityComparer<T>? comparer = m_comparer;
        Slot[] slots = m_slots;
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
        int[] buckets = m_buckets!;
        return ref buckets[HashHelpers.Remainder(hash, buckets.Length, m_reciprocal)];
    }

    int InternalGetHashCode(T item) => item == null ? 0 : HashHelpers.Hash(m_comparer, item) & Lower31BitMask;
}
