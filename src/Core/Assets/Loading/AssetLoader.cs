using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>
/// Loads assets by their paths: out of bundles, or else out of the built-in resources. Paths below "Default/" mean the latter only. The bundle
/// library puts its own operations into the slots of <c>AssetLoader.Hooks.cs</c>. Main thread only.
/// </summary>
public static partial class AssetLoader
{
    public const int MaxExtLength = 15;
    public const string PrefabExt = ".prefab", SceneExt = ".engine", DefaultRoot = "Default/", AssetsRoot = AssetPaths.AssetsRoot, ResourcesRoot = AssetPaths.ResourcesRoot;
    public const string DefaultResourcesRoot = AssetPaths.DefaultResourcesRoot, DynamicObjectRoot = "[DynamicObjects]";
    public const float DefaultAsyncLoadingTimeout = 30;
    public const int DefaultAsyncLoadingTimeoutFrames = 1800;

    /// <summary>Loads into pools don't keep their bundles open.</summary>
    public static bool PrefabPool_DisableStrongReferences;

    static readonly Stack<string?> _assetVariantStack = new();
    static int SilentFlags;

    /// <summary>Stands for a scene where a type is asked for.</summary>
    public sealed class Level;

    /// <summary>The folder in which assets are looked for first; empty for none.</summary>
    public static string? currentVariant => _assetVariantStack.TryPeek(out string? variant) ? variant : "";

    // For scripts, which have no guards. Each push wants its pop.
    public static void PushVariant(string? variant)
    {
        if (variant != null) _assetVariantStack.Push(variant);
    }

    public static string? PopVariant() => _assetVariantStack.TryPop(out string? variant) ? variant : null;
    public static string? PeekVariant() => _assetVariantStack.TryPeek(out string? variant) ? variant : null;

    /// <summary>Makes a variant the current one until it is disposed.</summary>
    public readonly struct VariantGuard : IDisposable
    {
        public VariantGuard(string? variant) => _assetVariantStack.Push(variant);
        public void Dispose() => _assetVariantStack.TryPop(out _);
    }

    /// <summary>Scopes may nest.</summary>
    public static void SetSilentMode(bool flag) => SilentFlags += flag ? 1 : -1;
    public static bool IsSilentMode() => SilentFlags > 0;

    public static HandleRef<AssetObject> Load(string filePath, Type? type, AssetLoadFlag flags)
    {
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
                return AssetObject.New(Resources.LoadAll(resource, path.type), resource, path.type, AssetLoadFlag.None, null, null, whole);
            if (Resources.Load(resource, path.type) is not { } asset) return default;
            BuiltinResource.Offer(resource, path.type, asset);
            return AssetObject.New(asset, resource, path.type, AssetLoadFlag.None, null, null, whole);
        }
        finally
        {
            fullPath.Dispose();
        }
    }

    /// <summary>The object alone: nobody can give its record back.</summary>
    public static T? Load<T>(string file, AssetLoadFlag flags = AssetLoadFlag.None) where T : EngineObject => Load(file, typeof(T), flags).refvalue?.obj as T;

    public static HandleRef<AssetObject> LoadPrefabAsset(string filePath, AssetLoadFlag flags) => Load(filePath, typeof(GameObject), flags);

    /// <summary>The template out of the variant's folder, or else the plain one. Without a variant, the process-wide one counts.</summary>
    public static HandleRef<AssetObject> LoadPrefabAssetWithVariant(string filePath, AssetLoadFlag flags, string? assetVariant)
    {
        using VariantGuard? _ = EnterVariantOf(filePath, assetVariant);
        return LoadPrefabAsset(filePath, flags);
    }

    /// <summary>The current variant is the given one as long as the guard lives; none when the template has no such variant.</summary>
    internal static VariantGuard? EnterVariantOf(string filePath, string? assetVariant)
    {
        assetVariant ??= GlobalStatus.curAssetVariant;
        if (assetVariant.Length == 0) return null;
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

    // The operations of the bundle library, which replace the loader's own, and those of the cache of global assets.

    public delegate bool LoadPrefabFromPoolAsyncHook(
        string filePath, Action<Transform?, object?>? done, object? context, SpawnPool pool, ref ID64 request, AssetLoadOption options, AssetLoadFlag flags, int scopes,
        PrefabPoolOpArgs? args, EnginePriority? priority);
    public delegate bool CancelAsyncLoadingHook(ref ID64 id);

    /// <summary>Gives the path to try when a template is not there.</summary>
    public static Func<string, string?>? GetFallbackResourcePathHookFunc;

    public static LoadPrefabFromPoolAsyncHook? LoadPrefabFromPoolAsyncHookFunc;
    public static Func<string, SpawnPool, AssetLoadOption, AssetLoadFlag, int, PrefabPoolOpArgs?, (bool, Transform?)>? LoadPrefabFromPoolHookFunc;
    public static Action? TickAsyncLoadingHookFunc, StopAllLoadingHookFunc, DumpFunc;
    public static Func<ID64, bool>? IsAsyncLoadingFinishHookFunc;
    public static CancelAsyncLoadingHook? CancelAsyncLoadingHookFunc;
    public static Func<bool>? IsLoadingHookFunc;

    public static Func<string, Type?, string?, string?, GlobalAssetHandle>? LoadGlobalAssetHookFunc;
    public static Func<GlobalAssetHandle, bool>? ReleaseGlobalAssetHookFunc;
    public static Action? ClearGlobalAssetCacheHookFunc;

    public static bool HasPylonixAPIs() => LoadPrefabFromPoolHookFunc != null;

    public static void LoadPylonixAPIs() => Utils.RflxStaticCall("Morvek.Pylonix.AssetLoaderEx", "SetupHooks", null, "Morvek_Pylonix");

    public static void UnloadPylonixAPIs()
    {
        AssetManager.ImpCtorHookFunc = null;
        (LoadPrefabFromPoolAsyncHookFunc, LoadPrefabFromPoolHookFunc) = (null, null);
        (TickAsyncLoadingHookFunc, StopAllLoadingHookFunc, DumpFunc) = (null, null, null);
        (IsAsyncLoadingFinishHookFunc, CancelAsyncLoadingHookFunc, IsLoadingHookFunc) = (null, null, null);
    }

    // Whether a bundle has an asset. Built-in resources are not asked: nobody knows them before they are loaded.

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
        return TryGetExistFullPath(filePath, type, ref withVariant, out string? fullPath) ? fullPath! : "";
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
}
