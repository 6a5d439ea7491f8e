/*
 * Wraps loads in AssetReference objects that tie an asset, a template, an instance or an effect to
 * one owner. Each load fills in the path and flags, then either loads at once or starts a request
 * and stores its identity in the reference. When the answer comes, it is compared with that
 * identity, and only a match fills in the asset and calls the caller's callback. TakeTemplate and
 * TakeAsset copy the result into the reference, and the Release methods give it up through
 * AssetReference.Delete.
 */
using System;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

// What the game calls: each of these loads one kind of asset and gives a reference, which the caller keeps and releases.
partial class AssetLoader
{
    static AssetLoadFlag ReferenceFlags => AssetReference.FixAssetLoadFlags(AssetLoadFlag.StrongReferences);

    /// <summary>Has a template ready in the pool of models.</summary>
    /// <param name="strongRef">It stays as long as the reference.</param>
    /// <param name="done">Gets false when it was ready already, inside the call.</param>
    public static AssetReference PreloadPrefab(string prefabPath, bool strongRef, int scopes, Action<AssetReference, object?, bool>? done = null, object? context = null) =>
        Preload(AssetReference.Type.Prefab, prefabPath, PrefabLoader.pool!, strongRef, scopes, done, context, true);

    /// <summary>The same for an effect.</summary>
    public static AssetReference PreloadVFX(string vfxPath, bool strongRef, int scopes, Action<AssetReference, object?, bool>? done = null, object? context = null) =>
        Preload(AssetReference.Type.VFX, VFXManager.FixPath(vfxPath, true), VFXManager.sharedInstance!.pool!, strongRef, scopes, done, context, false);

    static AssetReference Preload(
        AssetReference.Type type, string path, SpawnPool pool, bool strongRef, int scopes, Action<AssetReference, object?, bool>? done, object? context, bool withVariant)
    {
        AssetReference reference = AssetReference.New(type);
        (reference._path, reference._strongRef, reference._pool) = (path, strongRef, pool);
        (reference._options, reference._flags) = (AssetLoadOption.Default, ReferenceFlags);
        // Here the callback runs before this method returns, so the caller does not have the
        // returned reference yet and must use the one passed to it.
        if (IsInPool(path, pool))
        {
            Finish(false);
            return reference;
        }
        ID64 request = default;
        void Arrived(Transform? instance, object? _)
        {
            // The reference gets its id only after the load call below has returned. An answer is
            // taken only while the reference still carries that id; one for a request that was
            // given up or replaced is dropped.
            if (request == ID64.Zero || reference._asyncReqId != request) return;
            reference._asyncReqId = default;
            Finish(true);
        }
        LoadPrefabFromPoolAsyncWithVariant(path, Arrived, null, pool, ref request, AssetLoadOption.Default, reference._flags, scopes, null, null, withVariant ? null : "");
        reference._asyncReqId = request;
        return reference;

        // The callback is told in either case, also when no template came; the reference then has
        // no asset. isLate is false for a template that was pooled already and true after a
        // request, even a failed one.
        void Finish(bool isLate)
        {
            if (TakeTemplate(reference))
            {
                reference._prefabPool = reference._pool!.GetPrefabPool(path);
                // The strong reference belongs to this AssetReference and is added only when asked
                // for, once the template is surely in the pool.
                if (strongRef) reference._prefabPool.refvalue?.AddStrongRef();
            }
            Answer(() => done?.Invoke(reference, context, isLate));
        }
    }

    /// <summary>Makes an instance. It goes back to its pool with the reference.</summary>
    public static AssetReference LoadPrefab(
        string prefabPath, PoolName poolName, bool async, Action<AssetReference, object?>? done = null, object? context = null, int scopes = 0, PrefabPoolOpArgs? args = null,
        bool disableAutoActivation = false, string? assetVariant = null)
    {
        // The callback is for asynchronous loads only; after a synchronous one the caller reads
        // the returned reference.
        AssetReference reference = AssetReference.New(AssetReference.Type.Prefab);
        (reference._path, reference._flags) = (prefabPath, ReferenceFlags);
        // Warmup is added for the UI pool alone. The instance flag is always set, so
        // PoolInstantiate spawns and does not just register the template.
        reference._options = AssetLoadOption.InstantiatePrefab | (poolName == PoolName.UI ? AssetLoadOption.Warmup : 0) | (disableAutoActivation ? AssetLoadOption.DisableAutoActivation : 0);
        SpawnPool pool = reference._pool = poolName == PoolName.Default ? PrefabLoader.pool! : GameObjectPool.GetPool(poolName);
        if (!async)
        {
            (bool isThere, reference._instancedGOFromPool) = LoadPrefabFromPoolWithVariant(prefabPath, pool, reference._options, reference._flags, scopes, args, assetVariant);
            // The template can be there although the instance is null, so the two results are
            // stored separately.
            if (isThere) TakeTemplate(reference);
            return reference;
        }
        ID64 request = default;
        void Arrived(Transform? instance, object? _)
        {
            if (request == ID64.Zero || reference._asyncReqId != request)
            {
                // No reference would own this instance any more, so it goes back to the pool and
                // the callback is not called.
                pool.Despawn(instance, true, false);
                return;
            }
            (reference._asyncReqId, reference._instancedGOFromPool) = (default, instance);
            TakeTemplate(reference);
            Answer(() => done?.Invoke(reference, context));
        }
        LoadPrefabFromPoolAsyncWithVariant(prefabPath, Arrived, null, pool, ref request, reference._options, reference._flags, scopes, args, null, assetVariant);
        reference._asyncReqId = request;
        return reference;
    }

