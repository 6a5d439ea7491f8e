using System;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Pylonix;

/// <summary>Connects the bundle library with the layers below it and with the native library.</summary>
public static class Setup
{
    /// <summary>Creates no manager yet, and can be called again.</summary>
    public static void Initialize()
    {
        BuildConfig._Pylonix_Enabled = true;
        AssetBundleManager.InitAPI();
        AssetLoaderEx.SetupHooks();
        Gfx.MaterialsCache.InstallHook();
        Glue.Initialize();
    }

    /// <summary>Logs all loaded bundles when a file exists and can't be opened.</summary>
    internal static void OnLoadAssetBundleFailed(string path, bool fromMemory)
    {
        ULogFile.Shared.instance.LogError("Load AssetBundle from {0}: \"{1}\" failed!", fromMemory ? "memory" : "file", path);
        AssetLoader.Dump();
        ULogFile.Shared.instance.Log("GC TotalMemory: {0}", StringUtils.FormatMemorySize(GC.GetTotalMemory(false)));
    }
}
