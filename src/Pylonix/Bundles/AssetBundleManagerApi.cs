/*
 * Connects the slots of ABMApi to the bundle manager, so that code which knows only those slots
 * can reach it. Fill sets the general slots itself and leaves loading, references and queries to
 * three helpers; until it has run, the slots lack these functions. The delegates capture nothing
 * and look the manager up at each call, so they need no refilling when it ends or is made anew.
 * Where a manager is missing, the null-conditional call is skipped and the value after ?? is the
 * answer.
 */
using Morvek.Core;

namespace Morvek.Pylonix;

/// <summary>
/// The manager as the layers below it see it: the functions for the slots of <see cref="ABMApi"/>. Without a manager each answers as if there were no
/// bundles.
/// </summary>
static class AssetBundleManagerApi
{
    /// <summary>Made now if it is not there yet; null after its end.</summary>
    static AssetBundleManager? Manager => AssetBundleManager.sharedInstance;
    /// <summary>
    /// Asks valid first, because reading sharedInstance would make a manager. Meant for calls that
    /// make sense only on one that is already there, such as closing or releasing.
    /// </summary>
    static AssetBundleManager? Existing => AssetBundleManager.valid ? AssetBundleManager.sharedInstance : null;

    internal static void Fill()
    {
        ABMApi.Func_IsValid = static () => AssetBundleManager.valid;
        ABMApi.Func_Create = static () => AssetBundleManager.Create() != null;
        // Bound straight to the static method: going through Manager could make a manager only to
        // end it.
        ABMApi.Func_Destroy = AssetBundleManager.Destroy;
        ABMApi.Func_Close = static () => Existing?.Close() ?? false;
        // Goes through Manager, so the first update can bring the manager into being; after its
        // end the call does nothing.
        ABMApi.Func_Update = static () => Manager?.Update();
        ABMApi.Func_GetLoadingTimeMSPerFrame = static () => Manager?.loadingTimeMSPerFrame ?? 0;
        ABMApi.Func_GetFPS = static () => Manager?.fps ?? 0;
        ABMApi.Func_GetAvgFPS = static () => Manager?.avgFps ?? 0;
        ABMApi.Func_BeginLoading = static () => Existing?.BeginLoading() ?? false;
        ABMApi.Func_EndLoading = static () => Existing?.EndLoading() ?? false;
        // Debug mode and the sweep switch are static, so they can be set and read before a manager
        // exists.
        ABMApi.Func_SetDebugMode = static isOn => AssetBundleManager.DebugMode = isOn;
        ABMApi.Func_IsDebugMode = static () => AssetBundleManager.DebugMode;
        ABMApi.Func_EnableSweep = static isOn => AssetBundleManager.sweepEnabled = isOn;
        ABMApi.Func_IsSweepEnabled = static () => AssetBundleManager.sweepEnabled;
        ABMApi.Func_Sweep = static force => Manager?.Sweep(force) ?? 0;
        ABMApi.Func_ClearBundleCachedFiles = AssetBundleManager.ClearBundleCachedFiles;
        ABMApi.Func_OnEditorGUI = static _ => { };
        BindLoading();
        BindReferences();
        BindQueries();
    }

    static void BindLoading()
    {
        ABMApi.Func_LoadManifest = static (path, withoutDefaults) => Manager?.LoadManifest(path, withoutDefaults) ?? false;
        ABMApi.Func_HasLoaded = static () => Existing?.loaded ?? false;
        ABMApi.Func_Exists = static path => Manager?.Exists(path) ?? false;
        ABMApi.Func_Load = static (path, type, flags) => Manager?.Load(path, type, flags) ?? default;
        // Without a manager the call is skipped as a whole: the caller gets the default value and
        // done is never called.
        ABMApi.Func_LoadAsync =
            static (path, done, context, type, flags, priority) => Manager?.LoadAsync(path, done, context, type, flags, priority) ?? default;
        ABMApi.Func_GetLoadingProgress = static id => Manager?.GetLoadingProgress(id) ?? 0;
        ABMApi.Func_CancelLoading = static id => Manager?.CancelLoading(id) ?? false;
        // The pattern reads Manager once, so both counts come from the same instance.
        ABMApi.Func_GetAssetLoadRequestCount =
            static () => Manager is { } manager ? (manager.curAssetLoadReqCount, manager.curAssetLoadAsyncReqCount) : default;
    }

