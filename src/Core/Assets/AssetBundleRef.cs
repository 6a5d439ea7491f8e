using System;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>The bundle that an asset came from, and how references on it are taken and given back.</summary>
public struct AssetBundleRef
{
    [Flags]
    public enum Flags : byte { None = 0, Ref_0 = 1, Ref_1 = 2, Immortal = 4, Disable = 8 }

    public ulong guid;
    public Flags flags;
    public ulong[]? depGuids;
    public byte[]? depFlags;
    /// <summary>What taking the references answered; giving them back must present it.</summary>
    public int hash;
    public Dataset? details;
    /// <summary>References are taken only while this one resolves.</summary>
    public HandleRef<Dataset.Value> owner;
    public BundleRefVTable? vtable;

    public void Reset()
    {
        details?.Dispose();
        this = default;
    }
}
