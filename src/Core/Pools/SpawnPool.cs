using System;
using System.Collections.Generic;
using System.Text;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>
/// Keeps the instances of many templates for reuse, below its own object. Every template has a <see cref="PrefabPool"/>, which goes when nobody has
/// used it for a while.
/// </summary>
public sealed class SpawnPool : Behaviour
{
    const string NodeName_CustomizedPrefabs = "[CustomizedPrefabs]";
    const int SweepFrames = 480;

    /// <summary>Called before an instance is destroyed; the result is passed to the callback below, which is called afterwards.</summary>
    public static Func<SpawnPool?, PrefabPool, GameObject, SValue>? onDestroyInstance;
    public static Action<SpawnPool?, PrefabPool, SValue>? onDestroyInstanceFinished;
    static readonly Stack<(SpawnPool? pool, PrefabPool? prefabPool)> s_spawnPoolStack = new();
    static int s_preloadScope;

    /// <summary>A <see cref="PoolName"/>, or -1.</summary>
    public int poolType = -1;
    public string poolName = "";
    /// <summary>The inactive parent of the templates' copies.</summary>
    [NotStored] public Transform? customizedPrefabRoot;

    /// <summary>The pools of all spawned objects.</summary>
    readonly Dictionary<Transform, PrefabPool> _spawnedPoolDict = [];
    /// <summary>Who holds spawned objects by a reference.</summary>
    readonly Dictionary<Transform, AssetReference> _holders = [];
    readonly List<PrefabPool> _sweepPoolList = new(32);
    readonly UsageScopes _usageScopes = new();
    /// <summary>Settings for the pools of some templates, set before these pools exist.</summary>
    readonly Dictionary<string, PrefabPool.Settings> _prefabPoolInitSettings = [];
    DataCache<Transform, PrefabPool>? _prefabPools;
    bool _inited;

    public PrefabsDict prefabs { get; } = new();
    /// <summary>The parent of unused instances.</summary>
    public Transform? group { get; set; }

    /// <summary>The number of spawned objects.</summary>
    public int Count => _spawnedPoolDict.Count;
    public IReadOnlyCollection<Transform> spawned => _spawnedPoolDict.Keys;
    public Dictionary<Transform, PrefabPool>.KeyCollection.Enumerator GetEnumerator() => _spawnedPoolDict.Keys.GetEnumerator();
    public void CopyTo(Transform[] array, int index) => _spawnedPoolDict.Keys.CopyTo(array, index);
    public int TotalInstanceCount => Sum(static pool => pool.totalCount);
    public int TotalSpareInstanceCount => Sum(static pool => pool.freeCount);

    public void CheckInit()
    {
        if (_inited) return;
        _inited = true;
        customizedPrefabRoot = transform.Find(NodeName_CustomizedPrefabs);
        if (customizedPrefabRoot == null)
        {
            var root = new GameObject(NodeName_CustomizedPrefabs);
            root.SetActive(false);
            customizedPrefabRoot = root.transform;
            customizedPrefabRoot.SetParent(transform, false);
        }
        _prefabPools = new DataCache<Transform, PrefabPool>(
            sweeper: new GcFramebasedSweepingStrategy(SweepFrames), gen: PoolGenerations.sharedInstance, valueReleaser: Release, collectableFunc: Collectable,
            allocator: DataCache<Transform, PrefabPool>.Allocator.Pooled);
        group = transform;
        if (poolName.Length == 0) poolName = name.Replace("Pool", "").Replace("(Clone)", "");
        PoolManager.Pools.Add(this);
    }

    void Awake() => CheckInit();
    void OnEnable() => CheckInit();

    void OnDestroy()
    {
        if (!_inited) return;
        PoolManager.Pools.Remove(this);
        _spawnedPoolDict.Clear();
        prefabs._Clear();
        _prefabPools!.Clear();
    }

    public bool IsSpawned(Transform? instance) => instance is not null && _spawnedPoolDict.ContainsKey(instance);

    /// <summary>The pool that an object which is out came from.</summary>
    public PrefabPool? GetPrefabPoolFromInstance(Transform? instance) => instance is null ? null : _spawnedPoolDict.GetValueOrDefault(instance);

