using System;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Core.Internal;

namespace Morvek.Pylonix;

// Settings and hooks of all bundles. Other modules set them by their names.
partial class AssetBundleManager
{
    public static bool DebugMode;
    /// <summary>Loads that wait begin with all their bundles before they wait for the first.</summary>
    public static bool EnhanceSyncLoadingSpeed = true;
    /// <summary>The engine opens bundles in the background when nobody waits for them.</summary>
    public static bool PreferAsyncLoadBundle = true;
    /// <summary>Records of assets hold no bundles then, but for videos.</summary>
    public static bool DisableStrongReferences;
    /// <summary>A sweep closes all that can go at once.</summary>
    public static bool DisableIncrementalABSweeping;
    /// <summary>A sweep asks nobody before it closes a bundle.</summary>
    public static bool DisableDeferredABSweeping;
    /// <summary>Only for files that can do without: a hidden one needs it.</summary>
    public static volatile bool DisableNativeBundleDecompressor;
    /// <summary>Records of assets keep how their bundles were when the asset was loaded.</summary>
    public static bool DebugTraceBundleDetails;
    /// <summary>Bundles may be read into memory, which keeps no file open.</summary>
    public static bool IsLoadBundleFromFromMemoryEnabled = true;
    /// <summary>A bundle that nobody wants any more is opened to its end, and closed then.</summary>
    public static bool ExplicitStopAssetBundleCreateRequest;
    /// <summary>Who cannot wait for a bundle that is being opened gets it opened anew.</summary>
    public static bool CancelBundleRequestWithWeakUnloadBeforeCreate;
    /// <summary>Only a bundle that nobody needs takes its assets with it.</summary>
    public static bool BundleUnloadWithAssetsOnlyForIsolatedNode;

    /// <summary>Milliseconds after which a load, its part in the engine, and the wait of a caller are worth a warning.</summary>
    public static int ABMLoadRequest_LatencyMaxTimeMS = 10000, ABMLoadAsync_LatencyMaxTimeMS = 5000, ABMCallback_LatencyMaxTimeMS = 10000;

    /// <summary>Answers for a bundle whether its assets go with it.</summary>
    public static Func<AssetBundleManifest.BundleInfo?, bool>? _CheckBundleIsAbleToUnloadWithAssets;
    public static ABMApi.CollectableCheck? _ExtraCheckBundleIsCollectable;
    /// <summary>Gets a bundle that could go, and whether this sweep has done enough already.</summary>
    public static Func<AssetBundleManifest.BundleInfo, bool, DataCacheCollectableFlag>? _OnBundleUnloadPreCheck;
    /// <summary>Gets the bundle, whether it came by a request, and whether it lies in memory.</summary>
    public static Action<AssetBundle, AssetBundleManifest.BundleInfo, bool, bool>? _OnBundleLoaded;
    /// <summary>Gets the bundle, whether its assets go with it, and -2 when all bundles are closed.</summary>
    public static Action<AssetBundle, bool, AssetBundleManifest.BundleInfo, int>? _OnBundleUnload;
    public static Action? _OnBundleCacheSweepStart, _OnBundleCacheSweepEnd;
    /// <summary>Whether this frame has time for another step.</summary>
    public static Func<ThreadPriority, int, bool?>? _ItsTimeToABMStepFowardHook;
    /// <summary>How records of assets take and give back their bundles.</summary>
    public static BundleRefVTable? _BundleRefVTable = new BundleRefVTable(ABMApi.RefBundle, ABMApi.UnrefBundle);

    /// <summary>Take the place of the engine when an asset is taken out of a bundle.</summary>
    public static Func<AssetBundle?, string, Type?, EngineObject?>? _LoadAssetProxy;
    public static Func<AssetBundle?, string, Type?, AssetBundleRequest?>? _LoadAssetAsyncProxy, _LoadAssetWithSubAssetsAsyncProxy;
    public static Func<AssetBundle?, string, Type?, EngineObject[]?>? _LoadAssetWithSubAssetsProxy;

    /// <summary>By thread priority: how long a load waits for a frame with time to spare.</summary>
    static readonly int[] _MaxAsyncLoadingBlockTime = [2500, 2000, 1000, 0, 0, 0, 0, 0];

    /// <summary>Frames that a bundle stays after its last request.</summary>
    public static int AssetBundleReleaseDelayFrame
    {
        get;
        set => field = value < 1 ? 300 : value;
    } = 300;

