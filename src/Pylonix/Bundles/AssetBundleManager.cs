using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Text;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Core.Internal;

namespace Morvek.Pylonix;

/// <summary>
/// Loads assets out of bundles, and opens and closes these as they are needed. A bundle stays open while records of its assets or running loads hold
/// it, and some time longer. Main thread.
/// </summary>
/// <remarks><see cref="AssetLoads"/> does the work for assets, <see cref="BundleLoads"/> opens bundles, and <see cref="BundleStore"/> closes them.</remarks>
public sealed class AssetBundleManager : Singleton<AssetBundleManager>
{
    public static bool DebugMode;
    /// <summary>Synchronous loads begin to open all their bundles before they wait for the first one.</summary>
    public static bool EnhanceSyncLoadingSpeed = true;
    /// <summary>Bundles are opened asynchronously when no synchronous load waits for them.</summary>
    public static bool PreferAsyncLoadBundle = true;
    /// <summary>Asset records then hold no bundles, except for videos.</summary>
    public static bool DisableStrongReferences;
    /// <summary>A sweep closes all that can go at once.</summary>
    public static bool DisableIncrementalABSweeping;
    /// <summary>A sweep asks nobody before it closes a bundle.</summary>
    public static bool DisableDeferredABSweeping;
    /// <summary>Applies only to plain files; masked ones always need the decompressor.</summary>
    public static volatile bool DisableNativeBundleDecompressor;
    /// <summary>Asset records keep the state that their bundles had when the asset was loaded.</summary>
    public static bool DebugTraceBundleDetails;
    /// <summary>Bundles may be read into memory, which keeps no file open.</summary>
    public static bool IsLoadBundleFromFromMemoryEnabled = true;
    /// <summary>Cancelled bundles are opened to the end and closed then.</summary>
    public static bool ExplicitStopAssetBundleCreateRequest;
    /// <summary>A synchronous load cancels a bundle's asynchronous opening and opens it itself.</summary>
    public static bool CancelBundleRequestWithWeakUnloadBeforeCreate;
    /// <summary>Assets are unloaded with their bundle only when no other bundle needs it.</summary>
    public static bool BundleUnloadWithAssetsOnlyForIsolatedNode;

    /// <summary>Milliseconds after which a load, its part in the engine, and the wait of a caller are worth a warning.</summary>
    public static int ABMLoadRequest_LatencyMaxTimeMS = 10000, ABMLoadAsync_LatencyMaxTimeMS = 5000, ABMCallback_LatencyMaxTimeMS = 10000;

    /// <summary>Decides whether a bundle's assets are unloaded with it.</summary>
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
    /// <summary>The functions by which asset records take and release references on bundles.</summary>
    public static BundleRefVTable? _BundleRefVTable = new BundleRefVTable(ABMApi.RefBundle, ABMApi.UnrefBundle);

    /// <summary>Replace the engine's functions that load an asset out of a bundle.</summary>
    public static Func<AssetBundle?, string, Type?, EngineObject?>? _LoadAssetProxy;
    public static Func<AssetBundle?, string, Type?, AssetBundleRequest?>? _LoadAssetAsyncProxy, _LoadAssetWithSubAssetsAsyncProxy;
    public static Func<AssetBundle?, string, Type?, EngineObject[]?>? _LoadAssetWithSubAssetsProxy;

    /// <summary>By thread priority: how long a load waits for a frame with time to spare.</summary>
    static readonly int[] s_maxAsyncLoadingBlockTime = [2500, 2000, 1000, 0, 0, 0, 0, 0];

    readonly FrameBudget _budget = new();
    readonly FPSCounter _fpsCounter = new();
    readonly AssetBundleCache _files = new();
    readonly BundleStore _store;
    readonly BundleLoads _bundles;
    readonly AssetLoads _assets;

    public AssetBundleManager()
    {
        _store = new BundleStore(_files, _budget);
        _bundles = new BundleLoads(_store, _files, _budget);
        _assets = new AssetLoads(_bundles, _store, _budget);
    }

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

    public static int GetMaxAsyncLoadingBlockTime(EnginePriority priority) => s_maxAsyncLoadingBlockTime[(int)priority.threadPriority];

    /// <summary>Gives the time before; -1 for a priority that does not exist.</summary>
    public static int SetMaxAsyncLoadingBlockTime(int threadPriority, int ms)
    {
        if ((uint)threadPriority >= (uint)s_maxAsyncLoadingBlockTime.Length) return -1;
        int previous = s_maxAsyncLoadingBlockTime[threadPriority];
        s_maxAsyncLoadingBlockTime[threadPriority] = Math.Max(0, ms);
        return previous;
    }