    internal void AddSpawned(Transform instance, PrefabPool pool) => _spawnedPoolDict[instance] = pool;

    /// <summary>Forgets a spawned object that was destroyed.</summary>
    internal void RemoveSpawned(Transform instance)
    {
        _spawnedPoolDict.Remove(instance);
        _holders.Remove(instance);
    }

    /// <summary>Until the object goes back, whoever gives it.</summary>
    internal void SetHolder(Transform instance, AssetReference holder) => _holders[instance] = holder;
    internal bool IsHeldBy(Transform? instance, AssetReference holder) => instance is not null && _holders.GetValueOrDefault(instance) == holder;

    /// <summary>The template itself when the pool has it, else null.</summary>
    public Transform? GetPrefab(Transform? prefab) => TryGetPrefabPoolCacheInfo(prefab, out _) ? prefab : null;
    public GameObject? GetPrefab(GameObject? prefab) => prefab != null && IsInPool(prefab.transform) ? prefab : null;
    public bool IsInPool(Transform? prefab) => GetPrefab(prefab) != null;
    public bool IsInPool(GameObject? prefab) => GetPrefab(prefab) != null;

    /// <summary>A new table of the templates' pools, by the names of the templates. Of two with one name it has the later one.</summary>
    public Dictionary<string, PrefabPool> prefabPools
    {
        get
        {
            Dictionary<string, PrefabPool> pools = [];
            ForEachPool(pools, static (pools, pool) =>
            {
                if (pool.prefabGO != null) pools[pool.prefabGO.name] = pool;
            });
            return pools;
        }
    }

    public PrefabPool? GetPrefabPool(string prefabPath) => prefabs.TryGetValue(prefabPath, out PrefabsDictValue entry) ? entry.prefabPool : null;

    public bool TryGetPrefabPoolCacheInfo(Transform? prefab, out DataCache<Transform, PrefabPool>.DataCacheItem info)
    {
        info = default;
        return _prefabPools != null && prefab is not null && _prefabPools.TryGetValueInfo(prefab, out info);
    }

    /// <summary>False when there are settings for the template already.</summary>
    public bool AddPrefabPoolSettings(string prefabName, PrefabPool.Settings settings) => SetPrefabPoolSettings(prefabName, settings, false);

    public bool SetPrefabPoolSettings(string prefabName, PrefabPool.Settings settings, bool overwrite)
    {
        if (!overwrite && _prefabPoolInitSettings.ContainsKey(prefabName)) return false;
        _prefabPoolInitSettings[prefabName] = settings;
        if (GetPrefabPool(prefabName) is { } pool) settings.Apply(pool);
        return true;
    }

    public void ModifyPrefabPoolSettings(string prefabName, Func<PrefabPool.Settings, PrefabPool.Settings>? modifier)
    {
        if (modifier != null)
            SetPrefabPoolSettings(prefabName, modifier(_prefabPoolInitSettings.GetValueOrDefault(prefabName, PrefabPool.Settings.Default)), true);
    }

    public bool RemovePrefabPoolSettings(string prefabName) => _prefabPoolInitSettings.Remove(prefabName);

    /// <summary>Settings are used for one pool only, unless they are global.</summary>
    void ApplySettings(PrefabPool pool)
    {
        if (!_prefabPoolInitSettings.TryGetValue(pool.prefabName, out PrefabPool.Settings settings)) return;
        Utils.PCall(settings.onInitCallback, pool);
        EndSettings(pool.prefabName);
        settings.Apply(pool);
    }

    void EndSettings(string prefabName)
    {
        if (_prefabPoolInitSettings.TryGetValue(prefabName, out PrefabPool.Settings settings) && !settings.globalReadonly)
            _prefabPoolInitSettings.Remove(prefabName);
    }

    /// <summary>A line for each template.</summary>
    public string GetPoolsInfo()
    {
        var text = new StringBuilder().AppendLine("Dump SpawnPool begin:");
        ForEachPool(text, static (text, pool) => text.AppendLine($"{pool.prefabName} count = {pool.totalCount}"));
        return text.AppendLine("Dump SpawnPool end.").ToString();
    }

