/*
 * Turns the path of an effect into a pooled instance that is ready to play. Requests by PlayAt,
 * Load, RequireLoad and PreloadPrefab end in LoadInstance, which spawns the template or, failing
 * that, the placeholder. AsyncRequireLoad goes to the asset loader itself and finishes in its
 * callback. Require then makes sure that the instance carries the wanted component, and EnCache
 * registers it under a number. UnloadPrefab gives an instance back to the shared pool, which has
 * to exist before anything is loaded.
 */
using System;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

partial class VFXManager
{
    public const string Root = EffectPaths.Root, LODRoot = EffectPaths.LODRoot;
    /// <summary>Stands for an effect that is not there, or not yet.</summary>
    public const string Empty_VFXffect = "Default/PlaceHolder/VFX/PlaceHolder_VFXffect";

    /// <summary>Where an effect's template lies, for the quality level and the asset variant of now.</summary>
    public static string FixPath(string prefabPath, bool withPathRoot) => FixPath(prefabPath, withPathRoot, out _);

    public static string FixPath(string prefabPath, bool withPathRoot, out VFXAssetLOD lod)
    {
        // Without the root the path is not looked up, so the caller gets the default level of
        // detail along with the unchanged path.
        lod = default;
        return withPathRoot ? EffectPaths.Fix(prefabPath, out lod) : prefabPath;
    }

    /// <summary>Loads, places and plays an effect. 0 when nothing plays.</summary>
    public int PlayAt(ref VFXPlayAtParams p) => PlayAt(ref p, out _);

    public int PlayAt(ref VFXPlayAtParams p, out VFXBase? effect)
    {
        effect = null;
        // The pose is worked out here from the parent's present place, not read from the position
        // and rotation fields, which may be older.
        var args = new PrefabPoolOpArgs { pose = p.GetPose(), subscribeArgs = SubscribeArgs.FromSubscribeId(p.subscribeId) };
        Transform? instance = LoadInstance(p.prefabPath, p.withRootPath, p.async == VFXUseAsyncLoad.True, p.assetUsageScopeMask, args);
        if (instance == null) return VFXBase.InvalidId;
        SetLayer(instance, p.layer);
        // EnCache refuses an instance that has a number already. An instance that can't be
        // registered goes back to the pool, and the caller gets InvalidId.
        if (Require<VFXffect>(instance.gameObject, pool) is not { } playing || !EnCache(playing, p.vfxTag, 0))
        {
            UnloadPrefab(instance);
            return VFXBase.InvalidId;
        }
        effect = playing;
        // Read before Play runs, so the returned number does not depend on what Play does to the
        // effect.
        int id = playing.id;
        Prepare(playing, p);
        Utils.PCall(static (VFXffect effect, int ownerMask, bool playOnce) => effect.Play(ownerMask, playOnce), playing, p.ownerMask, p.playOnce);
        return id;
    }

    /// <summary>What an instance needs to know before it plays.</summary>
    public static void Prepare(VFXBase effect, in VFXPlayAtParams p)
    {
        // An ordinary transform keeps the world pose it was spawned with while it changes parents;
        // a RectTransform keeps its local values instead, as its layout is relative to the parent.
        if (p.parent != null) effect.transform.SetParent(p.parent, effect.transform is not RectTransform);
        // Has to follow SetParent, which rewrites the local scale when it preserves the world
        // pose.
        effect.transform.localScale = p.scale;
        effect.baseSpeedScale = p.speedScale;
        // The first test is for null, the second asks the closure itself. If either fails, the
        // effect keeps the synchronizer it has.
        if (p.userClockSynchronizer is { } synchronizer && synchronizer) effect.userClockSynchronizer = synchronizer;
        effect.SetLOD(p.maxLod, true);
        effect.SetParticleDensity(p.particleDensity);
    }

    /// <summary>An instance that is registered, but does not play yet.</summary>
    public VFXffect? Load(string prefabPath, bool withRootPath, bool async, int vfxTag, int assetUsageScopeMask, PrefabPoolOpArgs? args) =>
        RequireLoad<VFXffect>(prefabPath, vfxTag, withRootPath, async, assetUsageScopeMask, args);

    public T? RequireLoad<T>(string prefabPath, int vfxTag, bool withRootPath, bool async, int assetUsageScopeMask, PrefabPoolOpArgs? args) where T : VFXBase
    {
        Transform? instance = LoadPrefab(prefabPath, withRootPath, async, assetUsageScopeMask, args);
        // With async set, the instance may be the placeholder, and Require then works on that one.
        // Null comes back when not even the placeholder could be spawned.
        T? effect = instance != null ? Require<T>(instance.gameObject, pool) : null;
        EnCache(effect, vfxTag, 0);
        return effect;
    }

    /// <summary>Gives the number of the request; the effect that comes is registered, and plays when the callback says so.</summary>
    public ID64 AsyncRequireLoad(
        string prefabPath, Action<VFXBase?, object?>? asyncCallback, object? asyncContext, bool withRootPath, AssetLoadOption options, int vfxTag, int assetUsageScopeMask,
        PrefabPoolOpArgs? args, int instanceId)
    {
        ID64 request = default;
        // The path is resolved now, so a change of the quality level during the load does not
        // affect this request. If no instance arrives, EnCache ignores the null and the callback
        // is still called, with null for the effect.
        AssetLoader.LoadPrefabFromPoolAsync(FixPath(prefabPath, withRootPath), (instance, context) =>
        {
            VFXffect? effect = instance != null ? Require<VFXffect>(instance.gameObject, pool) : null;
            EnCache(effect, vfxTag, instanceId);
            Utils.PCall(asyncCallback, effect, context);
        }, asyncContext, pool!, ref request, options, AssetLoadFlag.StrongReferences, assetUsageScopeMask, args);
        return request;
    }

