/*
 * Turns template paths into pooled instances. A request first looks in the pool's prefabs
 * dictionary and loads the template only when it is not there; PoolInstantiate then registers the
 * template with the pool and spawns from it. The asynchronous way does the same in a deferred
 * callback, and locks a template that is already pooled until that callback has run or was
 * cancelled. When the bundle library has set its hooks, the two load methods hand the request to
 * them instead.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

// Instances of templates. A template that has a pool is never loaded again.
partial class AssetLoader
{
    /// <summary>
    /// Either bit is enough for PoolInstantiate to spawn; with neither, it only makes sure that the
    /// pool has the template.
    /// </summary>
    const AssetLoadOption WantsInstance = AssetLoadOption.InstantiatePrefab | AssetLoadOption.SubscribePrefab;

    static readonly HashSet<string> s_missingTemplates = [];

    /// <summary>One error for each path, however often it is asked for.</summary>
    public static void TellMissingTemplate(string filePath, bool async, string? callStack = null)
    {
        // The silent test comes first, so a path that fails in silent mode is not remembered and
        // can still be reported later.
        if (IsSilentMode() || !s_missingTemplates.Add(filePath)) return;
        ULogFile.Shared.instance.LogError(async ? "Async Load prefab {0} failed!\n{1}" : "Load prefab {0} failed!\n{1}", filePath, callStack ?? "");
    }

    static AssetLoadFlag FixFlags(AssetLoadFlag flags) => PrefabPool_DisableStrongReferences ? flags & ~AssetLoadFlag.StrongReferences : flags;

    /// <summary>False for a template that is not there; an instance comes only when the options ask for one.</summary>
    public static (bool, Transform?) LoadPrefabFromPool(string filePath, SpawnPool pool, AssetLoadOption options, AssetLoadFlag flags, int scopes, PrefabPoolOpArgs? args = null)
    {
        // Done before the hook is tried, so that the hook gets the corrected flags too.
        flags = FixFlags(flags);
        if (LoadPrefabFromPoolHookFunc != null) return LoadPrefabFromPoolHookFunc(filePath, pool, options, flags, scopes, args);
        HandleRef<AssetObject> asset = TryGetPrefab(filePath, pool, out PrefabsDictValue entry) ? entry.asset : Load(filePath, typeof(GameObject), AssetLoadFlag.None);
        // Fails for null and also for an asset of another kind, whose record is then given up by
        // the Delete below.
        if (asset.refvalue is not { isGameObject: true })
        {
            TellMissingTemplate(filePath, async: false);
            AssetObject.Delete(ref asset);
            return (false, null);
        }
        // True tells only that the template is there. The instance is still null when the options
        // ask for none, or when spawning failed and PoolInstantiate logged the exception.
        return (true, PoolInstantiate(filePath, asset, pool, options, scopes, args, currentVariant));
    }

    public static (bool, Transform?) LoadPrefabFromPoolWithVariant(
        string filePath, SpawnPool pool, AssetLoadOption options, AssetLoadFlag flags, int scopes, PrefabPoolOpArgs? args, string? assetVariant)
    {
        using VariantGuard? _ = EnterVariantOf(filePath, assetVariant);
        // The guard lasts until this call has returned, because the load reads currentVariant
        // inside it.
        return LoadPrefabFromPool(filePath, pool, options, flags, scopes, args);
    }

    /// <summary>The callback comes in a later frame, with null when there is no instance.</summary>
    public static bool LoadPrefabFromPoolAsync(
        string filePath, Action<Transform?, object?>? done, object? context, SpawnPool pool, ref ID64 request, AssetLoadOption options, AssetLoadFlag flags, int scopes,
        PrefabPoolOpArgs? args = null, EnginePriority? priority = null)
    {
        flags = FixFlags(flags);
        if (LoadPrefabFromPoolAsyncHookFunc != null) return LoadPrefabFromPoolAsyncHookFunc(filePath, done, context, pool, ref request, options, flags, scopes, args, priority);
        // Read now and kept for the callback: when that runs, the guard of
        // LoadPrefabFromPoolAsyncWithVariant is gone and currentVariant may be another.
        string? variant = currentVariant;
        if (!TryGetPrefab(filePath, pool, out PrefabsDictValue entry))
        {
            request = LoadAsync(filePath, (asset, context) =>
            {
                if (asset.IsNull()) TellMissingTemplate(filePath, async: true);
                // A failed load still answers, with null, so the caller is not left waiting.
                done?.Invoke(asset.IsNull() ? null : PoolInstantiate(filePath, asset, pool, options, scopes, args, variant), context);
            }, context, typeof(GameObject), flags, priority);
            return true;
        }
        HandleRef<PrefabPool> prefabPool = entry.prefabPool;
        // The lock is paired with the Unlock in the task below. Whoever adds a return or another
        // way out between them must unlock as well.
        entry.Lock();
        // These two calls describe the next action that is posted, so no other post may come
        // between them and PostSmoothAction.
        DeferredActionQueue.MarkNextActionWithDebugCallStack();
        DeferredActionQueue.SetNextActionNameId(NameOf(filePath));
        HandleRef<AssetObject> known = entry.asset;
        request = DeferredActionQueue.PostSmoothAction(
            () => done?.Invoke(PoolInstantiate(filePath, known, pool, options, scopes, args, variant), context), type: AnswerPhase(flags));
        // A lambda can't capture a ref parameter, and the caller may change its variable later, so
        // the task watches a copy.
        ID64 spawn = request;
        // The template must not go before the instance was made, nor stay locked when the request is cancelled.
        DeferredActionQueue.PostTask(() =>
        {
            // False keeps the task waiting while the spawn is alive. A null answer counts as
            // ended, so the lock is released then too.
            if (DeferredActionQueue.IsAlive(spawn) == true) return false;
            prefabPool.refvalue?.Unlock();
            return true;
        }, type: AnswerPhase(flags));
        return true;
    }

    public static bool LoadPrefabFromPoolAsyncWithVariant(
        string filePath, Action<Transform?, object?>? done, object? context, SpawnPool pool, ref ID64 request, AssetLoadOption options, AssetLoadFlag flags, int scopes,
        PrefabPoolOpArgs? args, EnginePriority? priority, string? assetVariant)
    {
        using VariantGuard? _ = EnterVariantOf(filePath, assetVariant);
        return LoadPrefabFromPoolAsync(filePath, done, context, pool, ref request, options, flags, scopes, args, priority);
    }

    /// <summary>Makes sure that a pool has the template.</summary>
    public static bool PreloadPrefab(string filePath, SpawnPool pool, bool async, AssetLoadFlag flags, int scopes)
    {
        // A template that is ready costs nothing more, and no callback or request is made.
        if (IsInPool(filePath, pool)) return true;
        if (async)
        {
            ID64 request = default;
            // Only the template is wanted, so whatever instance comes goes straight back to the
            // pool. The result says that a request was made, not that the template exists.
            LoadPrefabFromPoolAsync(filePath, (instance, _) => pool.Despawn(instance, true, false), null, pool, ref request, AssetLoadOption.Default, flags, scopes);
            return request != ID64.Zero;
        }
        (bool isThere, Transform? instance) = LoadPrefabFromPool(filePath, pool, AssetLoadOption.Default, flags, scopes);
        pool.Despawn(instance, true, false);
        return isThere;
    }

    /// <summary>An object without a template file, out of a pool of its own.</summary>
    /// <param name="creator">Makes the first one, by whose name the pool is known; without it they are empty.</param>
    public static Transform? AllocGameObjectFromPool(
        SpawnPool pool, AssetLoadOption options, int scopes, PrefabPoolOpArgs? args = null, string? creatorName = null, Func<GameObject?>? creator = null, Action<GameObject?>? destroyer = null)
    {
        // A name counts only together with a creator. For example, creatorName "Marker" without a
        // creator still gives the key "pooled-GameObject".
        string key = creator != null && !string.IsNullOrEmpty(creatorName) ? creatorName : "pooled-GameObject";
        HandleRef<AssetObject> asset = default;
        // The creator runs only while the pool does not know the key; later calls with the same
        // key get copies of the first object.
        if (TryGetPrefab(key, pool, out PrefabsDictValue entry)) asset = entry.asset;
        else
        {
            GameObject? template = creator != null ? creator() : new GameObject();
            if (template == null) return null;
            template.name = key;
            template.transform.SetParent(DynamicObjectsOf(pool), false);
            // The destroyer is passed on only with a creator; an empty object made here has none.
            asset = PooledGameObject.New(template, key, null, creator != null ? destroyer : null);
        }
        return PoolInstantiate(key, asset, pool, options, scopes, args, currentVariant);
    }

    /// <summary>
    /// Finds or makes the pool's one inactive child. Objects below an inactive parent are inactive
    /// in the scene, so the templates themselves do not show or run.
    /// </summary>
    static Transform DynamicObjectsOf(SpawnPool pool)
    {
        pool.CheckInit();
        if (pool.transform.Find(DynamicObjectRoot) is { } known) return known;
        var root = new GameObject(DynamicObjectRoot);
        root.SetActive(false);
        root.transform.SetParent(pool.transform, false);
        return root.transform;
    }

    /// <summary>Gives a loaded template its pool, or else uses the one that it has. Every way to an instance ends here.</summary>
    public static Transform? PoolInstantiate(
        string poolKey, HandleRef<AssetObject> asset, SpawnPool pool, AssetLoadOption options, int scopes, PrefabPoolOpArgs? args, string? poolVariant)
    {
        if (pool == null || asset.refvalue is not { isGameObject: true } record)
        {
            UDebug.Ensure(false, $"PoolInstantiate error: invalid asset: '{poolKey}'");
            return null;
        }
        record.managerKey = poolKey;
        Transform? instance = null;
        try
        {
            bool isKnown = TryGetPrefab(poolKey, pool, out PrefabsDictValue entry);
            // Two loads of one path can both begin before the pool knows it. The first to arrive
            // registers its record; if the second brings a different one, that is deleted and the
            // pool's record is used, so that a key has one template.
            if (isKnown && !ReferenceEquals(entry.asset, record))
            {
                // Different engine objects mean that the asset itself is in memory twice, so both
                // call stacks are logged. Two records of the same object get only the message
                // below.
                if (entry.asset!.obj != record.obj) ULogFile.Shared.instance.LogError("Redundance asset has been loaded: {0}\n{1}\n{2}", entry.asset.name, entry.asset.loadCallStack, record.loadCallStack);
                AssetObject.Delete(ref asset);
                record = entry.asset;
                // The bundle library lets all who load a template share one record.
                if (HasPylonixAPIs()) UDebug.Ensure(false, "Reuse prefab asset which is already loaded in pool with Pylonix.");
                else ULogFile.Shared.instance.LogWarning("Reuse prefab asset which is already loaded in pool without Pylonix.");
            }
            // Null for an unknown template, as TryGetPrefab then gives an empty entry. Spawn takes
            // it by ref and can put the new pool there, which the strong reference below needs.
            PrefabPool? prefabPool = entry.prefabPool;
            if ((options & WantsInstance) != 0) instance = pool.Spawn(record, ref prefabPool, options, scopes, args, poolVariant);
            else if (!isKnown) pool.CreatePrefabPool(prefabPool = PrefabPool.New().Init(record, pool, options, scopes, args, poolVariant));
            if ((options & AssetLoadOption.AddPrefabPoolRef) != 0) prefabPool?.AddStrongRef();
        }
        catch (Exception failure)
        {
            // An exception does not reach the caller. If it came after the spawn, from
            // AddStrongRef, the instance is still returned.
            ULogFile.Shared.instance.LogException(failure);
        }
        // Without a pose in the arguments the transform is reset, so nothing remains of its last
        // use; a given pose is left alone.
        if (instance != null && args?.pose == null) EngineUtils.Reset(instance);
        return instance;
    }

    /// <summary>Also forgets a template that has gone.</summary>
    public static bool TryGetPrefab(ReadOnlySpan<char> filePath, SpawnPool? pool, out PrefabsDictValue entry)
    {
        // Can remove from pool.prefabs, so it must not be called while that is being enumerated.
        // The entry is emptied whenever the answer is false, and PoolInstantiate relies on that.
        entry = default;
        if (pool == null || !pool.prefabs.TryGetValue(filePath, out entry)) return false;
        if (entry.valid) return true;
        entry = default;
        pool.prefabs.Remove(filePath);
        ULogFile.Shared.instance.LogError("SpawnPool: Invalid prefab pool found: {0}", filePath.ToString());
        return false;
    }

    /// <summary>
    /// Only looks: unlike TryGetPrefab it leaves an invalid entry in place and logs nothing.
    /// </summary>
    public static bool IsInPool(ReadOnlySpan<char> filePath, SpawnPool? pool) => pool != null && pool.prefabs.TryGetValue(filePath, out PrefabsDictValue entry) && entry.valid;

    // A pool that is not there has nothing to be swept.
    public static void SweepPool(SpawnPool? pool, bool force, bool includeStrongRef)
    {
        if (pool != null) pool.Sweep(force, includeStrongRef);
    }

    /// <summary>
    /// What goes is decided by the pool; this method and those below add only the null test.
    /// </summary>
    public static void ClearPool(SpawnPool? pool, bool includeImmortals)
    {
        if (pool != null) pool.Clear(includeImmortals);
    }

    public static void ClearPoolWithAssetUsageScopeMask(SpawnPool? pool, int assetUsageScopeMask, bool includeImmortals)
    {
        if (pool != null) pool.Clear(assetUsageScopeMask, includeImmortals);
    }

    public static void ClearExcludeVariant(SpawnPool? pool, string? variant)
    {
        if (pool != null) pool.ClearExcludeVariant(variant);
    }

    public static void ResetPoolGeneration(SpawnPool? pool)
    {
        if (pool != null) pool.ResetGeneration();
    }
}