    /// <summary>Plays an effect; null when its template is not there. It ends with the reference.</summary>
    public static AssetReference? LoadVFX(VFXPlayAtParams playParams, Action<AssetReference, object?>? done = null, object? context = null)
    {
        // Only the synchronous way can return null. The asynchronous one returns its reference
        // before it is known whether the template exists.
        VFXManager manager = VFXManager.sharedInstance!;
        AssetReference reference = AssetReference.New(AssetReference.Type.VFX);
        reference._path = VFXManager.FixPath(playParams.prefabPath, playParams.withRootPath == VFXPathWithRoot.True);
        (reference._pool, reference._options, reference._flags) = (manager.pool, AssetLoadOption.Default, ReferenceFlags);
        if (playParams.async == VFXUseAsyncLoad.False)
        {
            // This only gets the template into the pool; the effect itself is made by PlayAt in
            // Play.
            if (LoadPrefabFromPool(reference._path, manager.pool!, AssetLoadOption.Default, reference._flags, playParams.assetUsageScopeMask).Item1)
            {
                Play();
                return reference;
            }
            AssetReference.Delete(reference);
            return null;
        }
        ID64 request = default;
        void Arrived(Transform? instance, object? _)
        {
            // The manager can be gone by the time the answer comes, and Play would still use the
            // one captured above.
            if (request == ID64.Zero || reference._asyncReqId != request || !VFXManager.valid) return;
            reference._asyncReqId = default;
            Play();
            Answer(() => done?.Invoke(reference, context));
        }
        LoadPrefabFromPoolAsync(reference._path, Arrived, null, manager.pool!, ref request, AssetLoadOption.Default, reference._flags, playParams.assetUsageScopeMask);
        reference._asyncReqId = request;
        return reference;

        void Play()
        {
            TakeTemplate(reference);
            (playParams.prefabPath, playParams.withRootPath) = (reference._path, VFXPathWithRoot.Full);
            reference._managerId = manager.PlayAt(ref playParams, out VFXBase? effect);
            // PlayAt may give no effect; the instance is then null while the manager's id is kept
            // all the same.
            reference._instancedGOFromPool = effect != null ? effect.transform : null;
        }
    }

    /// <summary>Any asset, or a part of one. The reference comes also when there is no such asset.</summary>
    public static AssetReference LoadGeneric(
        string assetPath, Type? type, string? subAssetName = null, bool async = false, Action<AssetReference, object?>? done = null, object? context = null,
        AssetTag tag = AssetTag.None, string? assetVariant = null)
    {
        AssetReference reference = AssetReference.New(AssetReference.Type.Generic);
        // A part can be found only when the asset is loaded with its parts, so a name for one adds
        // that flag.
        reference._flags = ReferenceFlags | (string.IsNullOrEmpty(subAssetName) ? 0 : AssetLoadFlag.LoadAssetWithSubAssets);
        (reference._path, reference._subAssetName) = (VariantPath(assetPath, assetVariant), subAssetName);
        if (!async)
        {
            reference._genericAsset = AssetManager.sharedInstance!.Load(reference._path, type, tag, reference._flags);
            TakeAsset(reference, type);
            return reference;
        }
        reference._genericAsset = AssetManager.sharedInstance!.LoadAsync(reference._path, (id, _, _) =>
        {
            // _genericAsset is assigned when LoadAsync returns, so the callback has to come after
            // that. An id that does not match belongs to a load which this reference no longer
            // holds.
            if (reference._genericAsset.refvalue?.id != id) return;
            // Comes before the callback, so that this finds the name and the part already filled
            // in.
            TakeAsset(reference, type);
            Answer(() => done?.Invoke(reference, context));
        }, null, type, tag, reference._flags);
        return reference;
    }

