using System;
using System.Collections.Generic;
using Morvek.Base;
using Morvek.Core.Internal;

namespace Morvek.Pylonix;

// Closing what nobody needs: a load keeps its bundles for some hundred frames, then a sweep finds them.
partial class AssetBundleManager
{
    const int GiveBackAtOnce = 100000;

    readonly List<BundleHold> m_deferReleaseQueue = [];
    readonly List<AssetBundleManifest.BundleInfo> m_deferredSweepList = [];
    /// <summary>Bundles that the current step of a background sweep has closed; below 0 outside of one.</summary>
    int _collected = -1;

    /// <summary>Bundles live the longer the more often they are used.</summary>
    sealed class BundleGenerations : IGcGenerationStrategy
    {
        const int LifeTimeMS = 600;

        public int GetMaxGenerationCount() => 6;
        public bool Collectable(int generation, int lived) => generation * LifeTimeMS < lived;
        public float CollectableWeight(int generation, int lived) => generation < 1 ? 0 : Math.Clamp((float)lived / (generation * LifeTimeMS), 0, 1);
    }

    public static bool sweepEnabled
    {
        get => !valid || sharedInstance!.m_bundleCache.IsSweepEnabled();
        set
        {
            if (valid) sharedInstance!.m_bundleCache.EnableSweep(value);
        }
    }

    /// <summary>An explicit sweep. A forced one gives back at once what loads still keep, and closes all that nobody holds.</summary>
    public int Sweep(bool force)
    {
        if (m_bundleCacheLocked || !sweepEnabled) return 0;
        HandleDeferReleaseQueue(force ? GiveBackAtOnce : 1);
        int removed = Swept(force, static (manager, force) => manager.m_bundleCache.Sweep(force ? DataCacheSweepLevel.ForceCollect : DataCacheSweepLevel.Default));
        if (removed > 0 && (force || UDebug.enabled))
            ULogFile.Shared.instance.Log("AssetBundleManager.Sweep( force: {0} ) => {1} bundle released\nAssetBundle: opened/loaded = {2}/{3}", force, removed, curOpenedBundleCount, curLoadedBundleCount);
        return 0;
    }

    /// <summary>Closes all bundles that can go now. What ended loads still keep stays.</summary>
    public void UnloadUnused()
    {
        if (m_bundleCacheLocked) return;
        ReduceBundleCacheSize(0);
        bool before = m_bundleCache.EnableSweep(true);
        Swept(0, static (manager, _) => manager.m_bundleCache.Sweep(DataCacheSweepLevel.ForceSweep));
        m_bundleCache.EnableSweep(before);
    }

    /// <summary>Closes bundles that can go until so many are left, the youngest first.</summary>
    public void ReduceBundleCacheSize(int newSize)
    {
        if (m_bundleCacheLocked || m_bundleCache.Count <= newSize) return;
        Swept(Math.Max(0, newSize), static (manager, newSize) =>
        {
            List<(ulong guid, int lived)> candidates = [];
            manager.m_bundleCache.ForEachItem(candidates, static (candidates, item) =>
            {
                if (item.immortalCount == 0 && AssetBundleItem.CheckRemoveable(item.ExtractInfo())) candidates.Add((item.key, item.livedTime));
                return true;
            });
            candidates.Sort(static (a, b) => a.lived.CompareTo(b.lived));
            int surplus = Math.Min(manager.m_bundleCache.Count - newSize, candidates.Count);
            for (int i = 0; i < surplus; i++) manager.m_bundleCache.Remove(candidates[i].guid);
            return surplus;
        });
    }

    void PushDeferredUnlockBundles(BundleHold hold)
    {
        hold.delayFrame = AssetBundleReleaseDelayFrame;
        m_deferReleaseQueue.Add(hold);
    }

