using System;
using System.Collections;
using System.Collections.Generic;
using System.IO;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Localization;
using Morvek.Modules.PatchSystem;
using PlumeGame;
using BackgroundLoadingPriority = Morvek.Base.EngineUtils.BackgroundLoadingPriority;

namespace Launcher;

/// <summary>
/// What the launcher and the first screens of the game load their assets with, before the game's own asset system exists: the default bundles,
/// which are loaded when the service is made, and the built-in resources.
/// </summary>
public sealed partial class DefaultResources : BehaviourSingleton<DefaultResources>, IDefaultResources
{
    public const string AssetBundles = "AssetBundles", PreloadBundles = "PreloadBundles", NetworkBundles = "NetworkBundles";
    public const string PreloadBundlesManifestFileName = "PreloadBundlesManifest.json", NetworkBundlesManifestFileName = "NetworkBundlesManifest.json";

    /// <summary>Above 9999 the loading has ended, one way or the other.</summary>
    public enum Status { None = 0, Downloading = 1, Loaded = 10000, Failed = 10001, Unloaded = 10002 }

    const string Key_LoadingTime = "DEFAULT_RESOURCES_LOADING_TIME";
    /// <summary>Seconds, until a start has measured them.</summary>
    const float UsualLoadingTime = 10;
    /// <summary>Seconds by which a start has to differ from the stored time to be stored itself.</summary>
    const float NoticedDifference = 1;

    static readonly WaitForEndOfFrame s_endOfFrame = new();

    public Status m_status;

    /// <summary>Takes the place of the installed data's address; empty for none.</summary>
    internal string _downloadURL = "";

    readonly ContentStates _contents = new();
    readonly DefaultBundles _bundles;
    readonly Dictionary<string, AssetObjectRef> _assets = new(StringComparer.Ordinal);
    readonly PreloadedBundles _preloaded;
    readonly NetworkBundles _network = new();
    readonly ExpansionDownloads _expansions;
    BackgroundLoadingPriority.Key _priorityKey;
    float _loadingStartTime, _loadingNowTime, _totalLoadingTime;

    public DefaultResources()
    {
        _bundles = new DefaultBundles(_contents);
        _preloaded = new PreloadedBundles(_contents);
        _expansions = new ExpansionDownloads(this, _contents);
    }

    public static void ExportAPIs()
    {
        IDefaultResources.Static.API_get_valid = static () => valid;
        IDefaultResources.Static.API_get_sharedInstance = static () => sharedInstance;
        IDefaultResources.Static.API_GetRemoteVersioningURL = ResourceLocations.GetRemoteVersioningURL;
    }

    public bool isLoaded => m_status == Status.Loaded;
    public Status status => m_status;
    public string downloadURL => _downloadURL;
    public BundleInfoList? bundleInfoList => _bundles.InfoList;
    public Dictionary<string, AssetsVersionManifest.Asset>? networkBundles => _network.ByName;
    public Dictionary<string, IDefaultResources.AssetBundleHolder>? preloaders => _preloaded.Holders;
    public Dictionary<string, string>? resPathToAssetPathMapping => _preloaded.AssetPathOfResource;

    public float elapsedTime => Math.Max(0, _loadingNowTime - _loadingStartTime);

    /// <summary>From 0 to 1, by the time that the loading took at an earlier start.</summary>
    public float progress
    {
        get
        {
            if (_totalLoadingTime <= 0) _totalLoadingTime = UsualLoadingTime;
            return Math.Clamp(elapsedTime / _totalLoadingTime, 0, 1);
        }
    }

    protected override void OnInitialize()
    {
        ULogFile.Shared.instance.Log("DefaultResources.OnInitialize( dev: {0} )", IsDev());
        StartRoutine(Preload(null));
    }

    protected override void OnUninitialize()
    {
        ULogFile.Shared.instance.Log("DefaultResources.OnUninitialize");
        m_status = Status.Unloaded;
        UnloadAll();
        ReleasePreloaders();
        ReleaseNetworkBundles();
    }

    /// <summary>Loads the default bundles while the loading screen shows. It ends with a status above 9999, whatever happens.</summary>
    public IEnumerator Preload(List<ID64>? stepTimers)
    {
        Begin();
        using IEnumerator<object?> steps = _bundles.Load(_downloadURL).GetEnumerator();
        try
        {
            while (TryMoveNext(steps))
            {
                _loadingNowTime = TimeNow();
                yield return steps.Current;
            }
        }
        finally
        {
            // Also when the game is closed meanwhile.
            _priorityKey.Dispose();
        }
        if (!_bundles.AreComplete) WebGameProgressor.Post(GAPoints.Event.DefaultResources_Loading_Failed);
        Resources.UnloadUnusedAssets();
        _loadingNowTime = TimeNow();
        while (_expansions.HoldsStart()) yield return s_endOfFrame;
        End();
        KillAllDeferredActions(stepTimers);
    }

