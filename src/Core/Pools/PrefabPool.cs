using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>The instances of one template: those that are out, and those that wait to be used again. It owns the template's record. Pooled itself.</summary>
public sealed partial class PrefabPool : IRefable
{
    /// <summary>Hears of every template that gets a pool.</summary>
    public static Action<PrefabPool>? onWarmup;
    /// <summary>Hears of every instance that goes out (true) or comes back.</summary>
    public static Action<PrefabPool, Transform, bool>? onSpawnInstance;

    static ID64Generator s_idGen;

    /// <summary>The last ones came back last, and go out first.</summary>
    readonly List<Transform> _despawned = [];
    readonly HashSet<Transform> _spawnedSet = [], _despawnedSet = [];
    readonly Dictionary<Transform, int> _instanceLockers = [];
    readonly InstanceCuller _culler;
    readonly PoolSubscriptions _subscriptions;
    ID64 _id;
    HandleRef<AssetObject> _asset;
    /// <summary>A copy of the template without its binders; instances are made from it when there is one.</summary>
    Transform? _prefabTemplate;
    int _prefabTemplateCreateFrame = -1;
    PrefabPoolOpArgs? _poolInitOpArgs;
    AssetLoadOption _loadOptions;
    IEnumerator<float>? _preloadingCoro;

    static PrefabPool()
    {
        SimplePool<PrefabPool>.CreateInstance = static () => new PrefabPool();
        SimplePool<PrefabPool>.CtorFunc = static pool => pool._id = s_idGen.GenerateUUID();
        SimplePool<PrefabPool>.DtorFunc = static pool => pool.Retire();
    }

    PrefabPool() => (_culler, _subscriptions) = (new InstanceCuller(this), new PoolSubscriptions(this));

    /// <summary>What wakes now is a hidden copy, of which only the binders are to do their work.</summary>
    internal static bool isMakingTemplate { get; private set; }

    public SpawnPool? spawnPool { get; internal set; }
    public Transform? prefab { get; private set; }
    public GameObject? prefabGO { get; private set; }
    public AssetObject? asset => _asset;
    /// <summary>The path that the template was loaded by; empty while the pool is not in use.</summary>
    public string prefabName { get; private set; } = "";
    public string poolVariant { get; private set; } = "";
    public int instanceId { get; private set; }
    public int preloadAmount { get; private set; }
    public int preloadFrames { get; private set; }
    public float preloadDelay { get; private set; }
    public int waterLevelHigh { get; set; }
    public int waterLevelAvg { get; set; }
    public int waterLevelControllingDelaySweepCycles { get; private set; } = Settings.Default.waterLevelControllingDelaySweepCycles;
    public bool isSettingsReadonly { get; private set; }
    public bool preloaded { get; private set; }
    public int assetUsageScopeMask { get; private set; }
    public int strongRefCount { get; private set; }
    public int lockCount { get; private set; }
    /// <summary>The most instances that were out at once, and in which frame.</summary>
    public (int x, int y) spawnedCountPeak { get; private set; }

    public int spawnedCount => _spawnedSet.Count;
    public int freeCount => _despawnedSet.Count;
    public int totalCount => _spawnedSet.Count + _despawnedSet.Count;
    public int subscriptionCount => _subscriptions.Count;

    /// <summary>Nothing is out, and nobody wants to keep the template. Instances that somebody destroyed count for nothing.</summary>
    public bool isIdle
    {
        get
        {
            ForgetDestroyed();
            return strongRefCount == 0 && lockCount == 0 && _spawnedSet.Count == 0;
        }
    }

    public ID64 GetRefID() => _id;

    public static PrefabPool New() => SimplePool<PrefabPool>.sharedInstance.Allocate();

    public static void Delete(ref PrefabPool? pool) => SimplePool<PrefabPool>.sharedInstance.Free(ref pool);

    /// <summary>Binds the pool to a template. From now on the record is this pool's.</summary>
    public PrefabPool Init(AssetObject record, SpawnPool owner, AssetLoadOption options, int scopeMask, PrefabPoolOpArgs? args, string? variant)
    {
        _asset = record;
        record.SetOwner(AssetObject.Owner.Scope_SpawnPool, this);
        (spawnPool, prefabGO) = (owner, record.obj as GameObject);
        (prefab, instanceId) = prefabGO != null ? (prefabGO.transform, prefabGO.instanceId) : (null, 0);
        prefabName = record.isManaged ? record.managerKey : record.loadPath;
        _poolInitOpArgs = args?.pose is { } pose ? new PrefabPoolOpArgs { pose = pose } : null;
        (_loadOptions, poolVariant, preloaded) = (options, variant ?? "", false);
        assetUsageScopeMask = scopeMask;
        owner.IncreaseAssetUsageScopesCount(scopeMask, instanceId);
        if (prefab != null && Application.isPlaying && prefab.GetComponent<BehaviourBinderRoot>() is not null) Utils.PCall(MakeTemplate);
        Utils.PCall(onWarmup, this);
        return this;
    }

