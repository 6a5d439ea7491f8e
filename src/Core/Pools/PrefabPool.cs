using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>The instances of one template, in use and waiting for reuse. It owns the template's record. Pooled itself.</summary>
public sealed partial class PrefabPool : IRefable
{
    const int UIPool = (int)PoolName.UI;
    const AssetLoadOption Quiet = AssetLoadOption.DisableAutoActivation | AssetLoadOption.PreloadPrefab;

    /// <summary>Called for every template that gets a pool.</summary>
    public static Action<PrefabPool>? onWarmup;
    /// <summary>Called for every instance that is spawned (true) or despawned.</summary>
    public static Action<PrefabPool, Transform, bool>? onSpawnInstance;

    static ID64Generator s_idGen;

    /// <summary>Waiting instances; the last one is used first.</summary>
    readonly List<Transform> _despawned = [];
    readonly HashSet<Transform> _spawnedSet = [], _despawnedSet = [];
    /// <summary>Instances that are about to be destroyed.</summary>
    readonly HashSet<Transform> _doomed = [];
    /// <summary>Instances that are being spawned, the latest last. Null in place of one that was given back meanwhile, by one of its own components.</summary>
    readonly List<Transform?> _waking = [];
    readonly Dictionary<Transform, int> _instanceLockers = [];
    readonly InstanceMaker _maker;
    readonly InstanceCuller _culler;
    readonly PoolSubscriptions _subscriptions;
    ID64 _id;
    HandleRef<AssetObject> _asset;
    PrefabPoolOpArgs? _poolInitOpArgs;
    IEnumerator<float>? _preloadingCoro;

    static PrefabPool()
    {
        SimplePool<PrefabPool>.CreateInstance = static () => new PrefabPool();
        SimplePool<PrefabPool>.CtorFunc = static pool => pool._id = s_idGen.GenerateUUID();
        SimplePool<PrefabPool>.DtorFunc = static pool => pool.Retire();
    }

    PrefabPool() => (_maker, _culler, _subscriptions) = (new InstanceMaker(this), new InstanceCuller(this), new PoolSubscriptions(this));

    /// <summary>Whether objects that wake now are part of a template's hidden copy, not instances.</summary>
    internal static bool isMakingTemplate => InstanceMaker.isCopying;

    public SpawnPool? spawnPool { get; internal set; }
    public Transform? prefab { get; private set; }
    public GameObject? prefabGO { get; private set; }
    public AssetObject? asset => _asset;
    /// <summary>The path that the template was loaded by; empty while the pool is not in use.</summary>
    public string prefabName { get; private set; } = "";
    public string managerKey => prefabName;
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
    /// <summary>The highest number of instances in use at once, and its frame.</summary>
    public (int x, int y) spawnedCountPeak { get; private set; }

    /// <summary>Whether it lies below one of the pool's instances.</summary>
    public bool HasPart(Transform part)
    {
        Transform? above = part.parent;
        while (above != null && !_spawnedSet.Contains(above) && !_despawnedSet.Contains(above)) above = above.parent;
        return above != null;
    }

    public int spawnedCount => _spawnedSet.Count;
    public int freeCount => _despawnedSet.Count;
    public int totalCount => _spawnedSet.Count + _despawnedSet.Count;
    public int subscriptionCount => _subscriptions.Count;

    /// <summary>Whether no instance is out and nobody keeps the template. Destroyed instances don't count.</summary>
    public bool isIdle
    {
        get
        {
            RemoveDestroyed();
            return strongRefCount == 0 && lockCount == 0 && _spawnedSet.Count == 0;
        }
    }

    public ID64 GetRefID() => _id;

    public static PrefabPool New() => SimplePool<PrefabPool>.sharedInstance.Allocate();

    public static void Delete(ref PrefabPool? pool) => SimplePool<PrefabPool>.sharedInstance.Free(ref pool);

    /// <summary>Binds the pool to a template. From now on the record is this pool's.</summary>
    public PrefabPool Init(AssetObject record, SpawnPool owner, int scopeMask, PrefabPoolOpArgs? args, string? variant)
    {
        _asset = record;
        record.SetOwner(AssetObject.Owner.Scope_SpawnPool, this);
        (spawnPool, prefabGO) = (owner, record.obj as GameObject);
        (prefab, instanceId) = prefabGO != null ? (prefabGO.transform, prefabGO.instanceId) : (null, 0);
        prefabName = record.isManaged ? record.managerKey : record.loadPath;
        _poolInitOpArgs = args?.pose is { } pose ? new PrefabPoolOpArgs { pose = pose } : null;
        (poolVariant, preloaded) = (variant ?? "", false);
        assetUsageScopeMask = scopeMask;
        owner.IncreaseAssetUsageScopesCount(scopeMask, instanceId);
        if (prefab != null && Application.isPlaying && prefab.GetComponent<BehaviourBinderRoot>() is not null) Utils.PCall(_maker.MakeCopy);
        Utils.PCall(onWarmup, this);
        return this;
    }

