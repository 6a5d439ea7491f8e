using System;
using System.Collections.Generic;
using System.Text;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>
/// Keeps the instances of many templates for reuse, below its own object. Each template has a <see cref="PrefabPool"/>, which goes when nobody has
/// used it for a while.
/// </summary>
public sealed partial class SpawnPool : Behaviour
{
    const string NodeName_CustomizedPrefabs = "[CustomizedPrefabs]";
    const int SweepFrames = 480;

    /// <summary>Hears of each instance before it is destroyed; its answer goes to the second one afterwards.</summary>
    public static Func<SpawnPool?, PrefabPool, GameObject, SValue>? onDestroyInstance;
    public static Action<SpawnPool?, PrefabPool, SValue>? onDestroyInstanceFinished;

    /// <summary>A <see cref="PoolName"/>, or -1.</summary>
    public int poolType = -1;
    public string poolName = "";
    /// <summary>Copies of templates lie here, switched off.</summary>
    [NotStored] public Transform? customizedPrefabRoot;

    /// <summary>Which pool every object that is out came from.</summary>
    readonly Dictionary<Transform, PrefabPool> _spawnedPoolDict = [];
    readonly List<PrefabPool> _sweepPoolList = new(32);
    readonly UsageScopes _usageScopes = new();
    /// <summary>How the pools of some templates behave, told before they exist.</summary>
    readonly Dictionary<string, PrefabPool.Settings> _prefabPoolInitSettings = [];
    DataCache<Transform, PrefabPool>? _prefabPools;
    bool _inited;

    public PrefabsDict prefabs { get; } = new();
    /// <summary>Below this, unused instances hang.</summary>
    public Transform? group { get; set; }

    /// <summary>How many objects are out.</summary>
    public int Count => _spawnedPoolDict.Count;
    public IReadOnlyCollection<Transform> spawned => _spawnedPoolDict.Keys;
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

    /// <summary>Somebody destroyed an object that was out.</summary>
    internal void ForgetDestroyed(Transform instance) => _spawnedPoolDict.Remove(instance);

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
        if (modifier != null) SetPrefabPoolSettings(prefabName, modifier(_prefabPoolInitSettings.GetValueOrDefault(prefabName, PrefabPool.Settings.Default)), true);
    }

    public bool RemovePrefabPoolSettings(string prefabName) => _prefabPoolInitSettings.Remove(prefabName);

    /// <summary>Settings serve one pool, those that are marked so every later one of the name too.</summary>
    void ApplySettings(PrefabPool pool)
    {
        if (!_prefabPoolInitSettings.TryGetValue(pool.prefabName, out PrefabPool.Settings settings)) return;
        Utils.PCall(settings.onInitCallback, pool);
        EndSettings(pool.prefabName);
        settings.Apply(pool);
    }

    void EndSettings(string prefabName)
    {
        if (_prefabPoolInitSettings.TryGetValue(prefabName, out PrefabPool.Settings settings) && !settings.globalReadonly) _prefabPoolInitSettings.Remove(prefabName);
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

    /// <summary>The end of a template's pool, however it came.</summary>
    void Release(PrefabPool pool)
    {
        EndSettings(pool.prefabName);
        prefabs.Remove(pool.prefabName);
        pool.SelfDestruct();
        PrefabPool.Delete(ref pool!);
    }
}

/// <summary>A component that wants to know when its object goes back to its pool.</summary>
public interface ISpawnable
{
    void OnDespawned();
}

public enum PoolName { Default = 0, VFX = 1, UI = 2, Atlas = 3, Font = 4, Audio = 5 }
