/*
 * Finds, adds, replaces and removes the entries of a chained hash map whose links, keys and values
 * lie in parallel arrays under one slot index. The table holds each bucket's first slot plus 1,
 * and the links chain the rest until NO_SLOT. Lookups only walk a bucket, whereas Store and Remove
 * also relink it. New entries take a removed slot before an untouched one, and growth rebuilds the
 * chains but leaves entries in their slots.
 */
using System;
using System.Diagnostics.CodeAnalysis;
using System.Runtime.CompilerServices;

namespace Morvek.Collections.Generic;

partial class Dictionary<TKey, TValue>
{
    public TValue this[TKey key]
    {
        set => Store(key, value, replace: true);
    }

    public void Add(TKey key, TValue value) => Store(key, value, replace: false);

    public bool TryGetValue(TKey key, [MaybeNullWhen(false)] out TValue value)
    {
        int slot = Find(key);
        if (slot < 0)
        {
            value = default;
            return false;
        }
        value = valueSlots[slot];
        return true;
    }

    public bool ContainsKey(TKey key) => Find(key) >= 0;

    public bool Remove(TKey key)
    {
        int hash = Hash(key);
        ref int bucket = ref table[Bucket(hash)];
        int slot = bucket - 1, previous = NO_SLOT;
        while (slot != NO_SLOT && !Matches(slot, hash, key))
        {
            previous = slot;
            slot = linkSlots[slot].Next;
        }
        if (slot == NO_SLOT) return false;

        Unlink(ref bucket, slot, previous);
        // The slot becomes the head of the free chain, which uses the same Next field as the
        // buckets. Unlink must have read the old Next before this.
        linkSlots[slot] = new Link { HashCode = 0, Next = emptySlot };
        emptySlot = slot;
        keySlots[slot] = default!;
        valueSlots[slot] = default!;
        count--;
        return true;
    }

    void Store(TKey key, TValue value, bool replace)
    {
        int hash = Hash(key);
        ref int bucket = ref table[Bucket(hash)];
        int previous = NO_SLOT;
        for (int slot = bucket - 1; slot != NO_SLOT; previous = slot, slot = linkSlots[slot].Next)
        {
            if (!Matches(slot, hash, key)) continue;
            if (!replace) throw new ArgumentException("An element with the same key already exists in the dictionary.");
            if (previous != NO_SLOT)
            {
                // Moves the written entry to the front: writing 7 in the chain 5, 2, 7 gives 7, 5,
                // 2. Unlink comes first because PutFirst overwrites the Next it reads.
                Unlink(ref bucket, slot, previous);
                PutFirst(ref bucket, slot);
            }
            valueSlots[slot] = value;
            return;
        }
        Append(hash, key, value);
    }

    void Append(int hash, TKey key, TValue value)
    {
        // Growing replaces the table, so the bucket is looked up again below and not taken over
        // from Store.
        if (count == threshold) Resize();
        int slot = emptySlot;
        if (slot == NO_SLOT) slot = touchedSlots++;
        else emptySlot = linkSlots[slot].Next;
        linkSlots[slot].HashCode = hash;
        PutFirst(ref table[Bucket(hash)], slot);
        keySlots[slot] = key;
        valueSlots[slot] = value;
        count++;
    }

    /// <summary>Grows the table. It only happens when every touched slot is in use, so there are no free ones to carry over.</summary>
    void Resize()
    {
        // A table of 11 asks for 23. On overflow this throws before anything has changed.
        int size = Hashtable.ToPrime(checked(2 * table.Length + 1));
        table = new int[size];
        Array.Resize(ref linkSlots, size);
        Array.Resize(ref keySlots, size);
        Array.Resize(ref valueSlots, size);
        SizeChanged();
        for (int slot = 0; slot < touchedSlots; slot++)
        {
            // Hashes are computed anew from the keys. A free slot in this range would be linked in
            // as an entry with a default key.
            int hash = linkSlots[slot].HashCode = Hash(keySlots[slot]);
            PutFirst(ref table[Bucket(hash)], slot);
        }
    }

    void PutFirst(ref int bucket, int slot)
    {
        // An empty bucket holds 0, which gives a Next of -1 and ends the chain; slot 4 is stored
        // as 5.
        linkSlots[slot].Next = bucket - 1;
        bucket = slot + 1;
    }

    void Unlink(ref int bucket, int slot, int previous)
    {
        if (previous == NO_SLOT) bucket = linkSlots[slot].Next + 1;
        else linkSlots[previous].Next = linkSlots[slot].Next;
    }

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    int Find(TKey key)
    {
        int hash = Hash(key);
        Link[] links = linkSlots;
        int slot = table[Bucket(hash)] - 1;
        // As an unsigned number -1 exceeds every length, so one comparison ends the chain and
        // keeps the index in bounds.
        while ((uint)slot < (uint)links.Length)
        {
            if (links[slot].HashCode == hash && KeyEquals(keySlots[slot], key)) return slot;
            slot = links[slot].Next;
        }
        return NO_SLOT;
    }

    bool Matches(int slot, int hash, TKey key) => linkSlots[slot].HashCode == hash && KeyEquals(keySlots[slot], key);

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    bool KeyEquals(TKey stored, TKey key) =>
        _plainKeys ? Sys.EqualityComparer<TKey>.Default.Equals(stored, key) : hcp.Equals(stored, key);

    /// <summary>
    /// Must choose the comparer as KeyEquals does, or equal keys could land in different buckets.
    /// </summary>
    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    int Hash(TKey key) =>
        (_plainKeys ? Sys.EqualityComparer<TKey>.Default.GetHashCode(key!) : hcp.GetHashCode(key!)) | HASH_FLAG;

    [MethodImpl(MethodImplOptions.AggressiveInlining)]
    int Bucket(int hash) => (int)HashHelpers.Bucket((uint)(hash & int.MaxValue), table.Length, _bucketFactor);
}