    public static void SetDebugMode(bool value) => DebugMode = value;
    public static bool IsDebugMode() => DebugMode;

    /// <summary>Appends the hash as it stands in the names of bundle files.</summary>
    public static StringBuilder Hash128ToString(Hash128 hash, StringBuilder text) => hash.AppendTo(text);
    public static char HexToChar(int digit) => Hash128.HexToChar(digit);

    /// <summary>Whether closing the bundle takes its assets along.</summary>
    public static bool CheckBundleIsAbleToUnloadWithAssets(AssetBundleManifest.BundleInfo info)
    {
        bool usual = !BundleUnloadWithAssetsOnlyForIsolatedNode || (info.flags & AssetBundleManifest.Flags.Ref_0) != 0;
        return _CheckBundleIsAbleToUnloadWithAssets is { } check ? Utils.PRCall(check, info, usual) : usual;
    }

    /// <summary>All bundles are being closed.</summary>
    internal static bool isClosing { get; private set; }

    public AssetBundleManifest? manifest { get; private set; }
    /// <summary>The paths of all assets, in order.</summary>
    public string[] allAssets => manifest?.allAssets ?? [];
    public string rootPath => _bundles.rootPath;
    /// <summary>There is a manifest, made for some platform.</summary>
    public bool loaded { get; private set; }
    /// <summary>Callers who wait for an asset right now.</summary>
    public int curAssetLoadReqCount { get; private set; }
    /// <summary>Assets that the engine is loading.</summary>
    public int curAssetLoadAsyncReqCount => _assets.runningCount;
    public long loadingTimeMSPerFrame => _fpsCounter.loadingTimeMSPerFrame;
    public float fps => _fpsCounter.fps;
    public float avgFps => _fpsCounter.avgFps;

    public static bool sweepEnabled
    {
        get => !valid || sharedInstance!._store.sweepEnabled;
        set
        {
            if (valid) sharedInstance!._store.sweepEnabled = value;
        }
    }

    /// <summary>Connects the manager with <see cref="ABMApi"/>.</summary>
    public static void InitAPI() => AssetBundleManagerApi.Fill();

    protected override void OnInitialize() => _files.Initialize();
    protected override void OnUninitialize() => Close();

    /// <summary>Reads the list of bundles: the given file, or the first of the usual ones that is there and right.</summary>
    public bool LoadManifest(string? fullPath, bool removeDefaultBundleDependencies)
    {
        bool withDebugInfo = EngineUtils.isDebugBuild;
        string[] usual =
            withDebugInfo ? ["AssetBundleManifest_Debug.json", "AssetBundleManifest.json"] : ["AssetBundleManifest.json", "AssetBundleManifest_Debug.json"];
        var fresh = new AssetBundleManifest();
        if (string.IsNullOrEmpty(fullPath) || !fresh.Load(fullPath, removeDefaultBundleDependencies, withDebugInfo))
        {
            // Installed manifests are read when the updated ones can't be used.
            if (!LoadAny(isInstalled: false) && !LoadAny(isInstalled: true)) return false;
        }
        manifest = fresh;
        loaded = fresh.target.Length > 0;
        _bundles.rootPath = StreamingAssetsLoader.IsPackageLoaded() ? "AssetBundles" : GetBundleRootPath();
        ULogFile.Shared.instance.Log("ABM: root path: {0}, target: {1}", rootPath, fresh.target);
        _files.Warmup(fresh);
        _assets.Use(fresh);
        return true;

        bool LoadAny(bool isInstalled) =>
            Array.Exists(usual, name => LoadShipped(fresh, "AssetBundles/" + name, isInstalled, removeDefaultBundleDependencies, withDebugInfo));
    }

    /// <summary>The data package may hold the manifest, or the copy of the game's data, or the installed package.</summary>
    static bool LoadShipped(AssetBundleManifest manifest, string path, bool isInstalled, bool removeDefaultBundleDependencies, bool withDebugInfo)
    {
        string file = $"{ProjectPath.GetAssetRoot()}/{path}";
        ULogFile.Shared.instance.Log("ABM: LoadManifest: {0}", file);
        bool isLoaded;
        if (!isInstalled && File.Exists(file)) isLoaded = manifest.Load(file, removeDefaultBundleDependencies, withDebugInfo);
        else
        {
            string text = StreamingAssetsLoader.LoadText(path, ref isInstalled, fileIsMandatory: false);
            isLoaded = text.Length > 0 && manifest.Load(text, file, removeDefaultBundleDependencies, withDebugInfo);
        }
        if (!isLoaded || manifest.allBundles.Length > 0) return isLoaded;
        ULogFile.Shared.instance.LogError("ABM: '{0}' is not used: it names no bundle", file);
        return false;
    }

