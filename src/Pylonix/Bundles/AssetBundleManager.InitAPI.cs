/*
 * Binds the manager's work to the delegate slots of ABMApi, through which other code calls it
 * without naming this class. InitAPI fills the slots for lifetime, timing and switches, then runs
 * the three Bind methods for loads, references and queries. The lambdas look up the manager when
 * they are called, not when they are bound, so the slots can be filled before there is one.
 * Without a manager a slot gives a neutral answer, mostly zero, false, null or an empty handle.
 */
using Morvek.Core;

namespace Morvek.Pylonix;

// The manager as the layers below it see it.
partial class AssetBundleManager
{
    /// <summary>
    /// Fills the slots of <see cref="ABMApi"/>. Some of them make the manager when it is not there yet; after its end each answers as if there were no
    /// bundles.
    /// </summary>
    public static void InitAPI()
    {
        ABMApi.Func_IsValid = static () => valid;
        ABMApi.Func_Create = static () => Create() != null;
        ABMApi.Func_Destroy = Destroy;
        // Where valid comes first, a false one ends the test and sharedInstance is not read; this
        // is what makes the "!" hold.
        ABMApi.Func_Close = static () => valid && sharedInstance!.Close();
        ABMApi.Func_Update = static () => sharedInstance?.Update();
        ABMApi.Func_GetLoadingTimeMSPerFrame = static () => sharedInstance?.loadingTimeMSPerFrame ?? 0;
        ABMApi.Func_GetFPS = static () => sharedInstance?.fps ?? 0;
        ABMApi.Func_GetAvgFPS = static () => sharedInstance?.avgFps ?? 0;
        ABMApi.Func_BeginLoading = static () => valid && sharedInstance!.BeginLoading();
        ABMApi.Func_EndLoading = static () => valid && sharedInstance!.EndLoading();
        // Debug mode and sweeping are static switches: they can be set before a manager exists.
        ABMApi.Func_SetDebugMode = static isOn => DebugMode = isOn;
        ABMApi.Func_IsDebugMode = static () => DebugMode;
        ABMApi.Func_EnableSweep = static isOn => sweepEnabled = isOn;
        ABMApi.Func_IsSweepEnabled = static () => sweepEnabled;
        ABMApi.Func_Sweep = static force => sharedInstance?.Sweep(force) ?? 0;
        ABMApi.Func_ClearBundleCachedFiles = ClearBundleCachedFiles;
        // Filled with an empty body, so a call has no effect.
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
        // 0 without a manager, but -1 from a manager that has no load for the id.
        ABMApi.Func_GetLoadingProgress = static id => sharedInstance?.GetLoadingProgress(id) ?? 0;
        ABMApi.Func_CancelLoading = static id => sharedInstance?.CancelLoading(id) ?? false;
        // The manager is read once, so both counts come from the same one: waiting loads first,
        // then background loads.
        ABMApi.Func_GetAssetLoadRequestCount = static () => sharedInstance is { } manager ? (manager.curAssetLoadReqCount, manager.curAssetLoadAsyncReqCount) : default;
    }

    static void BindReferences()
    {
        // The mask must be kept and given back as the hash of UnrefBundle. The bundle is bit 0 and
        // dependency i is bit i + 1: with the bundle and its second dependency found, it is 1 + 4
        // = 5.
        ABMApi.Func_RefBundle = static (id, needed, flags, neededFlags, cue) => valid ? sharedInstance!.RefBundle(id, needed, flags, neededFlags, cue) : 0;
        ABMApi.Func_UnrefBundle = static (id, needed, flags, neededFlags, hash, cue) => valid && sharedInstance!.UnrefBundle(id, needed, flags, neededFlags, hash, cue);
        // The caller gets the table that was set before, and can put it back or call on to it.
        ABMApi.Func_SetBundleRefVTable = static table => Exchange(ref _BundleRefVTable, table);
        ABMApi.Func_SetExtraCheckBundleIsCollectableHandler = static check => Exchange(ref _ExtraCheckBundleIsCollectable, check);
    }

    static void BindQueries()
    {
        ABMApi.Func_GetAssetBundleManifest = static () => sharedInstance?.manifest;
        ABMApi.Func_GetAssetBundleRootPath = static () => sharedInstance?.rootPath ?? "";
        ABMApi.Func_GetAllBundleIdList = static paths => sharedInstance?.GetDependencies(paths);
        // Without a manager the caller's list is not cleared; the 0 tells that its content is no
        // answer.
        ABMApi.Func_GetAssetBundleDependencies = static (path, bundles) => sharedInstance?.GetDependencies(path, bundles) ?? 0;
        ABMApi.Func_InternAssetManifestPathString = static path => sharedInstance?.manifest?.InternAssetPathString(path);
        ABMApi.Func_GetAssetBundleMetaFlagsWithName = static id => sharedInstance?.GetAssetBundleMetaFlagsWithName(id) ?? default;
        ABMApi.Func_SetAssetBundleMetaFlags = static (id, flags, generation) => sharedInstance?.SetAssetBundleMetaFlags(id, flags, generation) ?? false;
        ABMApi.Func_GetAssetBundleRef = static id => sharedInstance?.GetAssetBundleRef(id) ?? default;
        ABMApi.Func_GetAssetBundleCacheInfo = static id => sharedInstance?.GetAssetBundleCacheInfo(id) ?? default;
        // A manager answers for an unknown bundle with the Invalid status and its name; the empty
        // text comes from here.
        ABMApi.Func_GetAssetBundleStatus = static id => sharedInstance?.GetAssetBundleStatus(id) ?? (0, "");
        ABMApi.Func_GetAssetBundleStatusAsJSON = static id => sharedInstance?.GetAssetBundleStatusAsJSON(id);
        ABMApi.Func_SetAssetBundleStatusFromJSON = static (id, commands) => sharedInstance?.SetAssetBundleStatusFromJSON(id, commands) ?? false;
        ABMApi.Func_GetLoadedAssetBundle = static id => sharedInstance?.GetLoadedAssetBundle(id);
        ABMApi.Func_ValidateAsset = static path => sharedInstance?.ValidateAsset(path) ?? false;
        // -1 is also the answer for an asset that the manifest does not know.
        ABMApi.Func_CheckAssetBundlesStatus = static path => sharedInstance?.CheckAssetBundlesStatus(path) ?? -1;
        // Nothing is registered: files of bundles do not change while the game runs.
        ABMApi.Func_RegisterAssetMonitor = static (_, _) => false;
    }

    /// <summary>
    /// Takes the slot by reference, so one method serves static fields of different types; the old
    /// value must be read before the write.
    /// </summary>
    static T Exchange<T>(ref T slot, T value)
    {
        T previous = slot;
        slot = value;
        return previous;
    }
}
