using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>Loads templates into pools, and takes instances out of them. A template that has a pool is never loaded again.</summary>
static class PooledPrefabs
{
    const AssetLoadOption WantsInstance = AssetLoadOption.InstantiatePrefab | AssetLoadOption.SubscribePrefab;

    static readonly HashSet<string> s_missingTemplates = [];

    /// <summary>Logs a missing template, once for each path.</summary>
    internal static void TellMissing(string filePath, bool async, string? callStack = null)
    {
        if (AssetLoader.IsSilentMode() || !s_missingTemplates.Add(filePath)) return;
        ULogFile.Shared.instance.LogError(async ? "Async Load prefab {0} failed!\n{1}" : "Load prefab {0} failed!\n{1}", filePath, callStack ?? "");
    }

    /// <summary>False for a template that is not there; an instance comes only when the options ask for one.</summary>
    internal static (bool, Transform?) Load(string filePath, SpawnPool pool, AssetLoadOption options, int scopes, PrefabPoolOpArgs? args)
    {
        HandleRef<AssetObject> asset =
            TryGet(filePath, pool, out PrefabsDictValue entry) ? entry.asset : AssetLoader.Load(filePath, typeof(GameObject), AssetLoadFlag.None);
        if (asset.refvalue is not { isGameObject: true })
        {
            TellMissing(filePath, async: false);
            AssetObject.Delete(ref asset);
            return (false, null);
        }
        return (true, Instantiate(filePath, asset, pool, options, scopes, args, AssetLoader.currentVariant));
    }

    /// <summary>The callback comes in a later frame, with null when there is no instance.</summary>
    internal static bool LoadAsync(
        string filePath, Action<Transform?, object?>? done, object? context, SpawnPool pool, ref ID64 request, AssetLoadOption options, AssetLoadFlag flags,
        int scopes, PrefabPoolOpArgs? args, EnginePriority? priority)
    {
        string? variant = AssetLoader.currentVariant;
        if (!TryGet(filePath, pool, out PrefabsDictValue entry))
        {
            request = AssetLoader.LoadAsync(filePath, (asset, context) =>
            {
                if (asset.IsNull()) TellMissing(filePath, async: true);
                done?.Invoke(asset.IsNull() ? null : Instantiate(filePath, asset, pool, options, scopes, args, variant), context);
            }, context, typeof(GameObject), flags, priority);
            return true;
        }
        HandleRef<PrefabPool> prefabPool = entry.prefabPool;
        entry.Lock();
        DeferredActionQueue.MarkNextActionWithDebugCallStack();
        DeferredActionQueue.SetNextActionNameId(AssetLoader.NameOf(filePath));
        HandleRef<AssetObject> known = entry.asset;
        request = DeferredActionQueue.PostSmoothAction(
            () => done?.Invoke(Instantiate(filePath, known, pool, options, scopes, args, variant), context), type: AssetLoader.AnswerPhase(flags));
        ID64 spawn = request;
        // The template must not go before the instance was made, nor stay locked when the request is cancelled.
        DeferredActionQueue.PostTask(() =>
        {
            if (DeferredActionQueue.IsAlive(spawn) == true) return false;
            prefabPool.refvalue?.Unlock();
            return true;
        }, type: AssetLoader.AnswerPhase(flags));
        return true;
    }

    /// <summary>Makes sure that a pool has the template.</summary>
    internal static bool Preload(string filePath, SpawnPool pool, bool async, AssetLoadFlag flags, int scopes)
    {
        if (Contains(filePath, pool)) return true;
        if (async)
        {
            ID64 request = default;
            AssetLoader.LoadPrefabFromPoolAsync(
                filePath, (instance, _) => pool.Despawn(instance, true, false), null, pool, ref request, AssetLoadOption.Default, flags, scopes);
            return request != ID64.Zero;
        }
        (bool isThere, Transform? instance) = AssetLoader.LoadPrefabFromPool(filePath, pool, AssetLoadOption.Default, flags, scopes);
        pool.Despawn(instance, true, false);
        return isThere;
    }

    /// <summary>Takes an object without a template file out of a pool of its own.</summary>
    /// <param name="creator">Makes the template; without it, the objects are empty.</param>
    internal static Transform? AllocGameObject(
        SpawnPool pool, AssetLoadOption options, int scopes, PrefabPoolOpArgs? args = null, string? creatorName = null, Func<GameObject?>? creator = null,
        Action<GameObject?>? destroyer = null)
    {
        string key = creator != null && !string.IsNullOrEmpty(creatorName) ? creatorName : "pooled-GameObject";
        HandleRef<AssetObject> asset = default;
        if (TryGet(key, pool, out PrefabsDictValue entry)) asset = entry.asset;
        else
        {
            GameObject? template = creator != null ? creator() : new GameObject();
            if (template == null) return null;
            template.name = key;
            template.transform.SetParent(DynamicObjectsOf(pool), false);
            asset = PooledGameObject.New(template, key, null, creator != null ? destroyer : null);
        }
        return Instantiate(key, asset, pool, options, scopes, args, AssetLoader.currentVariant);
    }