    /// <summary>Bundles that one sweep may close.</summary>
    public static int MaxIncrementalCollectCount
    {
        get;
        set => field = value < 1 ? 4 : value;
    } = 4;

    public static int MaxBundleLoadingNum
    {
        get;
        set => field = value < 1 ? 8 : value;
    } = 4;

    public static int MaxAssetLoadingNum
    {
        get;
        set => field = value < 1 ? 8 : value;
    } = 4;

    public static int MaxDecompressTaskCount
    {
        get;
        set => field = value < 1 ? 2 : value;
    } = Math.Clamp(Environment.ProcessorCount, 1, 4);

    public static bool bundleFileCacheEnabled
    {
        get => AssetBundleCache.fileCacheEnabled;
        set => AssetBundleCache.fileCacheEnabled = value;
    }

    public static long maxBundleFileCacheSize
    {
        get => AssetBundleCache.maxCacheFileSize;
        set => AssetBundleCache.maxCacheFileSize = value;
    }

    public static int maxOpenedBundleCount
    {
        get => AssetBundleCache.maxOpenedFileCount;
        set => AssetBundleCache.maxOpenedFileCount = value;
    }

    public static long curBundleFileCacheSize => AssetBundleCache.curCacheFileSize;
    public static long curBundleFileMemorySize => AssetBundleCache.curMemoryFileSize;
    public static int curOpenedBundleCount => AssetBundleCache.curOpenedFileCount;
    public static int curLoadedBundleCount => AssetBundleCache.curLoadedFileCount;
    public static int curDecompressTaskCount => AssetBundleCache.curDecompressTaskCount;
    public static int curABDownloadTaskCount => AssetBundleCache.curABDownloadTaskCount;

    /// <summary>Deletes the copies of bundle files; gives their size.</summary>
    public static long ClearBundleCachedFiles() => AssetBundleCache.ClearAll();

    /// <summary>Where bundles lie when no data package is loaded.</summary>
    public static string GetBundleRootPath() => ProjectPath.persistentDataPath_StreamingAssets + "/AssetBundles";

    public static int GetMaxAsyncLoadingBlockTime(EnginePriority priority) => _MaxAsyncLoadingBlockTime[(int)priority.threadPriority];

    /// <summary>Gives the time before; -1 for a priority that does not exist.</summary>
    public static int SetMaxAsyncLoadingBlockTime(int threadPriority, int ms)
    {
        if ((uint)threadPriority >= (uint)_MaxAsyncLoadingBlockTime.Length) return -1;
        int previous = _MaxAsyncLoadingBlockTime[threadPriority];
        _MaxAsyncLoadingBlockTime[threadPriority] = Math.Max(0, ms);
        return previous;
    }

    internal static bool CheckBundleIsAbleToUnloadWithAssets(AssetBundleManifest.BundleInfo info)
    {
        bool usual = !BundleUnloadWithAssetsOnlyForIsolatedNode || (info.flags & AssetBundleManifest.Flags.Ref_0) != 0;
        return _CheckBundleIsAbleToUnloadWithAssets is { } check ? Utils.PRCall(check, info, usual) : usual;
    }

    // The manager as the layers below it see it.

    /// <summary>
    /// Fills the slots of <see cref="ABMApi"/>. Some of them make the manager when it is not there yet; after its end each answers as if there were no
    /// bundles.
    /// </summary>
    public static void InitAPI()
    {
        ABMApi.Func_IsValid = static () => valid;
        ABMApi.Func_Create = static () => Create() != null;
        ABMApi.Func_Destroy = Destroy;
        ABMApi.Func_Close = static () => valid && sharedInstance!.Close();
        ABMApi.Func_Update = static () => sharedInstance?.Update();
        ABMApi.Func_GetLoadingTimeMSPerFrame = static () => sharedInstance?.loadingTimeMSPerFrame ?? 0;
        ABMApi.Func_GetFPS = static () => sharedInstance?.fps ?? 0;
        ABMApi.Func_GetAvgFPS = static () => sharedInstance?.avgFps ?? 0;
        ABMApi.Func_BeginLoading = static () => valid && sharedInstance!.BeginLoading();
        ABMApi.Func_EndLoading = static () => valid && sharedInstance!.EndLoading();
        ABMApi.Func_SetDebugMode = static isOn => DebugMode = isOn;
        ABMApi.Func_IsDebugMode = static () => DebugMode;
        ABMApi.Func_EnableSweep = static isOn => sweepEnabled = isOn;
        ABMApi.Func_IsSweepEnabled = static () => sweepEnabled;
        ABMApi.Func_Sweep = static force => sharedInstance?.Sweep(force) ?? 0;
        ABMApi.Func_ClearBundleCachedFiles = ClearBundleCachedFiles;
        ABMApi.Func_OnEditorGUI = static _ => { };
        BindLoading();
        BindReferences();
        BindQueries();
    }

