using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Core.Internal;

namespace Morvek.Pylonix;

// What others ask about bundles, by their numbers or by the paths of their assets.
partial class AssetBundleManager
{
    /// <summary>The asset's bundle, then what it needs, in the order of loading.</summary>
    public int GetDependencies(string assetPath, List<string>? bundleIds)
    {
        if (manifest == null || bundleIds == null || assetPath.Length == 0) return 0;
        bundleIds.Clear();
        if (manifest.Find(assetPath) is not { } entry) return 0;
        bundleIds.Add(entry.id);
        if (entry.deps != null) bundleIds.AddRange(entry.deps.ConvertAll(static needed => needed.id));
        return bundleIds.Count;
    }

    /// <summary>The bundles of several assets, each once.</summary>
    public List<string>? GetDependencies(List<string>? assetPaths)
    {
        if (assetPaths is not { Count: > 0 }) return null;
        List<string> all = [], bundles = [], missing = [];
        foreach (string path in assetPaths)
        {
            if (GetDependencies(path, bundles) == 0) missing.Add($"bundle not found for asset: {path}");
            foreach (string id in bundles)
            {
                if (!all.Contains(id)) all.Add(id);
            }
        }
        if (missing.Count > 0) ULogFile.Shared.instance.Log("{0}", string.Join('\n', missing));
        return all;
    }

    public (int, string?) GetAssetBundleMetaFlagsWithName(ulong guid) => manifest?.FindByGuid(guid) is { } entry ? ((int)entry.flags, entry.name) : default;

    /// <param name="initGCGen">The generation in which the bundle begins; below 0 it stays.</param>
    public bool SetAssetBundleMetaFlags(ulong guid, int flags, int initGCGen)
    {
        if (manifest?.FindByGuid(guid) is not { } entry) return false;
        entry.flags = (AssetBundleManifest.Flags)flags;
        if (initGCGen >= 0) entry.initGCGen = (short)initGCGen;
        return true;
    }

    public (int, string) GetAssetBundleStatus(ulong guid)
    {
        AssetBundleItem.Status status = FindBundle(guid)?.status ?? AssetBundleItem.Status.Invalid;
        return ((int)status, status.ToString());
    }

    /// <summary>1 when all bundles of the asset are there, 0 when not, -1 for an unknown asset.</summary>
    public int CheckAssetBundlesStatus(string assetPath)
    {
        if (manifest?.Find(assetPath) is not { } entry) return -1;
        return IsThere(entry) && (entry.deps == null || entry.deps.TrueForAll(IsThere)) ? 1 : 0;
    }

    bool IsThere(AssetBundleManifest.BundleInfo info) => FindBundle(info.guid)?.status is AssetBundleItem.Status.Ready or AssetBundleItem.Status.Loaded;

    public AssetBundle? GetLoadedAssetBundle(ulong guid) => FindBundle(guid)?.tryAssetBundle;

    /// <summary>Of a loaded bundle; asking does not count as a use.</summary>
    public (AssetBundleManifest.BundleInfo?, int) GetAssetBundleRef(ulong guid) =>
        m_bundleCache.TryGetValueInfo(guid, out DataCache<ulong, AssetBundleItem>.DataCacheItem info) ? (info.value.bundleInfo, info.value.refCount) : default;

    public (AssetBundleManifest.BundleInfo?, DataCacheItem<ulong, HandleRef<IRefable>>) GetAssetBundleCacheInfo(ulong guid)
    {
        if (!m_bundleCache.TryGetValueInfo(guid, out DataCache<ulong, AssetBundleItem>.DataCacheItem info)) return default;
        return (info.value.bundleInfo, new DataCacheItem<ulong, HandleRef<IRefable>>
        {
            key = guid, value = HandleRefExtensions.MakeRef<IRefable>(info.value), lastTouchedTime = info.lastTouchedTime, livedTime = info.livedTime, generation = info.generation,
            immortalCount = info.immortalCount, discarded = info.discarded, refCount = info.value.refCount,
            collectableWeight = m_bundleCache.GetGCGenerationStrategy().CollectableWeight(info.generation, info.livedTime),
        });
    }

    public JsonNode? GetAssetBundleStatusAsJSON(ulong guid) => FindBundle(guid)?.ToJSON();

    /// <summary>Pins a bundle for whoever looks at it: "pin", "unpin" and "release_pins".</summary>
    public bool SetAssetBundleStatusFromJSON(ulong guid, JsonNode? args)
    {
        if (args is not { IsObject: true } || FindBundle(guid) is not { } item) return false;
        bool isKnown = false;
        foreach (string command in args.Names)
        {
            isKnown |= command is "pin" or "unpin" or "release_pins";
            if (command == "pin") item.pin();
            else if (command == "unpin") item.unpin();
            else if (command == "release_pins") item.unpinAll();
        }
        return isKnown;
    }

    /// <summary>Whether a bundle has the asset, which can be given by its file's name alone. Tells the log more in debug mode.</summary>
    public bool ValidateAsset(string assetPath)
    {
        if ((manifest?.Find(assetPath) ?? manifest?.FindByName(assetPath)) is not { } entry)
        {
            if (manifest == null || DebugMode) ULogFile.Shared.instance.LogError(manifest == null ? "ABM: ValidateAsset(): No Manifest loaded." : $"ABM: ValidateAsset(): {assetPath} not found.");
            return false;
        }
        if (DebugMode) ULogFile.Shared.instance.Log("{0}", entry.DumpToText($"ABM: Validate Asset: '{assetPath}'"));
        return true;
    }

    /// <summary>Tells the log which bundles there are, and who holds them.</summary>
    public void Dump() => m_bundleCache.ForEachValue(static item =>
    {
        ULogFile.Shared.instance.Log("ABM: {0}: {1}, ref = {2}, weakref = {3}", item.bundleInfo.nameId, item.status, item.refCount, item.weakRefCount);
        return true;
    });
}