    /// <summary>Cancels all loads without a callback, and closes all bundles. Objects in use and the manifest stay.</summary>
    /// <param name="keepsLoads">The loads begin again instead.</param>
    public bool Close(bool keepsLoads = false)
    {
        ULogFile.Shared.instance.Log("ABM: Close begin.");
        UDebug.Ensure(!_store.isLocked, "ABM: closed while bundles are swept");
        isClosing = true;
        try
        {
            if (keepsLoads) _assets.BeginAgain();
            else _assets.CancelAll();
            _store.ReleaseDue(BundleStore.AllFrames);
            _bundles.Clear();
            _store.Clear();
            _files.Uninitialize();
            ULogFile.Shared.instance.Log("ABM: Close done.");
            return true;
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            return false;
        }
        finally
        {
            isClosing = false;
        }
    }

    /// <summary>Once a frame: goes on with all loads, and closes what nobody needs.</summary>
    public void Update()
    {
        _budget.BeginFrame();
        _fpsCounter.Update();
        AssetBundleCache.BundleFileCache.FreeDiskSpace();
        _bundles.Update(FrameBudget.Scale(MaxBundleLoadingNum));
        _assets.Update(FrameBudget.Scale(MaxAssetLoadingNum));
        _store.ReleaseDue(1);
        // The engine may need an open bundle for what it is loading.
        if (_assets.runningCount == 0) _store.SweepStep();
    }

    /// <summary>Milliseconds since this frame's <see cref="Update"/> began.</summary>
    public int GetUpdateStepElapsedMS() => _budget.elapsedMS;

    /// <summary>Whether this frame has time for one more step of a load.</summary>
    public bool ItsTimeToABMStepFoward(ThreadPriority? priority = null) => _budget.HasTime(priority);

    /// <summary>Time from here to <see cref="EndLoading"/> counts as loading, not as a slow frame.</summary>
    public bool BeginLoading() => _fpsCounter.BeginLoading();
    public bool EndLoading() => _fpsCounter.EndLoading();

    // Loads.

    /// <summary>Loads an asset now; the empty handle when that fails. A load of the same path that is under way ends with it, when it went well.</summary>
    public HandleRef<AssetObject> Load(string assetPath, Type? type, AssetLoadFlag flags)
    {
        BeginLoading();
        curAssetLoadReqCount++;
        try
        {
            return FindEntry(assetPath, type, "Load") is { } entry ? _assets.Load(assetPath, entry, type, flags) : default;
        }
        finally
        {
            curAssetLoadReqCount--;
            EndLoading();
        }
    }

    /// <summary>Zero, and no callback, when the manifest does not know the path.</summary>
    public ID64 LoadAsync(
        string assetPath, Action<HandleRef<AssetObject>, object?>? asyncCallback, object? asyncContext, Type? type, AssetLoadFlag flags,
        EnginePriority? priority) =>
        FindEntry(assetPath, type, "LoadAsync") is { } entry
            ? _assets.LoadAsync(assetPath, entry, asyncCallback, asyncContext, type, flags, priority)
            : default;

    public static bool IsAsyncIDSubsystemMatch(ID64 id) => AssetLoads.IsOwnId(id);

    /// <summary>The callback will not be called. The load ends with the last one.</summary>
    public bool CancelLoading(ID64 id) => _assets.Cancel(id);

    /// <summary>Whether the callback of a load is still to come.</summary>
    internal bool IsWaiting(ID64 id) => _assets.IsWaiting(id);

    /// <summary>From 0 to 1; -1 when nothing is loaded for the id.</summary>
    public float GetLoadingProgress(ID64 id) => _assets.GetProgress(id);

    public bool IsLoading(string assetPath) => _assets.Find(assetPath) != null;

    AssetBundleManifest.BundleInfo? FindEntry(string assetPath, Type? type, string operation)
    {
        if (manifest == null)
        {
            ULogFile.Shared.instance.LogError("ABM: {0}(): No Manifest loaded.", operation);
            return null;
        }
        AssetBundleManifest.BundleInfo? entry = manifest.Find(assetPath);
        if (entry == null)
            ULogFile.Shared.instance.LogError("ABM: {0} '{1}' : {2} failed due to the manifest info missing.", operation, assetPath, type?.Name ?? "??");
        else if (DebugMode) ULogFile.Shared.instance.Log("{0}", entry.DumpToText($"ABM: {operation} '{assetPath}' : {type?.Name ?? "??"}"));
        return entry;
    }