    static void BindLoading()
    {
        ABMApi.Func_LoadManifest = static (path, withoutDefaults) => sharedInstance?.LoadManifest(path, withoutDefaults) ?? false;
        ABMApi.Func_HasLoaded = static () => valid && sharedInstance!.loaded;
        ABMApi.Func_Exists = static path => sharedInstance?.Exists(path) ?? false;
        ABMApi.Func_Load = static (path, type, flags) => sharedInstance?.Load(path, type, flags) ?? default;
        ABMApi.Func_LoadAsync = static (path, done, context, type, flags, priority) => sharedInstance?.LoadAsync(path, done, context, type, flags, priority) ?? default;
        ABMApi.Func_GetLoadingProgress = static id => sharedInstance?.GetLoadingProgress(id) ?? 0;
        ABMApi.Func_CancelLoading = static id => sharedInstance?.CancelLoading(id) ?? false;
        ABMApi.Func_GetAssetLoadRequestCount = static () => sharedInstance is { } manager ? (manager.curAssetLoadReqCount, manager.curAssetLoadAsyncReqCount) : default;
    }

    static void BindReferences()
    {
        ABMApi.Func_RefBundle = static (id, needed, flags, neededFlags, cue) => valid ? sharedInstance!.RefBundle(id, needed, flags, neededFlags, cue) : 0;
        ABMApi.Func_UnrefBundle = static (id, needed, flags, neededFlags, hash, cue) => valid && sharedInstance!.UnrefBundle(id, needed, flags, neededFlags, hash, cue);
        ABMApi.Func_SetBundleRefVTable = static table => Exchange(ref _BundleRefVTable, table);
        ABMApi.Func_SetExtraCheckBundleIsCollectableHandler = static check => Exchange(ref _ExtraCheckBundleIsCollectable, check);
    }

    static void BindQueries()
    {
        ABMApi.Func_GetAssetBundleManifest = static () => sharedInstance?.manifest;
        ABMApi.Func_GetAssetBundleRootPath = static () => sharedInstance?.rootPath ?? "";
        ABMApi.Func_GetAllBundleIdList = static paths => sharedInstance?.GetDependencies(paths);
        ABMApi.Func_GetAssetBundleDependencies = static (path, bundles) => sharedInstance?.GetDependencies(path, bundles) ?? 0;
        ABMApi.Func_InternAssetManifestPathString = static path => sharedInstance?.manifest?.InternAssetPathString(path);
        ABMApi.Func_GetAssetBundleMetaFlagsWithName = static id => sharedInstance?.GetAssetBundleMetaFlagsWithName(id) ?? default;
        ABMApi.Func_SetAssetBundleMetaFlags = static (id, flags, generation) => sharedInstance?.SetAssetBundleMetaFlags(id, flags, generation) ?? false;
        ABMApi.Func_GetAssetBundleRef = static id => sharedInstance?.GetAssetBundleRef(id) ?? default;
        ABMApi.Func_GetAssetBundleCacheInfo = static id => sharedInstance?.GetAssetBundleCacheInfo(id) ?? default;
        ABMApi.Func_GetAssetBundleStatus = static id => sharedInstance?.GetAssetBundleStatus(id) ?? (0, "");
        ABMApi.Func_GetAssetBundleStatusAsJSON = static id => sharedInstance?.GetAssetBundleStatusAsJSON(id);
        ABMApi.Func_SetAssetBundleStatusFromJSON = static (id, commands) => sharedInstance?.SetAssetBundleStatusFromJSON(id, commands) ?? false;
        ABMApi.Func_GetLoadedAssetBundle = static id => sharedInstance?.GetLoadedAssetBundle(id);
        ABMApi.Func_ValidateAsset = static path => sharedInstance?.ValidateAsset(path) ?? false;
        ABMApi.Func_CheckAssetBundlesStatus = static path => sharedInstance?.CheckAssetBundlesStatus(path) ?? -1;
        // Nothing is registered: files of bundles do not change while the game runs.
        ABMApi.Func_RegisterAssetMonitor = static (_, _) => false;
    }

    static T Exchange<T>(ref T slot, T value)
    {
        T previous = slot;
        slot = value;
        return previous;
    }
}
