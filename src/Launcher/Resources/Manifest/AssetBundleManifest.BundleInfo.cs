using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Launcher;

public sealed partial class AssetBundleManifest
{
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

        public AssetBundleRef.Flags ToABRefFlags() => (AssetBundleRef.Flags)((((int)flags >> 13) & 3) | ((int)flags & 4));
    }
}
