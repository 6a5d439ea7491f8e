/*
 * Keeps a chain of assets for each id, linked through Older from the bundle opened last back to
 * the first, so that removing a bundle brings back the assets it had covered.
 */
using System.Collections.Generic;

namespace Engine;

/// <summary>Finds assets of all open bundles by id, those of the bundle opened last first. Main thread.</summary>
static class AssetCatalog
{
    static readonly Dictionary<string, BundleAsset> s_newest = [];

    internal static void Add(BundleContents contents)
    {
        foreach (var asset in contents.Assets)
        {
            // Linked before the slot is overwritten, else the older asset could no longer be
            // reached.
            asset.Older = s_newest.GetValueOrDefault(asset.Entry.Id);
            s_newest[asset.Entry.Id] = asset;
        }
    }

    internal static void Remove(BundleContents contents)
    {
        foreach (var asset in contents.Assets) Remove(asset);
    }

    internal static BundleAsset? Find(string id) => s_newest.GetValueOrDefault(id);

    static void Remove(BundleAsset asset)
    {
        string id = asset.Entry.Id;
        if (!s_newest.TryGetValue(id, out var newer)) return;
        if (newer == asset)
        {
            if (asset.Older == null) s_newest.Remove(id);
            else s_newest[id] = asset.Older;
            return;
        }
        while (newer.Older != null && newer.Older != asset) newer = newer.Older;
        // With C, B, A chained, removing B links C to A; an asset not in the chain changes
        // nothing.
        newer.Older = newer.Older?.Older;
    }
}