    void HandleDeferReleaseQueue(int frameStep)
    {
        int kept = 0;
        for (int i = 0; i < m_deferReleaseQueue.Count; i++)
        {
            BundleHold? hold = m_deferReleaseQueue[i];
            if ((hold.delayFrame -= frameStep) > 0) m_deferReleaseQueue[kept++] = hold;
            else BundleHold.Delete(ref hold);
        }
        m_deferReleaseQueue.RemoveRange(kept, m_deferReleaseQueue.Count - kept);
    }

    /// <summary>One step of the sweep that goes on in the background; never while the engine loads.</summary>
    void SweepCache()
    {
        if (m_bundleCacheLocked || curAssetLoadAsyncReqCount > 0 || !m_bundleCache.IsSweepable()) return;
        _collected = 0;
        try
        {
            Swept(0, static (manager, _) => DisableDeferredABSweeping ? manager.m_bundleCache.Sweep() : manager.SweepStep());
        }
        finally
        {
            _collected = -1;
        }
    }

    /// <summary>Looks at all bundles first, then closes them one by one.</summary>
    int SweepStep()
    {
        m_bundleCache.MarkSweepStep();
        m_deferredSweepList.Clear();
        m_bundleCache.ForEachItem(m_deferredSweepList, static (dead, item) =>
        {
            if (item.immortalCount == 0 && !AssetBundleItem.CheckAlive(item.ExtractInfo(), out _)) dead.Add(item.value.bundleInfo);
            return true;
        });
        int removed = 0;
        foreach (AssetBundleManifest.BundleInfo dead in m_deferredSweepList)
        {
            DataCacheCollectableFlag verdict = AskToClose(dead);
            if ((verdict == DataCacheCollectableFlag.None || (verdict & DataCacheCollectableFlag.Yes) != 0) && m_bundleCache.Remove(dead.guid)) removed++;
            if ((verdict & DataCacheCollectableFlag.BreakCollect) != 0) break;
        }
        m_deferredSweepList.Clear();
        return removed;
    }

    DataCacheCollectableFlag AskToClose(AssetBundleManifest.BundleInfo dead)
    {
        if (_OnBundleUnloadPreCheck is { } check && !DisableIncrementalABSweeping) return Utils.PRCall(check, dead, IsSweptEnough, DataCacheCollectableFlag.Yes);
        return IsSweptEnough ? DataCacheCollectableFlag.BreakCollect : DataCacheCollectableFlag.Yes;
    }

    /// <summary>The rest waits for the next step.</summary>
    bool IsSweptEnough => _collected >= 0 && !DisableIncrementalABSweeping && (_collected >= MaxIncrementalCollectCount || !ItsTimeToABMStepFoward());

    /// <summary>Runs what removes bundles, with the cache locked and everybody told.</summary>
    int Swept<T>(T argument, Func<AssetBundleManager, T, int> remove)
    {
        m_bundleCacheLocked = true;
        Utils.PCall(_OnBundleCacheSweepStart);
        int removed = 0;
        try
        {
            removed = remove(this, argument);
        }
        finally
        {
            m_bundleCacheLocked = false;
            Utils.PCall(_OnBundleCacheSweepEnd);
        }
        if (removed <= 0) return 0;
        m_bundleCacheVersion++;
        m_abCache.Update();
        return removed;
    }

    DataCacheCollectableFlag Collectable(DataCache<ulong, AssetBundleItem>.DataCacheItem record)
    {
        if (AssetBundleItem.CheckAlive(record, out bool isTouched)) return isTouched ? DataCacheCollectableFlag.No | DataCacheCollectableFlag.Touching : DataCacheCollectableFlag.No;
        return IsSweptEnough ? DataCacheCollectableFlag.Yes | DataCacheCollectableFlag.BreakCollect : DataCacheCollectableFlag.Yes;
    }

    void CloseBundle(AssetBundleItem item)
    {
        if (_collected >= 0 && item.tryAssetBundle != null) _collected++;
        item.Retire();
    }
}
