using System;
using System.Collections.Generic;
using System.Text;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>
/// Loads assets by their paths: out of bundles, or else out of the built-in resources. Paths below "Default/" mean the latter only. Who keeps a
/// reference on an asset gives it back with <see cref="ReleaseAssetHandle(ref HandleRef{AssetReference})"/>. Main thread only.
/// </summary>
public static class AssetLoader
{
    public const string PrefabExt = ".prefab", SceneExt = ".engine", DynamicObjectRoot = "[DynamicObjects]", DefaultRoot = "Default/";
    public const string AssetsRoot = AssetPaths.AssetsRoot, ResourcesRoot = AssetPaths.ResourcesRoot, DefaultResourcesRoot = AssetPaths.DefaultResourcesRoot;
    public const int DefaultAsyncLoadingTimeoutFrames = 1800;

    /// <summary>Loads into pools don't keep their bundles open.</summary>
    public static bool PrefabPool_DisableStrongReferences;

    // Hooks by which the bundle library replaces operations of the loader.

    /// <summary>Gives the path to try when a template is not there.</summary>
    public static Func<string, string?>? GetFallbackResourcePathHookFunc;

    /// <summary>Load one asset in the place of <see cref="Load(string, Type?, AssetLoadFlag)"/> and <see cref="LoadAsync"/>.</summary>
    public static Func<string, Type?, AssetLoadFlag, HandleRef<AssetObject>>? LoadHookFunc;
    public static Func<string, Action<HandleRef<AssetObject>, object?>?, object?, Type?, AssetLoadFlag, EnginePriority?, ID64>? LoadAsyncHookFunc;

    public static LoadPrefabFromPoolAsyncHook? LoadPrefabFromPoolAsyncHookFunc;
    public static Func<string, SpawnPool, AssetLoadOption, AssetLoadFlag, int, PrefabPoolOpArgs?, (bool, Transform?)>? LoadPrefabFromPoolHookFunc;
    public static Action? TickAsyncLoadingHookFunc, StopAllLoadingHookFunc, DumpFunc;
    public static Func<ID64, bool>? IsAsyncLoadingFinishHookFunc;
    public static CancelAsyncLoadingHook? CancelAsyncLoadingHookFunc;
    public static Func<bool>? IsLoadingHookFunc;

    // The cache of global assets installs itself here.
    public static Func<string, Type?, string?, string?, GlobalAssetHandle>? LoadGlobalAssetHookFunc;
    public static Func<GlobalAssetHandle, bool>? ReleaseGlobalAssetHookFunc;
    public static Action? ClearGlobalAssetCacheHookFunc;

    static readonly Stack<string?> s_assetVariantStack = new();
    static int s_silentFlags;

    public delegate bool LoadPrefabFromPoolAsyncHook(
        string filePath, Action<Transform?, object?>? done, object? context, SpawnPool pool, ref ID64 request, AssetLoadOption options, AssetLoadFlag flags,
        int scopes, PrefabPoolOpArgs? args, EnginePriority? priority);
    public delegate bool CancelAsyncLoadingHook(ref ID64 id);

    /// <summary>The type to pass for scenes.</summary>
    public sealed class Level;

    /// <summary>The folder in which assets are looked for first; empty for none.</summary>
    public static string? currentVariant => s_assetVariantStack.TryPeek(out string? variant) ? variant : "";

    // For scripts, which can't use a guard. Every push needs a pop.
    public static void PushVariant(string? variant)
    {
        if (variant != null) s_assetVariantStack.Push(variant);
    }

    public static string? PopVariant() => s_assetVariantStack.TryPop(out string? variant) ? variant : null;
    public static string? PeekVariant() => s_assetVariantStack.TryPeek(out string? variant) ? variant : null;

    /// <summary>Makes a variant the current one until it is disposed.</summary>
    public readonly struct VariantGuard : IDisposable
    {
        public VariantGuard(string? variant) => s_assetVariantStack.Push(variant);
        public void Dispose() => s_assetVariantStack.TryPop(out _);
    }

    /// <summary>Scopes may nest.</summary>
    public static void SetSilentMode(bool flag) => s_silentFlags += flag ? 1 : -1;
    public static bool IsSilentMode() => s_silentFlags > 0;

