using System;
using System.Collections.Generic;
using System.Diagnostics.CodeAnalysis;
using Morvek.Base;
using Morvek.Core.Internal;

namespace Morvek.Pylonix;

/// <summary>
/// The bundles that are open or failed, by their numbers, and the sweeps that close those that nobody needs. An ended load keeps its bundles for some
/// hundred frames; after that a sweep finds them.
/// </summary>
sealed class BundleStore
{
    /// <summary>Passed to <see cref="ReleaseDue"/> to release everything.</summary>
    internal const int AllFrames = int.MaxValue;

    readonly DataCache<ulong, AssetBundleItem> _bundles;
    readonly AssetBundleCache _files;
    readonly FrameBudget _budget;
    /// <summary>The bundles that ended loads still hold.</summary>
    readonly List<BundleHold> _endedLoads = [];
    /// <summary>The unused bundles that the current step of the sweep has found.</summary>
    readonly List<AssetBundleManifest.BundleInfo> _unused = [];
    /// <summary>Bundles that the current step of a background sweep has closed; below 0 outside of one.</summary>
    int _closedInStep = -1;
    HandleRef<Dataset.Value> _reference;

    internal BundleStore(AssetBundleCache files, FrameBudget budget)
    {
        (_files, _budget) = (files, budget);
        _bundles = new DataCache<ulong, AssetBundleItem>(
            sweeper: new GcFramebasedSweepingStrategy(0), gen: new BundleGenerations(), valueReleaser: CloseBundle, collectableAltFunc: Collectable,
            allocator: DataCache<ulong, AssetBundleItem>.Allocator.Pooled);
        _reference = Veakref.Alloc(_bundles);
    }

    /// <summary>The more often a bundle is used, the longer it stays open.</summary>
    sealed class BundleGenerations : IGcGenerationStrategy
    {
        const int LifeTimeMS = 600;

        public int GetMaxGenerationCount() => 6;
        public bool Collectable(int generation, int lived) => generation * LifeTimeMS < lived;
        public float CollectableWeight(int generation, int lived) => generation < 1 ? 0 : Math.Clamp((float)lived / (generation * LifeTimeMS), 0, 1);
    }

    /// <summary>While bundles are closed, none can be added.</summary>
    internal bool isLocked { get; private set; }
    /// <summary>Rises with each bundle that comes or goes.</summary>
    internal int version { get; private set; }
    /// <summary>Invalid once all bundles were closed, so that asset records know that their references are gone.</summary>
    internal HandleRef<Dataset.Value> reference => _reference;

    internal bool sweepEnabled
    {
        get => _bundles.IsSweepEnabled();
        set => _bundles.EnableSweep(value);
    }

    /// <summary>This counts as a use.</summary>
    internal bool TryGet(ulong guid, [MaybeNullWhen(false)] out AssetBundleItem item) => _bundles.TryGetValue(guid, out item, sweep: false);

    /// <summary>What the cache knows of a bundle; asking does not count as a use.</summary>
    internal bool TryGetRecord(ulong guid, out DataCache<ulong, AssetBundleItem>.DataCacheItem record) => _bundles.TryGetValueInfo(guid, out record);

    internal float GetCollectableWeight(int generation, int lived) => _bundles.GetGCGenerationStrategy().CollectableWeight(generation, lived);

    internal void AddTo(List<AssetBundleItem> items) => _bundles.ForEachValue(items, static (items, item) =>
    {
        items.Add(item);
        return true;
    });

    /// <summary>How a bundle and what it needs are now. False when one of these is not there.</summary>
    internal bool Snapshot(AssetBundleItem root, Dataset snapshot)
    {
        root.Snapshot(snapshot);
        Dataset? needed = null;
        int count = root.bundleInfo.depGuids?.Length ?? 0;
        bool isComplete = true;
        for (int i = 0; i < count; i++)
        {
            if (!TryGet(root.bundleInfo.depGuids![i], out AssetBundleItem? item))
            {
                isComplete = false;
                continue;
            }
            if (needed == null) snapshot.Set("__deps", needed = Dataset.FromPool(Dataset.Type.Array));
            Dataset values = Dataset.FromPool(Dataset.Type.HashTable);
            item.Snapshot(values);
            needed.Set(i, values);
        }
        return isComplete;
    }

    internal void Add(AssetBundleItem item)
    {
        AssetBundleManifest.BundleInfo info = item.bundleInfo;
        _bundles.Add(info.guid, item, info.initGCGen);
        if (info.immortal && item.tryAssetBundle != null) _bundles.IncreaseImmortalCount(info.guid);
        version++;
    }

    /// <summary>Takes a bundle out without closing it.</summary>
    internal bool Remove(ulong guid) => _bundles.Remove(guid, doRelease: false);

    /// <summary>Closes all bundles.</summary>
    internal void Clear()
    {
        _bundles.Clear();
        _reference = Veakref.Realloc(ref _reference);
        version++;
    }

    internal void ReleaseLater(BundleHold hold)
    {
        hold.delayFrame = AssetBundleManager.AssetBundleReleaseDelayFrame;
        _endedLoads.Add(hold);
    }

    /// <summary>Releases the bundles that ended loads have held long enough.</summary>
    /// <param name="frames">Frames since the last call.</param>
    internal void ReleaseDue(int frames)
    {
        int kept = 0;
        for (int i = 0; i < _endedLoads.Count; i++)
        {
            BundleHold? hold = _endedLoads[i];
            if ((hold.delayFrame -= frames) > 0) _endedLoads[kept++] = hold;
            else BundleHold.Delete(ref hold);
        }
        _endedLoads.RemoveRange(kept, _endedLoads.Count - kept);
    }