    public Transform? LoadPrefab(string prefabPath, bool withPathRoot, bool async, int assetUsageScopeMask, PrefabPoolOpArgs? args) =>
        LoadInstance(prefabPath, withPathRoot ? VFXPathWithRoot.True : VFXPathWithRoot.False, async, assetUsageScopeMask, args);

    public void PreloadPrefab(string prefabPath, bool withPathRoot, bool async, int assetUsageScopeMask)
    {
        // Loading and giving back at once leaves the template in the pool for later. With async
        // and a template that is not there yet, the instance given back here is the placeholder;
        // LoadInstance returns the real one when it arrives.
        if (!string.IsNullOrEmpty(prefabPath)) UnloadPrefab(LoadPrefab(prefabPath, withPathRoot, async, assetUsageScopeMask, null));
    }

    public void UnloadPrefab(Transform? t)
    {
        if (t != null && pool != null) pool.Despawn(t, true, false);
    }

    public bool TryGetPrefabPool(string prefabPath, bool withRootPath, out PrefabsDictValue entry) => PooledPrefabs.TryGet(FixPath(prefabPath, withRootPath), pool, out entry);
    public bool ExistsInPool(string prefabPath, bool withRootPath) => ExistsInPoolWithFullPath(FixPath(prefabPath, withRootPath));
    /// <summary>
    /// Expects a path that FixPath has already been through; ExistsInPool is the variant for a path
    /// as callers write it.
    /// </summary>
    public bool ExistsInPoolWithFullPath(ReadOnlySpan<char> fullPath) => PooledPrefabs.Contains(fullPath, pool);

    /// <summary>The effect's own component. A template without one gets it now, which takes time.</summary>
    public static T? Require<T>(GameObject go, SpawnPool? pool) where T : VFXBase
    {
        if (go.TryGetComponent(out T? known)) return known;
        // Effect components of another type are removed first, so that the object ends up with
        // one. DestroyImmediate is used because a plain Destroy would leave them in place until
        // the end of the frame, next to the new component.
        foreach (VFXBase other in go.GetComponents<VFXBase>())
        {
            Utils.PCall(other.OnDespawned);
            DestroyImmediate(other);
        }
        string message = $"Add component: {typeof(T).Name} at runtime! This will cause performace issue, please create a prefab to solve this. object:{go.name}";
        if (UDebug.enabled) ULogFile.Shared.instance.LogError(message);
        else ULogFile.Shared.instance.Log(message);
        T effect = go.AddComponent<T>();
        // The object was spawned before this component existed, so OnSpawned and CacheComponents
        // are called by hand, within a scope for the pool.
        using var scope = new SpawnPool.Scope(pool, null);
        Utils.PCall(effect.OnSpawned);
        Utils.PCall(effect.CacheComponents);
        return effect;
    }

    /// <summary>Below 0 it keeps its own. What bends the light stays on its layer.</summary>
    public static void SetLayer(Transform effect, int layer)
    {
        // Compares the root's layer alone: if that one matches, the children are not looked at.
        // VFXPlayAtParams.AnyLayer is -1 and so ends here.
        if (layer < 0 || layer == effect.gameObject.layer) return;
        if (effect.TryGetComponent(out ILayerKeeper? keeper)) keeper.SetLayer(layer, true, LayerUtils.IgnoreVFXMask);
        else EngineUtils.SetLayerRecursively(effect, layer, LayerUtils.IgnoreVFXMask);
    }

    /// <summary>While a template loads in the background, the placeholder plays; the next request finds it.</summary>
    Transform? LoadInstance(string path, VFXPathWithRoot root, bool async, int scopes, PrefabPoolOpArgs? args)
    {
        // A Full path skips FixPath. False passes through it unchanged, and True gets the folder
        // and the variant for the current quality level.
        if (root != VFXPathWithRoot.Full) path = FixPath(path, root == VFXPathWithRoot.True);
        Transform? instance = null;
        // Spawning directly may block on the load, so an async request does it just for a template
        // that is already in the pool. Otherwise instance stays null and the placeholder is used
        // below.
        if (!async || ExistsInPoolWithFullPath(path)) instance = Spawn(path, scopes, args);
        else
        {
            ID64 request = default;
            // The instance from the background load is returned to the pool at once and never
            // shown. Example: the first async request for a path plays the placeholder; one made
            // after the load finds the template in the pool and spawns it.
            AssetLoader.LoadPrefabFromPoolAsync(path, (early, _) => UnloadPrefab(early), null, pool!, ref request, AssetLoadOption.Default, AssetLoadFlag.StrongReferences, scopes, args);
        }
        // Also reached when a direct spawn gave nothing. The placeholder gets the same arguments,
        // so it appears at the requested pose.
        return instance != null ? instance : Spawn(Empty_VFXffect, scopes, args);
    }

    Transform? Spawn(string path, int scopes, PrefabPoolOpArgs? args) =>
        AssetLoader.LoadPrefabFromPool(path, pool!, AssetLoadOption.InstantiatePrefab, AssetLoadFlag.StrongReferences, scopes, args).Item2;
}
