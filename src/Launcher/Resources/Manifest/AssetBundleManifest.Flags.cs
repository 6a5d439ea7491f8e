/*
 * Names the bits of the number that ReadBundle casts from a bundle's "flags" entry, so changing a
 * value misreads manifests already written.
 */
using System;

namespace Launcher;

public sealed partial class AssetBundleManifest
{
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
        /// <summary>
        /// ToABRefFlags shifts this bit and the next down by 13, so 0x6000 becomes 3, while
        /// Immortal keeps its place as 4.
        /// </summary>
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