    public static HandleRef<AssetObject> Load(string filePath, Type? type, AssetLoadFlag flags)
    {
        if (LoadHookFunc is { } hook) return hook(filePath, type, flags);
        var path = new LoadParams(filePath, type);
        string? variant = currentVariant;
        var fullPath = new TextBuilder();
        try
        {
            if (path.hasFullPath) path.AppendRooted(ref fullPath, variant);
            if (IsInBundle(filePath, fullPath.Text))
            {
                HandleRef<AssetObject> found = ABMApi.Load(AssetPaths.Share(fullPath.Text, filePath), path.type, flags);
                if (!found.IsNull()) return found;
            }
            string? resource = ResourcePath(path, variant, filePath);
            if (resource == null) return default;
            string whole = AssetPaths.Share(fullPath.Text, filePath);
            using var loading = new LoadingTime();
            if ((flags & AssetLoadFlag.LoadAssetWithSubAssets) != 0)
            {
                EngineObject[] parts = Resources.LoadAll(resource, path.type);
                return parts.Length > 0 ? AssetObject.New(parts, resource, path.type, AssetLoadFlag.None, null, null, whole) : default;
            }
            if (Resources.Load(resource, path.type) is not { } asset) return default;
            BuiltinResource.Offer(resource, path.type, asset);
            return AssetObject.New(asset, resource, path.type, AssetLoadFlag.None, null, null, whole);
        }
        finally
        {
            fullPath.Dispose();
        }
    }

    /// <summary>Gives the id of the request, or 0 without a callback that waits for it.</summary>
    public static ID64 LoadAsync(
        string filePath, Action<HandleRef<AssetObject>, object?>? done, object? context, Type? type, AssetLoadFlag flags, EnginePriority? priority = null)
    {
        if (LoadAsyncHookFunc is { } hook) return hook(filePath, done, context, type, flags, priority);
        var path = new LoadParams(filePath, type);
        string? variant = currentVariant;
        var fullPath = new TextBuilder();
        try
        {
            if (path.hasFullPath) path.AppendRooted(ref fullPath, variant);
            string whole = AssetPaths.Share(fullPath.Text, filePath);
            bool isInBundle = IsInBundle(filePath, whole);
            if (isInBundle && ABMApi.LoadAsync(whole, done, context, path.type, flags, EnginePriority.GetCurrent(priority)) is var id && id != ID64.Zero)
                return id;
            if (done == null) return default;
            string? resource = isInBundle ? null : ResourcePath(path, variant, filePath);
            BuiltinResource? builtin =
                resource == null ? null : BuiltinResource.Request(resource, path.type, flags, whole, EnginePriority.GetCurrent(priority));
            return new BuiltinLoad(done, context, builtin).Post(flags, whole);
        }
        finally
        {
            fullPath.Dispose();
        }
    }

    /// <summary>Gives the object without its record: it can't be unloaded through it.</summary>
    public static T? Load<T>(string file, AssetLoadFlag flags = AssetLoadFlag.None) where T : EngineObject => Load(file, typeof(T), flags).refvalue?.obj as T;

    public static HandleRef<AssetObject> LoadPrefabAsset(string filePath, AssetLoadFlag flags) => Load(filePath, typeof(GameObject), flags);

    /// <summary>The template out of the variant's folder, or else the plain one. Without a variant, the process-wide one counts.</summary>
    public static HandleRef<AssetObject> LoadPrefabAssetWithVariant(string filePath, AssetLoadFlag flags, string? assetVariant)
    {
        using VariantGuard? _ = EnterVariantOf(filePath, assetVariant);
        return LoadPrefabAsset(filePath, flags);
    }

    /// <summary>
    /// The current variant is the given one as long as the guard lives; none when the template has no such variant, or its path names one file from the root.
    /// </summary>
    internal static VariantGuard? EnterVariantOf(string filePath, string? assetVariant)
    {
        assetVariant ??= GlobalStatus.curAssetVariant;
        if (assetVariant.Length == 0 || filePath.StartsWith(AssetsRoot, StringComparison.Ordinal)) return null;
        var guard = new VariantGuard(assetVariant);
        try
        {
            bool withVariant = true;
            if (ExistsWithVariant(filePath, typeof(GameObject), ref withVariant) && withVariant) return guard;
        }
        catch
        {
            guard.Dispose();
            throw;
        }
        guard.Dispose();
        return null;
    }

    static bool IsInBundle(ReadOnlySpan<char> filePath, ReadOnlySpan<char> fullPath) =>
        !fullPath.IsEmpty && !filePath.StartsWith(DefaultRoot) && ABMApi.loaded && ABMApi.Exists(fullPath);

