using System;
using System.Collections.Generic;
using System.Diagnostics.CodeAnalysis;

namespace Morvek.Base;

/// <summary>
/// Values that can be made again when they are gone. Entries that are used climb generations and live longer; a sweep drops
/// those that outlived theirs. One thread at a time.
/// </summary>
public partial class DataCache<TKey, TValue> where TKey : notnull
{
    /// <summary>Recycles entry objects; counts only when both functions are there.</summary>
    public struct Allocator
    {
        /// <summary>Takes them from the pool that all caches of the same types share. Nobody may keep an entry that has left its cache.</summary>
        public static readonly Allocator Pooled = new()
        {
            ctor = static () => SimplePool<Item>.sharedInstance.Allocate(),
            dtor = static item => SimplePool<Item>.sharedInstance.Free(ref item!),
        };

        public Func<Item>? ctor;
        public Action<Item>? dtor;
    }

    readonly IEqualityComparer<TKey>? _comparer;
    readonly IGcSweepingStrategy _sweeper;
    readonly IGcGenerationStrategy _gen;
    readonly Action<TValue>? _releaseValueFunc;
    readonly Func<TValue, DataCacheCollectableFlag>? _collectableFunc;
    readonly Func<DataCacheItem, DataCacheCollectableFlag>? _collectableAltFunc;
    readonly Allocator _allocator;
    Fx.Dictionary<TKey, Item>? _tank;
    /// <summary>Where the next sweep step begins; none means at the first entry.</summary>
    Fx.Dictionary<TKey, Item>.Iterator? _curSweepIt;
    bool _sweepEnabled = true;

    /// <param name="sweepIntervalMS">Milliseconds between two sweeps, when no <paramref name="sweeper"/> is given.</param>
    /// <param name="sweeper">Says when a sweep is due.</param>
    /// <param name="gen">Says how long entries live.</param>
    /// <param name="valueReleaser">Frees a value that leaves the cache.</param>
    /// <param name="collectableFunc">Asked before a value is collected.</param>
    /// <param name="collectableAltFunc">Asked in its place, with all that is known of the entry.</param>
    /// <param name="comparer">Compares the keys.</param>
    /// <param name="allocator">Recycles the entry objects.</param>
    public DataCache(
        int sweepIntervalMS = -1, IGcSweepingStrategy? sweeper = null, IGcGenerationStrategy? gen = null,
        Action<TValue>? valueReleaser = null, Func<TValue, DataCacheCollectableFlag>? collectableFunc = null,
        Func<DataCacheItem, DataCacheCollectableFlag>? collectableAltFunc = null, IEqualityComparer<TKey>? comparer = null,
        Allocator? allocator = null)
    {
        _sweeper = sweeper ?? new GcSweepingStrategy(sweepIntervalMS);
        _gen = gen ?? GcGenerationStrategy.sharedInstance;
        _releaseValueFunc = valueReleaser;
        _collectableFunc = collectableFunc;
        _collectableAltFunc = collectableAltFunc;
        _comparer = comparer;
        if (allocator is { ctor: not null, dtor: not null }) _allocator = allocator.Value;
    }

    Fx.Dictionary<TKey, Item> tank
    {
        get
        {
            if (_tank != null) return _tank;
            _curSweepIt = null;
            return _tank = new Fx.Dictionary<TKey, Item>(10, _comparer);
        }
    }

    public int Count => _tank?.Count ?? 0;

    public IGcGenerationStrategy GetGCGenerationStrategy() => _gen;

    Item? GetItem(TKey key)
    {
        if (_tank == null || !_tank.TryGetValue(key, out Item? item)) return null;
        item.Touch();
        return item;
    }

    /// <summary>The value, or the default when there is none; then a sweep, if one is due.</summary>
    public TValue? Get(TKey key, bool sweep = true)
    {
        Item? item = GetItem(key);
        // The sweep may recycle the entry object.
        TValue? value = item == null ? default : item.value;
        if (sweep) Sweep();
        return value;
    }

    /// <summary>Sweeps only after a hit.</summary>
    public bool TryGetValue(TKey key, [MaybeNullWhen(false)] out TValue value, bool sweep = true)
    {
        Item? item = GetItem(key);
        value = item == null ? default : item.value;
        if (item != null && sweep) Sweep();
        return item != null;
    }

    /// <summary>What is known of an entry; this does not count as a use.</summary>
    public bool TryGetValueInfo(TKey key, out DataCacheItem info)
    {
        Item? item = null;
        bool found = _tank != null && _tank.TryGetValue(key, out item);
        info = found ? item!.ExtractInfo() : default;
        return found;
    }

    /// <summary>False when the key is there already; its value stays, and this counts as a use.</summary>
    public bool Add(TKey key, TValue value, int initGen = 1)
    {
        if (GetItem(key) != null) return false;
        Insert(key, value, initGen);
        return true;
    }

    /// <summary>Puts an entry under a key as it is, with its age and pins.</summary>
    public bool Add(TKey key, Item? item)
    {
        if (item == null || tank.ContainsKey(key)) return false;
        item._key = key;
        tank.Add(key, item);
        return true;
    }

    /// <summary>Adds the value or takes the place of the old one, which is not released.</summary>
    public bool Set(TKey key, TValue value, int initGen = 1)
    {
        if (GetItem(key) is { } item) item.value = value;
        else Insert(key, value, initGen);
        return true;
    }

    void Insert(TKey key, TValue value, int initGen)
    {
        Item item = _allocator.ctor == null ? new Item() : _allocator.ctor();
        item.Ctor(key, value, this, initGen, _gen);
        tank.Add(key, item);
    }

    public void ResetGeneration()
    {
        if (_tank == null) return;
        for (Fx.Dictionary<TKey, Item>.Iterator i = _tank.Begin(); i; i.Next()) i.Value.ResetGeneration();
    }

    /// <summary>Pins an entry: no sweep below <see cref="DataCacheSweepLevel.All"/> collects it. Pins count.</summary>
    public bool IncreaseImmortalCount(TKey key) => Pin(key, 1);
    public bool DecreaseImmortalCount(TKey key) => Pin(key, -1);

    bool Pin(TKey key, int count)
    {
        if (GetItem(key) is not { } item) return false;
        item.immortalCount += count;
        return true;
    }
}

/// <summary>An entry of a cache as its owner reports it.</summary>
public struct DataCacheItem<TKey, TValue> where TKey : notnull
{
    public TKey key;
    public TValue value;
    public int lastTouchedTime;
    public int livedTime;
    public int generation;
    public int immortalCount;
    public bool discarded;
    public int refCount;
    public float collectableWeight;
    public DataCache<TKey, TValue>? owner;
}
