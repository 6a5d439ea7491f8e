/*
 * Reads the JSON manifest of the default bundles into linked records and answers lookups by asset
 * path or bundle id. Load empties both tables and then reads the sections; Require hands out one
 * shared BundleInfo per id, so an asset, a dependency list and the bundle's own entry all reach
 * the same object. Callers use a record's guid to find the open bundle, its fileName to fetch it,
 * and its deps to open what it needs first.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Launcher;

/// <summary>Which default bundle holds which asset, and what else each bundle needs. Letter case counts in paths and ids.</summary>
public sealed class AssetBundleManifest
{
    public const string HeaderTag = "header", AssetListTag = "assets", BundleListTag = "bundles", DependenciesTag = "deps", FlagsTag = "flags",
        AssetTypeTag = "etype";

    string _target = "";
    /// <summary>
    /// Also holds bundles that are only mentioned by an asset or a dependency list; those keep the
    /// default values of BundleInfo.
    /// </summary>
    readonly Dictionary<string, BundleInfo> _bundles = [];
    readonly Dictionary<string, BundleInfo> _asset2bundleLut = [];

    /// <summary>The platform that the bundles were made for.</summary>
    public string target => _target;

    /// <summary>
    /// Copies the keys into a new array on each call, so a loop should fetch it once.
    /// </summary>
    public string[] allAssets => [.. _asset2bundleLut.Keys];
    public string[] allBundles => [.. _bundles.Keys];

    /// <summary>
    /// Takes the full path with extension, as in "Assets/Resources/UI/Icon.png"; null when it is
    /// not listed.
    /// </summary>
    public BundleInfo? Find(string assetPath) => _asset2bundleLut.GetValueOrDefault(assetPath);
    public BundleInfo? FindById(string id) => _bundles.GetValueOrDefault(id);

    /// <summary>False for a text that is no JSON object.</summary>
    public bool Load(string source)
    {
        // Cleared before parsing, so a text that cannot be read leaves an empty manifest and not
        // the previous one.
        _bundles.Clear();
        _asset2bundleLut.Clear();
        if (!JsonNode.TryParse(source, out JsonNode? json, out string error) || !json.IsObject)
        {
            ULogFile.Shared.instance.LogError("The manifest of the default bundles cannot be read: {0}", error.Length > 0 ? error : "it is no object");
            return false;
        }
        // Each section is optional: one that is missing or no object is skipped, and the result is
        // still true.
        if (json[HeaderTag] is { IsObject: true } header) _target = header.Get("target", "");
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
            // Entries that are no strings are skipped, and a path listed twice keeps the last
            // bundle.
            if (assets.Children[i] is { IsString: true } id) _asset2bundleLut[assets.Names[i]] = Require(id.Text!);
        }
    }

    void ReadBundle(BundleInfo bundle, JsonNode json)
    {
        if (!json.IsObject) return;
        bundle.flags = (Flags)json.Get(FlagsTag, 0);
        bundle.assetType = (AssetType)json.Get(AssetTypeTag, (int)AssetType.Mix);
        // Depends on the flags read just above, as withFileHash is one of their bits; the hash
        // then becomes part of fileName.
        if (bundle.withFileHash) bundle.fileHash = Hash128.Parse(json.Get("fileHash", ""));
        if (json[DependenciesTag] is not { IsArray: true } dependencies) return;
        bundle.deps = new List<BundleInfo>(dependencies.Count);
        foreach (JsonNode id in dependencies.Children) bundle.deps.Add(Require(id.Text ?? ""));
        // Both arrays keep the order of deps, which reference counting relies on: the dependency
        // at index i has bit (i + 1) % 32 in the mask. They can be filled before the dependencies'
        // own entries are read, since id and guid are fixed when a record is made.
        bundle.depIds = [.. bundle.deps.Select(static dependency => dependency.id)];
        bundle.depGuids = [.. bundle.deps.Select(static dependency => dependency.guid)];
    }

    /// <summary>The record with the id, which is made when the id is first met.</summary>
    BundleInfo Require(string id)
    {
        // A dependency may be named before its own entry comes; the entry later fills the very
        // record that deps already points to.
        if (!_bundles.TryGetValue(id, out BundleInfo? bundle)) _bundles[id] = bundle = new BundleInfo(id);
        return bundle;
    }

    public sealed class BundleInfo(string id)
    {
        public readonly string id = id;
        /// <summary>The number by which the running program knows the bundle.</summary>
        public readonly ulong guid = StringUtils.ParseGUID(id);
        /// <summary>In the order of loading; null for a bundle without a list.</summary>
        public List<BundleInfo>? deps;
        public string[]? depIds;
        public ulong[]? depGuids;
        public Flags flags;
        public AssetType assetType = AssetType.Mix;
        public Hash128 fileHash;

        public bool isDefault => (flags & Flags.DefaultBundle) != 0;
        public bool uncompressed => (flags & Flags.Uncompressed) != 0;
        public bool encrypted => (flags & Flags.Encrypted) != 0;
        public bool withFileHash => (flags & Flags.WithFileHash) != 0;

        /// <summary>The file's name in the folder of bundles.</summary>
        public string fileName => withFileHash ? $"{id}_{fileHash}.ab" : $"{id}.ab";

        /// <summary>
        /// Moves Ref_0 and Ref_1 from bits 13 and 14 down to bits 0 and 1 and leaves Immortal at
        /// bit 2. Ref_1 with Immortal, 0x4004, gives 2 | 4 = 6; the mask 3 keeps Ref_Standalone
        /// from landing on bit 2.
        /// </summary>
        public AssetBundleRef.Flags ToABRefFlags() => (AssetBundleRef.Flags)((((int)flags >> 13) & 3) | ((int)flags & 4));
    }

    /// <summary>
    /// The manifest stores these as a plain number, so changing a value alters the meaning of
    /// existing manifests; ToABRefFlags also relies on the places of Immortal, Ref_0 and Ref_1.
    /// </summary>
    [Flags]
    public enum Flags
    {
        None = 0,
        Uncompressed = 0x1,
        Explicit = 0x2,
        Immortal = 0x4,
        AlwaysDirty = 0x8,
        DefaultBundle = 0x10,
        BigBundle = 0x20,
        Encrypted = 0x40,
        LoadFromMemory = 0x80,
        Sparse = 0x100,
        Leaf = 0x200,
        ChunkBasedCompressed = 0x400,
        Deprecated = 0x800,
        MaxRef = 0x1000,
        Ref_0 = 0x2000,
        Ref_1 = 0x4000,
        Ref_Standalone = 0x8000,
        PkgFixed = 0x10000,
        PkgStandalone = 0x20000,
        WithFileHash = 0x40000,
        DisableEncryption = 0x80000,
        AsyncLoadOnly = 0x100000,
        DisableWriteTypeTree = 0x200000,
        DownloadAble = 0x400000,
    }
}
