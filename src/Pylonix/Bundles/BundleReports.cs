using System;
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.Core.Internal;

namespace Morvek.Pylonix;

/// <summary>Reports for developers: which bundles are open, and why.</summary>
static class BundleReports
{
    /// <summary>A line for each bundle that is loaded, failed or loading.</summary>
    internal static string List(BundleLoads bundles)
    {
        string[] lines = [.. bundles.GetAll().Select(static item => item.ToString()).Order(StringComparer.Ordinal)];
        string hint = UDebug.enabled ? "" : "; their holders are noted once 'app.dbgmode on' has been entered";
        return string.Join(Environment.NewLine, [.. lines, $"{lines.Length} bundles{hint}"]);
    }

    /// <summary>Writes to the log where an asset lies, and how its bundle and all that this needs are now.</summary>
    internal static void LogAsset(string assetPath, AssetBundleManifest.BundleInfo entry, BundleLoads bundles)
    {
        ULogFile.Shared.instance.Log("{0}", entry.DumpToText($"ABM: Validate Asset: '{assetPath}'"));
        int loaded = 0;
        JsonNode report = JsonNode.NewObject();
        report.Add("root", Describe(entry, bundles, ref loaded));
        if (entry.deps != null)
        {
            JsonNode needed = JsonNode.NewObject();
            foreach (AssetBundleManifest.BundleInfo info in entry.deps.OrderBy(static info => info.id, StringComparer.Ordinal))
                needed.Add(info.id, Describe(info, bundles, ref loaded));
            report.Add("deps", needed);
        }
        ULogFile.Shared.instance.Log(
            "ABM: ValidateAsset( '{0}' ) -> loaded = {1}/{2}\nresult:\n{3}", assetPath, loaded, 1 + (entry.deps?.Count ?? 0), report.ToString(true));
    }

    static JsonNode Describe(AssetBundleManifest.BundleInfo info, BundleLoads bundles, ref int loaded)
    {
        AssetBundleItem? item = bundles.Find(info.guid);
        if (item?.tryAssetBundle == null) return AssetBundleItem.ToJSON(null, info);
        loaded++;
        return AssetBundleItem.ToJSON(item, info);
    }
}