    /// <summary>Sweeps on request. A forced sweep also releases the bundles that ended loads still hold, and closes all without references.</summary>
    internal void Sweep(bool force)
    {
        if (isLocked || !sweepEnabled) return;
        ReleaseDue(force ? AllFrames : 1);
        int closed = Close(force, static (store, force) => store._bundles.Sweep(force ? DataCacheSweepLevel.ForceCollect : DataCacheSweepLevel.Default));
        if (closed > 0 && (force || UDebug.enabled))
        {
            ULogFile.Shared.instance.Log(
                "AssetBundleManager.Sweep( force: {0} ) => {1} bundle released\nAssetBundle: opened/loaded = {2}/{3}",
                force, closed, AssetBundleCache.curOpenedFileCount, AssetBundleCache.curLoadedFileCount);
        }
    }

    /// <summary>Closes all unused bundles now, except those that ended loads still hold.</summary>
    internal void CloseUnused()
    {
        if (isLocked) return;
        Reduce(0);
        bool before = _bundles.EnableSweep(true);
        Close(0, static (store, _) => store._bundles.Sweep(DataCacheSweepLevel.ForceSweep));
        _bundles.EnableSweep(before);
    }

    /// <summary>Closes unused bundles, the youngest first, until so many are left.</summary>
    internal void Reduce(int count)
    {
        if (isLocked || _bundles.Count <= count) return;
        Close(Math.Max(0, count), static (store, count) =>
        {
            List<(ulong guid, int lived)> candidates = [];
            store._bundles.ForEachItem(candidates, static (candidates, item) =>
            {
                if (item.immortalCount == 0 && AssetBundleItem.CheckRemoveable(item.ExtractInfo())) candidates.Add((item.key, item.livedTime));
                return true;
            });
            candidates.Sort(static (a, b) => a.lived.CompareTo(b.lived));
            int surplus = Math.Min(store._bundles.Count - count, candidates.Count);
            for (int i = 0; i < surplus; i++) store._bundles.Remove(candidates[i].guid);
            return surplus;
        });
    }

    /// <summary>One step of the sweep that goes on in the background.</summary>
    internal void SweepStep()
    {
        if (isLocked || !_bundles.IsSweepable()) return;
        _closedInStep = 0;
        try
        {
            Close(0, static (store, _) => AssetBundleManager.DisableDeferredABSweeping ? store._bundles.Sweep() : store.CloseStepByStep());
        }
        finally
        {
            _closedInStep = -1;
        }
    }

    /// <summary>Looks at all bundles first, then closes them one by one.</summary>
    int CloseStepByStep()
    {
        _bundles.MarkSweepStep();
        _unused.Clear();
        _bundles.ForEachItem(_unused, static (unused, item) =>
        {
            if (item.immortalCount == 0 && !AssetBundleItem.CheckAlive(item.ExtractInfo(), out _)) unused.Add(item.value.bundleInfo);
            return true;
        });
        int closed = 0;
        foreach (AssetBundleManifest.BundleInfo bundle in _unused)
        {
            DataCacheCollectableFlag verdict = AskToClose(bundle);
            if ((verdict == DataCacheCollectableFlag.None || (verdict & DataCacheCollectableFlag.Yes) != 0) && _bundles.Remove(bundle.guid)) closed++;
            if ((verdict & DataCacheCollectableFlag.BreakCollect) != 0) break;
        }
        _unused.Clear();
        return closed;
    }

    /// <summary>Where nobody decides on each bundle, only the time of the frame limits how many go.</summary>
    DataCacheCollectableFlag AskToClose(AssetBundleManifest.BundleInfo bundle)
    {
        if (AssetBundleManager.DisableIncrementalABSweeping) return DataCacheCollectableFlag.Yes;
        if (AssetBundleManager._OnBundleUnloadPreCheck is { } check) return Utils.PRCall(check, bundle, IsStepDone, DataCacheCollectableFlag.Yes);
        return _budget.HasTime() ? DataCacheCollectableFlag.Yes : DataCacheCollectableFlag.Yes | DataCacheCollectableFlag.BreakCollect;
    }

    /// <summary>The rest waits for the next step of the background sweep.</summary>
    bool IsStepDone =>
        _closedInStep >= 0 && !AssetBundleManager.DisableIncrementalABSweeping
        && (_closedInStep >= AssetBundleManager.MaxIncrementalCollectCount || !_budget.HasTime());

    /// <summary>Runs a function that closes bundles, with the store locked, and calls the listeners.</summary>
    int Close<T>(T argument, Func<BundleStore, T, int> close)
    {
        isLocked = true;
        Utils.PCall(AssetBundleManager._OnBundleCacheSweepStart);
        int closed = 0;
        try
        {
            closed = close(this, argument);
        }
        finally
        {
            isLocked = false;
            Utils.PCall(AssetBundleManager._OnBundleCacheSweepEnd);
        }
        if (closed <= 0) return 0;
        version++;
        _files.Update();
        return closed;
    }

    DataCacheCollectableFlag Collectable(DataCache<ulong, AssetBundleItem>.DataCacheItem record)
    {
        if (AssetBundleItem.CheckAlive(record, out bool isTouched))
            return isTouched ? DataCacheCollectableFlag.No | DataCacheCollectableFlag.Touching : DataCacheCollectableFlag.No;
        return IsStepDone ? DataCacheCollectableFlag.Yes | DataCacheCollectableFlag.BreakCollect : DataCacheCollectableFlag.Yes;
    }

    void CloseBundle(AssetBundleItem item)
    {
        if (_closedInStep >= 0 && item.tryAssetBundle != null) _closedInStep++;
        item.Retire();
    }
}
