using System;
using Morvek.Base;
using Morvek.Core.Internal;

namespace Morvek.Core;

/// <summary>The bundle that an asset came from, and how references on it are taken and given back.</summary>
public struct AssetBundleRef
{
    [Flags]
    public enum Flags : byte { None = 0, Ref_0 = 1, Ref_1 = 2, Immortal = 4, Disable = 8 }

    const int ImmortalInManifest = 4, FirstRefInManifest = 13;

    /// <summary>Takes the place of <see cref="FromBundleInfo"/>: gets the bundle, and the one that needs it.</summary>
    public static Func<AssetBundleManifest.BundleInfo, AssetBundleManifest.BundleInfo?, Flags>? ABRefFlagsConverter;

    public ulong guid;
    public Flags flags;
    public ulong[]? depGuids;
    /// <summary>One of <see cref="Flags"/> for each dependency; a block of the pool, which may be longer.</summary>
    public byte[]? depFlags;
    /// <summary>The result of taking the references; it is needed to release them.</summary>
    public int hash;
    public Dataset? details;
    /// <summary>References are only taken while this handle is valid.</summary>
    public HandleRef<Dataset.Value> owner;
    public BundleRefVTable? vtable;

    public static Flags FromBundleInfo(AssetBundleManifest.BundleInfo bundleInfo, AssetBundleManifest.BundleInfo? parent)
    {
        if (ABRefFlagsConverter != null) return ABRefFlagsConverter(bundleInfo, parent);
        int flags = (int)bundleInfo.flags;
        return (Flags)(flags >> FirstRefInManifest & (int)(Flags.Ref_0 | Flags.Ref_1) | flags & ImmortalInManifest);
    }

    public void Reset()
    {
        details?.Dispose();
        BlockPool<byte>.sharedInstance.Free(ref depFlags);
        this = default;
    }
}

/// <summary>Functions that take and give back references in place of the bundle manager's.</summary>
public readonly record struct BundleRefVTable(ABMApi.FP_RefBundle addRef, ABMApi.FP_UnrefBundle decRef);
