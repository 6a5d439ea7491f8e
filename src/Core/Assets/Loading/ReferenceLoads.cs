/*
 * Makes an AssetReference for each load, fills in its path, flags and options, starts the load and
 * completes the same object when the result is there. Templates and effects go through AssetLoader
 * and a spawn pool and end in TakeTemplate; plain assets go through AssetManager and end in
 * TakeAsset, and sprites are looked up first and then loaded as plain assets. An asynchronous load
 * is known by the request id or asset handle in the reference, and an answer that doesn't match it
 * is ignored.
 */
using System;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>Loads templates, effects and plain assets, and notes in the reference what has to be undone when that is released.</summary>
static class ReferenceLoads
{
    internal static AssetLoadFlag Flags => AssetReference.FixAssetLoadFlags(AssetLoadFlag.StrongReferences);

    /// <summary>Has a template or an effect ready in its pool.</summary>
    /// <param name="withVariant">The variant's own template comes first.</param>
    internal static AssetReference Preload(
        AssetReference.Type type, string path, SpawnPool pool, bool strongRef, int scopes, Action<AssetReference, object?, bool>? done, object? context,
        bool withVariant)
    {
        AssetReference reference = AssetReference.New(type);
        (reference._path, reference._strongRef, reference._pool) = (path, strongRef, pool);
        (reference._options, reference._flags) = (AssetLoadOption.Default, Flags);
        // The player may choose another language while the template loads.
        string variant = withVariant ? GlobalStatus.curAssetVariant : "";
        bool isReady;
        // Asked under the variant that was fixed above, which Finish enters again, so that both
        // look for the same template.
        using (AssetLoader.EnterVariantOf(path, variant)) isReady = AssetLoader.IsInPool(path, pool);
        if (isReady)
        {
            // Here done runs before Preload returns, with false as its last argument, so the
            // caller doesn't hold the returned reference yet.
            Finish(false);
            return reference;
        }
        ID64 request = default;
        void Arrived(Transform? instance, object? _)
        {
            // The answer counts only while the reference carries this request's id. As the id is
            // cleared below, a second answer ends here too.
            if (request == ID64.Zero || reference._asyncReqId != request) return;
            reference._asyncReqId = default;
            Finish(true);
        }
        AssetLoader.LoadPrefabFromPoolAsyncWithVariant(path, Arrived, null, pool, ref request, AssetLoadOption.Default, reference._flags, scopes, null, null,
            variant);
        // Arrived accepts an answer from here on, as it compares this field with the local that
        // the load call filled.
        reference._asyncReqId = request;
        return reference;

        void Finish(bool isLate)
        {
            using (AssetLoader.EnterVariantOf(path, variant))
            {
                // Without a template nothing is pinned or noted, yet done still runs, so the
                // callback has to check what the reference holds.
                if (TakeTemplate(reference))
                {
                    PrefabPool? template = reference._pool!.GetPrefabPool(path);
                    if (strongRef) reference.Pin(template);
                    else reference._prefabPool = template;
                }
            }
            Utils.PCall(() => done?.Invoke(reference, context, isLate));
        }
    }

    /// <summary>
    /// A synchronous load doesn't call done: the returned reference already has the instance and
    /// the template, as far as they could be loaded.
    /// </summary>
    internal static AssetReference LoadPrefab(
        string prefabPath, PoolName poolName, bool async, Action<AssetReference, object?>? done, object? context, int scopes, PrefabPoolOpArgs? args,
        bool disableAutoActivation, string? assetVariant)
    {
        AssetReference reference = AssetReference.New(AssetReference.Type.Prefab);
        (reference._path, reference._flags) = (prefabPath, Flags);
        reference._options = AssetLoadOption.InstantiatePrefab;
        if (poolName == PoolName.UI) reference._options |= AssetLoadOption.Warmup;
        if (disableAutoActivation) reference._options |= AssetLoadOption.DisableAutoActivation;
        SpawnPool pool = reference._pool = poolName == PoolName.Default ? PrefabLoader.pool! : GameObjectPool.GetPool(poolName);
        if (!async)
        {
            (bool isThere, Transform? made) =
                AssetLoader.LoadPrefabFromPoolWithVariant(prefabPath, pool, reference._options, reference._flags, scopes, args, assetVariant);
            reference.TakeInstance(made);
            if (isThere) TakeTemplate(reference);
            return reference;
        }
        ID64 request = default;
        void Arrived(Transform? instance, object? _)
        {
            if (request == ID64.Zero || reference._asyncReqId != request)
            {
                // The reference doesn't take this instance, so it goes back to the pool; otherwise
                // it would stay spawned without an owner.
                pool.Despawn(instance, true, false);
                return;
            }
            reference._asyncReqId = default;
            reference.TakeInstance(instance);
            TakeTemplate(reference);
            Utils.PCall(() => done?.Invoke(reference, context));
        }
        AssetLoader.LoadPrefabFromPoolAsyncWithVariant(prefabPath, Arrived, null, pool, ref request, reference._options, reference._flags, scopes, args, null,
            assetVariant);
        reference._asyncReqId = request;
        return reference;
    }

