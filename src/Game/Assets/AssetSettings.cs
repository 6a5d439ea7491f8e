/*
 * Carries two objects of the global settings over into the bundle manifest and the prefab pools.
 * AssetSystemSetup calls ApplyToBundles after each attempt to load a manifest, and ApplyToPools
 * during the start. Both walk names and children by the same index and skip entries of the wrong
 * shape. A pool entry either goes straight to the pool that it names, or its path decides between
 * effects, UI and the default pool, and then the template has to exist. The class keeps no state
 * of its own.
 */
using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.Core.Internal;
using Morvek.Localization;
using ZUVovadar;

namespace Morvek.Core;

/// <summary>Applies what the global settings (Global.cfg) say of single bundles and templates.</summary>
static class AssetSettings
{
    /// <summary>"assetbundle_cache_settings": which bundles stay open for ever, and how long others live at first.</summary>
    internal static void ApplyToBundles(AssetSystemSetup.Switches switches)
    {
        // A manifest that failed to load ends it here, so the one fetched next is taken as not
        // null.
        if (!ABMApi.loaded || ApplicationStreamingAssetsLoader.Config.global["assetbundle_cache_settings"] is not { IsObject: true } settings) return;
        AssetBundleManifest manifest = ABMApi.GetAssetBundleManifest()!;
        // One of the two switches is enough. As unloadLeavesOnly is true unless the settings say
        // otherwise, "immortal" has an effect only where they turn it off.
        bool isImmortalityOff = switches.disableStrongReferences || switches.unloadLeavesOnly;
        if (isImmortalityOff && settings.Children.ToArray().Any(static wanted => wanted["immortal"] != null))
            ULogFile.Shared.instance.LogWarning(
                "Global.cfg: \"immortal\" in \"assetbundle_cache_settings\" does nothing. It needs \"abm\": {{ \"{0}\": false }}.",
                switches.unloadLeavesOnly ? "bundle_deep_unload_leaf_only" : "disable_strong_references");
        for (int i = 0; i < settings.Count; i++)
        {
            // The names are GUIDs of bundles. One that the manifest does not know is skipped
            // without a message.
            if (settings.Children[i] is not { IsObject: true } wanted || manifest.FindByGuid(StringUtils.ParseGUID(settings.Names[i])) is not { } info)
                continue;
            // Zero, negative and missing values leave the generation of the manifest as it is. The
            // cast keeps 16 bits, so the setting must not exceed 32767.
            int generation = wanted.Get("init_gc_gen", -1);
            if (generation >= 1) info.initGCGen = (short)generation;
            // A missing "immortal" is not the same as false: it leaves the flag untouched.
            if (wanted["immortal"] == null || isImmortalityOff) continue;
            // False takes the flag only from a bundle with Ref_0, one that no other needs. Any
            // other immortal bundle keeps it and a warning is logged, because bundles that depend
            // on it could lose it under them.
            if (wanted.Get("immortal", false)) MakeImmortal(info);
            else if ((info.flags & AssetBundleManifest.Flags.Ref_0) != 0) info.flags &= ~AssetBundleManifest.Flags.Immortal;
            else if (info.immortal)
                ULogFile.Shared.instance.LogWarning(
                    "ABMApi.SetAssetBundleMetaFlags( id : <'{0}','{1}'> ) fail to remove immortal flag due to the dependencies.", info.guid, info.nameId);
        }
    }

    /// <summary>With all that it needs, which would be missing else.</summary>
    static void MakeImmortal(AssetBundleManifest.BundleInfo info)
    {
        info.flags |= AssetBundleManifest.Flags.Immortal;
        // Marks just the bundles in info.deps and does not descend into theirs. A null list counts
        // as empty.
        foreach (AssetBundleManifest.BundleInfo needed in info.deps ?? []) needed.flags |= AssetBundleManifest.Flags.Immortal;
    }

    /// <summary>"prefab_pool_settings": how many instances of a template are made ahead, and how many stay.</summary>
    internal static void ApplyToPools()
    {
        if (ApplicationStreamingAssetsLoader.Config.global["prefab_pool_settings"] is not { IsObject: true } settings) return;
        for (int i = 0; i < settings.Count; i++)
        {
            string name = settings.Names[i];
            // Names that begin with '<' are passed over, and so are entries in which
            // ReadPoolSettings finds no number.
            if (name.Length == 0 || name[0] == '<' || settings.Children[i] is not { IsObject: true } json || ReadPoolSettings(json) is not { } wanted) continue;
            if (json.Get("pool", "") is { Length: > 0 } pool)
            {
                // With a pool given, the template is not checked for existence. An unknown pool
                // name is logged and only this entry is dropped.
                if (!TryReadName(pool, "prefab_pool_settings", out PoolName poolName)) continue;
                SetAll(GameObjectPool.GetPool(poolName), name, wanted);
                continue;
            }
            // The last spelling is the longest one and has the extension, so the loader type comes
            // out the same however the name was written.
            AssetReferencePath path = AssetReferencePath.CreateFromFullPath(SpellingsOf(name)[^1], typeof(GameObject), null);
            bool isKnown = path.loaderType == LoaderType.VFX
                ? RegisterEffect(path.path!, wanted) : Register(path.loaderType == LoaderType.UI ? PoolName.UI : PoolName.Default, name, wanted);
            if (!isKnown) ULogFile.Shared.instance.LogError("Failed to add prefab pool settings because the file does not exist: {0}", name);
        }
    }