    // Sweeps that somebody asks for.

    /// <summary>A forced sweep also releases the bundles that ended loads still hold, and closes all without references.</summary>
    public int Sweep(bool force)
    {
        _store.Sweep(force);
        return 0;
    }

    /// <summary>Closes all unused bundles now, except those that ended loads still hold.</summary>
    public void UnloadUnused() => _store.CloseUnused();

    /// <summary>Closes unused bundles, the youngest first, until so many are left.</summary>
    public void ReduceBundleCacheSize(int newSize) => _store.Reduce(newSize);

    // What others ask about bundles, by their numbers or by the paths of their assets.

    public bool Exists(ReadOnlySpan<char> assetPath) => manifest?.Exists(assetPath) ?? false;

    /// <summary>The asset's bundle, then what it needs, in the order of loading.</summary>
    public int GetDependencies(string assetPath, List<string>? bundleIds)
    {
        if (manifest == null || bundleIds == null || assetPath.Length == 0) return 0;
        bundleIds.Clear();
        if (manifest.Find(assetPath) is not { } entry) return 0;
        bundleIds.Add(entry.id);
        if (entry.deps != null) bundleIds.AddRange(entry.deps.Select(static needed => needed.id));
        return bundleIds.Count;
    }

    /// <summary>The bundles of several assets, each once.</summary>
    public List<string>? GetDependencies(List<string>? assetPaths)
    {
        if (assetPaths is not { Count: > 0 }) return null;
        List<string> all = [], bundles = [], missing = [];
        HashSet<string> known = [];
        foreach (string path in assetPaths)
        {
            if (GetDependencies(path, bundles) == 0) missing.Add($"bundle not found for asset: {path}");
            else all.AddRange(bundles.Where(known.Add));
        }
        if (missing.Count > 0) ULogFile.Shared.instance.Log("{0}", string.Join('\n', missing));
        return all;
    }

    public (int, string?) GetAssetBundleMetaFlagsWithName(ulong guid) => manifest?.FindByGuid(guid) is { } entry ? ((int)entry.flags, entry.name) : default;

    /// <param name="initGCGen">The generation in which the bundle begins; below 0 it stays.</param>
    public bool SetAssetBundleMetaFlags(ulong guid, int flags, int initGCGen)
    {
        if (manifest?.FindByGuid(guid) is not { } entry) return false;
        entry.flags = (AssetBundleManifest.Flags)flags;
        if (initGCGen >= 0) entry.initGCGen = (short)initGCGen;
        return true;
    }

    /// <summary>1 when all bundles of the asset are there, 0 when not, -1 for an unknown asset.</summary>
    public int CheckAssetBundlesStatus(string assetPath)
    {
        if (manifest?.Find(assetPath) is not { } entry) return -1;
        return IsThere(entry) && (entry.deps == null || entry.deps.TrueForAll(IsThere)) ? 1 : 0;
    }

    bool IsThere(AssetBundleManifest.BundleInfo info) =>
        TryGetBundleFromCache(info.guid)?.status is AssetBundleItem.Status.Ready or AssetBundleItem.Status.Loaded;

    public AssetBundle? GetLoadedAssetBundle(ulong guid) => TryGetBundleFromCache(guid)?.tryAssetBundle;

    /// <summary>Of a loaded bundle; asking does not count as a use.</summary>
    public (AssetBundleManifest.BundleInfo?, int) GetAssetBundleRef(ulong guid) =>
        _store.TryGetRecord(guid, out DataCache<ulong, AssetBundleItem>.DataCacheItem info) ? (info.value.bundleInfo, info.value.refCount) : default;

    public (AssetBundleManifest.BundleInfo?, DataCacheItem<ulong, HandleRef<IRefable>>) GetAssetBundleCacheInfo(ulong guid)
    {
        if (!_store.TryGetRecord(guid, out DataCache<ulong, AssetBundleItem>.DataCacheItem info)) return default;
        return (info.value.bundleInfo, new DataCacheItem<ulong, HandleRef<IRefable>>
        {
            key = guid, value = HandleRefExtensions.MakeRef<IRefable>(info.value), lastTouchedTime = info.lastTouchedTime, livedTime = info.livedTime,
            generation = info.generation, immortalCount = info.immortalCount, discarded = info.discarded, refCount = info.value.refCount,
            collectableWeight = _store.GetCollectableWeight(info.generation, info.livedTime),
        });
    }

