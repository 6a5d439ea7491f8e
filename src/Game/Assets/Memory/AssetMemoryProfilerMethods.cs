using System;
using System.IO;
using Engine;
using Morvek.Base;
using Morvek.Gfx;
using PlumeGame;

namespace Morvek.Core;

/// <summary>
/// Keeps the memory of loaded assets within what the device can spare: when loads lead above it, assets that nobody uses go, the oldest first.
/// Main thread.
/// </summary>
public static partial class AssetMemoryProfilerMethods
{
    const string ProfileName = "RTProfileRecords.bin";
    const int Megabyte = 20, UnloadIntervalFrames = 1801;

    [Flags]
    public enum MemoryTypeMask { None = 0, Assets = 1, Scene = 2, RenderTextures = 4, All = -1 }

    static BinaryProfileRecords? s_profileRecords;
    static bool _inited, s_memoryControlEnabled = true;
    static int s_lastFrameUnloadUnusedAssets;

    public static bool enableUnloadUnusedAssetsInFullGC { get; set; }

    /// <summary>Control begins above the second figure and ends below the first.</summary>
    public static (int x, int y) maxAssetMemorySizeRangeInMB { get; internal set; }

    public static bool memoryControlEnabled
    {
        get => s_memoryControlEnabled;
        set
        {
            if (s_memoryControlEnabled == value) return;
            s_memoryControlEnabled = value && s_profileRecords != null;
            // What was charged is given back in any case: only new assets are left out.
            AssetMemoryRecord.profileObjectMethod = s_memoryControlEnabled ? ProfileObject : null;
            ULogFile.Shared.instance.Log("AssetMemoryProfilerMethods.memoryControlEnabled: {0}", s_memoryControlEnabled);
        }
    }

    public static long GetTotalSizeInMB() => (AssetMemoryRecordsManager.sharedInstance?.totalSize ?? 0) >> Megabyte;

    public static void Setup()
    {
        if (_inited) return;
        _inited = true;
        bool isCompact = SystemInfo.SupportsTextureFormat(TextureFormat.ASTC_4x4);
        maxAssetMemorySizeRangeInMB = GetBudget(SystemInfo.systemMemorySize, SystemInfo.graphicsMemorySize, isCompact);
        ULogFile.Shared.instance.Log(
            "AssetMemoryProfilerMethods:\n  systemMemorySize = {0}/MB\n  graphicsMemorySize = {1}/MB\n  maxAssetMemorySize = {2}~{3}/MB\n  ASTC-Supports = {4}",
            SystemInfo.systemMemorySize, SystemInfo.graphicsMemorySize, maxAssetMemorySizeRangeInMB.x, maxAssetMemorySizeRangeInMB.y, isCompact);
        AssetMemoryRecordsManager.sharedInstance!.onAssetLoaded += OnAssetLoaded;
        LoadProfile();
    }

    public static void SetLevel(MemoryTypeMask typeMask)
    {
        memoryControlEnabled = typeMask.HasFlag(MemoryTypeMask.Assets);
        SceneLoader.memoryTracingEnabled = typeMask.HasFlag(MemoryTypeMask.Scene);
        TraceableRenderTexture.memoryTracingEnabled = typeMask.HasFlag(MemoryTypeMask.RenderTextures);
    }

    public static MemoryTypeMask GetLevel() => (memoryControlEnabled ? MemoryTypeMask.Assets : 0) | (SceneLoader.memoryTracingEnabled ? MemoryTypeMask.Scene : 0)
        | (TraceableRenderTexture.memoryTracingEnabled ? MemoryTypeMask.RenderTextures : 0);

    /// <summary>Lets go of all that nobody uses.</summary>
    /// <param name="force">Twice: what the first round frees may have held more.</param>
    public static void FullGC(bool force)
    {
        if (!_inited) return;
        ULogFile.Shared.instance.Log("AssetMemoryProfilerMethods.FullGC");
        ReportMemoryStat();
        for (int round = force ? 2 : 1; round > 0; round--)
        {
            foreach (Action step in (ReadOnlySpan<Action>)
            [
                static () => PrefabLoader.Sweep(true, false), static () => UILoader.Sweep(true, false), static () => Effects?.Sweep(true, false),
                static () => Effects?.TrimUnusedPrefabPools(), PrefabLoader.TrimUnusedPrefabPools, UILoader.TrimUnusedPrefabPools,
                static () => AssetManager.sharedInstance?.Sweep(true), static () => AssetLoaderUpdater.SweepSFXCache(DataCacheSweepLevel.ForceCollect),
                static () => ABMApi.Sweep(true),
            ])
            {
                Utils.PCall(step);
            }
        }
        UnloadUnusedAssets(force);
        ReportMemoryStat();
    }

    /// <summary>A heavy operation: not too often, unless it must be.</summary>
    public static void UnloadUnusedAssets(bool force)
    {
        if (!enableUnloadUnusedAssetsInFullGC || ABMApi.GetUnloadUnusedAssetsOP() != null) return;
        if (!force && s_lastFrameUnloadUnusedAssets != 0 && Time.frameCount - s_lastFrameUnloadUnusedAssets < UnloadIntervalFrames) return;
        ABMApi.UnloadUnusedAssets();
        s_lastFrameUnloadUnusedAssets = Time.frameCount;
    }

    public static void ExportAPIs() => AssetMemoryProfilerMethodsAPI.API_ReportMemoryStat = ReportMemoryStat;

    /// <summary>Pictures take more on devices without compact formats.</summary>
    internal static (int, int) GetBudget(int systemMB, int graphicsMB, bool isCompact)
    {
        const int MostSystem = 2048, MostGraphics = 1024, Least = 256;
        int system = Math.Max(Math.Min(systemMB, MostSystem), Least), graphics = Math.Max(Math.Min(system, Math.Min(graphicsMB, MostGraphics)), Least);
        int middle = Math.Min(system * 50 / 100, graphics * 70 / 100), band = middle * 10 / 100;
        (int lower, int upper) = (middle - band, middle + band);
        return isCompact ? (lower, upper) : (lower * 10 / 8, upper * 10 / 8);
    }

    static VFXManager? Effects => VFXManager.valid ? VFXManager.sharedInstance : null;

    static void LoadProfile()
    {
        bool isBuiltin = false;
        if (StreamingAssetsLoader.LoadBytes(ProfileName, ref isBuiltin, fileIsMandatory: false) is not { Length: > 0 } file) return;
        try
        {
            Use(new BinaryProfileRecords(file));
            ULogFile.Shared.instance.Log("AssetMemoryProfilerMethods: load done. record count: {0}", s_profileRecords!.Count);
        }
        catch (InvalidDataException failure)
        {
            ULogFile.Shared.instance.LogError("'{0}' was refused: {1}. The memory of assets is not controlled.", ProfileName, failure.Message);
        }
    }

    /// <summary>From now on, loaded assets are charged with what the records say.</summary>
    internal static void Use(BinaryProfileRecords? records)
    {
        AssetMemoryRecordsManager.sharedInstance!.userData = s_profileRecords = records;
        AssetMemoryRecord.profileObjectMethod = records != null ? ProfileObject : null;
        AssetMemoryRecord.unprofileObjectMethod = records != null ? UnprofileObject : null;
    }
}