    void Begin()
    {
        WebGameProgressor.Post(GAPoints.Event.DefaultResources_Start);
        _totalLoadingTime = LocalPrefs.GetFloat(Key_LoadingTime, UsualLoadingTime);
        m_status = Status.None;
        _loadingStartTime = _loadingNowTime = TimeNow();
        // Reading the level stores the engine's own, to which the end of the loading goes back.
        _ = BackgroundLoadingPriority.current;
        (_priorityKey, _) = BackgroundLoadingPriority.Push(ThreadPriority.High, BackgroundLoadingPriority.Mode.Replace);
    }

    void End()
    {
        _loadingNowTime = TimeNow();
        float elapsed = _loadingNowTime - _loadingStartTime;
        if (_bundles.AreComplete && Math.Abs(elapsed - _totalLoadingTime) >= NoticedDifference)
        {
            LocalPrefs.SetFloat(Key_LoadingTime, elapsed);
            LocalPrefs.Save();
        }
        _totalLoadingTime = elapsed;
        m_status = _bundles.AreComplete ? Status.Loaded : Status.Failed;
        if (!_bundles.AreComplete) return;
        ULogFile.Shared.instance.Log("DefaultResources: Preload done.");
        WebGameProgressor.Post(GAPoints.Event.DefaultResources_Loading_Succeeded);
    }

    static bool TryMoveNext(IEnumerator steps)
    {
        try
        {
            return steps.MoveNext();
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            return false;
        }
    }

    public static void KillAllDeferredActions(List<ID64>? timeoutActionIds)
    {
        foreach (ID64 id in timeoutActionIds ?? []) DeferredActionQueue.Cancel(id);
    }

    /// <summary>
    /// Loads an asset from the default bundles, or else from the built-in resources; paths below "Default/" mean the latter only. A sprite is
    /// looked for among the parts of its picture.
    /// </summary>
    public (AssetObjectRef? asset, EngineObject? obj) Load(string filePath, Type? type)
    {
        try
        {
            var path = new LoadParams(filePath, type);
            string? part = path.type == typeof(Sprite) ? Path.GetFileNameWithoutExtension(filePath) : null;
            string? fullPath = FullPath(path);
            bool isBuiltin = fullPath == null || filePath.StartsWith("Default/", StringComparison.Ordinal);

            // A picture and the sprites in it are two assets.
            string? key = part == null ? fullPath : $"{fullPath}:{path.type.Name}";
            AssetObjectRef? asset = key == null ? null : _assets.GetValueOrDefault(key);
            if (asset == null && !isBuiltin && _bundles.AreOpen)
            {
                asset = LoadFromBundle(filePath, fullPath!, path.type);
                if (asset == null) ULogFile.Shared.instance.LogError("AssetBundle.LoadAsset failed: '{0}' with type '{1}'", fullPath, path.type.Name);
            }
            if (asset == null)
            {
                AssetPaths.RelateToResourcesPath(path.fullPathWithoutExt, out ReadOnlySpan<char> resource);
                asset = LoadBuiltin(filePath, resource.ToString(), path.type);
                if (asset == null) ULogFile.Shared.instance.LogError("Resources.LoadAsset failed: '{0}' with type '{1}'", filePath, path.type.Name);
            }
            if (asset == null) return default;
            if (key != null) _assets.TryAdd(key, asset);
            AssetObject? record = asset._asset;
            EngineObject? obj = part == null ? record?.obj : record?.FindObject(part, path.type);
            if (obj == null) ULogFile.Shared.instance.LogError("AssetBundle.LoadAsset failed: '{0}' with type '{1}'", fullPath ?? filePath, path.type.Name);
            return (asset, obj);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            return default;
        }
    }

    /// <summary>Null when the type has no usual extension: only the built-in resources can have the asset then.</summary>
    static string? FullPath(LoadParams path)
    {
        if (!path.hasFullPath) return null;
        var text = new TextBuilder();
        path.AppendRooted(ref text, null);
        string fullPath = text.ToString();
        text.Dispose();
        return fullPath;
    }

    AssetObjectRef? LoadFromBundle(string filePath, string fullPath, Type type)
    {
        AssetBundle? file = _bundles.Find(fullPath, out AssetBundleManifest.BundleInfo? bundle);
        if (file == null) return null;
        bool hasParts = type == typeof(Sprite);
        EngineObject[] found = hasParts ? file.LoadAssetWithSubAssets(fullPath, type) : file.LoadAsset(fullPath, type) is { } single ? [single] : [];
        if (found.Length == 0) return null;
        AssetLoadFlag flags = AssetLoadFlag.StrongReferences | (hasParts ? AssetLoadFlag.LoadAssetWithSubAssets : 0);
        return new AssetObjectRef(AssetObject.New(found, filePath, type, flags, _bundles.MakeReference(bundle!), CallStack(), fullPath), bundle);
    }