    /// <summary>
    /// Null only when a synchronous load fails. An asynchronous caller gets the reference before
    /// the effect plays and hears of it through done, which a synchronous load doesn't call.
    /// </summary>
    internal static AssetReference? LoadVFX(VFXPlayAtParams playParams, Action<AssetReference, object?>? done, object? context)
    {
        VFXManager manager = VFXManager.sharedInstance!;
        AssetReference reference = AssetReference.New(AssetReference.Type.VFX);
        reference._path = VFXManager.FixPath(playParams.prefabPath, playParams.withRootPath == VFXPathWithRoot.True);
        (reference._pool, reference._options, reference._flags) = (manager.pool, AssetLoadOption.Default, Flags);
        if (playParams.async == VFXUseAsyncLoad.False)
        {
            if (AssetLoader.LoadPrefabFromPool(reference._path, manager.pool!, AssetLoadOption.Default, reference._flags, playParams.assetUsageScopeMask).Item1)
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
            if (request == ID64.Zero || reference._asyncReqId != request || !VFXManager.valid) return;
            reference._asyncReqId = default;
            Play();
            Utils.PCall(() => done?.Invoke(reference, context));
        }
        AssetLoader.LoadPrefabFromPoolAsync(reference._path, Arrived, null, manager.pool!, ref request, AssetLoadOption.Default, reference._flags,
            playParams.assetUsageScopeMask);
        reference._asyncReqId = request;
        return reference;

        void Play()
        {
            // The path in the reference has been through FixPath, so it replaces the caller's and
            // is marked as Full before PlayAt gets it.
            TakeTemplate(reference);
            (playParams.prefabPath, playParams.withRootPath) = (reference._path, VFXPathWithRoot.Full);
            reference._managerId = manager.PlayAt(ref playParams);
        }
    }

    internal static AssetReference LoadGeneric(
        string assetPath, Type? type, string? subAssetName, bool async, Action<AssetReference, object?>? done, object? context,
        AssetTag tag, string? assetVariant)
    {
        AssetReference reference = AssetReference.New(AssetReference.Type.Generic);
        // With the name of a part, the load has to bring the parts too, or TakeAsset would have
        // none to choose from. Null and an empty name both mean the asset itself.
        reference._flags = Flags | (string.IsNullOrEmpty(subAssetName) ? 0 : AssetLoadFlag.LoadAssetWithSubAssets);
        (reference._path, reference._subAssetName) = (VariantPath(assetPath, assetVariant), subAssetName);
        if (!async)
        {
            reference._genericAsset = AssetManager.sharedInstance!.Load(reference._path, type, tag, reference._flags);
            TakeAsset(reference, type);
            return reference;
        }
        reference._genericAsset = AssetManager.sharedInstance!.LoadAsync(reference._path, (id, _, _) =>
        {
            // The handle serves as the request id here: when it is empty or belongs to another
            // asset by now, the answer is dropped.
            if (reference._genericAsset.refvalue?.id != id) return;
            TakeAsset(reference, type);
            Utils.PCall(() => done?.Invoke(reference, context));
        }, null, type, tag, reference._flags);
        return reference;
    }

