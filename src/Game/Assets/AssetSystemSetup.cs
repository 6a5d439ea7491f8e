/*
 * Starts the asset system once, and later swaps its bundles while the game runs. Execute reads the
 * switches, registers the services, creates the bundle manager, loads the manifest and then sets
 * up pools, sprites, scenes and the language variant. Reload drops what was loaded, reads the
 * manifest through the same LoadManifest and loads the kept assets and the shaders again. The
 * calls share s_started and isReady, which only Execute sets and nothing sets back. A caller
 * learns from isReady whether the start got to its end, since Execute logs an exception and does
 * not pass it on.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Threading;
using Engine;
using Morvek.Base;
using Morvek.Core.Internal;
using Morvek.Localization;
using Morvek.Pylonix;
using PlumeGame;
using UniSound;
using ZUVovadar;

namespace Morvek.Core;

/// <summary>Brings up the asset system, as the settings of the game want it. Main thread.</summary>
public static class AssetSystemSetup
{
    /// <summary>
    /// A long, so that 4 * Gigabyte does not overflow as it would in int.
    /// </summary>
    const long Gigabyte = 1L << 30;
    /// <summary>Developers start the game often, and see a stutter as what it is.</summary>
    const int WarmupBudgetMS = 5000, DeveloperWarmupBudgetMS = 1000;

    /// <summary>
    /// Set before the first step and not after the last. A start that failed is therefore not tried
    /// again, and shows as true here with isReady false.
    /// </summary>
    static bool s_started;

    /// <summary>Every step was done.</summary>
    public static bool isReady { get; private set; }

    public static void ExportAPIs(Dataset? exports)
    {
        // Goes out as a function, so that a reader gets the value of the moment and not the one at
        // the time of export.
        exports?.Set<Func<bool>>("API_get_isReady", static () => isReady);
        exports?.Set<Action>("API_Execute", Execute);
        exports?.Set<Action<CrashKind, string>>("API_CrashMe", CrashMe);
        exports?.Set<Func<bool>>("API_Ensure", Ensure);
        exports?.Set<Action>("API_FullReload", FullReload);
        exports?.Set<Action>("API_LoadAllShaders", LoadAllShaders);
        exports?.Set<Action>("API_WarmupAllShaders", WarmupAllShaders);
    }

    /// <summary>Once. A step that fails ends it, and is logged.</summary>
    public static void Execute()
    {
        if (s_started)
        {
            ULogFile.Shared.instance.Log("AssetSystemSetup has been performed already.");
            return;
        }
        s_started = true;
        try
        {
            // The settings are read into one object, so all steps of the start decide by the same
            // values.
            var switches = new Switches(ApplicationStreamingAssetsLoader.Config.global["abm"]);
            Pylonix.Setup.Initialize();
            // The services are registered before Create, so that they are known when the bundle
            // manager comes up.
            RegisterServices(switches);
            ABMApi.Create();
            // Runs also when "abm" is missing altogether, as isPlain is then true and withoutGraph
            // false.
            if (switches.isPlain && !switches.withoutGraph) ABMGC.Setup();
            switches.Apply();
            AssetBundleManager.maxBundleFileCacheSize = GetFileCacheSize();
            LoadManifest(switches, static () => ABMApi.LoadManifest("", false));
            if (!StreamingAssetsLoader.IsPackageLoaded())
            {
                ABMApi.SetBundlePreloadTaskCallback(PatchLoader.OnBundlePreloadTask);
                PatchLoader.SetupPkgReader();
            }
            // Comes after the manifest, since each entry that names no pool asks AssetLoader
            // whether its template exists.
            AssetSettings.ApplyToPools();
            LoadSmoother.Setup();
            SpriteManager.sharedInstance?.ValidateAssets(1, true, false, GetIgnoredAtlases());
            SceneLoader.Setup();
            AssetMemoryProfilerMethods.enableUnloadUnusedAssetsInFullGC = switches.isPlain || switches.disableStrongReferences;
            // The event tells only of later changes, so the current variant is set by hand right
            // after. As Execute does its work once, the handler is added once.
            Locale.onLanguageChanged += static _ => GlobalStatus.curAssetVariant = Locale.localizeVariant;
            GlobalStatus.curAssetVariant = Locale.localizeVariant;
            ULogFile.Shared.instance.Log("GlobalStatus.curAssetVariant: {0}", GlobalStatus.curAssetVariant);
            // Nearly the last step, so a start that failed earlier leaves the Resources calls as
            // they were.
            Resources.overrideApi = new CustomResourcesAPI();
            isReady = true;
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
        }
    }

    public static bool Ensure()
    {
        // True as soon as Execute was called, also while it still runs or after it failed. It
        // never starts anything itself.
        if (!s_started) ULogFile.Shared.instance.LogError("AssetSystemSetup: lazy initialization is off, you can only call 'Execute' to initialize it.");
        return s_started;
    }

    /// <summary>Ends the process, to see whether that is reported.</summary>
    public static void CrashMe(CrashKind kind, string message)
    {
        ULogFile.Shared.instance.Log("Application manually causes a crash!\n{0}\n{1}", string.IsNullOrEmpty(message) ? "..." : message, UDebug.GetCallStack(1));
        // The pause and the flush let the message reach the log before the process ends.
        Thread.Sleep(100);
        ULogFile.Shared.instance.Flush();
        Application.ForceCrash(kind);
    }

    /// <summary>The names of regions whose assets stand in for missing ones.</summary>
    public static int GetFallbackRegionsFromConfig(List<string>? assetRegions)
    {
        // The list may be null for a caller that wants only the count. Otherwise its old content
        // is dropped.
        assetRegions?.Clear();
        string names = ApplicationStreamingAssetsLoader.Config.global["general_settings"]?.Get("AssetVariant_fallbackRegions", "") ?? "";
        int count = 0;
        // Separators in a row give no empty names: "A|B, C" has three parts. A name that occurs
        // twice is added and counted twice.
        foreach (string name in names.Split(['|', ',', ';', ' ', '\0', '\n'], StringSplitOptions.RemoveEmptyEntries))
        {
            if (!AssetSettings.TryReadName(name, "AssetVariant_fallbackRegions", out DistributionRegion region)) continue;
            // Names are read without regard to case, so the enum's own spelling is stored.
            // GetIgnoredAtlases compares it and builds keys from it.
            assetRegions?.Add(region.ToString());
            count++;
        }
        return count;
    }

    /// <summary>Looked up by name.</summary>
    public static Func<List<string>?, int> API_GetFallbackRegionsFromConfig() => GetFallbackRegionsFromConfig;

    /// <summary>What lives and dies with the bundle manager.</summary>
    static void RegisterServices(Switches switches)
    {
        // Starts from an empty list, so that no service is registered twice.
        ABMApi.ClearDependencies();
        ABMApi.AddDependency("AssetManager", static () => AssetManager.Create(), AssetManager.Destroy);
        ABMApi.AddDependency("SpriteManager", static () =>
        {
            // Set before Create, so that the new manager finds the variant group of the current
            // region.
            SpriteManager.variantGroup = $"{LocalizedAssetPathHelper.Localized_AssetPathTag}/{Locale.curRegion}";
            SpriteManager.Create();
        }, SpriteManager.Destroy);
        ABMApi.AddDependency("ImageInfo", static () => ImageInfo.Reload(), null);
        ABMApi.AddDependency("GlobalAssetCache", static () => GlobalAssetCache.Create(), GlobalAssetCache.Destroy);
        // This callback captures the switches of the start. Reload reads newer ones but does not
        // hand them on to it.
        ABMApi.AddDependency("AssetMemoryRecordsManager", () =>
        {
            AssetMemoryRecordsManager.Create();
            AssetMemoryProfilerMethods.Setup();
            AssetMemoryProfilerMethods.SetLevel(switches.memoryLevel);
        }, AssetMemoryRecordsManager.Destroy);
    }

    static void LoadManifest(Switches switches, Func<bool> load)
    {
        AssetBundleManifest.IgnoreDeprecatedDependencies = true;
        Action<IEnumerable<AssetBundleManifest.BundleInfo>>? previous = null;
        // The processor is set only for the time of this load, and the one before it is put back
        // afterwards.
        if (switches.isSimpleUnloadMode) previous = AssetBundleManifest.SetPostProcessor(MarkStandalone);
        // A failure is logged and does not end the caller. ApplyToBundles looks by itself whether
        // a manifest is there.
        if (!load()) ULogFile.Shared.instance.LogError("ABMApi.LoadManifest() failed.");
        if (switches.isSimpleUnloadMode) AssetBundleManifest.SetPostProcessor(previous);
        AssetSettings.ApplyToBundles(switches);
    }

    /// <summary>Bundles that no other needs can take their assets with them, now and when others are marked later.</summary>
    static void MarkStandalone(IEnumerable<AssetBundleManifest.BundleInfo> bundles)
    {
        const AssetBundleManifest.Flags Alone = AssetBundleManifest.Flags.Ref_0 | AssetBundleManifest.Flags.Ref_Standalone;
        // Reads the flags at each question instead of keeping a list, so a bundle that gets one of
        // them later counts too. The delegate stays in place after the post processor was put
        // back.
        AssetBundleManager._CheckBundleIsAbleToUnloadWithAssets = static info => info != null && (info.flags & Alone) != 0;
        foreach (AssetBundleManifest.BundleInfo bundle in bundles)
        {
            if ((bundle.flags & AssetBundleManifest.Flags.Ref_0) != 0) bundle.flags |= AssetBundleManifest.Flags.Ref_Standalone;
        }
    }

    /// <summary>Copies of bundles may take the more the more the disk has.</summary>
    static long GetFileCacheSize()
    {
        long used = MeasureFileCache();
        // The cache's own files count as available, or the limit could drop as the cache fills.
        // With 3.5 GB free and 1 GB used, 4.5 GB are available and the size is 2 GB, where the
        // free space alone would give 1 GB. A negative answer for the free space counts as 0.
        long available = Math.Max(0, NativeAPI.GetDiskFreeSpace(ProjectPath.persistentDataPath)) + used;
        // Exactly 4 GB already gives the larger size.
        long size = available < 4 * Gigabyte ? Gigabyte : 2 * Gigabyte;
        ULogFile.Shared.instance.Log(
            "Current disk available space: {0}, cache size: {1}/{2}", StringUtils.FormatMemorySize(available),
            StringUtils.FormatMemorySize(used), StringUtils.FormatMemorySize(size));
        return size;
    }

    /// <summary>A folder that nobody may read does not keep the game from starting.</summary>
    static long MeasureFileCache()
    {
        long used = 0;
        try
        {
            var folder = new DirectoryInfo(AssetBundleCache.ROOT);
            // A missing folder is walked as an empty list and gives 0, as on a first start.
            foreach (FileInfo file in folder.Exists ? folder.EnumerateFiles("*", SearchOption.AllDirectories) : [])
            {
                // Another game in the same folder may just have given it its name.
                if (file.Exists) used += file.Length;
            }
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            ULogFile.Shared.instance.LogException(failure);
        }
        // After an exception this is the sum of the files seen until then.
        return used;
    }

    /// <summary>Pictures that may be missing in this region and language.</summary>
    static List<string>? GetIgnoredAtlases()
    {
        const string Key = "atlassprite_ignores";
        JsonNode config = ApplicationStreamingAssetsLoader.Config.global;
        List<string> regions = [], ignored = [];
        GetFallbackRegionsFromConfig(regions);
        string own = Locale.curRegion.ToString();
        // The player's own region goes in front, unless the settings name it already. Then it
        // keeps its place in the list.
        if (!regions.Contains(own)) regions.Insert(0, own);
        for (int i = 0; i < regions.Count; i++)
        {
            // The most exact key has region and language in it. The plain key is the fallback for
            // the first region only, so its names are not added again for each further one.
            JsonNode? names = config[$"{Key}/{regions[i]}/{Locale.curLanguagesTag}"] ?? (i == 0 ? config[Key] : null);
            if (names is { IsArray: true })
                ignored.AddRange(names.Children.ToArray().Select(static name => name.Text ?? "").Where(static name => name.Length > 0));
        }
        // Null and not an empty list when nothing is to be ignored.
        return ignored.Count > 0 ? ignored : null;
    }

    /// <summary>The member "abm" of the global settings.</summary>
    internal sealed class Switches(JsonNode? abm)
    {
        /// <summary>The plain way to unload bundles.</summary>
        internal readonly bool isPlain = abm?.Get("disable_plugins", false) ?? true;
        /// <summary>
        /// Here the default is the same whether the key or the whole object is missing. With
        /// isPlain it differs: a missing "abm" gives true, an "abm" without the key gives false.
        /// </summary>
        internal readonly bool withoutGraph = abm?.Get("disable_gc_pro", false) ?? false;
        internal readonly bool disableStrongReferences = abm?.Get("disable_strong_references", false) ?? false;
        internal readonly bool unloadLeavesOnly = abm?.Get("bundle_deep_unload_leaf_only", true) ?? true;
        /// <summary>
        /// The mask keeps the lowest three bits, so 9 becomes 1. Without a setting the level is 1.
        /// </summary>
        internal readonly AssetMemoryProfilerMethods.MemoryTypeMask memoryLevel =
            (AssetMemoryProfilerMethods.MemoryTypeMask)((abm?.Get("memory_ctrl_level", 1) ?? 1) & 7);

        /// <summary>
        /// Decides whether LoadManifest uses MarkStandalone. A missing "abm" gives true, while an
        /// empty object gives false because of isPlain.
        /// </summary>
        internal bool isSimpleUnloadMode => unloadLeavesOnly && isPlain && !disableStrongReferences;

        /// <summary>
        /// Writes to static members of the bundle manager. Only Execute calls it, so switches that
        /// Reload reads anew do not arrive there.
        /// </summary>
        internal void Apply()
        {
            AssetBundleManager.DisableStrongReferences = disableStrongReferences;
            AssetBundleManager.DisableIncrementalABSweeping = abm?.Get("disable_incremental_ab_sweeping", false) ?? false;
            AssetBundleManager.BundleUnloadWithAssetsOnlyForIsolatedNode = unloadLeavesOnly;
            AssetBundleManager.DisableNativeBundleDecompressor = abm?.Get("disable_native_decompressor", false) ?? false;
            ULogFile.Shared.instance.Log(
                "ABM.DisableStrongReferences = {0}, ABM.BundleUnloadWithAssetsOnlyForIsolatedNode = {1}", disableStrongReferences, unloadLeavesOnly);
        }
    }

    // Bundles that were replaced while the game runs, and the collection of shaders.

    /// <summary>After an update: from now on, all that is loaded comes out of the new bundles.</summary>
    public static void FullReload() => Reload(0, null, null);

    /// <summary>The assets that the program keeps are loaded anew. Whoever holds others goes on with them; who waits for one gets the new one.</summary>
    public static void Reload<TCtx>(TCtx ctx, Action<TCtx>? doActionBeforeReload, Action<TCtx>? doActionAfterReload)
    {
        // Collected before Clear empties the cache. Only the keys and paths are used later; the
        // old handles are ignored.
        List<(string key, (AssetReferencePath path, HandleRef<AssetReference> handle) entry)> kept = [];
        GlobalAssetCache.sharedInstance?.GetAll(kept);
        GlobalAssetCache.Clear();
        AssetManager.sharedInstance?.DiscardAll();
        // Has to run before the bundle manager closes and the manifest is replaced, because it
        // asks ABMApi which templates come from the bundles loaded so far.
        ForgetTemplates();
        if (ScriptDataLoader.valid) ScriptDataLoader.sharedInstance!.Close();
        if (AssetBundleManager.valid) AssetBundleManager.sharedInstance!.Close(keepsLoads: true);
        ABMGC.Reset();
        AssetMemoryRecordsManager.sharedInstance?.ForgetObjects();
        // Goes through LoadManifest and not straight to ABMApi, so that the new bundle records get
        // their marks and settings as at the start.
        LoadManifest(new Switches(ApplicationStreamingAssetsLoader.Config.global["abm"]), ABMApi.ReloadManifest);
        // Waiting loads were kept when the manager closed. They go on only now, when the new
        // manifest can tell them where their assets are.
        AssetLoaderEx.BeginAgain();
        ImageInfo.Reload();
        SpriteManager.sharedInstance?.Reload();
        SpriteManager.sharedInstance?.ValidateAssets(1, true, false, GetIgnoredAtlases());
        // The new manifest is in place here, but no kept asset has been loaded yet, so the caller
        // can still influence those loads.
        Utils.PCall(doActionBeforeReload, ctx);
        UniSoundBuffer.LoadAgain();
        foreach ((string key, (AssetReferencePath path, _)) in kept)
        {
            HandleRef<AssetReference> fresh = GlobalAssetCache.LoadAsset(path, null, null);
            // An asset that is gone from the new bundles is logged with ok = False and does not
            // return to the cache. The others go on.
            bool isLoaded = !fresh.IsNull() && GlobalAssetCache.sharedInstance!.AddCache(key, (path, fresh));
            ULogFile.Shared.instance.Log("GlobalAssetCache Reload: '{0}', ok = {1}.", key, isLoaded);
        }
        // Without a collection so far there is nothing to renew, and a reload does not create the
        // first one.
        if (ShaderCollection.valid)
        {
            LoadAllShaders();
            WarmupAllShaders();
        }
        Utils.PCall(doActionAfterReload, ctx);
    }

    /// <summary>Pools look for the templates of bundles anew. Instances that are out go on, and with the last of them the old template goes.</summary>
    static void ForgetTemplates()
    {
        foreach (SpawnPool pool in PoolManager.Pools.Values)
        {
            // Walks a copy of the keys, since entries are removed on the way.
            foreach (string path in pool.prefabs.Keys.ToArray())
            {
                // Templates that ABMApi does not know stay in the pool, as new bundles do not
                // change them.
                if (pool.prefabs.TryGetValue(path, out PrefabsDictValue entry) && ABMApi.Exists(entry.asset?.loadPath)) pool.prefabs.Remove(path);
            }
        }
    }

    public static void LoadAllShaders()
    {
        // Loaded before the old collection is destroyed, so a failed load leaves that one in use.
        if (AssetLoader.LoadGlobalAsset(ShaderCollection.AssetPath, typeof(GameObject)).asset is not GameObject template)
        {
            ULogFile.Shared.instance.Log("ShaderCollection load failed!");
            return;
        }
        ShaderCollection.Destroy();
        GameObject made = EngineObject.Instantiate(template);
        // The new object is expected to have put itself into sharedInstance. If it has not, the
        // method ends before it is named and moved under the root.
        if (ShaderCollection.sharedInstance is not { } collection) return;
        ULogFile.Shared.instance.Log("ShaderCollection: loaded = {0}, total = {1}", collection.loadedCount, collection.totalCount);
        collection.Dump();
        made.name = $"[{nameof(ShaderCollection)}]";
        made.transform.SetParent(Root.root, false);
    }

    /// <summary>The most urgent in any case, others as long as nobody waits too long for them.</summary>
    public static void WarmupAllShaders()
    {
        if (!ShaderCollection.valid) return;
        long start = Utils.GetSystemTicksMS64();
        int warm = 0, budget = UDebug.enabled ? DeveloperWarmupBudgetMS : WarmupBudgetMS;
        // The list must be sorted with the most urgent first, because the first Low item, or a
        // Normal one past the budget, ends the loop for all that follow.
        foreach (ShaderCollection.ShaderItem item in ShaderCollection.sharedInstance!.shaders)
        {
            if (item.variants == null) continue;
            if (item.priority == ShaderCollection.ShaderItem.Priority.Low) break;
            // The time is checked before an item and not during it. With a budget of 5000 ms, one
            // that begins at 4900 ms still runs to its end.
            if (item.priority == ShaderCollection.ShaderItem.Priority.Normal && Utils.GetSystemTicksMS64() - start > budget) break;
            item.variants.WarmUp();
            warm += item.variants.variantCount;
        }
        ULogFile.Shared.instance.Log("WarmUp shader variants: {0}, elapsed: {1}/ms", warm, Utils.GetSystemTicksMS64() - start);
    }
}
