using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Localization;
using Morvek.Modules.PatchSystem;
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

    public Status m_status;

    float m_loadingStartTime, m_loadingNowTime, m_totalLoadingTime;
    BackgroundLoadingPriority.Key m_backgroundLoadingPriorityKey;
    AssetBundleManifest? m_manifest;
    BundleInfoList? m_bundleInfoList;
    Dictionary<ulong, IDefaultResources.AssetBundleHolder>? m_loadedBundles;
    Dictionary<string, AssetObjectRef>? m_loadedAssets;
    /// <summary>Assets hold references on the bundles only while this handle resolves.</summary>
    HandleRef<Dataset.Value> m_loadedCacheRef;
    internal string m_downloadURL = "";

    readonly ContentStates _contents = new();
    readonly PreloadedBundles _preloaded;
    readonly NetworkBundles _network = new();
    readonly ExpansionDownloads _expansions;

    public DefaultResources()
    {
        _references = MakeReferences();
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
    public string downloadURL => m_downloadURL;
    public BundleInfoList? bundleInfoList => m_bundleInfoList;
    public Dictionary<string, AssetsVersionManifest.Asset>? networkBundles => _network.ByName;
    public Dictionary<string, IDefaultResources.AssetBundleHolder>? preloaders => _preloaded.Holders;
    public Dictionary<string, string>? resPathToAssetPathMapping => _preloaded.AssetPathOfResource;

    public float elapsedTime => Math.Max(0, m_loadingNowTime - m_loadingStartTime);

    /// <summary>From 0 to 1, by the time that the loading took at an earlier start.</summary>
    public float progress
    {
        get
        {
            if (m_totalLoadingTime <= 0) m_totalLoadingTime = UsualLoadingTime;
            return Math.Clamp(elapsedTime / m_totalLoadingTime, 0, 1);
        }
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
        string root = StringUtils.SelectNonEmpty(downloadURL, ResourceLocations.GetStreamingAssetsURL(overridedProductCode, overridedRegion, overridedPlatform, overridedGroup), "")!;
        _preloaded.Read(localManifest, json, root);
    }

    /// <summary>Where bundles that no package holds are downloaded from.</summary>
    internal string GetDownloadRoot() => StringUtils.SelectNonEmpty(m_downloadURL, ResourceLocations.GetStreamingAssetsURL(), "")!;

    public void FinishPreloading() => _preloaded.Finish();
    public void ReleasePreloaders() => _preloaded.Release();
    public void ReleaseNetworkBundles() => _network.Release();

    public bool IsContentReady(string? name) => _contents.IsReady(name);

    /// <summary>Downloads a package of further bundles and mounts it.</summary>
    /// <param name="retry">Further attempts, each with twice the time; below 0 the usual number.</param>
    /// <param name="timeout">Seconds; below 1 as many as the size needs.</param>
    public static void StartExpasionPackageDownloading(
        DefaultResources self, string pkgName, string? pkgSubName, string pathOrUrl, int retry = -1, int timeout = 0, long checkSize = 0, string? checkHash = null, uint checkCrc32 = 0) =>
        self._expansions.Start(pkgName, pkgSubName, pathOrUrl, retry, timeout, checkSize, checkHash, checkCrc32);

    public bool IsExpasionPackageDownloading() => _expansions.IsRunning();

    /// <summary>Deletes the device's copies of the default bundles; false when there was no folder of them.</summary>
    public static bool ClearCache() => BundleCopies.Clear();

    public static float TimeNow() => Utils.GetSystemTicksMS() * 0.001f;

    public static bool IsDev() => UDebug.enabled || EngineUtils.isDebugBuild || EngineAPIWrapper.Application.isInternalEnv;

    protected override void OnInitialize()
    {
        ULogFile.Shared.instance.Log("DefaultResources.OnInitialize( dev: {0} )", IsDev());
        StartRoutine(Preload(null));
    }

    protected override void OnUninitialize()
    {
        ULogFile.Shared.instance.Log("DefaultResources.OnUninitialize");
        m_status = Status.Unloaded;
        (m_bundleInfoList, m_manifest) = (null, null);
        UnloadAll();
        ReleasePreloaders();
        ReleaseNetworkBundles();
    }
}