    internal void ForEachPool<TCtx>(TCtx ctx, Action<TCtx, PrefabPool> visit) => _prefabPools?.ForEachValue((ctx, visit), static (call, pool) =>
    {
        call.visit(call.ctx, pool);
        return true;
    });

    int Sum(Func<PrefabPool, int> count)
    {
        int sum = 0;
        _prefabPools?.ForEachValue(pool =>
        {
            sum += count(pool);
            return true;
        });
        return sum;
    }

    /// <summary>Frees the pool of a template.</summary>
    void Release(PrefabPool pool)
    {
        EndSettings(pool.prefabName);
        prefabs._Remove(pool);
        pool.SelfDestruct();
        PrefabPool.Delete(ref pool!);
    }

    /// <summary>The pool that is spawning, despawning or destroying an object right now.</summary>
    public static SpawnPool? current => s_spawnPoolStack.TryPeek(out (SpawnPool? pool, PrefabPool?) top) ? top.pool : null;
    public static PrefabPool? currentPrefabPool => s_spawnPoolStack.TryPeek(out (SpawnPool?, PrefabPool? prefabPool) top) ? top.prefabPool : null;
    /// <summary>Whether objects are spawned only to be prepared.</summary>
    public static bool currentPreloading => s_preloadScope > 0;

    /// <summary>Makes a pool the current one until it is disposed.</summary>
    public readonly struct Scope : IDisposable
    {
        public Scope(SpawnPool? pool, PrefabPool? prefabPool) => s_spawnPoolStack.Push((pool, prefabPool));
        public Scope(PrefabPool prefabPool) : this(prefabPool.spawnPool, prefabPool) { }
        public void Dispose() => s_spawnPoolStack.Pop();
    }

    /// <summary>While a scope is open, despawned objects stay active.</summary>
    public readonly struct PreloadScope : IDisposable
    {
        public PreloadScope() => s_preloadScope++;
        public void Dispose() => s_preloadScope--;
    }

    /// <summary>Null for a record that is no template, and when no instance was asked for.</summary>
    /// <param name="outPool">Gets the pool of a template that was new.</param>
    public Transform? Spawn(AssetObject record, ref PrefabPool? outPool, AssetLoadOption options, int scopeMask, PrefabPoolOpArgs? args, string? variant)
    {
        if (record.obj is not GameObject template || template == null) return null;
        CheckInit();
        bool isKnown = _prefabPools!.TryGetValue(template.transform, out PrefabPool? pool, false) && pool.prefabGO == template;
        if (!isKnown) pool = PrefabPool.New().Init(record, this, scopeMask, args, variant);
        pool!.Lock();
        try
        {
            if (!isKnown)
            {
                CreatePrefabPool(pool);
                outPool = pool;
            }
            Transform? instance = pool.SpawnInstance(args, options);
            if (instance == null) return null;
            TouchPrefabPool(template.transform);
            if (isKnown) pool.Use(scopeMask);
            return instance;
        }
        finally
        {
            pool.Unlock();
        }
    }

    /// <summary>Ignores objects that this pool did not spawn.</summary>
    /// <param name="parentToPool">Moves the object below the pool's own.</param>
    /// <param name="disableDeactivation">Leaves the object active.</param>
    public void Despawn(Transform? xform, bool parentToPool, bool disableDeactivation)
    {
        if (xform is null || !_spawnedPoolDict.Remove(xform, out PrefabPool? pool)) return;
        _holders.Remove(xform);
        pool.DespawnInstance(xform, parentToPool, disableDeactivation || currentPreloading);
        if (pool.prefab is { } template) TouchPrefabPool(template);
    }

    /// <summary>Takes a template's pool into this one. One template has one pool.</summary>
    public void CreatePrefabPool(PrefabPool pool)
    {
        CheckInit();
        if (pool.prefab is { } template && !_prefabPools!.TryGetValue(template, out _, false))
        {
            pool.spawnPool = this;
            _prefabPools.Add(template, pool);
            AssetObject? record = pool.asset;
            record?.managerKey = record.loadPath;
            prefabs._Add(pool, record?.managerKey ?? pool.prefabName, template, record, pool.poolVariant);
            ApplySettings(pool);
        }
        Utils.PCall(pool.PreloadInstances);
    }

