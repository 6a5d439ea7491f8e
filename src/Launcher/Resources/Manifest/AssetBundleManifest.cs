/*
 * Turns the JSON manifest into two lookups, from id to bundle record and from asset path to the
 * record of its bundle. Load empties both and then reads header, assets and bundles in turn.
 * Require creates a record at the first mention of an id, so an asset or a dependency can point to
 * a bundle whose own entry comes later or not at all. Both lookups hold the same objects, so what
 * ReadBundle fills in is seen through either.
 */
using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Launcher;

/// <summary>Which default bundle holds which asset, and what else each bundle needs. Letter case counts in paths and ids.</summary>
public sealed partial class AssetBundleManifest
{
    public const string HeaderTag = "header", AssetListTag = "assets", BundleListTag = "bundles", DependenciesTag = "deps", FlagsTag = "flags", AssetTypeTag = "etype";

    string m_target = "";
    readonly Dictionary<string, BundleInfo> m_bundles = [];
    readonly Dictionary<string, BundleInfo> m_asset2bundleLut = [];

    /// <summary>The platform that the bundles were made for.</summary>
    public string target => m_target;

    public string[] allAssets => [.. m_asset2bundleLut.Keys];
    public string[] allBundles => [.. m_bundles.Keys];

    public BundleInfo? Find(string assetPath) => m_asset2bundleLut.GetValueOrDefault(assetPath);
    public BundleInfo? FindById(string id) => m_bundles.GetValueOrDefault(id);

    /// <summary>False for a text that is no JSON.</summary>
    public bool Load(string source)
    {
        // Emptied before parsing, so a text that cannot be parsed leaves no bundles or assets from
        // the previous load.
        m_bundles.Clear();
        m_asset2bundleLut.Clear();
        if (!JsonNode.TryParse(source, out JsonNode? json, out string error))
        {
            ULogFile.Shared.instance.LogError("The manifest of the default bundles cannot be read: {0}", error);
            return false;
        }
        if (json[HeaderTag] is { IsObject: true } header) m_target = header.Get("target", "");
        if (json[AssetListTag] is { IsObject: true } assets) ReadAssets(assets);
        if (json[BundleListTag] is { IsObject: true } bundles)
        {
            for (int i = 0; i < bundles.Count; i++) ReadBundle(Require(bundles.Names[i]), bundles.Children[i]);
        }
        return true;
    }

    void ReadAssets(JsonNode assets)
    {
        for (int i = 0; i < assets.Count; i++)
        {
            // An entry whose value is no text is skipped, and of two entries with the same path
            // the later one wins.
            if (assets.Children[i] is { IsString: true } id) m_asset2bundleLut[assets.Names[i]] = Require(id.Text!);
        }
    }

    void ReadBundle(BundleInfo bundle, JsonNode json)
    {
        // The record exists by now, so a bundle with a malformed entry can still be found, with no
        // flags, type Mix and null lists.
        if (!json.IsObject) return;
        bundle.flags = (Flags)json.Get(FlagsTag, 0);
        bundle.assetType = (AssetType)json.Get(AssetTypeTag, (int)AssetType.Mix);
        if (bundle.withFileHash) bundle.fileHash = Hash128.Parse(json.Get("fileHash", ""));
        if (json[DependenciesTag] is not { IsArray: true } dependencies) return;
        bundle.deps = new List<BundleInfo>(dependencies.Count);
        foreach (JsonNode id in dependencies.Children) bundle.deps.Add(Require(id.Text ?? ""));
        // Both arrays follow the order of deps, so one index means the same bundle in all three.
        bundle.depIds = [.. bundle.deps.Select(static dependency => dependency.id)];
        bundle.depGuids = [.. bundle.deps.Select(static dependency => dependency.guid)];
    }

    /// <summary>One record for each id, whoever names it first.</summary>
    BundleInfo Require(string id)
    {
        if (!m_bundles.TryGetValue(id, out BundleInfo? bundle)) m_bundles[id] = bundle = new BundleInfo(id);
        return bundle;
    }
}
