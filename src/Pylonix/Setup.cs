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
        AssetBundleManager.InitAPI();
        AssetLoaderEx.SetupHooks();
        BindNativeLibrary();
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
}