    /// <summary>No sweep takes a locked pool. Gives the number of locks.</summary>
    public int Lock() => ++lockCount;
    public int Unlock() => lockCount = Math.Max(0, lockCount - 1);

    /// <summary>Keeps the template until the reference is released.</summary>
    public void AddStrongRef() => strongRefCount++;
    public void ReleaseStrongRef() => strongRefCount = Math.Max(0, strongRefCount - 1);
    internal void ReleaseAllStrongRefs() => (strongRefCount, strongRefRound) = (0, strongRefRound + 1);
    /// <summary>Changes when all strong references are dropped: who held one then has none to release.</summary>
    internal int strongRefRound { get; private set; } = 1;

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

    internal void Use(int scopeMask)
    {
        spawnPool!.IncreaseAssetUsageScopesCount(scopeMask & ~assetUsageScopeMask, instanceId);
        assetUsageScopeMask |= scopeMask;
    }

    internal void EndUse(int scopeMask)
    {
        spawnPool!.DecreaseAssetUsageScopesCount(scopeMask, instanceId);
        assetUsageScopeMask &= ~scopeMask;
    }

    /// <summary>Destroys all instances and releases the template. Instances in use are despawned first.</summary>
    public void SelfDestruct()
    {
        using GlobalBuffer<Transform> instances = GlobalBuffer<Transform>.Get();
        instances.AddRange(_spawnedSet);
        // Also those that were destroyed meanwhile, which the spawn pool would count for ever.
        foreach (Transform instance in instances)
        {
            if (spawnPool != null) spawnPool.Despawn(instance, true, false);
        }
        instances.Clear();
        _subscriptions.TakeAll(instances);
        _doomed.UnionWith(instances);
        _doomed.UnionWith(_despawned);
        _despawned.Clear();
        _spawnedSet.Clear();
        _despawnedSet.Clear();
        DestroyDoomed();
        _culler.Reset();
        _instanceLockers.Clear();
        if (spawnPool is not null) EndUse(assetUsageScopeMask);
        spawnPool = null;
        UnloadPrefab();
    }

    void UnloadPrefab()
    {
        DestroyInstance(_maker.GiveUpCopy());
        (prefabGO, prefab) = (null, null);
        AssetObject.Delete(ref _asset);
    }

    /// <summary>The listeners are called before and after the instance is destroyed.</summary>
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

    /// <summary>Does what the options ask for: prepares instances, and spawns one.</summary>
    public Transform? SpawnInstance(PrefabPoolOpArgs? args, AssetLoadOption options)
    {
        if ((options & (AssetLoadOption.SubscribePrefab | AssetLoadOption.PreloadPrefab)) == AssetLoadOption.SubscribePrefab
            && args?.subscribeArgs is { count: > 0 } wanted && wanted.id.Value > 0)
        {
            for (int i = 0; i < wanted.count && wanted.CheckSubscribePermission(this); i++) Subscribe(wanted);
        }
        return (options & AssetLoadOption.InstantiatePrefab) != 0 ? HandOut(args, options) : null;
    }

    Transform? HandOut(PrefabPoolOpArgs? args, AssetLoadOption options)
    {
        _subscriptions.TakeBack(args?.subscribeArgs?.id ?? default, _despawned.Count == 0);
        bool isQuiet = (options & Quiet) != 0, isPreloading = (options & AssetLoadOption.PreloadPrefab) != 0;
        TransformWorldPose pose = args?.pose ?? TransformWorldPose.Default;
        // What its components load as it appears is no part of the template, and need not exist in the template's language.
        using var variant = new AssetLoader.VariantGuard("");
        Transform? instance = isPreloading ? null : TakeDespawned();
        if (instance != null) TakeOwnSize(instance);
        else instance = _maker.Make(isQuiet, pose);
        if (instance == null) return null;
        _spawnedSet.Add(instance);
        spawnPool?.AddSpawned(instance, this);
        if (_spawnedSet.Count > spawnedCountPeak.x) spawnedCountPeak = (_spawnedSet.Count, Time.frameCount);
        _culler.Mark(instance, isDespawned: false);
        Utils.PCall(onSpawnInstance, this, instance, true);
        if (!isQuiet || isPreloading) MoveToGroup(instance);
        // Set again for a new instance, which moved with its new parent.
        instance.SetPositionAndRotation(pose.position, pose.rotation);
        if (isQuiet) return instance;
        _waking.Add(instance);
        instance.gameObject.SetActive(true);
        using (new SpawnPool.Scope(this)) instance.gameObject.Broadcast("OnSpawned");
        Transform? spawned = _waking[^1];
        _waking.RemoveAt(_waking.Count - 1);
        return spawned;
    }

