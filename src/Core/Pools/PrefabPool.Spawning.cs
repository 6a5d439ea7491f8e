/*
 * Hands out, takes back and creates the instances of one template. SpawnInstance fills
 * subscriptions, then HandOut takes a free instance or lets MakeInstance copy the template;
 * DespawnInstance returns it. Free instances are held twice, in _despawned for order and
 * _despawnedSet for lookup, so both must change together, while _spawnedSet holds those in use. An
 * instance destroyed elsewhere compares equal to null but still sits in these collections until
 * ForgetDestroyed removes it. Preloading runs through the spawn pool's own Spawn and Despawn.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

partial class PrefabPool
{
    const int UIPool = (int)PoolName.UI;
    /// <summary>
    /// Either flag alone makes a spawn quiet: HandOut then neither activates the instance nor sends
    /// OnSpawned.
    /// </summary>
    const AssetLoadOption Quiet = AssetLoadOption.DisableAutoActivation | AssetLoadOption.PreloadPrefab;

    /// <summary>Keeps instances ready when that was asked for, then hands one out when that was.</summary>
    public Transform? SpawnInstance(PrefabPoolOpArgs? args, AssetLoadOption options)
    {
        // The masked comparison holds only if SubscribePrefab is set and PreloadPrefab is not, so
        // a preloading spawn adds no subscriptions.
        if ((options & (AssetLoadOption.SubscribePrefab | AssetLoadOption.PreloadPrefab)) == AssetLoadOption.SubscribePrefab
            && args?.subscribeArgs is { count: > 0 } wanted && wanted.id.Value > 0)
        {
            // Permission is asked again before each instance, so fewer than the wanted count may
            // be made.
            for (int i = 0; i < wanted.count && wanted.CheckSubscribePermission(this); i++) Subscribe(wanted);
        }
        return (options & AssetLoadOption.InstantiatePrefab) != 0 ? HandOut(args, options) : null;
    }

    Transform? HandOut(PrefabPoolOpArgs? args, AssetLoadOption options)
    {
        // Has to precede TakeDespawned, so that an instance put back here can serve this same
        // spawn.
        _subscriptions.TakeBack(args?.subscribeArgs?.id ?? default, _despawned.Count == 0);
        bool isQuiet = (options & Quiet) != 0, isPreloading = (options & AssetLoadOption.PreloadPrefab) != 0;
        TransformWorldPose pose = args?.pose ?? TransformWorldPose.Default;
        // Preloading must make a new instance. Reusing the one just despawned would leave
        // totalCount at 1, and the loop in PreloadInstances would not reach an amount of 3.
        Transform? instance = isPreloading ? null : TakeDespawned();
        instance ??= MakeInstance(isQuiet, pose);
        if (instance == null) return null;
        _spawnedSet.Add(instance);
        if (_spawnedSet.Count > spawnedCountPeak.x) spawnedCountPeak = (_spawnedSet.Count, Time.frameCount);
        _culler.Mark(instance, isDespawned: false);
        Utils.PCall(onSpawnInstance, this, instance, true);
        // A quiet spawn leaves the parent alone, except in preloading, where the instance is going
        // to wait under the group.
        if (!isQuiet || isPreloading) MoveToGroup(instance);
        // Again for a new one, which woke there: the group's own place must not move it.
        instance.SetPositionAndRotation(pose.position, pose.rotation);
        if (isQuiet) return instance;
        instance.gameObject.SetActive(true);
        using (new SpawnPool.Scope(this)) instance.gameObject.Broadcast("OnSpawned");
        return instance;
    }

    /// <summary>
    /// The instance enters neither _spawnedSet nor _despawnedSet, so totalCount leaves it out;
    /// MakeInstance adds subscriptionCount for that reason.
    /// </summary>
    void Subscribe(SubscribeArgs args)
    {
        Transform? instance = TakeDespawned() ?? MakeInstance(true, TransformWorldPose.Default);
        if (instance == null) return;
        MoveToGroup(instance);
        _subscriptions.Add(instance, args);
    }

    /// <summary>Takes an instance back. One that is inactive can't hear the message, and is told otherwise.</summary>
    public bool DespawnInstance(Transform instance, bool parentToPool, bool disableDeactivation)
    {
        bool wasOut = _spawnedSet.Remove(instance);
        if (instance == null)
        {
            // The destroyed object equals null, yet its reference still works as a key for
            // removing what is recorded about it.
            Forget(instance!);
            return true;
        }
        // Done before listeners and components are told, so a spawn made by one of them can
        // already get this instance; the check further down allows for that. An instance that was
        // not in use is not added again.
        if (wasOut) PutBack(instance);
        _culler.Mark(instance, isDespawned: true);
        Utils.PCall(onSpawnInstance, this, instance, false);
        // The instance is free by now, but it stays active, keeps its parent and gets no
        // OnDespawned.
        if (disableDeactivation) return true;
        using (new SpawnPool.Scope(this))
        {
            if (instance.gameObject.activeInHierarchy || GlobalStatus.appQuited) instance.gameObject.Broadcast(nameof(ISpawnable.OnDespawned));
            else TellInactive(instance);
        }
        // Whoever heard of it may have ended it, or taken it out again.
        if (instance == null || !_despawnedSet.Contains(instance)) return true;
        instance.gameObject.SetActive(false);
        if (parentToPool && spawnPool is { group: { } group } && instance.parent != group) instance.SetParent(group, spawnPool.poolType != UIPool && instance is not RectTransform);
        return true;
    }

    /// <summary>
    /// False means it was free already; the set thereby keeps duplicates out of the list.
    /// </summary>
    internal bool PutBack(Transform instance)
    {
        if (!_despawnedSet.Add(instance)) return false;
        _despawned.Add(instance);
        return true;
    }

    static void TellInactive(Transform instance)
    {
        using GlobalBuffer<ISpawnable> receivers = GlobalBuffer<ISpawnable>.Get();
        instance.GetComponentsInChildren(true, receivers);
        foreach (ISpawnable receiver in receivers) Utils.PCall(static receiver => receiver.OnDespawned(), receiver);
    }

    /// <summary>The one that came back last and is not locked.</summary>
    Transform? TakeDespawned()
    {
        for (int i = _despawned.Count - 1; i >= 0; i--)
        {
            Transform instance = _despawned[i];
            if (instance == null)
            {
                ForgetDestroyed();
                // ForgetDestroyed may have removed several entries, so the old index is void. With
                // 3 left, i becomes 3 and the loop's decrement restarts at 2, the last one.
                i = _despawned.Count;
                continue;
            }
            if (_instanceLockers.Count > 0 && _instanceLockers.ContainsKey(instance)) continue;
            _despawned.RemoveAt(i);
            _despawnedSet.Remove(instance);
            return instance;
        }
        return null;
    }

    /// <summary>Instances that somebody else destroyed. Their locks are gone too, also on the pool.</summary>
    void ForgetDestroyed()
    {
        // The list is only scanned if the set shrank, which spares the pass when no free instance
        // was destroyed.
        int free = _despawnedSet.Count;
        ForgetDestroyed(_despawnedSet);
        ForgetDestroyed(_spawnedSet);
        if (_despawnedSet.Count < free) _despawned.RemoveAll(static instance => instance == null);
    }

    /// <summary>
    /// Removing inside the loop relies on HashSet.Remove leaving a running enumeration valid, as
    /// current .NET does; adding here would throw.
    /// </summary>
    void ForgetDestroyed(HashSet<Transform> instances)
    {
        foreach (Transform instance in instances)
        {
            if (instance != null) continue;
            instances.Remove(instance!);
            Forget(instance!);
        }
    }

    void Forget(Transform instance)
    {
        _culler.Forget(instance);
        spawnPool?.ForgetDestroyed(instance);
        // Each lock on an instance is also counted in lockCount. If 2 of the pool's 3 locks were
        // this instance's, 1 remains.
        if (_instanceLockers.Remove(instance, out int locks)) lockCount = Math.Max(0, lockCount - locks);
    }

    Transform? MakeInstance(bool isInactive, TransformWorldPose pose)
    {
        Transform? source = _prefabTemplate != null ? _prefabTemplate : prefab;
        if (source == null) return null;
        using var scope = new SpawnPool.Scope(this);
        // A copy of an inactive source starts inactive, so its components don't wake while it is
        // made. The source is switched off only for the copying, and the finally block restores it
        // even after an exception.
        bool wasActive = isInactive && source.gameObject.activeSelf;
        if (wasActive) source.gameObject.SetActive(false);
        try
        {
            Transform instance = Copy(source, pose);
            // Binders that are destroyed at the end of the frame were still there to be copied.
            if (_prefabTemplate != null && _prefabTemplateCreateFrame == Time.frameCount && Application.isPlaying) RemoveDataBinders(instance);
            // The sum is formed before it is appended: 4 pooled and 1 subscribed give the suffix
            // 6. Numbers can recur once instances are gone.
            instance.name += totalCount + subscriptionCount + 1;
            return instance;
        }
        finally
        {
            if (wasActive) source.gameObject.SetActive(true);
        }
    }

    Transform Copy(Transform source, TransformWorldPose pose)
    {
        ABMApi.BeginLoading();
        try
        {
            using var variant = new AssetLoader.VariantGuard("");
            using var region = new FunctionCallStackScope(prefabName);
            return EngineObject.Instantiate(source.gameObject, pose.position, pose.rotation).transform;
        }
        finally
        {
            ABMApi.EndLoading();
        }
    }

    /// <summary>Binders do their work once, in a copy that all instances are made from.</summary>
    void MakeTemplate()
    {
        isMakingTemplate = true;
        try
        {
            using var preload = new SpawnPool.PreloadScope();
            using var scope = new SpawnPool.Scope(this);
            _prefabTemplate = Copy(prefab!, TransformWorldPose.Default);
        }
        finally
        {
            isMakingTemplate = false;
        }
        // MakeInstance compares this with the current frame to decide whether a copy still needs
        // its binders removed.
        _prefabTemplateCreateFrame = Time.frameCount;
        RemoveDataBinders(_prefabTemplate);
        _prefabTemplate.name = prefab!.name;
        _prefabTemplate.SetParent(spawnPool!.customizedPrefabRoot, false);
    }

    static void RemoveDataBinders(Transform instance)
    {
        if (instance.GetComponent<BehaviourBinderRoot>() is not { } root) return;
        // Binders survive, merely disabled, only if debugging is enabled and automatic removal is
        // switched off.
        bool isDestroyed = !UDebug.enabled || !BehaviourBinderRoot.DisableAutoRemovingInSpawnPool;
        foreach (BaseBehaviourBinder binder in root.GetBinders() ?? [])
        {
            if (binder == null) continue;
            // The bound behaviour is switched on as its binder is switched off.
            if (binder.instance is Behaviour bound && bound != null) bound.enabled = true;
            binder.enabled = false;
            if (isDestroyed) EngineUtils.DestroyObject(binder);
        }
        if (isDestroyed) EngineUtils.DestroyObject(root);
    }

    void MoveToGroup(Transform instance)
    {
        if (spawnPool is { group: { } group } && instance.parent != group) instance.SetParent(group, false);
    }

    /// <summary>Has instances made before they are needed: at once, or spread over frames.</summary>
    public void PreloadInstances()
    {
        if (preloaded) return;
        // Set before any work, so a nested or later call does nothing, even when the preload below
        // can't start.
        preloaded = true;
        if (prefab == null || preloadAmount <= totalCount) return;
        if (preloadFrames > 0 || preloadDelay > 0)
        {
            preloadFrames = Math.Max(preloadFrames, 1);
            if (Root.coro is { } runner && runner != null) _preloadingCoro = runner.RunCoroutine(PreloadOverTime(this.MakeRef()), RoutineSegment.Update);
            return;
        }
        // A failed PreloadOne ends the loop, which could otherwise spin without totalCount
        // growing.
        while (totalCount < preloadAmount && PreloadOne()) { }
    }

    /// <summary>The pool may have gone meanwhile.</summary>
    static IEnumerator<float> PreloadOverTime(HandleRef<PrefabPool> handle)
    {
        // Pool objects are reused, so the local variable stays non-null after the pool is freed.
        // Only the handle tells, and it is checked again after waiting.
        if (handle.refvalue is not { } pool) yield break;
        yield return pool.preloadDelay;
        int missing = handle.refvalue == null ? 0 : pool.preloadAmount - pool.totalCount;
        int frames = pool.preloadFrames;
        // With 10 frames and 4 missing, each instance waits 2 yields, 8 in all. With 20 missing
        // the division gives 0, raised to 1, so it takes 20 yields, more than the frames asked
        // for.
        for (int i = 0; i < missing; i++)
        {
            // Few instances come with pauses between them, many one after the other.
            for (int pause = Math.Max(1, frames / missing); pause > 0; pause--) yield return 0;
            // Ordinary spawns may have filled the pool during the pauses, so the total is compared
            // anew.
            if (handle.refvalue == null || pool.totalCount >= pool.preloadAmount || !pool.PreloadOne()) break;
        }
        if (handle.refvalue != null) pool._preloadingCoro = null;
    }

    /// <summary>
    /// Spawns and at once despawns one instance, which leaves it waiting in the pool. False tells
    /// the callers to stop.
    /// </summary>
    bool PreloadOne()
    {
        if (spawnPool == null || _asset.refvalue is not { } record) return false;
        using var scope = new SpawnPool.PreloadScope();
        PrefabPool? pool = this;
        Transform? instance = spawnPool.Spawn(record, ref pool, AssetLoadOption.InstantiatePrefab | AssetLoadOption.PreloadPrefab, assetUsageScopeMask, _poolInitOpArgs, poolVariant);
        if (instance != null) spawnPool.Despawn(instance, true, false);
        return instance != null;
    }
}