    /// <summary>Has an asset ready in the cache; null when that can't begin.</summary>
    /// <param name="strongRef">It stays as long as the reference.</param>
    /// <param name="done">Gets false inside the call, when a bundle has the asset.</param>
    public static AssetReference? PreloadGeneric(
        string assetPath, bool strongRef, AssetTag tag = AssetTag.None, string? assetVariant = null, Action<AssetReference?, object?, bool>? done = null, object? context = null)
    {
        AssetManager manager = AssetManager.sharedInstance!;
        AssetReference? reference = AssetReference.New(AssetReference.Type.Generic);
        (reference._path, reference._flags) = (VariantPath(assetPath, assetVariant), ReferenceFlags);
        // Decides the way: an asset known to exist is loaded inside the call, and anything else is
        // tried with a request.
        bool isAtOnce = manager.Exists(reference._path, null);
        // The variable reference can be set to null below, so the lambda and Finish work on a
        // second variable that keeps the object.
        AssetReference own = reference;
        reference._genericAsset = isAtOnce ? manager.Load(reference._path, null, tag, reference._flags) : manager.LoadAsync(reference._path, (id, _, _) =>
        {
            if (own._genericAsset.refvalue?.id != id) return;
            Finish();
            Answer(() => done?.Invoke(own, context, true));
        }, null, null, tag, reference._flags);
        // An empty handle means that nothing was loaded or begun. The reference is deleted and
        // null is returned; the callback hears of it, with null, only on the immediate way.
        if (reference._genericAsset.IsNull()) AssetReference.Delete(ref reference);
        else if (isAtOnce) Finish();
        if (isAtOnce) Answer(() => done?.Invoke(reference, context, false));
        return reference;

        void Finish()
        {
            TakeAsset(own, null);
            // The cache counts: only who has pinned the asset may let go of it.
            own._strongRef = strongRef && own.asset != null && manager.SetImmortal(own._path, true);
        }
    }

    /// <summary>A sprite by its name, out of whichever picture has it.</summary>
    /// <param name="groupName">Without one, the name up to its first "_" is the group.</param>
    public static AssetReference? LoadSprite(
        string spriteName, string? groupName, bool async = false, Action<AssetReference, object?>? done = null, object? context = null, string? assetVariant = null)
    {
        if (!SpriteManager.valid || string.IsNullOrEmpty(spriteName)) return null;
        int end = spriteName.IndexOf('_');
        var group = new TextBuilder();
        group.Append('@');
        group.Append(!string.IsNullOrEmpty(groupName) ? groupName : end < 0 ? spriteName : spriteName.AsSpan(0, end));
        SpriteManager.SpriteKey key = SpriteManager.sharedInstance!.GetSprite(spriteName, group.Text, -1);
        // Only after GetSprite, which still reads the builder's text.
        group.Dispose();
        // The key names the picture, and the sprite is taken out of it as a part by its own name.
        // An empty key means that no picture has it.
        return key.isEmpty ? null : LoadGeneric(key.assetPath, typeof(Sprite), spriteName, async, done, context, AssetTag.None, assetVariant);
    }

    public static void ReleasePreloadHandle(AssetReference? reference) => AssetReference.Delete(reference);
    /// <summary>
    /// Also empties the caller's variable, which the overload above leaves pointing at the released
    /// reference.
    /// </summary>
    public static void ReleasePreloadHandle(ref AssetReference? reference)
    {
        AssetReference.Delete(reference);
        reference = null;
    }

    /// <summary>Gives the empty handle, to be put in the place of the one that was released.</summary>
    public static HandleRef<AssetReference> ReleaseAssetHandle(HandleRef<AssetReference> handle)
    {
        AssetReference.Delete(handle.refvalue);
        return default;
    }

    public static void ReleaseAssetHandle(ref HandleRef<AssetReference> handle)
    {
        HandleRef<AssetReference> released = handle;
        // Emptied before the release, so code that runs during it already finds the empty handle.
        handle = default;
        ReleaseAssetHandle(released);
    }

    /// <summary>Where the asset lies in the variant's folder, or the path itself.</summary>
    static string VariantPath(string assetPath, string? assetVariant)
    {
        // Null stands for the current global variant, while "" means none and returns the path
        // unchanged.
        assetVariant ??= GlobalStatus.curAssetVariant;
        if (assetVariant.Length == 0) return assetPath;
        using var guard = new VariantGuard(assetVariant);
        // Goes in as the wish to try the variant and comes out as whether the variant was found.
        // If only the plain asset exists, or neither, the result is assetPath and not the full
        // path that was found.
        bool withVariant = true;
        return TryGetExistFullPath(assetPath, null, ref withVariant, out string? found) && withVariant ? found! : assetPath;
    }

    /// <summary>
    /// _path and _pool must be set before. When the pool lacks the template, the reference stays as
    /// it was and the answer is false.
    /// </summary>
    static bool TakeTemplate(AssetReference reference)
    {
        if (!TryGetPrefab(reference._path, reference._pool, out PrefabsDictValue entry)) return false;
        (reference._assetRef, reference._name) = (entry.asset, entry.asset!.name);
        return true;
    }

    static void TakeAsset(AssetReference reference, Type? type)
    {
        reference._assetRef = reference._genericAsset.refvalue?.asset ?? default;
        reference._name = reference._assetRef.refvalue?.name ?? "";
        // Last, because the part is taken from the asset that was just stored. A failed load
        // leaves an empty asset and the name "".
        reference.LoadSubAsset(type);
    }

    /// <summary>
    /// Each callback of the loads above goes through here, so how they are called is settled in one
    /// place.
    /// </summary>
    static void Answer(Action tell) => Utils.PCall(tell);
}