    /// <summary>Null when the asset is none of the built-in resources.</summary>
    static string? ResourcePath(LoadParams path, string? variant, string original)
    {
        if (!AssetPaths.RelateToResourcesPath(path.fullPathWithoutExt, out ReadOnlySpan<char> relative)) return null;
        if (string.IsNullOrEmpty(variant)) return AssetPaths.Share(relative, original);
        return $"{variant}/{relative}";
    }

    /// <summary>Time in here counts as loading, not as a slow frame.</summary>
    readonly ref struct LoadingTime
    {
        public LoadingTime() => ABMApi.BeginLoading();
        public void Dispose() => ABMApi.EndLoading();
    }

    // What a path tells of its asset.

    public static AssetType ClassifyAsset(ReadOnlySpan<char> filePath) => AssetPaths.ClassifyAsset(filePath);
    public static AssetType ClassifyAssetByExt(ReadOnlySpan<char> ext) => AssetPaths.ClassifyAssetByExt(ext);
    public static Type GetTypeFromAssetType(AssetType type) => AssetPaths.GetTypeFromAssetType(type);
    public static bool IsPrimitiveAsset(AssetType type) => AssetPaths.IsPrimitiveAsset(type);
    public static int GetAssetFileExtensionIndex(string fullPath, int length) => AssetPaths.IndexOfExtension(fullPath.AsSpan(0, length));
    /// <summary>The path among the built-in resources; false, with the path itself, for an asset that lies elsewhere.</summary>
    public static (bool, string) RelateToResourcesPath(string path) =>
        (AssetPaths.RelateToResourcesPath(path, out ReadOnlySpan<char> relative), AssetPaths.Share(relative, path));
    public static string GetRuntimePlatformAssetGroup(RuntimePlatform platform) => AssetPaths.GetRuntimePlatformAssetGroup(platform);

    // Loads that are under way.

    /// <summary>Once a frame.</summary>
    public static void TickAsyncLoading()
    {
        TickAsyncLoadingHookFunc?.Invoke();
        AsyncOperationRecorder.Sweep();
    }

    /// <summary>False while the request still has a callback to call.</summary>
    public static bool IsAsyncLoadingFinish(ID64 id) =>
        !BuiltinLoad.IsWaiting(id) && (IsAsyncLoadingFinishHookFunc?.Invoke(id) ?? DeferredActionQueue.IsAlive(id) != true);

    /// <summary>The callback will not be called. The number is cleared when it was one of this loader's.</summary>
    public static bool CancelAsyncLoading(ref ID64 id)
    {
        bool isBuiltin = BuiltinLoad.Forget(id);
        if (!isBuiltin && CancelAsyncLoadingHookFunc != null) return CancelAsyncLoadingHookFunc(ref id);
        if (!DeferredActionQueue.IsAsyncIDSubsystemMatch(id)) return false;
        return DeferredActionQueue.Cancel(ref id);
    }

    /// <summary>Ends all loads of instances and built-in resources without a callback. Others out of bundles go on until the bundles are closed.</summary>
    public static void StopAllLoading()
    {
        StopAllLoadingHookFunc?.Invoke();
        BuiltinLoad.CancelAll();
    }

    public static bool IsLoading() => BuiltinLoad.IsAnyWaiting || IsLoadingHookFunc?.Invoke() == true;
    public static void Dump() => DumpFunc?.Invoke();

    /// <summary>In which phase of the frame the callback comes.</summary>
    internal static DeferredActionQueue.UpdateType AnswerPhase(AssetLoadFlag flags) =>
        (flags & AssetLoadFlag.AsyncReturnBehaviourUpdateCall) != 0 && Application.isPlaying
            ? DeferredActionQueue.UpdateType.Update : DeferredActionQueue.UpdateType.LateUpdate;

    /// <summary>The number under which the deferred queue remembers how long the callbacks of an asset take. It has to be positive.</summary>
    internal static int NameOf(string path) => path.GetHashCode() & int.MaxValue;

    // Whether a bundle has an asset. Built-in resources are left out, as they can only be found by loading them.

    public static bool Exists(ReadOnlySpan<char> filePath, Type? type)
    {
        bool withVariant = false;
        return ExistsWithVariant(filePath, type, ref withVariant);
    }

    /// <param name="withVariant">Whether the current variant is tried first; then, whether it was the variant that is there.</param>
    public static bool ExistsWithVariant(ReadOnlySpan<char> filePath, Type? type, ref bool withVariant)
    {
        var found = new TextBuilder();
        try
        {
            return Find(filePath, type, ref withVariant, ref found);
        }
        finally
        {
            found.Dispose();
        }
    }