    /// <summary>The last user may have scaled or stretched it.</summary>
    void TakeOwnSize(Transform instance)
    {
        if (prefab == null) return;
        instance.localScale = prefab.localScale;
        if (instance is not RectTransform rect || prefab is not RectTransform own) return;
        (rect.anchorMin, rect.anchorMax, rect.pivot, rect.sizeDelta) = (own.anchorMin, own.anchorMax, own.pivot, own.sizeDelta);
    }

    void Subscribe(SubscribeArgs args)
    {
        Transform? instance = TakeDespawned() ?? _maker.Make(true, TransformWorldPose.Default);
        if (instance == null) return;
        MoveToGroup(instance);
        _culler.Mark(instance, isDespawned: false);
        _subscriptions.Add(instance, args);
    }

    /// <summary>Takes an instance back.</summary>
    public bool DespawnInstance(Transform instance, bool parentToPool, bool disableDeactivation)
    {
        bool wasOut = _spawnedSet.Remove(instance);
        if (_waking.Count > 0 && _waking.LastIndexOf(instance) is >= 0 and var place) _waking[place] = null;
        if (instance == null)
        {
            EndAccounts(instance!);
            return true;
        }
        if (wasOut) PutBack(instance);
        _culler.Mark(instance, isDespawned: true);
        Utils.PCall(onSpawnInstance, this, instance, false);
        if (disableDeactivation) return true;
        using (new SpawnPool.Scope(this)) TellDespawned(instance);
        // A listener may have destroyed the instance, or spawned it again.
        if (instance == null || !_despawnedSet.Contains(instance)) return true;
        instance.gameObject.SetActive(false);
        if (parentToPool && spawnPool is { group: { } group } && instance.parent != group)
            instance.SetParent(group, spawnPool.poolType != UIPool && instance is not RectTransform);
        return true;
    }

    internal bool PutBack(Transform instance)
    {
        if (!_despawnedSet.Add(instance)) return false;
        _despawned.Add(instance);
        return true;
    }

    /// <summary>What is inactive receives no messages, be it the whole instance or a part that its user has hidden. It is called directly.</summary>
    static void TellDespawned(Transform instance)
    {
        using GlobalBuffer<ISpawnable> unheard = GlobalBuffer<ISpawnable>.Get();
        instance.GetComponentsInChildren(true, unheard);
        if (instance.gameObject.activeInHierarchy || GlobalStatus.appQuited)
        {
            for (int i = unheard.Count - 1; i >= 0; i--)
            {
                if (unheard[i] is Component part && (part.transform == instance || part.gameObject.activeInHierarchy)) unheard.RemoveAt(i);
            }
            instance.gameObject.Broadcast(nameof(ISpawnable.OnDespawned));
        }
        foreach (ISpawnable receiver in unheard)
        {
            if (receiver is Component part && part != null) Utils.PCall(static receiver => receiver.OnDespawned(), receiver);
        }
    }

    /// <summary>The one that came back last and is not locked.</summary>
    Transform? TakeDespawned()
    {
        for (int i = _despawned.Count - 1; i >= 0; i--)
        {
            Transform instance = _despawned[i];
            if (instance == null)
            {
                RemoveDestroyed();
                i = _despawned.Count;
                continue;
            }
            if (IsLocked(instance)) continue;
            _despawned.RemoveAt(i);
            _despawnedSet.Remove(instance);
            return instance;
        }
        return null;
    }

    /// <summary>Removes instances that were destroyed elsewhere, with their locks.</summary>
    void RemoveDestroyed()
    {
        int free = _despawnedSet.Count;
        RemoveDestroyed(_despawnedSet);
        RemoveDestroyed(_spawnedSet);
        if (_despawnedSet.Count < free) _despawned.RemoveAll(static instance => instance == null);
    }

