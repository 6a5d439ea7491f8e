/*
 * Describes a bundle as a set of bits that the manifest reader casts straight from a stored
 * integer and that BundleInfo's properties test. AssetBundleRef.FromBundleInfo shifts the value
 * right by 13 to get Ref_0 and Ref_1, so moving those bits breaks it as well as stored manifests.
 */
using System;

namespace Morvek.Core.Internal;

partial class AssetBundleManifest
{
    /// <summary>Manifests store the numbers.</summary>
    [Flags]
    public enum Flags
    {
        None = 0,
        Uncompressed = 1 << 0,
        Explicit = 1 << 1,
        /// <summary>
        /// AssetBundleRef picks this bit out by its value, 4, and keeps it unshifted.
        /// </summary>
        Immortal = 1 << 2,
        AlwaysDirty = 1 << 3,
        DefaultBundle = 1 << 4,
        BigBundle = 1 << 5,
        Encrypted = 1 << 6,
        LoadFromMemory = 1 << 7,
        Sparse = 1 << 8,
        Leaf = 1 << 9,
        ChunkBasedCompressed = 1 << 10,
        Deprecated = 1 << 11,
        MaxRef = 1 << 12,
        /// <summary>No other bundle needs this one.</summary>
        Ref_0 = 1 << 13,
        /// <summary>One other bundle needs this one.</summary>
        Ref_1 = 1 << 14,
        Ref_Standalone = 1 << 15,
        PkgFixed = 1 << 16,
        PkgStandalone = 1 << 17,
        /// <summary>
        /// Without this bit the reader leaves the bundle's fileHash at its default.
        /// </summary>
        WithFileHash = 1 << 18,
        DisableEncryption = 1 << 19,
        AsyncLoadOnly = 1 << 20,
        DisableWriteTypeTree = 1 << 21,
        DownloadAble = 1 << 22,
        Custom_3 = 1 << 23,
        Custom_4 = 1 << 24,
        Custom_5 = 1 << 25,
    }
}