    /// <summary>"" for an asset that is not there.</summary>
    public static string GetExistsFullPath(ReadOnlySpan<char> filePath, Type? type)
    {
        bool withVariant = false;
        return GetExistsFullPath(filePath, type, ref withVariant);
    }

    public static string GetExistsFullPath(ReadOnlySpan<char> filePath, Type? type, ref bool withVariant) =>
        TryGetExistFullPath(filePath, type, ref withVariant, out string? fullPath) ? fullPath! : "";

    /// <param name="buffer">Holds the path afterwards, and nothing when there is no such asset.</param>
    public static bool TryGetExistFullPath(ReadOnlySpan<char> filePath, Type? type, ref bool withVariant, StringBuilder? buffer)
    {
        buffer?.Clear();
        var found = new TextBuilder();
        try
        {
            bool exists = Find(filePath, type, ref withVariant, ref found);
            if (exists) buffer?.Append(found.Text);
            return exists;
        }
        finally
        {
            found.Dispose();
        }
    }

    public static bool TryGetExistFullPath(ReadOnlySpan<char> filePath, Type? type, ref bool withVariant, out string? fullPath)
    {
        var found = new TextBuilder();
        try
        {
            bool exists = Find(filePath, type, ref withVariant, ref found);
            fullPath = !exists ? null : ABMApi.InternAssetManifestPathString(found.Text, out string? shared) ? shared : found.ToString();
            return exists;
        }
        finally
        {
            found.Dispose();
        }
    }

    static bool Find(ReadOnlySpan<char> filePath, Type? type, ref bool withVariant, ref TextBuilder found)
    {
        string? variant = withVariant ? currentVariant : null;
        withVariant = false;
        if (!ABMApi.loaded || filePath.StartsWith(DefaultRoot)) return false;
        var path = new LoadParams(filePath, type);
        if (!path.hasFullPath) return false;
        if (!string.IsNullOrEmpty(variant))
        {
            path.AppendFullPath(ref found, variant);
            if (withVariant = ABMApi.Exists(found.Text)) return true;
            found.Length = 0;
        }
        path.AppendFullPath(ref found, null);
        return ABMApi.Exists(found.Text);
    }

    // References: each method loads one kind of asset. The caller keeps the reference and releases it in the end.

    /// <summary>Has a template ready in the pool of models.</summary>
    /// <param name="strongRef">It stays as long as the reference.</param>
    /// <param name="done">Gets false when it was ready already, inside the call.</param>
    public static AssetReference PreloadPrefab(
        string prefabPath, bool strongRef, int scopes, Action<AssetReference, object?, bool>? done = null, object? context = null) =>
        ReferenceLoads.Preload(AssetReference.Type.Prefab, prefabPath, PrefabLoader.pool!, strongRef, scopes, done, context, true);

    /// <summary>The same for an effect.</summary>
    public static AssetReference PreloadVFX(
        string vfxPath, bool strongRef, int scopes, Action<AssetReference, object?, bool>? done = null, object? context = null) =>
        ReferenceLoads.Preload(
            AssetReference.Type.VFX, VFXManager.FixPath(vfxPath, true), VFXManager.sharedInstance!.pool!, strongRef, scopes, done, context, false);

    /// <summary>Makes an instance. It goes back to its pool with the reference.</summary>
    public static AssetReference LoadPrefab(
        string prefabPath, PoolName poolName, bool async, Action<AssetReference, object?>? done = null, object? context = null, int scopes = 0,
        PrefabPoolOpArgs? args = null, bool disableAutoActivation = false, string? assetVariant = null) =>
        ReferenceLoads.LoadPrefab(prefabPath, poolName, async, done, context, scopes, args, disableAutoActivation, assetVariant);

    /// <summary>Plays an effect; null when its template is not there. It ends with the reference.</summary>
    public static AssetReference? LoadVFX(VFXPlayAtParams playParams, Action<AssetReference, object?>? done = null, object? context = null) =>
        ReferenceLoads.LoadVFX(playParams, done, context);

    /// <summary>Any asset, or a part of one. The reference comes also when there is no such asset.</summary>
    public static AssetReference LoadGeneric(
        string assetPath, Type? type, string? subAssetName = null, bool async = false, Action<AssetReference, object?>? done = null, object? context = null,
        AssetTag tag = AssetTag.None, string? assetVariant = null) =>
        ReferenceLoads.LoadGeneric(assetPath, type, subAssetName, async, done, context, tag, assetVariant);

