using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Base;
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
        if (entry.deps != null) bundleIds.AddRange(entry.deps.Select(static needed => needed.id));
        return bundleIds.Count;
    }

    /// <summary>The bundles of several assets, each once.</summary>
    public List<string>? GetDependencies(List<string>? assetPaths)
    {
        if (assetPaths is not { Count: > 0 }) return null;
        List<string> all = [], bundles = [], missing = [];
        HashSet<string> known = [];
        foreach (string path in assetPaths)
        {
            if (GetDependencies(path, bundles) == 0) missing.Add($"bundle not found for asset: {path}");
            else all.AddRange(bundles.Where(known.Add));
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

    /// <summary>1 when all bundles of the asset are there, 0 when not, -1 for an unknown asset.</summary>
    public int CheckAssetBundlesStatus(string assetPath)
    {
        if (manifest?.Find(assetPath) is not { } entry) return -1;
        return IsThere(entry) && (entry.deps == null || entry.deps.TrueForAll(IsThere)) ? 1 : 0;
    }

    bool IsThere(AssetBundleManifest.BundleInfo info) => TryGetBundleFromCache(info.guid)?.status is AssetBundleItem.Status.Ready or AssetBundleItem.Status.Loaded;

    public AssetBundle? GetLoadedAssetBundle(ulong guid) => TryGetBundleFromCache(guid)?.tryAssetBundle;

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
}
