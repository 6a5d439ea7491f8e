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
    readonly IEqualityComparer<TKey>? _comparer;
    readonly IGcSweepingStrategy _sweeper;
    readonly IGcGenerationStrategy _gen;
    readonly Action<TValue>? _releaseValueFunc;
    readonly Func<TValue, DataCacheCollectableFlag>? _collectableFunc;
    readonly Func<DataCacheItem, DataCacheCollectableFlag>? _collectableAltFunc;
    readonly Allocator _allocator;
    /// <summary>Made with the first entry.</summary>
    Fx.Dictionary<TKey, Item>? _entries;
    /// <summary>Where the next sweep step begins; none means at the first entry.</summary>
    Fx.Dictionary<TKey, Item>.Iterator? _sweepFrom;
    bool _sweepEnabled = true;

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

    Fx.Dictionary<TKey, Item> Entries => _entries ??= new Fx.Dictionary<TKey, Item>(10, _comparer);

    public int Count => _entries?.Count ?? 0;

    public IGcGenerationStrategy GetGCGenerationStrategy() => _gen;

    Item? GetItem(TKey key)
    {
        if (_entries == null || !_entries.TryGetValue(key, out Item? item)) return null;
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
        bool found = _entries != null && _entries.TryGetValue(key, out item);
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
        if (item == null || Entries.ContainsKey(key)) return false;
        item._key = key;
        Entries.Add(key, item);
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
        Entries.Add(key, item);
    }

    public void ResetGeneration()
    {
        if (_entries == null) return;
        for (Fx.Dictionary<TKey, Item>.Iterator i = _entries.Begin(); i; i.Next()) i.Value.ResetGeneration();
    }

    /// <summary>Pins an entry: no sweep below <see cref="DataCacheSweepLevel.All"/> collects it. Pins count, down to none.</summary>
    public bool IncreaseImmortalCount(TKey key) => Pin(key, 1);
    public bool DecreaseImmortalCount(TKey key) => Pin(key, -1);

    bool Pin(TKey key, int count)
    {
        if (GetItem(key) is not { } item) return false;
        item.immortalCount = Math.Max(0, item.immortalCount + count);
        return true;
    }

    // Entries leave the table before their values are released: whatever the owner's functions do, or fail to do, nobody finds a
    // released value.

    /// <summary>Without a release, the value and the entry object go on living for the caller.</summary>
    public bool Remove(TKey key, bool doRelease = true)
    {
        if (_entries == null || !_entries.TryGetValue(key, out Item? item)) return false;
        if (doRelease) return Release(_entries, key, item);
        _sweepFrom = null;
        return _entries.Remove(key);
    }

    /// <summary>Removes the entries that match, or all. Returns how many.</summary>
    public int RemoveAll(Predicate<DataCacheItem>? match = null, bool doRelease = true) =>
        RemoveAll(match, match == null ? null : static (match, info) => match!(info), doRelease);

    public int RemoveAll<TCtx>(TCtx ctx, Func<TCtx, DataCacheItem, bool>? match, bool doRelease = true)
    {
        int removed = 0;
        if (_entries == null) return removed;
        Fx.Dictionary<TKey, Item> entries = _entries;
        for (Fx.Dictionary<TKey, Item>.Iterator i = entries.Begin(); i; i.Next())
        {
            if (Matches(ctx, match, i.Value) && Release(entries, i.Key, i.Value, doRelease)) removed++;
        }
        return removed;
    }

    static bool Matches<TCtx>(TCtx ctx, Func<TCtx, DataCacheItem, bool>? match, Item item)
    {
        try
        {
            return match == null || match(ctx, item.ExtractInfo());
        }
        catch (Exception)
        {
            return false;
        }
    }

    public void Clear()
    {
        if (_entries == null) return;
        Fx.Dictionary<TKey, Item> entries = _entries;
        _entries = null;
        _sweepFrom = null;
        if (_releaseValueFunc != null)
        {
            for (Fx.Dictionary<TKey, Item>.Iterator i = entries.Begin(); i; i.Next()) Release(entries, i.Key, i.Value);
        }
        // This call may come from a sweep that is walking these entries: it ends with them.
        entries.Clear();
    }

    bool Release(Fx.Dictionary<TKey, Item> entries, TKey key, Item item, bool withValue = true)
    {
        _sweepFrom = null;
        // The owner, who was asked about this entry, may have put another in its place meanwhile.
        if (!entries.TryGetValue(key, out Item? held) || held != item) return false;
        entries.Remove(key);
        try
        {
            if (withValue) _releaseValueFunc?.Invoke(item.value);
            if (_allocator.dtor == null) return true;
            item.Reset();
            _allocator.dtor(item);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            ULogFile.Shared.instance.Log("DataCache.ReleaseValue error: '{0}'", key);
        }
        return true;
    }

    public bool EnableSweep(bool enable)
    {
        bool previous = _sweepEnabled;
        _sweepEnabled = enable;
        return previous;
    }

    public bool IsSweepEnabled() => _sweepEnabled;
    public bool IsSweepable() => _sweepEnabled && _sweeper.Sweepable();

    public bool MarkSweepStep()
    {
        _sweeper.MarkSweepStep();
        return true;
    }

    /// <summary>Drops entries; at the default level only when that is due. Returns how many.</summary>
    public int Sweep(DataCacheSweepLevel level = DataCacheSweepLevel.Default)
    {
        if (!_sweepEnabled || level == DataCacheSweepLevel.Default && !_sweeper.Sweepable()) return 0;
        _sweeper.MarkSweepStep();
        return Collect(level);
    }

    int Collect(DataCacheSweepLevel level)
    {
        if (_entries == null) return 0;
        Fx.Dictionary<TKey, Item> entries = _entries;
        Fx.Dictionary<TKey, Item>.Iterator it = _sweepFrom ?? entries.Begin(), end = entries.End();
        _sweepFrom = null;
        int removed = 0;
        while (it && it != end)
        {
            (TKey key, Item item) = (it.Key, it.Value);
            DataCacheCollectableFlag flags = Judge(item, level);
            if ((flags & DataCacheCollectableFlag.Yes) != 0)
            {
                if (Release(entries, key, item)) removed++;
            }
            // The owner's functions may have removed any entry, this one too.
            else if ((flags & DataCacheCollectableFlag.Touching) != 0 && item.owner == this) item.Touch();
            it.Next();
            if ((flags & DataCacheCollectableFlag.BreakCollect) == 0) continue;
            // A step that found nothing to drop goes on here next time, any other begins anew.
            if (removed == 0 && it && _entries == entries) _sweepFrom = it;
            break;
        }
        return removed;
    }

    DataCacheCollectableFlag Judge(Item item, DataCacheSweepLevel level)
    {
        if (!item.Collectable(level)) return DataCacheCollectableFlag.No;
        DataCacheCollectableFlag flags =
            _collectableFunc?.Invoke(item.value) ?? _collectableAltFunc?.Invoke(item.ExtractInfo()) ?? DataCacheCollectableFlag.Yes;
        return flags == DataCacheCollectableFlag.None ? DataCacheCollectableFlag.Yes : flags;
    }

    // Each walk ends at the first call that returns false and gives the number of those that returned true.

    public int ForEachValue(Func<TValue, bool> visit) => ForEachItem(visit, static (visit, item) => visit(item.value));

    public int ForEachValue<TCtx>(TCtx ctx, Func<TCtx, TValue, bool> visit) =>
        ForEachItem((ctx, visit), static (call, item) => call.visit(call.ctx, item.value));

    public int ForEach<TCtx>(TCtx ctx, Func<TCtx, TKey, TValue, bool> visit) =>
        ForEachItem((ctx, visit), static (call, item) => call.visit(call.ctx, item.key, item.value));

    public int ForEachItem<TCtx>(TCtx ctx, Func<TCtx, Item, bool> visit)
    {
        int visited = 0;
        if (_entries == null) return visited;
        for (Fx.Dictionary<TKey, Item>.Iterator i = _entries.Begin(); i && visit(ctx, i.Value); i.Next()) visited++;
        return visited;
    }

    /// <summary>An entry as it is at one moment.</summary>
    public struct DataCacheItem
    {
        public TKey key;
        public TValue value;
        public int lastTouchedTime;
        public int livedTime;
        public int generation;
        public int immortalCount;
        public bool discarded;
        /// <summary>For the owner's own reports.</summary>
        public int refCount;
        public DataCache<TKey, TValue>? owner;
        public Item? obj;

        public readonly Item? target => obj;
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