    void RemoveDestroyed(HashSet<Transform> instances)
    {
        foreach (Transform instance in instances)
        {
            if (instance != null) continue;
            instances.Remove(instance!);
            EndAccounts(instance!);
        }
    }

    /// <summary>Removes a destroyed instance from all other tables: its age, the list of spawned ones, and its locks, also those on the pool.</summary>
    void EndAccounts(Transform instance)
    {
        _culler.Remove(instance);
        spawnPool?.RemoveSpawned(instance);
        if (_instanceLockers.Remove(instance, out int locks)) lockCount = Math.Max(0, lockCount - locks);
    }

    void MoveToGroup(Transform instance)
    {
        if (spawnPool is { group: { } group } && instance.parent != group) instance.SetParent(group, false);
    }

    /// <summary>Makes instances before they are needed: at once, or spread over frames.</summary>
    public void PreloadInstances()
    {
        if (preloaded) return;
        preloaded = true;
        if (prefab == null || preloadAmount <= totalCount) return;
        if (preloadFrames > 0 || preloadDelay > 0)
        {
            preloadFrames = Math.Max(preloadFrames, 1);
            if (Root.coro is { } runner && runner != null) _preloadingCoro = runner.RunCoroutine(PreloadOverTime(this.MakeRef()), RoutineSegment.Update);
            return;
        }
        while (totalCount < preloadAmount && PreloadOne()) { }
    }

    /// <summary>The pool may have gone meanwhile.</summary>
    static IEnumerator<float> PreloadOverTime(HandleRef<PrefabPool> handle)
    {
        if (handle.refvalue is not { } pool) yield break;
        yield return pool.preloadDelay;
        int missing = handle.refvalue == null ? 0 : pool.preloadAmount - pool.totalCount;
        int frames = pool.preloadFrames;
        for (int i = 0; i < missing; i++)
        {
            // Few instances come with pauses between them, many one after the other.
            for (int pause = Math.Max(1, frames / missing); pause > 0; pause--) yield return 0;
            if (handle.refvalue == null || pool.totalCount >= pool.preloadAmount || !pool.PreloadOne()) break;
        }
        if (handle.refvalue != null) pool._preloadingCoro = null;
    }

    bool PreloadOne()
    {
        if (spawnPool == null || _asset.refvalue is not { } record) return false;
        using var scope = new SpawnPool.PreloadScope();
        PrefabPool? pool = this;
        Transform? instance = spawnPool.Spawn(record, ref pool, AssetLoadOption.InstantiatePrefab | AssetLoadOption.PreloadPrefab, assetUsageScopeMask,
            _poolInitOpArgs, poolVariant);
        if (instance != null) spawnPool.Despawn(instance, true, false);
        return instance != null;
    }

    /// <summary>Destroys spare instances: those that are old, or with <paramref name="force"/> all. Gives how many.</summary>
    public int Sweep(bool force)
    {
        RemoveDestroyed();
        if (force) _subscriptions.Release(true);
        int culled = _culler.Sweep(force);
        if (_doomed.Count > 0) _despawned.RemoveAll(_doomed.Contains);
        DestroyDoomed();
        return culled;
    }

    /// <summary>From the last child of the pool's object to the first: behind each that leaves all others move up, and there can be thousands.</summary>
    void DestroyDoomed()
    {
        for (int i = spawnPool is { group: { } all } ? all.childCount - 1 : -1; i >= 0 && _doomed.Count > 0; i--)
        {
            // Who hears of an end may change the children, or end this pool.
            if (spawnPool is { group: { } group } && i < group.childCount && group.GetChild(i) is var child && _doomed.Remove(child)) DestroyInstance(child);
        }
        if (_doomed.Count == 0) return;
        using GlobalBuffer<Transform> elsewhere = GlobalBuffer<Transform>.Get();
        elsewhere.AddRange(_doomed);
        _doomed.Clear();
        foreach (Transform instance in elsewhere) DestroyInstance(instance);
    }

    public void ResetCacheGeneration()
    {
        if (strongRefCount == 0) _culler.ResetGeneration();
    }

    /// <summary>The sweep that found the instance destroys it at its end.</summary>
    internal void Cull(Transform instance)
    {
        _instanceLockers.Remove(instance);
        _despawnedSet.Remove(instance);
        _doomed.Add(instance);
    }

    /// <summary>Starts the age of an instance that waits in the pool.</summary>
    internal void MarkFree(Transform instance) => _culler.Mark(instance, isDespawned: true);

    internal bool IsLocked(Transform instance) => _instanceLockers.Count > 0 && _instanceLockers.ContainsKey(instance);
}
