using System;
using System.Collections.Generic;
using System.Linq;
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

    // Who holds which bundle.

    /// <summary>
    /// Takes references on a bundle and on what it needs. The answer has a bit for each bundle that was found: the first for the bundle itself.
    /// </summary>
    public int RefBundle(ulong guid, ulong[]? depGuids, int idFlags, byte[]? depFlags, object? cue) =>
        Visit(guid, depGuids, idFlags, depFlags, "inc_ref", cue, static (item, cue) => item.inc_ref(cue));

    /// <summary>Gives them back. False, and a word in the log, when other bundles are found than those that were taken.</summary>
    public bool UnrefBundle(ulong guid, ulong[]? depGuids, int idFlags, byte[]? depFlags, int checkhash, object? cue)
    {
        int found = Visit(guid, depGuids, idFlags, depFlags, "dec_ref", cue, static (item, cue) => item.dec_ref(cue));
        return found == checkhash || UDebug.Ensure(false, $"ABM: UnrefBundle checkhash error: {guid:x}, {found:x} VS. {checkhash:x}");
    }

    int Visit(ulong guid, ulong[]? depGuids, int idFlags, byte[]? depFlags, string operation, object? cue, Action<AssetBundleItem, object?> visit)
    {
        int mask = 0;
        int dependencies = depGuids != null && depFlags != null ? depGuids.Length : 0;
        for (int i = -1; i < dependencies; i++)
        {
            ulong wanted = i < 0 ? guid : depGuids![i];
            int flags = i < 0 ? idFlags : depFlags![i];
            if (wanted == 0 || (flags & (int)AssetBundleRef.Flags.Disable) != 0) continue;
            if (TryGetBundleFromCache(wanted) is { } item)
            {
                visit(item, cue);
                mask |= 1 << (i + 1 & 31);
            }
            else UDebug.Ensure(false, $"ABM: {operation}: {wanted:x}");
        }
        return mask;
    }

    /// <summary>A bundle that is loaded, failed or loading; this counts as a use.</summary>
    public AssetBundleItem? TryGetBundleFromCache(ulong guid)
    {
        if (m_bundleCache.TryGetValue(guid, out AssetBundleItem? item, sweep: false)) return item;
        foreach (LinkedList<AssetBundleItem> slot in m_bundleQueue)
        {
            for (LinkedListNode<AssetBundleItem>? node = slot.First; node != null; node = node.Next)
            {
                if (node.Value.bundleInfo.guid == guid) return node.Value;
            }
        }
        return null;
    }

    // For people who look for what a bundle does: reports, and pins that keep one open meanwhile.

    [ConsoleMethod("bundles", "Lists the open bundles and who holds them")]
    public static string List()
    {
        if (!valid) return "There are no bundles";
        List<AssetBundleItem> items = [];
        sharedInstance!.m_bundleCache.ForEachValue(items, static (items, item) =>
        {
            items.Add(item);
            return true;
        });
        items.AddRange(sharedInstance.m_bundleQueue.SelectMany(static slot => slot));
        return string.Join(Environment.NewLine, items.Select(static item => item.ToString()).Order(StringComparer.Ordinal).Append($"{items.Count} bundles"));
    }

    public void Dump() => ULogFile.Shared.instance.Log("ABM: {0}", List());

    public (int, string) GetAssetBundleStatus(ulong guid)
    {
        AssetBundleItem.Status status = TryGetBundleFromCache(guid)?.status ?? AssetBundleItem.Status.Invalid;
        return ((int)status, status.ToString());
    }

    public JsonNode? GetAssetBundleStatusAsJSON(ulong guid) => TryGetBundleFromCache(guid) is { } item ? AssetBundleItem.ToJSON(item, item.bundleInfo) : null;

    /// <summary>Runs the commands "pin", "unpin" and "release_pins". False when it knows none of the names.</summary>
    public bool SetAssetBundleStatusFromJSON(ulong guid, JsonNode? args)
    {
        if (args is not { IsObject: true } || TryGetBundleFromCache(guid) is not { } item) return false;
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

    /// <summary>How a bundle and what it needs are now. False when one of these is not there.</summary>
    public bool GetABRefSnapshot(AssetBundleItem root, Dataset snapshot)
    {
        root.Snapshot(snapshot);
        Dataset? needed = null;
        int count = root.bundleInfo.depGuids?.Length ?? 0;
        bool isComplete = true;
        for (int i = 0; i < count; i++)
        {
            if (!m_bundleCache.TryGetValue(root.bundleInfo.depGuids![i], out AssetBundleItem? item, sweep: false))
            {
                isComplete = false;
                continue;
            }
            if (needed == null) snapshot.Set("__deps", needed = Dataset.FromPool(Dataset.Type.Array));
            Dataset values = Dataset.FromPool(Dataset.Type.HashTable);
            item.Snapshot(values);
            needed.Set(i, values);
        }
        return isComplete;
    }

    /// <summary>Whether a bundle has the asset, which can be given by its file's name alone. Tells the log more in debug mode.</summary>
    public bool ValidateAsset(string assetPath)
    {
        if ((manifest?.Find(assetPath) ?? manifest?.FindByName(assetPath)) is not { } entry)
        {
            if (manifest == null) ULogFile.Shared.instance.LogError("ABM: ValidateAsset(): No Manifest loaded.");
            else if (DebugMode) ULogFile.Shared.instance.LogError("ABM: ValidateAsset(): {0} not found.", assetPath);
            return false;
        }
        if (!DebugMode) return true;
        ULogFile.Shared.instance.Log("{0}", entry.DumpToText($"ABM: Validate Asset: '{assetPath}'"));
        int loaded = 0;
        JsonNode report = JsonNode.NewObject();
        report.Add("root", Describe(entry, ref loaded));
        if (entry.deps != null)
        {
            JsonNode needed = JsonNode.NewObject();
            foreach (AssetBundleManifest.BundleInfo info in entry.deps.OrderBy(static info => info.id, StringComparer.Ordinal)) needed.Add(info.id, Describe(info, ref loaded));
            report.Add("deps", needed);
        }
        ULogFile.Shared.instance.Log("ABM: ValidateAsset( '{0}' ) -> loaded = {1}/{2}\nresult:\n{3}", assetPath, loaded, 1 + (entry.deps?.Count ?? 0), report.ToString(true));
        return true;
    }

    JsonNode Describe(AssetBundleManifest.BundleInfo info, ref int loaded)
    {
        AssetBundleItem? item = TryGetBundleFromCache(info.guid);
        if (item?.tryAssetBundle == null) return AssetBundleItem.ToJSON(null, info);
        loaded++;
        return AssetBundleItem.ToJSON(item, info);
    }
}