    /// <summary>Has an asset ready in the cache; null when that can't begin.</summary>
    /// <param name="strongRef">It stays as long as the reference.</param>
    /// <param name="done">Gets false inside the call, when a bundle has the asset.</param>
    public static AssetReference? PreloadGeneric(
        string assetPath, bool strongRef, AssetTag tag = AssetTag.None, string? assetVariant = null, Action<AssetReference?, object?, bool>? done = null,
        object? context = null) =>
        ReferenceLoads.PreloadGeneric(assetPath, strongRef, tag, assetVariant, done, context);

    /// <summary>A sprite by its name, out of whichever picture has it.</summary>
    /// <param name="groupName">Without one, the name up to its first "_" is the group.</param>
    public static AssetReference? LoadSprite(
        string spriteName, string? groupName, bool async = false, Action<AssetReference, object?>? done = null, object? context = null,
        string? assetVariant = null) =>
        ReferenceLoads.LoadSprite(spriteName, groupName, async, done, context, assetVariant);

    /// <summary>Has the samples of a sound ready. Null without a sound system, and for a sound that is not known.</summary>
    /// <param name="strongRef">They stay as long as the reference; without it there is none.</param>
    public static AssetReference? PreloadSFX(string sfxName, bool strongRef) => SoundReferenceLoads.Preload(sfxName, strongRef);

    /// <summary>The samples of a sound, and among them the one with a clip of that name.</summary>
    public static AssetReference? LoadSFX(string sfxName, string? clipName, bool async, Action<AssetReference, object?>? done = null, object? context = null) =>
        SoundReferenceLoads.Load(sfxName, clipName, async, done, context);

    /// <summary>Opens a scene in the place of the others; null when it is open already, or not there.</summary>
    public static AssetReference? LoadScene(
        string scenePath, string? sceneName, bool async, Action<AssetReference, object?>? done = null, object? context = null) =>
        SceneReferenceLoads.Load(scenePath, sceneName, async, done, context);

    public static void ReleasePreloadHandle(AssetReference? reference) => AssetReference.Delete(reference);
    public static void ReleasePreloadHandle(ref AssetReference? reference)
    {
        AssetReference.Delete(reference);
        reference = null;
    }

    /// <summary>Releases the handle, and gives the empty one to replace it.</summary>
    public static HandleRef<AssetReference> ReleaseAssetHandle(HandleRef<AssetReference> handle)
    {
        AssetReference.Delete(handle.refvalue);
        return default;
    }

    public static void ReleaseAssetHandle(ref HandleRef<AssetReference> handle)
    {
        HandleRef<AssetReference> released = handle;
        handle = default;
        ReleaseAssetHandle(released);
    }

    // Assets that the program keeps for its whole run.

    public static bool IsGlobalAssetLoaderUsable() => LoadGlobalAssetHookFunc != null;

    /// <param name="alias">A short name by which the asset can be asked for later, without its path.</param>
    public static GlobalAssetHandle LoadGlobalAsset(string? assetPath, Type? objectType = null, string? subAssetName = null, string? alias = null)
    {
        try
        {
            return LoadGlobalAssetHookFunc?.Invoke(assetPath ?? "", objectType, subAssetName, alias) ?? default;
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            return default;
        }
    }

    public static bool ReleaseGlobalAsset(ref GlobalAssetHandle handle)
    {
        bool isReleased = Utils.PRCall(ReleaseGlobalAssetHookFunc, handle, false);
        if (isReleased) handle = default;
        return isReleased;
    }

    public static void ClearGlobalAssetCache() => Utils.PCall(ClearGlobalAssetCacheHookFunc);

    // Instances out of pools.

    /// <summary>False for a template that is not there; an instance comes only when the options ask for one.</summary>
    public static (bool, Transform?) LoadPrefabFromPool(
        string filePath, SpawnPool pool, AssetLoadOption options, AssetLoadFlag flags, int scopes, PrefabPoolOpArgs? args = null) =>
        LoadPrefabFromPoolHookFunc is { } hook
            ? hook(filePath, pool, options, FixPoolFlags(flags), scopes, args) : PooledPrefabs.Load(filePath, pool, options, scopes, args);

    public static (bool, Transform?) LoadPrefabFromPoolWithVariant(
        string filePath, SpawnPool pool, AssetLoadOption options, AssetLoadFlag flags, int scopes, PrefabPoolOpArgs? args, string? assetVariant)
    {
        using VariantGuard? _ = EnterVariantOf(filePath, assetVariant);
        return LoadPrefabFromPool(filePath, pool, options, flags, scopes, args);
    }

