using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core.Internal;
using ZUVovadar;

namespace Morvek.Core;

/// <summary>
/// Assets that the program keeps for its whole run, by their paths. Parts of them, and what each language has of its own, are kept beside. Short names can
/// stand for all of these. Main thread.
/// </summary>
public sealed class GlobalAssetCache : Singleton<GlobalAssetCache>
{
    readonly Dictionary<string, (AssetReferencePath path, HandleRef<AssetReference> handle)> _cache = [];
    readonly Dictionary<string, Source> _aliasLUT = [];

    readonly record struct Source(string path, Type? type, string? part)
    {
        internal string Key => string.IsNullOrEmpty(part) && AssetPaths.IsUsualType(path, type) ? path : $"{path} [{type?.Name}:{part}]";
    }

    /// <summary>Looked up by name.</summary>
    public static Func<AssetReferencePath, Dataset?, HandleRef<AssetReference>> defaultLoader { get; } = static (path, extraParams) =>
        LoadAsset(path, null, extraParams);

    /// <summary>Changes with each asset that comes or goes.</summary>
    public int version { get; private set; }
    public int count => _cache.Count;

    public static void Clear() => sharedInstance?.ReleaseAll();

    /// <summary>The asset, loaded if it is not there; null when that fails. The next request tries again.</summary>
    public AssetReference? TryGet(string assetPath, Type? objectType = null, string? subAssetName = null, string? alias = null)
    {
        Source source = new(assetPath, objectType, subAssetName);
        if (assetPath.Length == 0 && alias != null && _aliasLUT.TryGetValue(alias, out Source named))
            source = new Source(named.path, objectType ?? named.type, string.IsNullOrEmpty(subAssetName) ? named.part : subAssetName);
        if (source.path.Length == 0) return null;
        AssetReference? known = Find(source.Key) ?? Load(source);
        if (known != null && !string.IsNullOrEmpty(alias)) _aliasLUT.TryAdd(alias, source);
        return known;
    }

    AssetReference? Find(string key)
    {
        bool isThere = _cache.TryGetValue(key, out (AssetReferencePath path, HandleRef<AssetReference> handle) known);
        if (!isThere || IsLocalized(known.path)) known = _cache.GetValueOrDefault(InLanguage(key));
        return known.handle.refvalue;
    }

    AssetReference? Load(Source source)
    {
        AssetReferencePath path = CreateAssetReferencePath(source.path, source.type, source.part);
        HandleRef<AssetReference> loaded = LoadAsset(path, source.type, null);
        if (loaded.refvalue?.asset == null)
        {
            AssetLoader.ReleaseAssetHandle(loaded);
            return null;
        }
        // Who waited for the same asset heard of it during the load, and may have asked for it here too.
        if (Find(source.Key) is { } known)
        {
            AssetLoader.ReleaseAssetHandle(loaded);
            return known;
        }
        _cache[IsLocalized(path) ? InLanguage(source.Key) : source.Key] = (path, loaded);
        version++;
        return loaded.refvalue;
    }

    /// <summary>Whether the asset is looked for in the player's language first.</summary>
    static bool IsLocalized(AssetReferencePath path) => path.loaderType is LoaderType.UI or LoaderType.UIAsset or LoaderType.AtlasSprite;

    static string InLanguage(string key) => GlobalStatus.isLocalizedEnv ? $"{key} [{GlobalStatus.curAssetVariant}]" : key;

    public int GetAll(List<(string key, (AssetReferencePath path, HandleRef<AssetReference> handle) entry)> list)
    {
        list.Clear();
        foreach ((string key, (AssetReferencePath, HandleRef<AssetReference>) entry) in _cache) list.Add((key, entry));
        return list.Count;
    }

    public bool AddCache(string key, (AssetReferencePath path, HandleRef<AssetReference> handle) entry) =>
        key.Length > 0 && !entry.handle.IsNull() && _cache.TryAdd(key, entry);

    public bool CreateAssetPathAlias(string assetPath, string alias) =>
        assetPath.Length > 0 && alias.Length > 0 && _aliasLUT.TryAdd(alias, new Source(assetPath, null, null));

    /// <summary>Loads an asset as its path says. The caller keeps the reference.</summary>
    /// <param name="extraParams">"loaderType" and "async" take the place of what the path says.</param>
    public static HandleRef<AssetReference> LoadAsset(AssetReferencePath path, Type? type, Dataset? extraParams)
    {
        type ??= AssetReferencePath.GetAssetType(path.assetType);
        if (type == null || string.IsNullOrEmpty(path.fullPath)) return default;
        (LoaderType loader, bool isAsync) = ReadArguments(path);
        extraParams?.Get("loaderType", ref loader);
        extraParams?.Get("async", ref isAsync);
        return Load(path, type, loader, isAsync);
    }