    static bool Register(PoolName pool, string path, PrefabPool.Settings settings)
    {
        if (!AssetLoader.Exists(path, typeof(GameObject))) return false;
        SetAll(GameObjectPool.GetPool(pool), path, settings);
        return true;
    }

    /// <summary>A pool knows a template by the path that its first user wrote.</summary>
    static void SetAll(SpawnPool pool, string path, PrefabPool.Settings settings)
    {
        // The pool compares paths as text, so the same settings are stored under each of the two
        // or four spellings.
        foreach (string spelling in SpellingsOf(path)) pool.SetPrefabPoolSettings(spelling, settings, false);
    }

    /// <summary>With and without the extension and the folder of all resources; the whole path last.</summary>
    static string[] SpellingsOf(string path)
    {
        // The extension is cut first, so that a name written with it and one without it give the
        // same list.
        if (path.EndsWith(AssetLoader.PrefabExt, System.StringComparison.OrdinalIgnoreCase)) path = path[..^AssetLoader.PrefabExt.Length];
        if (!AssetPaths.RelateToResourcesPath(path, out System.ReadOnlySpan<char> relative)) return [path, path + AssetLoader.PrefabExt];
        string name = relative.ToString(), whole = AssetPaths.ResourcesRoot + name;
        return [name, name + AssetLoader.PrefabExt, whole, whole + AssetLoader.PrefabExt];
    }

    /// <summary>An effect has a template for each quality, and for each language.</summary>
    static bool RegisterEffect(string path, PrefabPool.Settings settings)
    {
        VFXManager effects = VFXManager.sharedInstance!;
        VFXQualityLevel quality = effects.qualityLevel;
        string variant = GlobalStatus.curAssetVariant;
        bool isKnown = false;
        // Quality and language variant are shared by the whole game. The finally block puts both
        // back even when a registration throws.
        try
        {
            foreach (string language in (List<string>)["", .. Locale.GetAssetPathVariantList()])
            {
                GlobalStatus.curAssetVariant = language;
                for (VFXQualityLevel level = VFXQualityLevel.Low; level <= VFXQualityLevel.High; level++)
                {
                    effects.SetQualityLevel(level, false);
                    // The |= calls Register for each combination, where || would stop at the first
                    // hit. One existing variant is enough for the effect to count as known.
                    isKnown |= Register(PoolName.VFX, VFXManager.FixPath(path, true), settings);
                }
            }
        }
        finally
        {
            effects.SetQualityLevel(quality, false);
            GlobalStatus.curAssetVariant = variant;
        }
        return isKnown;
    }

    /// <summary>A name that nobody knows, or a number in its place, is told.</summary>
    internal static bool TryReadName<T>(string name, string setting, out T value) where T : struct, System.Enum
    {
        if (EnumInt32<T>.TryParse(name, out value, System.StringComparison.OrdinalIgnoreCase)) return true;
        ULogFile.Shared.instance.LogError("Global.cfg: '{0}' in \"{1}\" is no {2}", name, setting, typeof(T).Name);
        return false;
    }

    /// <summary>Null when nothing is set.</summary>
    static PrefabPool.Settings? ReadPoolSettings(JsonNode json)
    {
        const int MillisecondsPerSecond = 1000;
        bool isAny = false;
        // Default survives only in fields that are not assigned below. A key that is missing
        // writes 0 over it.
        PrefabPool.Settings settings = PrefabPool.Settings.Default;
        settings.preloadAmount = (int)Number("num");
        settings.preloadFrames = (int)Number("step");
        settings.preloadDelay = Number("delay");
        // The cast comes before the multiplication, so 2.5 seconds become 2000 ms.
        settings.sweepIntervalMS = (int)Number("interval") * MillisecondsPerSecond;
        // Who only says how many are made ahead wants to keep as many.
        settings.waterLevelHigh = json["max"] is { IsNumber: true } ? (int)Number("max") : settings.preloadAmount;
        settings.waterLevelAvg = (int)Number("avg");
        settings.globalReadonly = true;
        // Number sets isAny as a side effect, so this has to stay behind all the calls.
        return isAny ? settings : null;

        float Number(string key)
        {
            // A number written as a string does not count, but a plain 0 does and makes the entry
            // valid.
            bool isThere = json[key] is { IsNumber: true };
            isAny |= isThere;
            return isThere ? json.Get(key, 0f) : 0;
        }
    }
}
