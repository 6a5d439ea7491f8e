using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

partial class SpawnPool
{
    /// <summary>One template's pool per call, so that no frame pays for all.</summary>
    /// <param name="force">All of them now, whatever their age.</param>
    /// <param name="includeStrongRef">Nobody's wish to keep a template counts.</param>
    public void Sweep(bool force, bool includeStrongRef)
    {
        if (_prefabPools == null) return;
        if (force)
        {
            _sweepPoolList.Clear();
            if (!_prefabPools.IsSweepEnabled()) return;
            ForEachPool(includeStrongRef, static (release, pool) =>
            {
                if (release) pool.ReleaseAllStrongRefs();
                pool.Sweep(true);
            });
            _prefabPools.Sweep(DataCacheSweepLevel.ForceCollect);
        }
        else if (_sweepPoolList.Count > 0) SweepNext();
        else if (_prefabPools.IsSweepable())
        {
            ForEachPool((this, includeStrongRef), static (sweep, pool) =>
            {
                if (sweep.includeStrongRef) pool.ReleaseAllStrongRefs();
                sweep.Item1._sweepPoolList.Add(pool);
            });
        }
    }

    void SweepNext()
    {
        while (_sweepPoolList.Count > 0)
        {
            PrefabPool pool = _sweepPoolList[^1];
            _sweepPoolList.RemoveAt(_sweepPoolList.Count - 1);
            // Its template has gone meanwhile.
            if (pool.prefabName.Length == 0) continue;
            pool.Sweep(false);
            break;
        }
        if (_sweepPoolList.Count == 0) _prefabPools!.Sweep();
    }

    public void Clear(bool includeImmortals) => Clear((int)UserAssetUsageScopeMask.Default, includeImmortals);

    /// <summary>Ends the use of templates under some scopes. Those that nobody uses any more go.</summary>
    /// <param name="includeImmortals">Also those that somebody wants to keep.</param>
    public void Clear(int scopeMask, bool includeImmortals)
    {
        if (scopeMask == 0) return;
        if (UDebug.enabled) ULogFile.Shared.instance.Log("SpawnPool.Clear( {0}, includeImmortals = {1} ), name = {2}", scopeMask, includeImmortals, name);
        RemoveWhere((this, scopeMask, includeImmortals), static (clear, prefab, pool) =>
        {
            if (prefab == null) return true;
            int scopes = pool.assetUsageScopeMask & clear.scopeMask;
            if (scopes == 0 || pool.lockCount > 0) return false;
            if (clear.includeImmortals) pool.ReleaseAllStrongRefs();
            pool.EndUse(scopes);
            return pool.assetUsageScopeMask == 0 && pool.strongRefCount == 0;
        });
    }

    /// <summary>Templates of other variants go. One that somebody wants to keep loses that protection first, and goes with the next call.</summary>
    public void ClearExcludeVariant(string? variant) => RemoveWhere(variant ?? "", static (variant, prefab, pool) =>
    {
        if (prefab == null) return true;
        if (pool.poolVariant.Length == 0 || pool.poolVariant == variant) return false;
        bool isKept = pool.strongRefCount > 0;
        pool.ReleaseAllStrongRefs();
        return !isKept;
    });

    /// <summary>From now on, everything counts as just used for the first time.</summary>
    public void ResetGeneration()
    {
        ForEachPool(0, static (_, pool) => pool.ResetCacheGeneration());
        _prefabPools?.ResetGeneration();
    }

    /// <summary>False for a template that is in use.</summary>
    public bool RemoveUnusedPool(string prefabName) =>
        prefabs.TryGetValue(prefabName, out PrefabsDictValue entry) && entry.prefabPool is { isIdle: true, prefab: { } prefab } && _prefabPools!.Remove(prefab);

    /// <summary>Adds the pools that nothing is out of. Gives the list's count.</summary>
    public int GetAllUnusedPrefabPools(List<PrefabPool>? pools)
    {
        if (pools == null) return 0;
        ForEachPool(pools, static (pools, pool) =>
        {
            if (pool.isIdle) pools.Add(pool);
        });
        return pools.Count;
    }