    static Transform DynamicObjectsOf(SpawnPool pool)
    {
        pool.CheckInit();
        if (pool.transform.Find(AssetLoader.DynamicObjectRoot) is { } known) return known;
        var root = new GameObject(AssetLoader.DynamicObjectRoot);
        root.SetActive(false);
        root.transform.SetParent(pool.transform, false);
        return root.transform;
    }

    /// <summary>Spawns an instance of a loaded template, whose pool is made at the first use. All other ways to an instance end here.</summary>
    internal static Transform? Instantiate(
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
            bool isNamed = TryGet(poolKey, pool, poolVariant, out PrefabsDictValue entry);
            // Another path can lead to the same template: with its extension, or from the root.
            if (!isNamed && pool.TryGetPrefabPoolCacheInfo(((GameObject)record.obj!).transform, out DataCache<Transform, PrefabPool>.DataCacheItem known))
                entry = pool.prefabs._Add(known.value, poolKey, known.value.prefab, known.value.asset, poolVariant ?? "");
            if (entry.valid && !ReferenceEquals(entry.asset, record))
            {
                if (isNamed) TellSecondRecord(entry.asset!, record);
                AssetObject.Delete(ref asset);
                record = entry.asset!;
            }
            PrefabPool? prefabPool = entry.prefabPool;
            if ((options & WantsInstance) != 0) instance = pool.Spawn(record, ref prefabPool, options, scopes, args, poolVariant);
            else if (prefabPool == null) pool.CreatePrefabPool(prefabPool = PrefabPool.New().Init(record, pool, scopes, args, poolVariant));
            if ((options & AssetLoadOption.AddPrefabPoolRef) != 0) prefabPool?.AddStrongRef();
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
        }
        if (instance != null && args?.pose == null) instance.SetLocalPositionAndRotation(Vector3.zero, Quaternion.identity);
        return instance;
    }

    static void TellSecondRecord(AssetObject pooled, AssetObject second)
    {
        if (pooled.obj != second.obj)
            ULogFile.Shared.instance.LogError("Redundance asset has been loaded: {0}\n{1}\n{2}", pooled.name, pooled.loadCallStack, second.loadCallStack);
        // With the bundle library, all loads of a template share one record, so this must not happen.
        if (AssetLoader.HasPylonixAPIs()) UDebug.Ensure(false, "Reuse prefab asset which is already loaded in pool with Pylonix.");
        else ULogFile.Shared.instance.LogWarning("Reuse prefab asset which is already loaded in pool without Pylonix.");
    }

    /// <summary>Finds a template in a pool, in the language of now. One that was destroyed is removed.</summary>
    internal static bool TryGet(ReadOnlySpan<char> filePath, SpawnPool? pool, out PrefabsDictValue entry)
    {
        entry = default;
        if (pool == null || !pool.prefabs.TryGetValue(filePath, out entry)) return false;
        if (entry.valid)
        {
            if (IsOfThisLanguage(filePath, entry)) return true;
            entry = default;
            return false;
        }
        entry = default;
        pool.prefabs.Remove(filePath);
        ULogFile.Shared.instance.LogError("SpawnPool: Invalid prefab pool found: {0}", filePath.ToString());
        return false;
    }

    static bool TryGet(string filePath, SpawnPool pool, string? variant, out PrefabsDictValue entry)
    {
        using var place = new AssetLoader.VariantGuard(variant);
        return TryGet(filePath, pool, out entry);
    }

    internal static bool Contains(ReadOnlySpan<char> filePath, SpawnPool? pool) =>
        pool != null && pool.prefabs.TryGetValue(filePath, out PrefabsDictValue entry) && entry.valid && IsOfThisLanguage(filePath, entry);

    /// <summary>
    /// A template of another language gives up its path to the next that is loaded, and its instances go on. Who names no variant also gets that of
    /// the player's language, and a plain template serves where the variant has none.
    /// </summary>
    static bool IsOfThisLanguage(ReadOnlySpan<char> filePath, PrefabsDictValue entry)
    {
        // A path from the root is that of one file.
        if (filePath.StartsWith(AssetPaths.AssetsRoot)) return true;
        string wanted = AssetLoader.currentVariant ?? "", variant = entry.variant;
        if (variant == wanted) return true;
        if (wanted.Length == 0) return variant == GlobalStatus.curAssetVariant;
        bool withVariant = true;
        return variant.Length == 0 && !(AssetLoader.ExistsWithVariant(filePath, typeof(GameObject), ref withVariant) && withVariant);
    }
}