    /// <summary>No sweep takes a locked pool. Gives the number of locks.</summary>
    public int Lock() => ++lockCount;
    public int Unlock() => lockCount = Math.Max(0, lockCount - 1);

    /// <summary>The template stays as long as somebody holds one of these.</summary>
    public void AddStrongRef() => strongRefCount++;
    public void ReleaseStrongRef() => strongRefCount = Math.Max(0, strongRefCount - 1);
    internal void ReleaseAllStrongRefs() => strongRefCount = 0;

    /// <summary>A locked instance is neither used nor destroyed, and its pool stays. Gives the number of its locks.</summary>
    public int LockInstance(Transform? instance)
    {
        if (!UDebug.Ensure(instance != null, "Lock to null instance object.")) return -1;
        Lock();
        return _instanceLockers[instance!] = _instanceLockers.GetValueOrDefault(instance!) + 1;
    }

    public int UnlockInstance(Transform? instance)
    {
        if (!UDebug.Ensure(instance != null, "Unlock to null instance object.")) return -1;
        if (!_instanceLockers.TryGetValue(instance!, out int locks)) return 0;
        Unlock();
        if (--locks == 0) _instanceLockers.Remove(instance!);
        else _instanceLockers[instance!] = locks;
        return locks;
    }

    internal void Use(int scopeMask, AssetLoadOption options)
    {
        spawnPool!.IncreaseAssetUsageScopesCount(scopeMask & ~assetUsageScopeMask, instanceId);
        assetUsageScopeMask |= scopeMask;
        _loadOptions = options;
    }

    internal void EndUse(int scopeMask)
    {
        spawnPool!.DecreaseAssetUsageScopesCount(scopeMask, instanceId);
        assetUsageScopeMask &= ~scopeMask;
    }

    /// <summary>Destroys all instances and gives the template back. Those that are out hear of it first.</summary>
    public void SelfDestruct()
    {
        using GlobalBuffer<Transform> instances = GlobalBuffer<Transform>.Get();
        instances.AddRange(_spawnedSet);
        foreach (Transform instance in instances)
        {
            if (instance != null && spawnPool != null) spawnPool.Despawn(instance, true, false);
        }
        instances.Clear();
        instances.AddRange(_despawned);
        _subscriptions.TakeAll(instances);
        _despawned.Clear();
        _spawnedSet.Clear();
        _despawnedSet.Clear();
        foreach (Transform instance in instances) DestroyInstance(instance);
        _culler.Reset();
        _instanceLockers.Clear();
        if (spawnPool is not null) EndUse(assetUsageScopeMask);
        spawnPool = null;
        UnloadPrefab();
    }

    void UnloadPrefab()
    {
        DestroyInstance(_prefabTemplate);
        (_prefabTemplate, _prefabTemplateCreateFrame, prefabGO, prefab) = (null, -1, null, null);
        AssetObject.Delete(ref _asset);
    }

    /// <summary>Who keeps accounts of instances is told before and after.</summary>
    internal void DestroyInstance(Transform? instance)
    {
        if (instance == null) return;
        GlobalStatus.spawnPoolCollecting++;
        try
        {
            using var scope = new SpawnPool.Scope(this);
            SValue told = Utils.PRCall(SpawnPool.onDestroyInstance, spawnPool, this, instance.gameObject, SValue.nil);
            Utils.PCall(EngineObject.DestroyImmediate, (EngineObject?)instance.gameObject, false);
            Utils.PCall(SpawnPool.onDestroyInstanceFinished, spawnPool, this, told);
        }
        finally
        {
            GlobalStatus.spawnPoolCollecting--;
        }
    }

    void Retire()
    {
        if (_preloadingCoro != null && Root.coro is { } runner && runner != null) runner.KillCoroutine(_preloadingCoro);
        _preloadingCoro = null;
        UnloadPrefab();
        _subscriptions.Clear();
        _culler.Reset();
        _instanceLockers.Clear();
        (_id, prefabName, instanceId, poolVariant, _poolInitOpArgs) = (default, "", 0, "", null);
        (preloadAmount, preloadFrames, preloadDelay, waterLevelHigh, waterLevelAvg) = (0, 0, 0, 0, 0);
        waterLevelControllingDelaySweepCycles = Settings.Default.waterLevelControllingDelaySweepCycles;
        (isSettingsReadonly, strongRefCount, lockCount, assetUsageScopeMask, spawnedCountPeak) = (false, 0, 0, 0, default);
    }
}