    /// <summary>
    /// Takes references on a bundle and on what it needs. The answer has a bit for each bundle that was found: the first for the bundle itself.
    /// </summary>
    public int RefBundle(ulong guid, ulong[]? depGuids, int idFlags, byte[]? depFlags, object? cue) =>
        Visit(guid, depGuids, idFlags, depFlags, "inc_ref", cue, static (item, cue) => item.inc_ref(cue));

    /// <summary>Releases the references. False, with an entry in the log, when the bundles are not those that were referenced.</summary>
    public bool UnrefBundle(ulong guid, ulong[]? depGuids, int idFlags, byte[]? depFlags, int checkhash, object? cue)
    {
        int found = Visit(guid, depGuids, idFlags, depFlags, "dec_ref", cue, static (item, cue) => item.dec_ref(cue));
        return found == checkhash || UDebug.Ensure(false, $"ABM: UnrefBundle checkhash error: {guid:x}, {found:x} VS. {checkhash:x}");
    }

    int Visit(ulong guid, ulong[]? depGuids, int idFlags, byte[]? depFlags, string operation, object? cue, Action<AssetBundleItem, object?> visit)
    {
        int mask = 0;
        int dependencies = depGuids != null && depFlags != null ? depGuids.Length : 0;
        for (int i = -1; i < dependencies; i++)
        {
            ulong wanted = i < 0 ? guid : depGuids![i];
            int flags = i < 0 ? idFlags : depFlags![i];
            if (wanted == 0 || (flags & (int)AssetBundleRef.Flags.Disable) != 0) continue;
            if (TryGetBundleFromCache(wanted) is { } item)
            {
                visit(item, cue);
                mask |= 1 << (i + 1 & 31);
            }
            else UDebug.Ensure(false, $"ABM: {operation}: {wanted:x}");
        }
        return mask;
    }

    /// <summary>A bundle that is loaded, failed or loading; this counts as a use.</summary>
    public AssetBundleItem? TryGetBundleFromCache(ulong guid) => _bundles.Find(guid);
    /// <summary>The same for one that is loaded or failed.</summary>
    public AssetBundleItem? GetLoadedBundle(ulong guid) => _store.TryGet(guid, out AssetBundleItem? item) ? item : null;
    public AssetBundleItem? GetLoadingBundle(ulong guid) => _bundles.FindLoading(guid);

    public (int, string) GetAssetBundleStatus(ulong guid)
    {
        AssetBundleItem.Status status = TryGetBundleFromCache(guid)?.status ?? AssetBundleItem.Status.Invalid;
        return ((int)status, status.ToString());
    }

    // Reports for people who look for what a bundle does, and pins that keep one open meanwhile.

    [ConsoleMethod("bundles", "Lists the open bundles and who holds them")]
    public static string List() => valid ? BundleReports.List(sharedInstance!._bundles) : "There are no bundles";

    public void Dump() => ULogFile.Shared.instance.Log("ABM: {0}", List());

    public JsonNode? GetAssetBundleStatusAsJSON(ulong guid) => TryGetBundleFromCache(guid) is { } item ? AssetBundleItem.ToJSON(item, item.bundleInfo) : null;

    /// <summary>Runs the commands "pin", "unpin" and "release_pins". False when it knows none of the names.</summary>
    public bool SetAssetBundleStatusFromJSON(ulong guid, JsonNode? args)
    {
        if (args is not { IsObject: true } || TryGetBundleFromCache(guid) is not { } item) return false;
        bool isKnown = false;
        foreach (string command in args.Names)
        {
            isKnown |= command is "pin" or "unpin" or "release_pins";
            if (command == "pin") item.pin();
            else if (command == "unpin") item.unpin();
            else if (command == "release_pins") item.unpinAll();
        }
        return isKnown;
    }

    /// <summary>How a bundle and what it needs are now. False when one of these is not there.</summary>
    public bool GetABRefSnapshot(AssetBundleItem root, Dataset snapshot) => _store.Snapshot(root, snapshot);

    /// <summary>Whether a bundle has the asset, which can be given by its file's name alone. Tells the log more in debug mode.</summary>
    public bool ValidateAsset(string assetPath)
    {
        if ((manifest?.Find(assetPath) ?? manifest?.FindByName(assetPath)) is not { } entry)
        {
            if (manifest == null) ULogFile.Shared.instance.LogError("ABM: ValidateAsset(): No Manifest loaded.");
            else if (DebugMode) ULogFile.Shared.instance.LogError("ABM: ValidateAsset(): {0} not found.", assetPath);
            return false;
        }
        if (DebugMode) BundleReports.LogAsset(assetPath, entry, _bundles);
        return true;
    }
}