    /// <summary>The same with all that is known of their age.</summary>
    public int GetAllUnusedPrefabPools(List<DataCacheItem<Transform, PrefabPool>>? records)
    {
        if (records == null) return 0;
        _prefabPools?.ForEachItem(records, static (records, item) =>
        {
            if (!item.value.isIdle) return true;
            DataCache<Transform, PrefabPool>.DataCacheItem info = item.ExtractInfo();
            records.Add(new DataCacheItem<Transform, PrefabPool>
            {
                key = info.key, value = info.value, lastTouchedTime = info.lastTouchedTime, livedTime = info.livedTime, generation = info.generation,
                immortalCount = info.immortalCount, discarded = info.discarded, owner = info.owner,
                collectableWeight = PoolGenerations.sharedInstance.CollectableWeight(info.generation, info.livedTime),
            });
            return true;
        });
        return records.Count;
    }

    /// <summary>Gives idle pools back, all of them without <paramref name="match"/>. Returns how many.</summary>
    /// <param name="comparison">Says which go first.</param>
    public int TrimUnusedPools<TCtx>(
        TCtx ctx, Func<TCtx, DataCacheItem<Transform, PrefabPool>, DataCacheCollectableFlag>? match = null, Comparison<DataCacheItem<Transform, PrefabPool>>? comparison = null)
    {
        using GlobalBuffer<DataCacheItem<Transform, PrefabPool>> idle = GlobalBuffer<DataCacheItem<Transform, PrefabPool>>.Get();
        GetAllUnusedPrefabPools(idle);
        if (comparison != null) idle.Sort(comparison);
        int trimmed = 0;
        foreach (DataCacheItem<Transform, PrefabPool> record in idle)
        {
            DataCacheCollectableFlag flags = match?.Invoke(ctx, record) ?? DataCacheCollectableFlag.Yes;
            bool isTrimmed = flags == DataCacheCollectableFlag.None || (flags & DataCacheCollectableFlag.Yes) != 0;
            if (isTrimmed && _prefabPools!.Remove(record.key)) trimmed++;
            if ((flags & DataCacheCollectableFlag.BreakCollect) != 0) break;
        }
        if (trimmed > 0) ULogFile.Shared.instance.Log("SpawnPool[{0}]: TrimUnusedPools: {1}", poolName, trimmed);
        return trimmed;
    }

    public int GetAssetUsageScopeCount(int scope) => _usageScopes.Count(scope);
    internal void IncreaseAssetUsageScopesCount(int mask, int templateId) => _usageScopes.Add(mask, templateId);
    internal void DecreaseAssetUsageScopesCount(int mask, int templateId) => _usageScopes.Remove(mask, templateId);

    void RemoveWhere<TCtx>(TCtx ctx, Func<TCtx, Transform, PrefabPool, bool> match)
    {
        using GlobalBuffer<Transform> gone = GlobalBuffer<Transform>.Get();
        _prefabPools?.ForEach((ctx, match, gone), static (search, prefab, pool) =>
        {
            if (search.match(search.ctx, prefab, pool)) search.gone.Add(prefab);
            return true;
        });
        foreach (Transform prefab in gone) _prefabPools!.Remove(prefab);
    }

    /// <summary>A pool with more spare instances than it should keep loses these first.</summary>
    static DataCacheCollectableFlag Collectable(PrefabPool pool) =>
        pool.isIdle && pool.freeCount <= pool.waterLevelAvg ? DataCacheCollectableFlag.Yes : DataCacheCollectableFlag.No;

    /// <summary>How many templates are used for what, each counted once.</summary>
    sealed class UsageScopes
    {
        readonly HashSet<int>?[] _templates = new HashSet<int>?[32];

        public int Count(int scope) => _templates[scope]?.Count ?? 0;

        public void Add(int mask, int template)
        {
            for (int i = 0; i < 32; i++)
            {
                if ((mask & 1 << i) != 0) (_templates[i] ??= []).Add(template);
            }
        }

        public void Remove(int mask, int template)
        {
            for (int i = 0; i < 32; i++)
            {
                if ((mask & 1 << i) != 0) _templates[i]?.Remove(template);
            }
        }
    }
}