    /// <summary>The callback comes in a later frame, with null when there is no instance.</summary>
    public static bool LoadPrefabFromPoolAsync(
        string filePath, Action<Transform?, object?>? done, object? context, SpawnPool pool, ref ID64 request, AssetLoadOption options, AssetLoadFlag flags,
        int scopes, PrefabPoolOpArgs? args = null, EnginePriority? priority = null) =>
        LoadPrefabFromPoolAsyncHookFunc is { } hook
            ? hook(filePath, done, context, pool, ref request, options, FixPoolFlags(flags), scopes, args, priority)
            : PooledPrefabs.LoadAsync(filePath, done, context, pool, ref request, options, FixPoolFlags(flags), scopes, args, priority);

    public static bool LoadPrefabFromPoolAsyncWithVariant(
        string filePath, Action<Transform?, object?>? done, object? context, SpawnPool pool, ref ID64 request, AssetLoadOption options, AssetLoadFlag flags,
        int scopes, PrefabPoolOpArgs? args, EnginePriority? priority, string? assetVariant)
    {
        using VariantGuard? _ = EnterVariantOf(filePath, assetVariant);
        return LoadPrefabFromPoolAsync(filePath, done, context, pool, ref request, options, flags, scopes, args, priority);
    }

    /// <summary>Makes sure that a pool has the template.</summary>
    public static bool PreloadPrefab(string filePath, SpawnPool pool, bool async, AssetLoadFlag flags, int scopes) =>
        PooledPrefabs.Preload(filePath, pool, async, flags, scopes);

    /// <summary>Takes an object without a template file out of a pool of its own.</summary>
    /// <param name="creator">Makes the template; without it, the objects are empty.</param>
    public static Transform? AllocGameObjectFromPool(
        SpawnPool pool, AssetLoadOption options, int scopes, PrefabPoolOpArgs? args = null, string? creatorName = null, Func<GameObject?>? creator = null,
        Action<GameObject?>? destroyer = null) =>
        PooledPrefabs.AllocGameObject(pool, options, scopes, args, creatorName, creator, destroyer);

    /// <summary>Spawns an instance of a loaded template, whose pool is made at the first use.</summary>
    public static Transform? PoolInstantiate(
        string poolKey, HandleRef<AssetObject> asset, SpawnPool pool, AssetLoadOption options, int scopes, PrefabPoolOpArgs? args, string? poolVariant) =>
        PooledPrefabs.Instantiate(poolKey, asset, pool, options, scopes, args, poolVariant);

    /// <summary>Logs a missing template, once for each path.</summary>
    public static void TellMissingTemplate(string filePath, bool async, string? callStack = null) => PooledPrefabs.TellMissing(filePath, async, callStack);

    /// <summary>Finds a template in a pool. One that was destroyed is removed.</summary>
    public static bool TryGetPrefab(ReadOnlySpan<char> filePath, SpawnPool? pool, out PrefabsDictValue entry) =>
        PooledPrefabs.TryGet(filePath, pool, out entry);

    public static bool IsInPool(ReadOnlySpan<char> filePath, SpawnPool? pool) => PooledPrefabs.Contains(filePath, pool);

    // These accept a missing or destroyed pool, and do nothing then.

    public static void SweepPool(SpawnPool? pool, bool force, bool includeStrongRef)
    {
        if (pool != null) pool.Sweep(force, includeStrongRef);
    }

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

    static AssetLoadFlag FixPoolFlags(AssetLoadFlag flags) => PrefabPool_DisableStrongReferences ? flags & ~AssetLoadFlag.StrongReferences : flags;

    // The bundle library.

    public static bool HasPylonixAPIs() => LoadPrefabFromPoolHookFunc != null;

    public static void LoadPylonixAPIs() => Utils.RflxStaticCall("Morvek.Pylonix.AssetLoaderEx", "SetupHooks", null, "Morvek_Pylonix");

    public static void UnloadPylonixAPIs()
    {
        AssetManager.ImpCtorHookFunc = null;
        (LoadHookFunc, LoadAsyncHookFunc) = (null, null);
        (LoadPrefabFromPoolAsyncHookFunc, LoadPrefabFromPoolHookFunc) = (null, null);
        (TickAsyncLoadingHookFunc, StopAllLoadingHookFunc, DumpFunc) = (null, null, null);
        (IsAsyncLoadingFinishHookFunc, CancelAsyncLoadingHookFunc, IsLoadingHookFunc) = (null, null, null);
    }
}
