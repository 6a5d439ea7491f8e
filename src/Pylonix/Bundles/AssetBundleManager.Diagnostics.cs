/*
 * Reads the bundle cache, the loading queues and the manifest, and turns what they hold into text,
 * JSON or datasets. The items describe themselves through ToString, ToJSON or Snapshot; the
 * methods here find them and join the results. None of them asks for a bundle to be opened or
 * closed. Only the pin commands change an item, and CheckAlive and CheckRemoveable then keep it.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.Core.Internal;

namespace Morvek.Pylonix;

// For people who look for what a bundle does: reports, and pins that keep one open meanwhile.
partial class AssetBundleManager
{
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
        // Settle moves a bundle from its queue into the cache, so those still loading have to be
        // fetched from the queues.
        items.AddRange(sharedInstance.m_bundleQueue.SelectMany(static slot => slot));
        // The total is appended after the sort, so it stays the last line.
        return string.Join(Environment.NewLine, items.Select(static item => item.ToString()).Order(StringComparer.Ordinal).Append($"{items.Count} bundles"));
    }

    public void Dump() => ULogFile.Shared.instance.Log("ABM: {0}", List());

    /// <summary>
    /// An unknown guid gives Invalid, not an error. The number is the place in the enum: an open
    /// bundle gives (3, "Loaded").
    /// </summary>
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
        // Only the names count, their values are ignored, and they run in the order of Names. Pins
        // are counted: after two pins one "unpin" leaves the bundle pinned, while "release_pins"
        // drops both.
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
            // This looks in the cache alone, so a needed bundle that is still in a loading queue
            // counts as missing.
            if (!m_bundleCache.TryGetValue(root.bundleInfo.depGuids![i], out AssetBundleItem? item, sweep: false))
            {
                isComplete = false;
                continue;
            }
            if (needed == null) snapshot.Set("__deps", needed = Dataset.FromPool(Dataset.Type.Array));
            Dataset values = Dataset.FromPool(Dataset.Type.HashTable);
            item.Snapshot(values);
            // The index is that of depGuids, so gaps stay: if the second of three is missing, 0
            // and 2 are set and the result is false.
            needed.Set(i, values);
        }
        return isComplete;
    }

    /// <summary>Whether a bundle has the asset, which can be given by its file's name alone. Tells the log more in debug mode.</summary>
    public bool ValidateAsset(string assetPath)
    {
        // The answer rests on the manifest alone; whether the bundle is open shows only in the
        // report.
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
        // With two needed bundles and only the asset's own one open, this tells 1/3.
        ULogFile.Shared.instance.Log("ABM: ValidateAsset( '{0}' ) -> loaded = {1}/{2}\nresult:\n{3}", assetPath, loaded, 1 + (entry.deps?.Count ?? 0), report.ToString(true));
        return true;
    }

    JsonNode Describe(AssetBundleManifest.BundleInfo info, ref int loaded)
    {
        AssetBundleItem? item = TryGetBundleFromCache(info.guid);
        // A bundle that is loading or has failed is described like one nobody loaded, by its
        // manifest entry alone, and is not counted.
        if (item?.tryAssetBundle == null) return AssetBundleItem.ToJSON(null, info);
        loaded++;
        return AssetBundleItem.ToJSON(item, info);
    }
}
