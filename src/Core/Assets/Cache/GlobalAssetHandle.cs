using System;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>An asset that the program keeps for its whole run, as one of its users got it.</summary>
public struct GlobalAssetHandle
{
    public string? assetPath, alias;
    public Type? objectType;
    public string? subAssetName;
    public HandleRef<AssetReference> assetRef;
    public EngineObject? asset;
}
