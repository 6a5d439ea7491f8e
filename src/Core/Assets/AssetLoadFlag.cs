using System;

namespace Morvek.Core;

[Flags]
public enum AssetLoadFlag
{
    None = 0,
    /// <summary>The record keeps its bundle open.</summary>
    StrongReferences = 1,
    LoadAssetWithSubAssets = 2,
}
