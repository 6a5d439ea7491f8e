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
}
