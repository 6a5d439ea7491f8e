/*
 * Passes the calls of other layers on to replaceable delegates, the Func_ slots, and falls back on
 * a neutral value or a local FPSCounter where a slot is empty. It also keeps state of its own: the
 * source of the last manifest that loaded, the dependency hooks and the running unload of unused
 * assets. Create, Update, Sweep, Close and Destroy drive the manager together with
 * ScriptDataLoader, and Destroy undoes the order of Create. The preload, wait and smoother
 * callbacks take another way: they are set by reflection on types of the library, found by name.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core.Internal;

namespace Morvek.Core;

/// <summary>
/// The bundle manager, as the layers below it see it: slots that the bundle library fills. Without it each operation answers as if there were no
/// bundles.
/// </summary>
public static class ABMApi
{
    const string Library = "Morvek_Pylonix";
    /// <summary>
    /// A number of frames, compared with the distance from the frame in which the unload began. It
    /// limits how long an unfinished operation is handed out again.
    /// </summary>
    const int UnloadWindow = 301;

    /// <summary>
    /// A slot may be empty at any time, so the members below call it through ?.Invoke or test it
    /// first. A new member has to do the same and choose an answer for the empty case.
    /// </summary>
    public static Func<string>? Func_GetAssetBundleRootPath;
    public static Func<(int x, int y)>? Func_GetAssetLoadRequestCount;
    public static Func<AssetBundleManifest?>? Func_GetAssetBundleManifest;
    public static Func<ulong, (AssetBundleManifest.BundleInfo?, int)>? Func_GetAssetBundleRef;
    public static Func<ulong, (AssetBundleManifest.BundleInfo?, DataCacheItem<ulong, HandleRef<IRefable>>)>? Func_GetAssetBundleCacheInfo;
    public static Func<CollectableCheck?, CollectableCheck?>? Func_SetExtraCheckBundleIsCollectableHandler;
    public static Func<BundleRefVTable?, BundleRefVTable?>? Func_SetBundleRefVTable;
    public static FP_IsValid? Func_IsValid;
    public static FP_GetLoadingTimeMSPerFrame? Func_GetLoadingTimeMSPerFrame;
    public static FP_GetFPS? Func_GetFPS;
    public static FP_GetAvgFPS? Func_GetAvgFPS;
    public static FP_BeginLoading? Func_BeginLoading;
    public static FP_EndLoading? Func_EndLoading;
    public static FP_SetDebugMode? Func_SetDebugMode;
    public static FP_IsDebugMode? Func_IsDebugMode;
    public static FP_LoadManifest? Func_LoadManifest;
    public static FP_GetAllBundleIdList? Func_GetAllBundleIdList;
    public static FP_GetAssetBundleDependencies? Func_GetAssetBundleDependencies;
    /// <summary>Whether a bundle can be used now: 1, or 0 while it must be downloaded first.</summary>
    public static Func<string, int>? Func_GetAssetBundleUsablity;
    public static FP_RegisterAssetMonitor? Func_RegisterAssetMonitor;
    public static FP_HasLoaded? Func_HasLoaded;
    public static FP_LoadAsync? Func_LoadAsync;
    public static FP_Load? Func_Load;
    public static FP_IsSweepEnabled? Func_IsSweepEnabled;
    public static FP_EnableSweep? Func_EnableSweep;
    public static FP_Exists? Func_Exists;
    public static FP_ValidateAsset? Func_ValidateAsset;
    public static Func<string, int>? Func_CheckAssetBundlesStatus;
    public static FP_GetLoadedAssetBundle? Func_GetLoadedAssetBundle;
    public static FP_GetAssetBundleStatus? Func_GetAssetBundleStatus;
    public static Func<ulong, JsonNode, bool>? Func_SetAssetBundleStatusFromJSON;
    public static Func<ulong, JsonNode?>? Func_GetAssetBundleStatusAsJSON;
    public static FP_GetAssetBundleMetaFlagsWithName? Func_GetAssetBundleMetaFlagsWithName;
    public static FP_SetAssetBundleMetaFlags? Func_SetAssetBundleMetaFlags;
    public static FP_InternAssetManifestPathString? Func_InternAssetManifestPathString;
    public static FP_GetLoadingProgress? Func_GetLoadingProgress;
    public static FP_CancelLoading? Func_CancelLoading;
    public static FP_Create? Func_Create;
    public static FP_Destroy? Func_Destroy;
    public static FP_Close? Func_Close;
    public static FP_Update? Func_Update;
    public static FP_OnEditorGUI? Func_OnEditorGUI;
    public static FP_ClearBundleCachedFiles? Func_ClearBundleCachedFiles;
    /// <summary>
    /// Two slots of one shape: Sweep calls the one for plugins first and drops its count, and gives
    /// back only the count of Func_Sweep.
    /// </summary>
    public static FP_Sweep? Func_Sweep, Func_SweepPlugins;
    public static FP_RefBundle? Func_RefBundle;
    public static FP_UnrefBundle? Func_UnrefBundle;
    public static FP_ItsTimeToABMStepFoward? Func_ItsTimeToABMStepFoward;
    public static FP_ItsTimeToAsyncLoad? Func_ItsTimeToAsyncLoad;
    public static FP_OnLoadRequestFinished? Func_OnLoadRequestFinished;

    /// <summary>
    /// The order is that of registration and matters: ctors run from the first to the last, dtors
    /// from the last to the first.
    /// </summary>
    static readonly List<DependencyHook> s_dependencyHooks = [];
    static FPSCounter? s_fpsCounter;
    static Type? s_bundleCacheType;
    static AsyncOperation? s_uuaAsyncOP;
    static int s_uuaAsyncOPStartFrame;
    /// <summary>
    /// Written only after a manifest has loaded, so a failed LoadManifest can't spoil what
    /// ReloadManifest will ask for.
    /// </summary>
    static (string fullPath, bool withoutDefaults) s_manifestSource = ("", false);

    public delegate bool FP_IsValid();
    public delegate long FP_GetLoadingTimeMSPerFrame();
    public delegate float FP_GetFPS();
    public delegate float FP_GetAvgFPS();
    public delegate bool FP_BeginLoading();
    public delegate bool FP_EndLoading();
    public delegate void FP_SetDebugMode(bool debug);
    public delegate bool FP_IsDebugMode();
    public delegate bool FP_LoadManifest(string fullPath, bool removeDefaultBundleDependencies);
    public delegate List<string>? FP_GetAllBundleIdList(List<string>? bundleList);
    public delegate int FP_GetAssetBundleDependencies(string assetPath, List<string>? bundleList);
    public delegate bool FP_RegisterAssetMonitor(string path, Action<string>? notifyCallback);
    public delegate bool FP_HasLoaded();
    /// <summary>
    /// The id is of the type that FP_GetLoadingProgress and FP_CancelLoading take; a default id
    /// means that no load was begun.
    /// </summary>
    public delegate ID64 FP_LoadAsync(
        string assetPath, Action<HandleRef<AssetObject>, object?>? asyncCallback, object? asyncContext, Type? type, AssetLoadFlag flags,
        EnginePriority? priority);
    public delegate HandleRef<AssetObject> FP_Load(string assetPath, Type? type, AssetLoadFlag flags);
    public delegate bool FP_IsSweepEnabled();
    public delegate void FP_EnableSweep(bool enable);
    /// <summary>
    /// With a span, a caller can ask about a slice of a longer text without allocating a string for
    /// it.
    /// </summary>
    public delegate bool FP_Exists(ReadOnlySpan<char> assetPath);
    public delegate bool FP_ValidateAsset(string assetPath);
    public delegate AssetBundle? FP_GetLoadedAssetBundle(ulong guid);
    public delegate (int, string) FP_GetAssetBundleStatus(ulong guid);
    public delegate (int, string?) FP_GetAssetBundleMetaFlagsWithName(ulong guid);
    public delegate bool FP_SetAssetBundleMetaFlags(ulong guid, int flags, int initGCGen);
    public delegate string? FP_InternAssetManifestPathString(ReadOnlySpan<char> assetPath);
    public delegate float FP_GetLoadingProgress(ID64 id);
    public delegate bool FP_CancelLoading(ID64 id);
    public delegate bool FP_Create();
    public delegate void FP_Destroy();
    public delegate bool FP_Close();
    public delegate void FP_Update();
    public delegate void FP_OnEditorGUI(Rect position);
    public delegate long FP_ClearBundleCachedFiles();
    public delegate int FP_Sweep(bool force);

    /// <summary>Gives a mask of the references that were taken, which <see cref="FP_UnrefBundle"/> wants back.</summary>
    public delegate int FP_RefBundle(ulong id, ulong[]? depIds, int flags, byte[]? depFlags, object? cue);
    public delegate bool FP_UnrefBundle(ulong id, ulong[]? depIds, int flags, byte[]? depFlags, int checkhash, object? cue);

    public delegate bool? FP_ItsTimeToABMStepFoward(ThreadPriority priority, int elapsedMS);
    public delegate bool? FP_ItsTimeToAsyncLoad(ThreadPriority priority, (int, int, int) time, string key, int type, Dataset.Value? customData);
    public delegate void FP_OnLoadRequestFinished(Dataset.Value? customData);

    /// <summary>An extra check of a bundle that could be collected.</summary>
    public delegate int CollectableCheck(DataCacheItem<AssetBundleManifest.BundleInfo, IPropertyTable> item, int answer);

    public static bool valid => Func_IsValid?.Invoke() ?? false;

    /// <summary>Whether the list of bundles has been read.</summary>
    public static bool loaded => Func_HasLoaded?.Invoke() ?? false;

    /// <summary>
    /// With empty slots, setting has no effect and reading gives false, so a value of true that was
    /// just set isn't read back.
    /// </summary>
    public static bool sweepEnabled
    {
        get => Func_IsSweepEnabled?.Invoke() ?? false;
        set => Func_EnableSweep?.Invoke(value);
    }

    public static void SetDebugMode(bool debug) => Func_SetDebugMode?.Invoke(debug);
    public static bool IsDebugMode() => Func_IsDebugMode?.Invoke() ?? false;
    public static string GetAssetBundleRootPath() => Func_GetAssetBundleRootPath?.Invoke() ?? "";
    /// <summary>
    /// Null both without a library and without a manifest; ReloadManifest takes either to mean that
    /// there is no main manifest to reload.
    /// </summary>
    public static AssetBundleManifest? GetAssetBundleManifest() => Func_GetAssetBundleManifest?.Invoke();
    /// <summary>
    /// Use the result and not the list passed in: with an empty slot the answer is null, even if a
    /// list was given, and that list stays untouched.
    /// </summary>
    public static List<string>? GetAllBundleIdList(List<string>? bundleList) => Func_GetAllBundleIdList?.Invoke(bundleList);
    /// <summary>
    /// An empty slot gives 0 and leaves the list as it was, so entries from an earlier call are
    /// still in it.
    /// </summary>
    public static int GetAssetBundleDependencies(string assetPath, List<string>? bundleList) =>
        Func_GetAssetBundleDependencies?.Invoke(assetPath, bundleList) ?? 0;
    /// <summary>
    /// The only fallback here is null, which keeps "no library" apart from 0, the answer for a
    /// bundle that must be downloaded first.
    /// </summary>
    public static int? GetAssetBundleUsablity(string bundleId) => Func_GetAssetBundleUsablity?.Invoke(bundleId);
    /// <summary>
    /// With an empty slot the checker isn't kept for later: it has to be set again once the library
    /// has filled the slot.
    /// </summary>
    public static CollectableCheck? SetExtraCheckBundleIsCollectableHandler(CollectableCheck? checker) =>
        Func_SetExtraCheckBundleIsCollectableHandler?.Invoke(checker);
    /// <summary>
    /// False from an empty slot means that the callback was not stored anywhere, so no notice will
    /// come.
    /// </summary>
    public static bool RegisterAssetMonitor(string path, Action<string>? notifyCallback) => Func_RegisterAssetMonitor?.Invoke(path, notifyCallback) ?? false;

    /// <summary>0 when the load can't begin; else the callback comes later.</summary>
    public static ID64 LoadAsync(
        string assetPath, Action<HandleRef<AssetObject>, object?>? asyncCallback, object? asyncContext, Type? type, AssetLoadFlag flags,
        EnginePriority? priority = null) =>
        Func_LoadAsync?.Invoke(assetPath, asyncCallback, asyncContext, type, flags, priority) ?? default;

    /// <summary>
    /// An empty slot gives a default handle and no exception, so the caller has to look at the
    /// handle before using the asset.
    /// </summary>
    public static HandleRef<AssetObject> Load(string assetPath, Type? type, AssetLoadFlag flags) => Func_Load?.Invoke(assetPath, type, flags) ?? default;
    public static bool Exists(ReadOnlySpan<char> assetPath) => Func_Exists?.Invoke(assetPath) ?? false;
    public static bool ValidateAsset(string assetPath) => Func_ValidateAsset?.Invoke(assetPath) ?? false;
    /// <summary>
    /// Falls back on -1, unlike the other numeric queries, so that a missing library can't be taken
    /// for a status of 0.
    /// </summary>
    public static int CheckAssetBundlesStatus(string assetPath) => Func_CheckAssetBundlesStatus?.Invoke(assetPath) ?? -1;
    public static (int x, int y) GetAssetLoadRequestCount() => Func_GetAssetLoadRequestCount?.Invoke() ?? default;
    public static float GetLoadingProgress(ID64 id) => Func_GetLoadingProgress?.Invoke(id) ?? 0;
    public static bool CancelLoading(ID64 id) => Func_CancelLoading?.Invoke(id) ?? false;
    public static void OnEditorGUI(Rect position) => Func_OnEditorGUI?.Invoke(position);
    public static long ClearBundleCachedFiles() => Func_ClearBundleCachedFiles?.Invoke() ?? 0;

    public static AssetBundle? GetLoadedAssetBundle(ulong guid) => Func_GetLoadedAssetBundle?.Invoke(guid);
    public static (AssetBundleManifest.BundleInfo?, int) GetAssetBundleRef(ulong guid) => Func_GetAssetBundleRef?.Invoke(guid) ?? default;
    public static (AssetBundleManifest.BundleInfo?, DataCacheItem<ulong, HandleRef<IRefable>>) GetAssetBundleCacheInfo(ulong guid) =>
        Func_GetAssetBundleCacheInfo?.Invoke(guid) ?? default;
    /// <summary>
    /// The fallback text is empty and not null, as the return type promises;
    /// GetAssetBundleMetaFlagsWithName below falls back on a null name instead.
    /// </summary>
    public static (int, string) GetAssetBundleStatus(ulong guid) => Func_GetAssetBundleStatus?.Invoke(guid) ?? (0, "");
    public static bool SetAssetBundleStatusFromJSON(ulong guid, JsonNode args) => Func_SetAssetBundleStatusFromJSON?.Invoke(guid, args) ?? false;
    public static JsonNode? GetAssetBundleStatusAsJSON(ulong guid) => Func_GetAssetBundleStatusAsJSON?.Invoke(guid);
    public static (int, string?) GetAssetBundleMetaFlagsWithName(ulong guid) => Func_GetAssetBundleMetaFlagsWithName?.Invoke(guid) ?? default;
    public static bool SetAssetBundleMetaFlags(ulong guid, int flags, int initGCGen) => Func_SetAssetBundleMetaFlags?.Invoke(guid, flags, initGCGen) ?? false;

    /// <summary>
    /// As with the collectable check, an empty slot drops the table and gives null; nothing is
    /// remembered here.
    /// </summary>
    public static BundleRefVTable? SetBundleRefVTable(BundleRefVTable? vtable) => Func_SetBundleRefVTable?.Invoke(vtable);
    /// <summary>
    /// An empty slot gives 0, a mask with no reference in it. Otherwise the caller must keep the
    /// mask for as long as it holds the references, since giving them back needs it.
    /// </summary>
    public static int RefBundle(ulong guid, ulong[]? depIds, int flags, byte[]? depFlags, object? cue) =>
        Func_RefBundle?.Invoke(guid, depIds, flags, depFlags, cue) ?? 0;
    public static bool UnrefBundle(ulong guid, ulong[]? depIds, int flags, byte[]? depFlags, int checkhash, object? cue) =>
        Func_UnrefBundle?.Invoke(guid, depIds, flags, depFlags, checkhash, cue) ?? false;

    // The life of the manager and of what lives with it, its sweeps, and the time that loading takes.

    public readonly record struct DependencyHook(string name, Action? ctor, Action? dtor);

    /// <summary>
    /// Made at the first use that finds its slot empty, so with all the counting slots filled no
    /// counter is created.
    /// </summary>
    static FPSCounter Counter => s_fpsCounter ??= new FPSCounter();
    /// <summary>
    /// Only a type that was found is kept. While the search gives null it is repeated at each
    /// access, so a library that can be found later is still picked up.
    /// </summary>
    static Type? BundleCache => s_bundleCacheType ??= Utils.FindType("Morvek.Pylonix.AssetBundleCache", Library);

    /// <summary>
    /// Each of the three readings falls back by itself. The local counter advances only while
    /// Func_Update is empty, so the slots for reading and for updating should be filled together.
    /// </summary>
    public static long loadingTimeMSPerFrame => Func_GetLoadingTimeMSPerFrame?.Invoke() ?? Counter.loadingTimeMSPerFrame;
    public static float fps => Func_GetFPS?.Invoke() ?? Counter.fps;
    public static float avgFps => Func_GetAvgFPS?.Invoke() ?? Counter.avgFps;

    /// <summary>Time from here to <see cref="EndLoading"/> counts as loading, not as a slow frame.</summary>
    public static bool BeginLoading() => Guarded(static () => Func_BeginLoading?.Invoke() ?? Counter.BeginLoading());
    /// <summary>
    /// Picks slot or counter at the moment of the call, as BeginLoading does. Both slots must
    /// therefore be filled together, outside a Begin/End pair, or the two calls reach different
    /// counters.
    /// </summary>
    public static bool EndLoading() => Guarded(static () => Func_EndLoading?.Invoke() ?? Counter.EndLoading());

    public static bool LoadManifest(string fullPath, bool removeDefaultBundleDependencies)
    {
        // The slot's answer is bool? here: null from an empty slot and false from a failed load
        // both differ from true and end the method before any state changes.
        if (Func_LoadManifest?.Invoke(fullPath, removeDefaultBundleDependencies) != true) return false;
        s_manifestSource = (fullPath, removeDefaultBundleDependencies);
        // Comes after the main manifest, and its outcome doesn't change the result: true speaks of
        // the main manifest alone.
        if (ScriptDataLoader.valid) ScriptDataLoader.sharedInstance!.LoadManifest();
        return true;
    }

    /// <summary>Looks for the manifests as at the start: an update may have brought one where there was only the installed one.</summary>
    public static bool ReloadManifest()
    {
        // The slot is called directly, since LoadManifest above would make ScriptDataLoader load
        // where a reload is wanted. Main has three values: null when there is no manifest or no
        // slot, else whether the reload worked.
        bool? main = GetAssetBundleManifest() == null ? null : Func_LoadManifest?.Invoke(s_manifestSource.fullPath, s_manifestSource.withoutDefaults);
        // Without a script loader a null main becomes false, because then nothing at all was
        // reloaded.
        if (!ScriptDataLoader.valid) return main ?? false;
        // The script loader reloads even after the main manifest failed. Main null and scripts
        // true give true; main false and scripts true give false.
        return ScriptDataLoader.sharedInstance!.ReloadManifest() & (main ?? true);
    }

    /// <summary>The manifest's own text of a path, so that many can share it.</summary>
    public static bool InternAssetManifestPathString(ReadOnlySpan<char> assetPath, out string? internedAssetPath)
    {
        // An empty path doesn't reach the slot. The out value is then null, and the method gives
        // false, as it does for a null or empty answer of the slot.
        internedAssetPath = assetPath.IsEmpty ? null : Func_InternAssetManifestPathString?.Invoke(assetPath);
        return !string.IsNullOrEmpty(internedAssetPath);
    }

    /// <summary>Registers what begins and ends with the manager.</summary>
    public static bool AddDependency(string? name, Action? ctor, Action? dtor)
    {
        if (string.IsNullOrEmpty(name)) return false;
        // An entry without actions is a mere question: true when the name is free, false when it
        // is taken, with no entry added and no error logged.
        bool isEmpty = ctor == null && dtor == null;
        // Names are compared exactly, with case. The first registration wins, and a second one
        // doesn't replace its actions.
        if (s_dependencyHooks.Exists(hook => hook.name == name))
        {
            if (!isEmpty) ULogFile.Shared.instance.LogError("[ABM]: Dependency item '{0}' is duplicated.", name);
            return false;
        }
        if (!isEmpty) s_dependencyHooks.Add(new DependencyHook(name, ctor, dtor));
        return true;
    }

    /// <summary>
    /// Removes the entries without calling a dtor. Called between Create and Destroy, it leaves
    /// what the ctors began without its end.
    /// </summary>
    public static int ClearDependencies()
    {
        int count = s_dependencyHooks.Count;
        s_dependencyHooks.Clear();
        return count;
    }

    public static void Create()
    {
        // The answer isn't looked at: hooks and script loader are started whether the slot gives
        // true, gives false or is empty.
        Func_Create?.Invoke();
        // Goes by index because a ctor may call AddDependency: the new hook lands at the end and
        // runs in this same loop, while a foreach would throw when the list changes.
        for (int i = 0; i < s_dependencyHooks.Count; i++)
            Run(s_dependencyHooks[i].ctor, "[ABM]: Execute dependency item's ctor: '{0}'.", s_dependencyHooks[i].name);
        ScriptDataLoader.Create();
    }

    public static void Destroy()
    {
        // Goes first because it was created last; the hooks and the manager are still there while
        // it ends.
        ScriptDataLoader.Destroy();
        // Of hooks A, B and C the dtors run as C, B, A, so that a hook can still use what was
        // registered before it. The entries stay in the list, and a new Create runs their ctors
        // again.
        for (int i = s_dependencyHooks.Count - 1; i >= 0; i--)
            Run(s_dependencyHooks[i].dtor, "[ABM]: Execute dependency item's dtor: '{0}'.", s_dependencyHooks[i].name);
        Func_Destroy?.Invoke();
    }

    /// <summary>
    /// Closes the script loader before the manager and reports only the manager's answer. Hooks
    /// aren't touched here; their dtors belong to Destroy.
    /// </summary>
    public static bool Close()
    {
        if (ScriptDataLoader.valid) ScriptDataLoader.sharedInstance!.Close();
        return Func_Close?.Invoke() ?? false;
    }

    /// <summary>Once a frame.</summary>
    public static void Update()
    {
        if (ScriptDataLoader.valid) ScriptDataLoader.sharedInstance!.Sweep(false);
        // One or the other: a filled slot takes over the measuring of frames, and the local
        // counter then stands still.
        if (Func_Update != null) Func_Update();
        else Counter.Update();
    }

    public static int Sweep(bool force)
    {
        // The flag is passed as an argument so that the lambda can be static and needs no closure.
        if (ScriptDataLoader.valid) Utils.PCall(static force => ScriptDataLoader.sharedInstance!.Sweep(force), force);
        // Each sweep has its own try, so that an exception from the plugins is logged and the
        // manager's sweep below still takes place.
        try
        {
            Func_SweepPlugins?.Invoke(force);
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
        }
        try
        {
            // Only this count is returned. A 0 may mean nothing swept, an empty slot or an
            // exception, which the log tells apart from the others.
            return Func_Sweep?.Invoke(force) ?? 0;
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            return 0;
        }
    }

    /// <summary>
    /// Sets a callback that gets a job, the path of a bundle and whether a synchronous load waits for it, and gives the path to read. It runs on
    /// worker threads.
    /// </summary>
    public static Func<WorkerTask, string, bool, string>? SetBundlePreloadTaskCallback(Func<WorkerTask, string, bool, string>? callback) =>
        Install(nameof(SetBundlePreloadTaskCallback), callback);
    /// <summary>
    /// The name of this method is also the name of the static method that is looked up in the
    /// library, through nameof. Renaming it here alone breaks the call.
    /// </summary>
    public static Action<WorkerTask>? SetMainThreadResumeFromTaskCallback(Action<WorkerTask>? callback) =>
        Install(nameof(SetMainThreadResumeFromTaskCallback), callback);
    public static Func<WorkerTask, int, bool>? SetMainThreadWaitTimeoutCallback(Func<WorkerTask, int, bool>? callback) =>
        Install(nameof(SetMainThreadWaitTimeoutCallback), callback);

    /// <summary>Functions that spread loading over frames. Gives how many were taken.</summary>
    public static int SetupFrameAsyncLoadSmootherHooks(
        Func<ThreadPriority, int, bool?>? funcItsTimeToABMStepFoward,
        Func<ThreadPriority, (int, int, int), string, int, Dataset.Value?, bool?>? funcItsTimeToAsyncLoad, Action<Dataset.Value?>? funcOnLoadRequestFinished)
    {
        int taken = 0;
        // Independent of the two hooks below: it counts even when they are missing, and a failed
        // setting just isn't counted.
        if (funcItsTimeToABMStepFoward != null
            && Utils.RflxSetValue("Morvek.Pylonix.AssetBundleManager", "_ItsTimeToABMStepFowardHook", funcItsTimeToABMStepFoward, Library))
            taken++;
        // A load hook without its finish hook, or the reverse, is refused before either is set.
        // With all three given and set the result is 3; with only the first it is 1.
        if (funcItsTimeToAsyncLoad == null || funcOnLoadRequestFinished == null || Utils.FindType("Morvek.Pylonix.BaseLoadReq", Library) is not { } request)
            return taken;
        if (Utils.RflxSetValue(request, "_ItsTimeToAsyncLoadHook", funcItsTimeToAsyncLoad)) taken++;
        if (Utils.RflxSetValue(request, "_OnLoadRequestFinished", funcOnLoadRequestFinished)) taken++;
        return taken;
    }

    /// <summary>Unloads unused assets, which is slow: for a while, further calls get the operation that is running already.</summary>
    public static AsyncOperation UnloadUnusedAssets()
    {
        // Begun in frame 1000 and still running, the operation is given again up to frame 1300, a
        // distance of 300. At 1301 a new one is begun, and so it is at once when the old one is
        // done.
        if (s_uuaAsyncOP is { isDone: false } && Time.frameCount - s_uuaAsyncOPStartFrame < UnloadWindow) return s_uuaAsyncOP;
        s_uuaAsyncOPStartFrame = Time.frameCount;
        s_uuaAsyncOP = Resources.UnloadUnusedAssets();
        if (UDebug.enabled)
        {
            // Copied for the lambda, which runs later: by then the field may hold the start of
            // another unload or 0.
            int start = s_uuaAsyncOPStartFrame;
            ULogFile.Shared.instance.Log("Resources.UnloadUnusedAssets begin... ({0})", start);
            s_uuaAsyncOP.completed +=
                _ => ULogFile.Shared.instance.Log("Resources.UnloadUnusedAssets done. ({0}/{1})", Time.frameCount - start, Time.frameCount);
        }
        return s_uuaAsyncOP;
    }

    public static AsyncOperation? GetUnloadUnusedAssetsOP()
    {
        // The pattern matches null as well as a finished operation. Either way, or after 301
        // frames, the fields are cleared, so the caller gets null or an operation that was still
        // running when checked.
        if (s_uuaAsyncOP is not { isDone: false } || Time.frameCount - s_uuaAsyncOPStartFrame >= UnloadWindow)
            (s_uuaAsyncOP, s_uuaAsyncOPStartFrame) = (null, 0);
        return s_uuaAsyncOP;
    }

    /// <summary>
    /// Finds nothing to call without the library's cache type and then gives null. A null callback
    /// is passed on like any other, and the cast turns a result of another type into null.
    /// </summary>
    static T? Install<T>(string operation, T? callback) where T : Delegate =>
        BundleCache == null ? null : Utils.RflxStaticCall(BundleCache, operation, [callback]) as T;

    static void Run(Action? action, string message, string name)
    {
        if (action == null) return;
        // Logged before the call, so that the log names the hook even if the action doesn't come
        // back.
        ULogFile.Shared.instance.Log(message, name);
        Utils.PCall(action);
    }

    /// <summary>
    /// For calls whose failure must not stop the loading around them: an exception is logged and
    /// turned into false, so the caller can't tell it from a plain refusal.
    /// </summary>
    static bool Guarded(Func<bool> call)
    {
        try
        {
            return call();
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            return false;
        }
    }
}