    internal static AssetReference? PreloadGeneric(
        string assetPath, bool strongRef, AssetTag tag, string? assetVariant, Action<AssetReference?, object?, bool>? done, object? context)
    {
        AssetManager manager = AssetManager.sharedInstance!;
        AssetReference? reference = AssetReference.New(AssetReference.Type.Generic);
        (reference._path, reference._flags) = (VariantPath(assetPath, assetVariant), Flags);
        bool isAtOnce = manager.Exists(reference._path, null);
        // Delete takes the other variable by ref and can clear it, while the callback and Finish
        // still need the object.
        AssetReference own = reference;
        reference._genericAsset = isAtOnce ? manager.Load(reference._path, null, tag, reference._flags) : manager.LoadAsync(reference._path, (id, _, _) =>
        {
            if (own._genericAsset.refvalue?.id != id) return;
            Finish();
            Utils.PCall(() => done?.Invoke(own, context, true));
        }, null, null, tag, reference._flags);
        if (reference._genericAsset.IsNull()) AssetReference.Delete(ref reference);
        else if (isAtOnce) Finish();
        // For an asset that exists, done runs before the return, and gets null if the load gave no
        // handle. Otherwise the load's callback calls it, with true.
        if (isAtOnce) Utils.PCall(() => done?.Invoke(reference, context, false));
        return reference;

        void Finish()
        {
            // Comes first because the next statement reads own.asset. Without strongRef or without
            // an asset, SetImmortal isn't called and _strongRef becomes false.
            TakeAsset(own, null);
            // The cache counts these calls: only a reference that has kept the asset may release it.
            own._strongRef = strongRef && own.asset != null && manager.SetImmortal(own._genericAsset.refvalue!.managerKey, true);
        }
    }

    internal static AssetReference? LoadSprite(
        string spriteName, string? groupName, bool async, Action<AssetReference, object?>? done, object? context, string? assetVariant)
    {
        if (!SpriteManager.valid || string.IsNullOrEmpty(spriteName)) return null;
        int end = spriteName.IndexOf('_');
        var group = new TextBuilder();
        group.Append('@');
        group.Append(!string.IsNullOrEmpty(groupName) ? groupName : end < 0 ? spriteName : spriteName.AsSpan(0, end));
        SpriteManager.SpriteKey key = SpriteManager.sharedInstance!.GetSprite(spriteName, group.Text, -1);
        group.Dispose();
        // The sprite is loaded as a named part of the asset at key.assetPath. For an unknown
        // sprite the caller gets null and done isn't called.
        return key.isEmpty ? null : LoadGeneric(key.assetPath, typeof(Sprite), spriteName, async, done, context, AssetTag.None, assetVariant);
    }

    /// <summary>Where the asset lies in the variant's folder, or the path itself.</summary>
    static string VariantPath(string assetPath, string? assetVariant)
    {
        // Null means the current variant, while an empty text keeps the path as it is.
        assetVariant ??= GlobalStatus.curAssetVariant;
        if (assetVariant.Length == 0) return assetPath;
        using var guard = new AssetLoader.VariantGuard(assetVariant);
        bool withVariant = true;
        // The flag goes in as true and can come back false; then the path that was found isn't
        // used.
        return AssetLoader.TryGetExistFullPath(assetPath, null, ref withVariant, out string? found) && withVariant ? found! : assetPath;
    }

    /// <summary>
    /// False leaves the asset and the name in the reference as they were. The reference's own
    /// prefab pool is asked first, and the lookup by path only when that has no asset.
    /// </summary>
    static bool TakeTemplate(AssetReference reference)
    {
        // An instance can be of another language than the player's.
        AssetObject? template = reference.prefabPool?.asset
            ?? (AssetLoader.TryGetPrefab(reference._path, reference._pool, out PrefabsDictValue entry) ? entry.asset : null);
        if (template == null) return false;
        (reference._assetRef, reference._name) = (template, template.name);
        return true;
    }

    /// <summary>
    /// An empty handle leaves the reference with no asset and an empty name. LoadSubAsset comes
    /// last, when the whole asset is already in the reference.
    /// </summary>
    static void TakeAsset(AssetReference reference, Type? type)
    {
        reference._assetRef = reference._genericAsset.refvalue?.asset ?? default;
        reference._name = reference._assetRef.refvalue?.name ?? "";
        reference.LoadSubAsset(type);
    }
}
