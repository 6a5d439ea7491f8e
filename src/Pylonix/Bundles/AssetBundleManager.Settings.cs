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
    /// <summary>Records of assets hold no bundles then, but for videos.</summary>
    public static bool DisableStrongReferences;
    public static bool DisableIncrementalABSweeping;
    public static volatile bool DisableNativeBundleDecompressor;
    /// <summary>Only a bundle that nobody needs takes its assets with it.</summary>
    public static bool BundleUnloadWithAssetsOnlyForIsolatedNode;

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
        get => BundleFileCache.enabled;
        set => BundleFileCache.enabled = value;
    }

    public static long maxBundleFileCacheSize
    {
        get => BundleFileCache.maxFileSizeInTotal;
        set => BundleFileCache.maxFileSizeInTotal = value;
    }

    public static int maxOpenedBundleCount
    {
        get => BundleFileCache.maxOpenedFileCount;
        set => BundleFileCache.maxOpenedFileCount = value;
    }

    public static long curBundleFileCacheSize => BundleFileCache.curFileSizeInTotal;
    public static long curBundleFileMemorySize => BundleFileCache.curMemoryFileSizeInTotal;
    public static int curOpenedBundleCount => BundleFileCache.curOpenedFileCount;
    public static int curLoadedBundleCount => BundleFileCache.curLoadedFileCount;
    public static int curDecompressTaskCount => AssetBundleCache.curDecompressTaskCount;
    public static int curABDownloadTaskCount => AssetBundleCache.curABDownloadTaskCount;

    /// <summary>Deletes the copies of bundle files; gives their size.</summary>
    public static long ClearBundleCachedFiles() => BundleFileCache.ClearAll();

    /// <summary>Milliseconds that a load waits for a frame with time to spare.</summary>
    public static int GetMaxAsyncLoadingBlockTime(EnginePriority priority) => priority.threadPriority switch
    {
        ThreadPriority.Low => 2500,
        ThreadPriority.BelowNormal => 2000,
        ThreadPriority.Normal => 1000,
        _ => 0,
    };

    internal static bool CheckBundleIsAbleToUnloadWithAssets(AssetBundleManifest.BundleInfo info)
    {
        bool usual = !BundleUnloadWithAssetsOnlyForIsolatedNode || (info.flags & AssetBundleManifest.Flags.Ref_0) != 0;
        return _CheckBundleIsAbleToUnloadWithAssets is { } check ? Utils.PRCall(check, info, usual) : usual;
    }
}
