using System;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Pylonix;

/// <summary>Connects the bundle library with the layers below it and with the native library.</summary>
public static class Setup
{
    /// <summary>Makes nothing yet, and can be called again.</summary>
    public static void Initialize()
    {
        BuildConfig._Pylonix_Enabled = true;
        BindManager();
        AssetLoaderEx.SetupHooks();
        BindNativeLibrary();
    }

    static AssetBundleManager Manager => AssetBundleManager.sharedInstance!;

    static void BindManager()
    {
        ABMApi.Func_IsValid = static () => AssetBundleManager.valid;
        ABMApi.Func_Create = static () => AssetBundleManager.Create() != null;
        ABMApi.Func_Destroy = AssetBundleManager.Destroy;
        ABMApi.Func_Close = static () => AssetBundleManager.valid && Manager.Close();
        ABMApi.Func_Update = static () => Manager.Update();
        ABMApi.Func_GetLoadingTimeMSPerFrame = static () => Manager.loadingTimeMSPerFrame;
        ABMApi.Func_GetFPS = static () => Manager.fps;
        ABMApi.Func_GetAvgFPS = static () => Manager.avgFps;
        ABMApi.Func_BeginLoading = static () => AssetBundleManager.valid && Manager.BeginLoading();
        ABMApi.Func_EndLoading = static () => AssetBundleManager.valid && Manager.EndLoading();
        ABMApi.Func_SetDebugMode = static isOn => AssetBundleManager.DebugMode = isOn;
        ABMApi.Func_IsDebugMode = static () => AssetBundleManager.DebugMode;
        ABMApi.Func_EnableSweep = static isOn => AssetBundleManager.sweepEnabled = isOn;
        ABMApi.Func_IsSweepEnabled = static () => AssetBundleManager.sweepEnabled;
        ABMApi.Func_Sweep = static force => AssetBundleManager.valid ? Manager.Sweep(force) : 0;
        ABMApi.Func_ClearBundleCachedFiles = AssetBundleManager.ClearBundleCachedFiles;
        BindLoading();
        BindQueries();
    }

    static void BindLoading()
    {
        ABMApi.Func_LoadManifest = static (path, withoutDefaults) => Manager.LoadManifest(path, withoutDefaults);
        ABMApi.Func_HasLoaded = static () => AssetBundleManager.valid && Manager.loaded;
        ABMApi.Func_Exists = static path => Manager.Exists(path);
        ABMApi.Func_Load = static (path, type, flags) => Manager.Load(path, type, flags);
        ABMApi.Func_LoadAsync = static (path, done, context, type, flags, priority) => Manager.LoadAsync(path, done, context, type, flags, priority);
        ABMApi.Func_GetLoadingProgress = static id => Manager.GetLoadingProgress(id);
        ABMApi.Func_CancelLoading = static id => Manager.CancelLoading(id);
        ABMApi.Func_GetAssetLoadRequestCount = static () => (Manager.curAssetLoadReqCount, Manager.curAssetLoadAsyncReqCount);
        ABMApi.Func_RefBundle = static (id, needed, flags, neededFlags, cue) => AssetBundleManager.valid ? Manager.RefBundle(id, needed, flags, neededFlags, cue) : 0;
        ABMApi.Func_UnrefBundle = static (id, needed, flags, neededFlags, hash, cue) => AssetBundleManager.valid && Manager.UnrefBundle(id, needed, flags, neededFlags, hash, cue);
        ABMApi.Func_SetBundleRefVTable = static table => Exchange(ref AssetBundleManager._BundleRefVTable, table);
        ABMApi.Func_SetExtraCheckBundleIsCollectableHandler = static check => Exchange(ref AssetBundleManager._ExtraCheckBundleIsCollectable, check);
    }

    static void BindQueries()
    {
        ABMApi.Func_GetAssetBundleManifest = static () => Manager.manifest;
        ABMApi.Func_GetAssetBundleRootPath = static () => Manager.rootPath;
        ABMApi.Func_GetAllBundleIdList = static paths => Manager.GetDependencies(paths);
        ABMApi.Func_GetAssetBundleDependencies = static (path, bundles) => Manager.GetDependencies(path, bundles);
        ABMApi.Func_InternAssetManifestPathString = static path => Manager.manifest?.InternAssetPathString(path);
        ABMApi.Func_GetAssetBundleMetaFlagsWithName = static id => Manager.GetAssetBundleMetaFlagsWithName(id);
        ABMApi.Func_SetAssetBundleMetaFlags = static (id, flags, generation) => Manager.SetAssetBundleMetaFlags(id, flags, generation);
        ABMApi.Func_GetAssetBundleRef = static id => Manager.GetAssetBundleRef(id);
        ABMApi.Func_GetAssetBundleCacheInfo = static id => Manager.GetAssetBundleCacheInfo(id);
        ABMApi.Func_GetAssetBundleStatus = static id => Manager.GetAssetBundleStatus(id);
        ABMApi.Func_GetAssetBundleStatusAsJSON = static id => Manager.GetAssetBundleStatusAsJSON(id);
        ABMApi.Func_SetAssetBundleStatusFromJSON = static (id, commands) => Manager.SetAssetBundleStatusFromJSON(id, commands);
        ABMApi.Func_GetLoadedAssetBundle = static id => Manager.GetLoadedAssetBundle(id);
        ABMApi.Func_ValidateAsset = static path => Manager.ValidateAsset(path);
        ABMApi.Func_CheckAssetBundlesStatus = static path => Manager.CheckAssetBundlesStatus(path);
    }

    /// <summary>Its classes lie in a layer above this one, and are found by their names. Without them bundles are read as they lie.</summary>
    static void BindNativeLibrary()
    {
        if (Table("AssetBundleUtil", "GetInterface") is [Func_ByRef<string, string, int, int, nint, nint, int> decode, ..]) Decompression.Decoder = decode;
        if (Table("OSMessageBox", "GetInterfaces") is [Func<string, string, uint, uint> show, ..]) DiskSpaceRequest.ShowMessageBox = show;
        if (Table("DiskSpaceRequireHandler", "GetInterfaces") is not [Func<string, long> free, ..]) return;
        DiskSpaceRequest.GetDiskFreeSpace = free;
        Utils.RflxStaticCall(Find("DiskSpaceRequireHandler"), "RegisterRequireDiskSpaceHook", [DiskSpaceRequest.Usage, new Func<int, nint, int>(DiskSpaceRequest.Answer)]);
    }

    static Type? Find(string type) => Utils.FindTypeInAssembly("Morvek.NativeCore." + type, EngineUtils.Assembly_Host_firstpass);

    static object[]? Table(string type, string operation) => Find(type) is { } bridge ? Utils.RflxStaticCall(bridge, operation) as object[] : null;

    /// <summary>A file that is there and cannot be opened is worth a look at all that is loaded.</summary>
    internal static void OnLoadAssetBundleFailed(string path, bool fromMemory)
    {
        ULogFile.Shared.instance.LogError("Load AssetBundle from {0}: \"{1}\" failed!", fromMemory ? "memory" : "file", path);
        AssetLoader.Dump();
        ULogFile.Shared.instance.Log("GC TotalMemory: {0}", StringUtils.FormatMemorySize(GC.GetTotalMemory(false)));
    }

    static T Exchange<T>(ref T slot, T value)
    {
        T previous = slot;
        slot = value;
        return previous;
    }
}
