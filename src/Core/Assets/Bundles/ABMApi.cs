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
public static partial class ABMApi
{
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
    public delegate ID64 FP_LoadAsync(
        string assetPath, Action<HandleRef<AssetObject>, object?>? asyncCallback, object? asyncContext, Type? type, AssetLoadFlag flags, EnginePriority? priority);
    public delegate HandleRef<AssetObject> FP_Load(string assetPath, Type? type, AssetLoadFlag flags);
    public delegate bool FP_IsSweepEnabled();
    public delegate void FP_EnableSweep(bool enable);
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

    /// <summary>Says more of a bundle that could be collected.</summary>
    public delegate int CollectableCheck(DataCacheItem<AssetBundleManifest.BundleInfo, IPropertyTable> item, int answer);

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
    public static FP_Sweep? Func_Sweep, Func_SweepPlugins;
    public static FP_RefBundle? Func_RefBundle;
    public static FP_UnrefBundle? Func_UnrefBundle;
    public static FP_ItsTimeToABMStepFoward? Func_ItsTimeToABMStepFoward;
    public static FP_ItsTimeToAsyncLoad? Func_ItsTimeToAsyncLoad;
    public static FP_OnLoadRequestFinished? Func_OnLoadRequestFinished;

    public static bool valid => Func_IsValid?.Invoke() ?? false;

    /// <summary>Whether the list of bundles has been read.</summary>
    public static bool loaded => Func_HasLoaded?.Invoke() ?? false;

    public static bool sweepEnabled
    {
        get => Func_IsSweepEnabled?.Invoke() ?? false;
        set => Func_EnableSweep?.Invoke(value);
    }

    public static void SetDebugMode(bool debug) => Func_SetDebugMode?.Invoke(debug);
    public static bool IsDebugMode() => Func_IsDebugMode?.Invoke() ?? false;
    public static string GetAssetBundleRootPath() => Func_GetAssetBundleRootPath?.Invoke() ?? "";
    public static AssetBundleManifest? GetAssetBundleManifest() => Func_GetAssetBundleManifest?.Invoke();
    public static List<string>? GetAllBundleIdList(List<string>? bundleList) => Func_GetAllBundleIdList?.Invoke(bundleList);
    public static int GetAssetBundleDependencies(string assetPath, List<string>? bundleList) => Func_GetAssetBundleDependencies?.Invoke(assetPath, bundleList) ?? 0;
    public static int? GetAssetBundleUsablity(string bundleId) => Func_GetAssetBundleUsablity?.Invoke(bundleId);
    public static CollectableCheck? SetExtraCheckBundleIsCollectableHandler(CollectableCheck? checker) => Func_SetExtraCheckBundleIsCollectableHandler?.Invoke(checker);
    public static bool RegisterAssetMonitor(string path, Action<string>? notifyCallback) => Func_RegisterAssetMonitor?.Invoke(path, notifyCallback) ?? false;

    /// <summary>0 when the load can't begin; else the callback comes later.</summary>
    public static ID64 LoadAsync(
        string assetPath, Action<HandleRef<AssetObject>, object?>? asyncCallback, object? asyncContext, Type? type, AssetLoadFlag flags, EnginePriority? priority = null) =>
        Func_LoadAsync?.Invoke(assetPath, asyncCallback, asyncContext, type, flags, priority) ?? default;

    public static HandleRef<AssetObject> Load(string assetPath, Type? type, AssetLoadFlag flags) => Func_Load?.Invoke(assetPath, type, flags) ?? default;
    public static bool Exists(ReadOnlySpan<char> assetPath) => Func_Exists?.Invoke(assetPath) ?? false;
    public static bool ValidateAsset(string assetPath) => Func_ValidateAsset?.Invoke(assetPath) ?? false;
    public static int CheckAssetBundlesStatus(string assetPath) => Func_CheckAssetBundlesStatus?.Invoke(assetPath) ?? -1;
    public static (int x, int y) GetAssetLoadRequestCount() => Func_GetAssetLoadRequestCount?.Invoke() ?? default;
    public static float GetLoadingProgress(ID64 id) => Func_GetLoadingProgress?.Invoke(id) ?? 0;
    public static bool CancelLoading(ID64 id) => Func_CancelLoading?.Invoke(id) ?? false;
    public static void OnEditorGUI(Rect position) => Func_OnEditorGUI?.Invoke(position);
    public static long ClearBundleCachedFiles() => Func_ClearBundleCachedFiles?.Invoke() ?? 0;

    public static AssetBundle? GetLoadedAssetBundle(ulong guid) => Func_GetLoadedAssetBundle?.Invoke(guid);
    public static (AssetBundleManifest.BundleInfo?, int) GetAssetBundleRef(ulong guid) => Func_GetAssetBundleRef?.Invoke(guid) ?? default;
    public static (AssetBundleManifest.BundleInfo?, DataCacheItem<ulong, HandleRef<IRefable>>) GetAssetBundleCacheInfo(ulong guid) => Func_GetAssetBundleCacheInfo?.Invoke(guid) ?? default;
    public static (int, string) GetAssetBundleStatus(ulong guid) => Func_GetAssetBundleStatus?.Invoke(guid) ?? (0, "");
    public static bool SetAssetBundleStatusFromJSON(ulong guid, JsonNode args) => Func_SetAssetBundleStatusFromJSON?.Invoke(guid, args) ?? false;
    public static JsonNode? GetAssetBundleStatusAsJSON(ulong guid) => Func_GetAssetBundleStatusAsJSON?.Invoke(guid);
    public static (int, string?) GetAssetBundleMetaFlagsWithName(ulong guid) => Func_GetAssetBundleMetaFlagsWithName?.Invoke(guid) ?? default;
    public static bool SetAssetBundleMetaFlags(ulong guid, int flags, int initGCGen) => Func_SetAssetBundleMetaFlags?.Invoke(guid, flags, initGCGen) ?? false;

    public static BundleRefVTable? SetBundleRefVTable(BundleRefVTable? vtable) => Func_SetBundleRefVTable?.Invoke(vtable);
    public static int RefBundle(ulong guid, ulong[]? depIds, int flags, byte[]? depFlags, object? cue) => Func_RefBundle?.Invoke(guid, depIds, flags, depFlags, cue) ?? 0;
    public static bool UnrefBundle(ulong guid, ulong[]? depIds, int flags, byte[]? depFlags, int checkhash, object? cue) =>
        Func_UnrefBundle?.Invoke(guid, depIds, flags, depFlags, checkhash, cue) ?? false;
}