    static void BindReferences()
    {
        // Uses Existing, so a reference taken or given back after the manager's end gets 0 or
        // false and does not start a new one.
        ABMApi.Func_RefBundle = static (id, needed, flags, neededFlags, cue) => Existing?.RefBundle(id, needed, flags, neededFlags, cue) ?? 0;
        ABMApi.Func_UnrefBundle =
            static (id, needed, flags, neededFlags, hash, cue) => Existing?.UnrefBundle(id, needed, flags, neededFlags, hash, cue) ?? false;
        // Returns the table that was set before, so a caller can put it back later. The field is
        // static and needs no manager.
        ABMApi.Func_SetBundleRefVTable = static table => Exchange(ref AssetBundleManager._BundleRefVTable, table);
        ABMApi.Func_SetExtraCheckBundleIsCollectableHandler = static check => Exchange(ref AssetBundleManager._ExtraCheckBundleIsCollectable, check);
    }

    static void BindQueries()
    {
        ABMApi.Func_GetAssetBundleManifest = static () => Manager?.manifest;
        // An empty string stands in both for a missing manager and for a root path that is null.
        ABMApi.Func_GetAssetBundleRootPath = static () => Manager?.rootPath ?? "";
        ABMApi.Func_GetAllBundleIdList = static paths => Manager?.GetDependencies(paths);
        ABMApi.Func_GetAssetBundleDependencies = static (path, bundles) => Manager?.GetDependencies(path, bundles) ?? 0;
        // Null when either the manager or its manifest is missing.
        ABMApi.Func_InternAssetManifestPathString = static path => Manager?.manifest?.InternAssetPathString(path);
        ABMApi.Func_GetAssetBundleMetaFlagsWithName = static id => Manager?.GetAssetBundleMetaFlagsWithName(id) ?? default;
        ABMApi.Func_SetAssetBundleMetaFlags = static (id, flags, generation) => Manager?.SetAssetBundleMetaFlags(id, flags, generation) ?? false;
        ABMApi.Func_GetAssetBundleRef = static id => Manager?.GetAssetBundleRef(id) ?? default;
        ABMApi.Func_GetAssetBundleCacheInfo = static id => Manager?.GetAssetBundleCacheInfo(id) ?? default;
        ABMApi.Func_GetAssetBundleStatus = static id => Manager?.GetAssetBundleStatus(id) ?? (0, "");
        ABMApi.Func_GetAssetBundleStatusAsJSON = static id => Manager?.GetAssetBundleStatusAsJSON(id);
        ABMApi.Func_SetAssetBundleStatusFromJSON = static (id, commands) => Manager?.SetAssetBundleStatusFromJSON(id, commands) ?? false;
        ABMApi.Func_GetLoadedAssetBundle = static id => Manager?.GetLoadedAssetBundle(id);
        ABMApi.Func_ValidateAsset = static path => Manager?.ValidateAsset(path) ?? false;
        ABMApi.Func_CheckAssetBundlesStatus = static path => Manager?.CheckAssetBundlesStatus(path) ?? -1;
        // Nothing is registered: files of bundles do not change while the game runs.
        ABMApi.Func_RegisterAssetMonitor = static (_, _) => false;
    }

    /// <summary>
    /// Keeps the old value before overwriting it. With A in the slot, passing B returns A and
    /// leaves B; passing A again returns B and restores the first state.
    /// </summary>
    static T Exchange<T>(ref T slot, T value)
    {
        T previous = slot;
        slot = value;
        return previous;
    }
}