    /// <summary>
    /// Counts as a use of the template. Old pools can be removed on this occasion, except during collision callbacks, of which there are many.
    /// </summary>
    public void TouchPrefabPool(Transform prefab) =>
        _prefabPools?.Get(prefab, GlobalStatus.curBehaviourCallType is < BehaviourCallType.FirstTrigger or > BehaviourCallType.LastCollision
            or > BehaviourCallType.LastTrigger and < BehaviourCallType.FirstCollision);

    public void TouchPrefabPool(GameObject? prefab)
    {
        if (prefab != null) TouchPrefabPool(prefab.transform);
    }

    /// <summary>Sweeps the pool of one template per call, so that the work is spread over frames.</summary>
    /// <param name="force">All of them now, whatever their age.</param>
    /// <param name="includeStrongRef">Ignores strong references on templates.</param>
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

    public void ClearWithAssetUsageScopeMask(int scopeMask, bool includeImmortals) => Clear(scopeMask, includeImmortals);
    public void Clear(bool includeImmortals) => Clear((int)UserAssetUsageScopeMask.Default, includeImmortals);

    /// <summary>Ends the use of templates in some scopes, and removes those that no scope uses any more.</summary>
    /// <param name="includeImmortals">Also templates with strong references.</param>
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

    /// <summary>Removes templates of other variants. One with strong references loses these first, and is removed by the next call.</summary>
    public void ClearExcludeVariant(string? variant) => RemoveWhere(variant ?? "", static (variant, prefab, pool) =>
    {
        if (prefab == null) return true;
        if (pool.poolVariant.Length == 0 || pool.poolVariant == variant) return false;
        bool isKept = pool.strongRefCount > 0;
        pool.ReleaseAllStrongRefs();
        return !isKept;
    });

    /// <summary>Resets the age of all templates and instances.</summary>
    public void ResetGeneration()
    {
        ForEachPool(0, static (_, pool) => pool.ResetCacheGeneration());
        _prefabPools?.ResetGeneration();
    }

    /// <summary>False for a template that is in use.</summary>
    public bool RemoveUnusedPool(string prefabName) =>
        prefabs.TryGetValue(prefabName, out PrefabsDictValue entry) && entry.prefabPool is { isIdle: true, prefab: { } prefab } && _prefabPools!.Remove(prefab);

    /// <summary>Adds the pools without spawned objects. Gives the list's count.</summary>
    public int GetAllUnusedPrefabPools(List<PrefabPool>? pools)
    {
        if (pools == null) return 0;
        ForEachPool(pools, static (pools, pool) =>
        {
            if (pool.isIdle) pools.Add(pool);
        });
        return pools.Count;
    }

    /// <summary>The same with the cache entries, which hold their ages.</summary>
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

    /// <summary>Removes idle pools, all of them without <paramref name="match"/>. Returns how many.</summary>
    /// <param name="comparison">The order of removal.</param>
    public int TrimUnusedPools<TCtx>(
        TCtx ctx, Func<TCtx, DataCacheItem<Transform, PrefabPool>, DataCacheCollectableFlag>? match = null,
        Comparison<DataCacheItem<Transform, PrefabPool>>? comparison = null)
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

    public int GetAssetUsageScopeCount(int scope) => _usageScopes.Of(scope).Count;
    /// <summary>The templates that a scope uses, by the instance ids of their objects. The set changes with the pool.</summary>
    public IReadOnlySet<int> GetAssetUsageScopeSet(int scope) => _usageScopes.Of(scope);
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

    /// <summary>A pool that still has too many spare instances destroys these first.</summary>
    static DataCacheCollectableFlag Collectable(PrefabPool pool) =>
        pool.isIdle && pool.freeCount <= pool.waterLevelAvg ? DataCacheCollectableFlag.Yes : DataCacheCollectableFlag.No;
}

/// <summary>A component that wants to know when its object goes back to its pool.</summary>
public interface ISpawnable
{
    void OnDespawned();
}

public enum PoolName { Default = 0, VFX = 1, UI = 2, Atlas = 3, Font = 4, Audio = 5 }
