using System;
using System.Collections.Generic;
using Morvek.Base;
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
    Dictionary<string, AssetsVersionManifest.Asset>? m_networkBundles;
    Dictionary<string, IDefaultResources.AssetBundleHolder>? m_preloaders;
    Dictionary<string, string>? m_resPathToAssetPathMapping;
    List<ID64>? m_exPackageDownloadingTaskIds;
    readonly Dictionary<string, LoadedContent> m_loadedContents = [];

    public static void ExportAPIs()
    {
        IDefaultResources.Static.API_get_valid = static () => valid;
        IDefaultResources.Static.API_get_sharedInstance = static () => sharedInstance;
        IDefaultResources.Static.API_GetRemoteVersioningURL = GetRemoteVersioningURL;
    }

    public bool isLoaded => m_status == Status.Loaded;
    public Status status => m_status;
    public string downloadURL => m_downloadURL;
    public BundleInfoList? bundleInfoList => m_bundleInfoList;
    public Dictionary<string, AssetsVersionManifest.Asset>? networkBundles => m_networkBundles;
    public Dictionary<string, IDefaultResources.AssetBundleHolder>? preloaders => m_preloaders;
    public Dictionary<string, string>? resPathToAssetPathMapping => m_resPathToAssetPathMapping;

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