    public static AssetReferencePath CreateAssetReferencePath(string assetPath, Type? objectType, string? subAssetName)
    {
        if (assetPath.Length == 0) return default;
        AssetReferencePath path = AssetReferencePath.CreateFromFullPath(assetPath, objectType, subAssetName);
        if (string.IsNullOrEmpty(path.assetType))
            path.assetType = (objectType ?? AssetPaths.GetTypeFromAssetType(AssetPaths.ClassifyAsset(assetPath))).FullName;
        return path;
    }

    /// <summary>
    /// The asset's bundle stays open once it is loaded. Nothing changes for one that other bundles need too, or that shares with others what it needs.
    /// </summary>
    public static void MarkAssetBundleCacheFlags(string assetPath)
    {
        if (!ABMApi.valid || ABMApi.GetAssetBundleManifest()?.Find(assetPath) is not { } bundle) return;
        bool isAlone = (bundle.flags & AssetBundleManifest.Flags.Ref_0) != 0
            && bundle.deps?.TrueForAll(static needed => (needed.flags & AssetBundleManifest.Flags.Ref_1) != 0) != false;
        if (isAlone) bundle.flags |= AssetBundleManifest.Flags.Immortal;
    }

    protected override void OnInitialize()
    {
        AssetLoader.LoadGlobalAssetHookFunc ??= (path, type, part, alias) =>
        {
            AssetReference? found = TryGet(path, type, part, alias);
            found?.IncUserRef();
            EngineObject? asset = found?.subAsset ?? (string.IsNullOrEmpty(part) ? found?.asset?.obj : null);
            return new GlobalAssetHandle { assetPath = path, alias = alias ?? "", objectType = type, subAssetName = part, assetRef = found, asset = asset };
        };
        // The asset goes with the last of those who asked for it.
        AssetLoader.ReleaseGlobalAssetHookFunc ??= handle => handle.assetPath != null && handle.assetRef.refvalue is { } held
            && (held.DecUserRef() > 0 || Release(handle.assetRef));
        AssetLoader.ClearGlobalAssetCacheHookFunc ??= ReleaseAll;
    }

    protected override void OnUninitialize()
    {
        ReleaseAll();
        (AssetLoader.LoadGlobalAssetHookFunc, AssetLoader.ReleaseGlobalAssetHookFunc, AssetLoader.ClearGlobalAssetCacheHookFunc) = (null, null, null);
    }

    /// <summary>Its path may stand for several, or be unknown to who asked by the alias: so it is found by the reference itself.</summary>
    bool Release(HandleRef<AssetReference> handle)
    {
        foreach ((string key, (_, HandleRef<AssetReference> held)) in _cache)
        {
            if (held != handle) continue;
            _cache.Remove(key);
            AssetLoader.ReleaseAssetHandle(held);
            version++;
            return true;
        }
        return false;
    }

    void ReleaseAll()
    {
        foreach ((_, HandleRef<AssetReference> handle) in _cache.Values) AssetLoader.ReleaseAssetHandle(handle);
        _cache.Clear();
        version++;
    }

    /// <summary>A path may bring arguments for its loader.</summary>
    static (LoaderType, bool isAsync) ReadArguments(AssetReferencePath path)
    {
        if (string.IsNullOrEmpty(path.customLoaderArgs)) return (path.loaderType, false);
        if (!JsonNode.TryParse(path.customLoaderArgs, out JsonNode? json, out string error) || !json.IsObject)
        {
            ULogFile.Shared.instance.LogError("The loader's arguments of '{0}' cannot be read: {1}", path.fullPath, error);
            return (path.loaderType, false);
        }
        return (Enum.TryParse(json.Get("loaderType", ""), true, out LoaderType loader) ? loader : path.loaderType, json.Get("async", false));
    }

    static AssetReference? Load(AssetReferencePath path, Type type, LoaderType loader, bool isAsync) => loader switch
    {
        LoaderType.Default => AssetLoader.LoadGeneric(path.fullPath!, type, path.subAssetName, isAsync, assetVariant: ""),
        LoaderType.Prefab => AssetLoader.LoadPrefab(path.path!, PoolName.Default, isAsync, assetVariant: ""),
        LoaderType.UI => AssetLoader.LoadPrefab(path.path!, PoolName.UI, isAsync),
        LoaderType.UIAsset =>
            AssetLoader.LoadGeneric(path.fullPath!, type, path.subAssetName, isAsync, tag: type == typeof(Texture2D) ? AssetTag.Image2d : AssetTag.None),
        LoaderType.VFX => AssetLoader.LoadVFX(new VFXPlayAtParams(path.path!, async: isAsync ? VFXUseAsyncLoad.True : VFXUseAsyncLoad.False)),
        LoaderType.SFX => AssetLoader.LoadSFX(path.path!, path.subAssetName, isAsync),
        LoaderType.Scene => AssetLoader.LoadScene(path.fullPath!, path.path, isAsync),
        LoaderType.AtlasSprite when SpriteManager.sharedInstance?.GetSprite(path.subAssetName, path.path, -1) is { isEmpty: false } sprite =>
            AssetLoader.LoadGeneric(sprite.assetPath, type, sprite.name, isAsync, tag: AssetTag.AtlasSprite),
        _ => null,
    };
}