    AssetObjectRef? LoadBuiltin(string filePath, string resourcePath, Type type)
    {
        EngineObject[] found = type == typeof(Sprite)
            ? Resources.LoadAll(resourcePath, type)
            : Resources.Load(resourcePath, type) is { } single ? [single] : [];
        if (found.Length == 0) return null;
        HandleRef<AssetObject> record = AssetObject.New(found, filePath, type, AssetLoadFlag.StrongReferences, null, CallStack());
        record.refvalue!.SetOwner(AssetObject.Owner.Scope_WebRequest, this);
        return new AssetObjectRef(record, null);
    }

    static string? CallStack() => UDebug.enabled ? UDebug.GetCallStack(2) : null;

    /// <summary>Forgets all assets and closes the bundles. Objects that are shown stay as they are.</summary>
    public void UnloadAll()
    {
        FinishPreloading();
        foreach ((_, AssetObjectRef asset) in _assets)
        {
            if (asset.refCount > 0)
            {
                _bundles.KeepObjects(asset._bundle);
                asset._asset.refvalue?.UnloadWeak();
            }
            AssetObject.Delete(ref asset._asset);
        }
        _assets.Clear();
        CloseAssetBundles(false);
    }

    public void CloseAssetBundles(bool cleanCache)
    {
        int count = _bundles.Close();
        if (cleanCache) ClearCache();
        ULogFile.Shared.instance.Log("DefaultResources.CloseAssetBundles( clearCache : {0} ) -> unload count: {1}", cleanCache, count);
    }

    /// <summary>Deletes the bundles that were taken out of the first data package.</summary>
    public void CleanBundlesByInfo()
    {
        ULogFile.Shared.instance.Log("pkg0 bundleinfo clear, begin");
        string[] names = _bundles.InfoList?.files ?? [];
        string folder = StringUtils.CombinePath(ProjectPath.persistentDataPath_StreamingAssets, AssetBundles);
        foreach (string name in names)
        {
            // The list comes from a server: a name with a path in it could lead out of the folder.
            if (Path.GetFileName(name) == name && File.Exists($"{folder}/{name}.ab")) Utils.PCall(File.Delete, $"{folder}/{name}.ab");
        }
        ULogFile.Shared.instance.Log("pkg0 bundleinfo clear, done {0}", names.Length);
    }

    /// <summary>Takes a list that the game hands over as soon as it knows the present version of its data.</summary>
    /// <param name="type">The name of the list: it says what is in it.</param>
    public void PreloadFromManifest(
        AssetsVersionManifest? localManifest, string type, string jsonText, string? downloadURL, string? overridedProductCode = null,
        DistributionRegion? overridedRegion = null, BuildPlatformGroup? overridedPlatform = null, string? overridedGroup = null)
    {
        if (!JsonNode.TryParse(jsonText, out JsonNode? json, out _) || !json.IsObject) return;
        if (type == NetworkBundlesManifestFileName) _network.Read(localManifest, json);
        if (type != PreloadBundlesManifestFileName) return;
        string installed = ResourceLocations.GetStreamingAssetsURL(overridedProductCode, overridedRegion, overridedPlatform, overridedGroup);
        _preloaded.Read(localManifest, json, StringUtils.SelectNonEmpty(downloadURL, installed, "")!);
    }

    /// <summary>Where bundles that no package holds are downloaded from.</summary>
    internal string GetDownloadRoot() => StringUtils.SelectNonEmpty(_downloadURL, ResourceLocations.GetStreamingAssetsURL(), "")!;

    public void FinishPreloading() => _preloaded.Finish();
    public void ReleasePreloaders() => _preloaded.Release();
    public void ReleaseNetworkBundles() => _network.Release();

    public bool IsContentReady(string? name) => _contents.IsReady(name);

    /// <summary>Downloads a package of further bundles and mounts it.</summary>
    /// <param name="retry">Further attempts, each with twice the time; below 0 the usual number.</param>
    /// <param name="timeout">Seconds; below 1 as many as the size needs.</param>
    public static void StartExpasionPackageDownloading(
        DefaultResources self, string pkgName, string? pkgSubName, string pathOrUrl, int retry = -1, int timeout = 0, long checkSize = 0,
        string? checkHash = null, uint checkCrc32 = 0) =>
        self._expansions.Start(pkgName, pkgSubName, pathOrUrl, retry, timeout, checkSize, checkHash, checkCrc32);

    public bool IsExpasionPackageDownloading() => _expansions.IsRunning();

    /// <summary>Deletes the device's copies of the default bundles; false when there was no folder of them.</summary>
    public static bool ClearCache() => BundleCopies.Clear();

    public static float TimeNow() => Utils.GetSystemTicksMS() * 0.001f;

    public static bool IsDev() => UDebug.enabled || EngineUtils.isDebugBuild || EngineAPIWrapper.Application.isInternalEnv;
}
