/*
 * Setup works out a budget from the device's memory, listens for loaded assets and reads the size
 * records, which Use connects to the asset records as charging and discharging hooks. Each load
 * that ProfileObject knows raises the total in AssetMemoryRecordsManager; OnAssetLoaded then posts
 * a pass, and Control removes candidates when the total is above the budget. FullGC is the
 * stronger step, taken by Control when that was not enough. The static fields are shared by all of
 * this without locks. DescribeMemory gives the figures as text.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Text;
using Engine;
using Morvek.Base;
using Morvek.Gfx;
using PlumeGame;

namespace Morvek.Core;

/// <summary>
/// Keeps the memory of loaded assets within what the device can spare: when loads lead above it, assets that nobody uses go, the oldest first.
/// Main thread.
/// </summary>
public static class AssetMemoryProfilerMethods
{
    const string ProfileName = "RTProfileRecords.bin";
    /// <summary>
    /// Megabyte is a shift, not a size: bytes &gt;&gt; 20 gives whole megabytes. The interval is
    /// about 30 seconds at 60 frames per second.
    /// </summary>
    const int Megabyte = 20, UnloadIntervalFrames = 1801;
    /// <summary>
    /// Marks data that ProfileObject filled in, so that UnprofileObject takes back only what was
    /// charged there.
    /// </summary>
    const short Measured = 2;

    static BinaryProfileRecords? s_profileRecords;
    static bool s_inited, s_memoryControlEnabled = true, s_isPassPosted;
    /// <summary>
    /// 0 means that nothing was unloaded yet, which lets the first call through at any frame.
    /// </summary>
    static int s_lastFrameUnloadUnusedAssets;

    [Flags]
    public enum MemoryTypeMask { None = 0, Assets = 1, Scene = 2, RenderTextures = 4, All = -1 }

    /// <summary>
    /// Starts as false. Until it is set, UnloadUnusedAssets does nothing, even when forced or
    /// called from Control.
    /// </summary>
    public static bool enableUnloadUnusedAssetsInFullGC { get; set; }

    /// <summary>Control begins above the second figure and ends below the first.</summary>
    public static (int x, int y) maxAssetMemorySizeRangeInMB { get; internal set; }

    public static bool memoryControlEnabled
    {
        get => s_memoryControlEnabled;
        set
        {
            if (s_memoryControlEnabled == value) return;
            // Control cannot be switched on from off without records, as there would be no sizes
            // to go by; the log below tells the state that came of it.
            s_memoryControlEnabled = value && s_profileRecords != null;
            // What was charged is given back in any case: only new assets are left out.
            AssetMemoryRecord.profileObjectMethod = s_memoryControlEnabled ? ProfileObject : null;
            ULogFile.Shared.instance.Log("AssetMemoryProfilerMethods.memoryControlEnabled: {0}", s_memoryControlEnabled);
        }
    }

    /// <summary>"" for a number that the measured assets do not have.</summary>
    public static string AssetRefIdToAssetPath(int id) => s_profileRecords?.GetPath(id) ?? "";
    /// <summary>The same by the number of a record, which are the lower 32 bits of the id.</summary>
    public static string GetAssetPathFromRecordId(ulong id) => (uint)id < s_profileRecords?.Count ? s_profileRecords.GetPath((int)id) : "";

    /// <summary>
    /// Rounds down: with an upper limit of 787, a total of 787.9 MB counts as 787 and does not
    /// start a pass.
    /// </summary>
    public static long GetTotalSizeInMB() => (AssetMemoryRecordsManager.sharedInstance?.totalSize ?? 0) >> Megabyte;

    public static void Setup()
    {
        // A second call would subscribe OnAssetLoaded twice and read the records again.
        if (s_inited) return;
        s_inited = true;
        bool isCompact = SystemInfo.SupportsTextureFormat(TextureFormat.ASTC_4x4);
        maxAssetMemorySizeRangeInMB = GetBudget(SystemInfo.systemMemorySize, SystemInfo.graphicsMemorySize, isCompact);
        ULogFile.Shared.instance.Log(
            "AssetMemoryProfilerMethods:\n  systemMemorySize = {0}/MB\n  graphicsMemorySize = {1}/MB\n  maxAssetMemorySize = {2}~{3}/MB\n  ASTC-Supports = {4}",
            SystemInfo.systemMemorySize, SystemInfo.graphicsMemorySize, maxAssetMemorySizeRangeInMB.x, maxAssetMemorySizeRangeInMB.y, isCompact);
        AssetMemoryRecordsManager.sharedInstance!.onAssetLoaded += OnAssetLoaded;
        LoadProfile();
    }

    /// <summary>
    /// Sets all three switches, so a bit left out turns its part off: Assets | RenderTextures stops
    /// the tracing of scenes.
    /// </summary>
    public static void SetLevel(MemoryTypeMask typeMask)
    {
        memoryControlEnabled = typeMask.HasFlag(MemoryTypeMask.Assets);
        SceneLoader.memoryTracingEnabled = typeMask.HasFlag(MemoryTypeMask.Scene);
        TraceableRenderTexture.memoryTracingEnabled = typeMask.HasFlag(MemoryTypeMask.RenderTextures);
    }

    /// <summary>
    /// Tells the actual state, which may lack the Assets bit that SetLevel was given. With
    /// everything on the result is 7, not All (-1), so test the bits instead of comparing with All.
    /// </summary>
    public static MemoryTypeMask GetLevel() =>
        (memoryControlEnabled ? MemoryTypeMask.Assets : 0) | (SceneLoader.memoryTracingEnabled ? MemoryTypeMask.Scene : 0)
        | (TraceableRenderTexture.memoryTracingEnabled ? MemoryTypeMask.RenderTextures : 0);

    /// <summary>Lets go of all that nobody uses.</summary>
    /// <param name="force">Twice: what the first round frees may have held more.</param>
    public static void FullGC(bool force)
    {
        if (!s_inited) return;
        ULogFile.Shared.instance.Log("AssetMemoryProfilerMethods.FullGC");
        ReportMemoryStat();
        for (int round = force ? 2 : 1; round > 0; round--)
        {
            // The order matters: pools let go of instances and templates first, so that the assets
            // behind them are unused when AssetManager sweeps, and bundles come last, after the
            // assets taken from them.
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
        // Holds for forced calls too: a second operation is not started while one is under way.
        if (!enableUnloadUnusedAssetsInFullGC || ABMApi.GetUnloadUnusedAssetsOP() != null) return;
        // After an unload at frame 100, unforced calls are turned away up to frame 1900 and pass
        // again from 1901.
        if (!force && s_lastFrameUnloadUnusedAssets != 0 && Time.frameCount - s_lastFrameUnloadUnusedAssets < UnloadIntervalFrames) return;
        ABMApi.UnloadUnusedAssets();
        s_lastFrameUnloadUnusedAssets = Time.frameCount;
    }

    public static void ExportAPIs() => AssetMemoryProfilerMethodsAPI.API_ReportMemoryStat = ReportMemoryStat;

    /// <summary>Pictures take more on devices without compact formats.</summary>
    internal static (int, int) GetBudget(int systemMB, int graphicsMB, bool isCompact)
    {
        const int MostSystem = 2048, MostGraphics = 1024, Least = 256;
        // Graphics memory is also capped by the system figure, and neither falls below 256. With
        // 4096 MB of system and 2048 MB of graphics memory, these become 2048 and 1024.
        int system = Math.Max(Math.Min(systemMB, MostSystem), Least), graphics = Math.Max(Math.Min(system, Math.Min(graphicsMB, MostGraphics)), Least);
        // The lesser of half the system and 70% of the graphics memory, with 10% to each side.
        // 2048 and 1024 give 1024 and 716, so the middle is 716, the band 71 and the range
        // 645~787.
        int middle = Math.Min(system * 50 / 100, graphics * 70 / 100), band = middle * 10 / 100;
        (int lower, int upper) = (middle - band, middle + band);
        // Without compact formats the limits grow by a quarter: 645~787 becomes 806~983.
        return isCompact ? (lower, upper) : (lower * 10 / 8, upper * 10 / 8);
    }

    /// <summary>
    /// Null without a valid manager; the callers here skip effects in that case.
    /// </summary>
    static VFXManager? Effects => VFXManager.valid ? VFXManager.sharedInstance : null;

    static void LoadProfile()
    {
        bool isBuiltin = false;
        // The records are optional: with no file, or an empty one, no hooks are set and assets are
        // not charged.
        if (StreamingAssetsLoader.LoadBytes(ProfileName, ref isBuiltin, fileIsMandatory: false) is not { Length: > 0 } file) return;
        try
        {
            // The records are read in full before Use is called, so a refused file leaves the
            // hooks and s_profileRecords untouched.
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
        // Charges are kept as record numbers, so do not swap the records while assets charged with
        // the old ones are still loaded: their numbers would point to other entries.
        AssetMemoryRecordsManager.sharedInstance!.userData = s_profileRecords = records;
        AssetMemoryRecord.profileObjectMethod = records != null ? ProfileObject : null;
        AssetMemoryRecord.unprofileObjectMethod = records != null ? UnprofileObject : null;
    }

    /// <summary>An asset or a template that could go.</summary>
    readonly record struct Candidate(SpawnPool? pool, string key, int generation, float weight, long size) : IComparable<Candidate>
    {
        /// <summary>
        /// A negative result means that this one goes earlier. Generation counts upwards, but
        /// weight and size are compared the other way round, so at equal generation the heavier
        /// goes first, and at equal weight the larger.
        /// </summary>
        public int CompareTo(Candidate other)
        {
            int order = generation.CompareTo(other.generation);
            if (order == 0) order = other.weight.CompareTo(weight);
            return order != 0 ? order : other.size.CompareTo(size);
        }

        /// <summary>
        /// A null pool marks an asset of AssetManager, otherwise key names a template. After "is
        /// null" has failed, "!= null" can only be false through an overloaded operator; such a
        /// pool removes nothing.
        /// </summary>
        internal bool Remove() => pool is null ? AssetManager.sharedInstance!.Remove(key) : pool != null && pool.RemoveUnusedPool(key);
    }

    /// <summary>Many loads are looked at together, when a frame has time.</summary>
    static void OnAssetLoaded(AssetObject asset)
    {
        // The flag joins all loads up to the next pass into one, whatever their number.
        if (s_isPassPosted || !memoryControlEnabled) return;
        s_isPassPosted = true;
        DeferredActionQueue.PostSmoothAction(static () =>
        {
            s_isPassPosted = false;
            // Asked again, since control may have been switched off between the posting and the
            // pass.
            if (memoryControlEnabled) Control();
        }, 0, DeferredActionQueue.DefaultSmoothTime, DeferredActionQueue.UpdateType.LateUpdate);
    }

    internal static void Control()
    {
        (int lower, int upper) = maxAssetMemorySizeRangeInMB;
        // Between the two limits nothing happens: with 645~787, a pass begins at 788 and removes
        // until the total is 644 or less, or the candidates run out.
        if (GetTotalSizeInMB() <= upper) return;
        using var region = new FunctionCallStackScope(0);
        ULogFile.Shared.instance.Log("Auto asset memory control: {0}~{1}/MB", GetTotalSizeInMB(), upper);
        List<Candidate> candidates = [];
        AddAssets(candidates);
        foreach (SpawnPool? pool in (ReadOnlySpan<SpawnPool?>)[PrefabLoader.pool, Effects?.pool, UILoader.pool]) AddTemplates(candidates, pool);
        // Assets and templates share one order, so a template of a low generation goes before an
        // asset of a higher one.
        candidates.Sort();
        int removed = 0;
        foreach (Candidate candidate in candidates)
        {
            if (candidate.Remove()) removed++;
            if (GetTotalSizeInMB() < lower) break;
        }
        // Bundles are swept after the removals, when those that only the removed assets needed can
        // be let go.
        if (removed > 0) ABMApi.Sweep(true);
        // Still above the upper limit: one round over all caches. Otherwise a plain unload is
        // enough, and only if something was removed.
        if (GetTotalSizeInMB() > upper) FullGC(false);
        else if (removed > 0) UnloadUnusedAssets(false);
        if (GetTotalSizeInMB() <= upper) return;
        ULogFile.Shared.instance.Log("Too much asset memory has been used: {0}/MB, allow: {1}~{2}/MB", GetTotalSizeInMB(), lower, upper);
    }

    static void AddAssets(List<Candidate> candidates)
    {
        if (!AssetManager.valid) return;
        List<DataCacheItem<string, HandleRef<AssetObject>>> assets = [];
        AssetManager.sharedInstance!.GetAllCollectableAssets(assets);
        foreach (DataCacheItem<string, HandleRef<AssetObject>> item in assets)
        {
            HandleRef<AssetObject> handle = item.value;
            // The pattern also drops handles whose asset is gone, as refvalue is then null.
            if (handle.refvalue is { isManaged: true } record)
                candidates.Add(new Candidate(null, record.managerKey, item.generation, item.collectableWeight, record.memoryUsedSize));
        }
    }

    /// <summary>
    /// Offers templates without users. One without an asset counts as size 0 and so comes last
    /// among equals.
    /// </summary>
    static void AddTemplates(List<Candidate> candidates, SpawnPool? pool)
    {
        if (pool == null) return;
        List<DataCacheItem<Transform, PrefabPool>> templates = [];
        pool.GetAllUnusedPrefabPools(templates);
        foreach (DataCacheItem<Transform, PrefabPool> item in templates)
            candidates.Add(new Candidate(pool, item.value.prefabName, item.generation, item.collectableWeight, item.value.asset?.memoryUsedSize ?? 0));
    }

    /// <summary>Charges an asset and what comes along; each of them counts once, however many bring it.</summary>
    static (int, AssetMemoryRecord.Data) ProfileObject(string assetPath, EngineObject? obj)
    {
        if (s_profileRecords is not { } records || records.Find(assetPath) is not (>= 0 and int record)) return default;
        AssetMemoryRecordsManager table = AssetMemoryRecordsManager.sharedInstance!;
        // The returned size includes the dependencies: 10 MB with needs of 4 and 2 gives 16. Two
        // assets that share a dependency both include it, so adding up their sizes can exceed the
        // table's total.
        int total = records.GetMemorySize(record);
        table.AddRef((ulong)record, obj, AssetPaths.ClassifyAsset(assetPath), total);
        for (int i = 0; i < records.GetDependencyCount(record); i++)
        {
            if (records.GetDependency(record, i) is not (>= 0 and int needed)) continue;
            total += records.GetMemorySize(needed);
            table.AddRef((ulong)needed, null, AssetType.Unknown, records.GetMemorySize(needed));
        }
        // p_deps carries the record number to UnprofileObject, which looks the dependencies up
        // again from it.
        return (record, new AssetMemoryRecord.Data { type = Measured, subtype = 1, size = total, p_deps = record });
    }

    static bool UnprofileObject(AssetMemoryRecordsManager table, AssetMemoryRecord.Data data)
    {
        // Data without the mark was never charged here; false says that nothing was taken back.
        if (data.type != Measured || s_profileRecords is not { } records) return false;
        int record = (int)data.p_deps;
        for (int i = 0; i < records.GetDependencyCount(record); i++)
        {
            // Mirrors the loop in ProfileObject, one DecRef for each AddRef; change both together.
            if (records.GetDependency(record, i) is >= 0 and int needed) table.DecRef((ulong)needed);
        }
        table.DecRef((ulong)record);
        return true;
    }

    public static void ReportMemoryStat() => ULogFile.Shared.instance.Log("ReportMemoryStat:\n{0}", DescribeMemory());

    [ConsoleMethod("memory", "Tells what the program, its native blocks and the loaded assets take")]
    public static string DescribeMemory()
    {
        var text = new StringBuilder("[Profiler]\n");
        Add("usedHeapSize", Profiler.usedHeapSize);
        Add("maxUsedMemory", Profiler.maxUsedMemory);
        Add("HostHeapSize", Profiler.scriptHeapSize);
        Add("HostUsedSize", Profiler.scriptUsedSize);
        Add("TempAllocatorSize", Profiler.tempAllocatorSize);
        Add("TotalAllocatedMemory", Profiler.totalAllocatedMemory);
        Add("TotalReservedMemory", Profiler.totalReservedMemory);
        Add("TotalUnusedReservedMemory", Profiler.totalUnusedReservedMemory);
        text.Append("\n[Morvek.Framework]\n");
        Add("MarshalGlobalSize", MarshalMemoryStat.GetHGlobalSize());
        Add("UnsafeMemorySize", UnsafeMemoryStat.GetSize());
        text.Append("\n[Render textures]\n");
        foreach (string texture in TraceableRenderTexture.Describe()) text.Append(texture).Append('\n');
        // The asset section needs the records manager, so the report also works before it exists
        // or after it is gone.
        if (AssetMemoryRecordsManager.valid) AddAssets(AssetMemoryRecordsManager.sharedInstance!);
        return text.ToString();

        void AddAssets(AssetMemoryRecordsManager assets)
        {
            text.Append("\n[Assets]\n");
            Add("Total", assets.totalSize);
            foreach (AssetType type in Enum.GetValues<AssetType>())
            {
                // Only types that hold something get a line, which keeps the report short.
                if (assets.GetTotalSize(type) > 0) Add(type.ToString(), assets.GetTotalSize(type));
            }
        }

        void Add(string name, long size) => text.Append(name).Append(" = ").Append(StringUtils.FormatMemorySize(size)).Append('\n');
    }
}
