/*
 * Charges loaded assets by their measured sizes and removes unused ones when the total passes the
 * upper limit. ProfileObject adds an asset and its dependencies to the records table, and
 * UnprofileObject takes the same entries off. A load reaches OnAssetLoaded, which posts one
 * deferred pass; the pass runs Control, which gathers candidates from the asset manager and the
 * pools, sorts them and removes them until the total is below the lower limit.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

// What each asset is charged with, and what goes when that is too much.
partial class AssetMemoryProfilerMethods
{
    const short Measured = 2;

    static bool _isPassPosted;

    /// <summary>An asset or a template that could go.</summary>
    readonly record struct Candidate(SpawnPool? pool, string key, int generation, float weight, long size) : IComparable<Candidate>
    {
        /// <summary>
        /// Lower generation first, then higher weight, then larger size. Of (generation 1, weight
        /// 0.5), (1, 2) and (3, 9), the second goes first and the third last.
        /// </summary>
        public int CompareTo(Candidate other)
        {
            int order = generation.CompareTo(other.generation);
            if (order == 0) order = other.weight.CompareTo(weight);
            return order != 0 ? order : other.size.CompareTo(size);
        }

        internal bool Remove() => pool is null ? AssetManager.sharedInstance!.Remove(key) : pool != null && pool.RemoveUnusedPool(key);
    }

    /// <summary>Many loads are looked at together, when a frame has time.</summary>
    static void OnAssetLoaded(AssetObject asset)
    {
        if (_isPassPosted || !memoryControlEnabled) return;
        _isPassPosted = true;
        DeferredActionQueue.PostSmoothAction(static () =>
        {
            // Cleared before Control runs, so that a load during the pass can post the next one.
            _isPassPosted = false;
            if (memoryControlEnabled) Control();
        }, 0, DeferredActionQueue.DefaultSmoothTime, DeferredActionQueue.UpdateType.LateUpdate);
    }

    internal static void Control()
    {
        (int lower, int upper) = maxAssetMemorySizeRangeInMB;
        if (GetTotalSizeInMB() <= upper) return;
        using var region = new FunctionCallStackScope(0);
        ULogFile.Shared.instance.Log("Auto asset memory control: {0}~{1}/MB", GetTotalSizeInMB(), upper);
        List<Candidate> candidates = [];
        AddAssets(candidates);
        foreach (SpawnPool? pool in (ReadOnlySpan<SpawnPool?>)[PrefabLoader.pool, Effects?.pool, UILoader.pool]) AddTemplates(candidates, pool);
        candidates.Sort();
        int removed = 0;
        foreach (Candidate candidate in candidates)
        {
            if (candidate.Remove()) removed++;
            // Stops below the lower limit, not at the upper one, so that the next few loads do not
            // start a new pass at once.
            if (GetTotalSizeInMB() < lower) break;
        }
        if (removed > 0) ABMApi.Sweep(true);
        // FullGC ends with UnloadUnusedAssets itself, so the lighter branch calls it only when
        // FullGC is not needed.
        if (GetTotalSizeInMB() > upper) FullGC(false);
        else if (removed > 0) UnloadUnusedAssets(false);
        if (GetTotalSizeInMB() <= upper) return;
        ULogFile.Shared.instance.Log("Too much asset memory has been used: {0}/MB, allow: {1}~{2}/MB", GetTotalSizeInMB(), lower, upper);
    }

    static void AddAssets(List<Candidate> candidates)
    {
        if (!AssetManager.valid) return;
        List<DataCacheItem<string, HandleRef<AssetObject>>> assets = [];
        AssetManager.sharedInstance!.GetAllCollectableAssets(assets);
        foreach (DataCacheItem<string, HandleRef<AssetObject>> item in assets)
        {
            HandleRef<AssetObject> handle = item.value;
            // Takes only live, managed records, since Remove finds an asset by its managerKey.
            if (handle.refvalue is { isManaged: true } record) candidates.Add(new Candidate(null, record.managerKey, item.generation, item.collectableWeight, record.memoryUsedSize));
        }
    }

    static void AddTemplates(List<Candidate> candidates, SpawnPool? pool)
    {
        if (pool == null) return;
        List<DataCacheItem<Transform, PrefabPool>> templates = [];
        pool.GetAllUnusedPrefabPools(templates);
        foreach (DataCacheItem<Transform, PrefabPool> item in templates)
            candidates.Add(new Candidate(pool, item.value.prefabName, item.generation, item.collectableWeight, item.value.asset?.memoryUsedSize ?? 0));
    }

    /// <summary>Charges an asset and what comes along; each of them counts once, however many bring it.</summary>
    static (int, AssetMemoryRecord.Data) ProfileObject(string assetPath, EngineObject? obj)
    {
        // An unknown path returns default, which lacks the Measured mark. The mark has to tell,
        // because 0 is also a valid record number.
        if (s_profileRecords is not { } records || records.Find(assetPath) is not (>= 0 and int record)) return default;
        AssetMemoryRecordsManager table = AssetMemoryRecordsManager.sharedInstance!;
        int total = records.GetMemorySize(record);
        table.AddRef((ulong)record, obj, AssetPaths.ClassifyAsset(assetPath), total);
        for (int i = 0; i < records.GetDependencyCount(record); i++)
        {
            // Negative numbers are skipped here and in UnprofileObject alike; the two loops must
            // agree, or references would be left over or taken twice.
            if (records.GetDependency(record, i) is not (>= 0 and int needed)) continue;
            total += records.GetMemorySize(needed);
            table.AddRef((ulong)needed, null, AssetType.Unknown, records.GetMemorySize(needed));
        }
        return (record, new AssetMemoryRecord.Data { type = Measured, subtype = 1, size = total, p_deps = record });
    }

    static bool UnprofileObject(AssetMemoryRecordsManager table, AssetMemoryRecord.Data data)
    {
        // p_deps is a number within the current records, so an asset must be discharged against
        // the records that charged it.
        if (data.type != Measured || s_profileRecords is not { } records) return false;
        int record = (int)data.p_deps;
        for (int i = 0; i < records.GetDependencyCount(record); i++)
        {
            if (records.GetDependency(record, i) is >= 0 and int needed) table.DecRef((ulong)needed);
        }
        table.DecRef((ulong)record);
        return true;
    }
}
