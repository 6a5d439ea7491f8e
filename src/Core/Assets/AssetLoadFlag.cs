using System;
using Morvek.Base;

namespace Morvek.Core;

[Flags]
public enum AssetLoadFlag
{
    None = 0,
    /// <summary>The asset's record keeps the bundle open.</summary>
    StrongReferences = 1,
    LoadAssetWithSubAssets = 2,
    DontDestroy = 1 << 8,
    LevelAssets = 1 << 9,
    /// <summary>The callback comes in the update phase of the frame, not in the late update.</summary>
    AsyncReturnBehaviourUpdateCall = 1 << 10,
    Custom00 = 1 << 16, Custom01 = 1 << 17, Custom02 = 1 << 18, Custom03 = 1 << 19, Custom04 = 1 << 20, Custom05 = 1 << 21, Custom06 = 1 << 22,
    Custom07 = 1 << 23, Custom08 = 1 << 24, Custom09 = 1 << 25, Custom10 = 1 << 26, Custom11 = 1 << 27, Custom12 = 1 << 28, Custom13 = 1 << 29,
    Custom14 = 1 << 30, Custom15 = 1 << 31,
}

/// <summary>Options of a load out of a pool.</summary>
[Flags]
public enum AssetLoadOption
{
    Default = 0,
    LoadPrefabAssetOnly = 0,
    InstantiatePrefab = 1,
    /// <summary>Takes a reference that keeps the template until it is released.</summary>
    AddPrefabPoolRef = 2,
    Warmup = 4,
    DisableAutoActivation = 8,
    SubscribePrefab = 16,
    PreloadPrefab = 32,
}

/// <summary>What kind of asset a caller expects.</summary>
[Flags]
public enum AssetTag { None = 0, Image2d = 1, Image2dMaterial = 2, AtlasSprite = 4 }

/// <summary>The scopes in which a template is used. Its pool can be removed when none is left.</summary>
[Flags]
public enum UserAssetUsageScopeMask
{
    None = 0, Default = 1, Scene = 2, Cutscene = 4, UI = 8, RoleShow = 16, Scene_Player = 32, Scene_NPC = 64, Scene_Boss = 128,
}

public static class UserAssetUsageScopeMaskHelper
{
    /// <summary>The names of the scopes in a mask.</summary>
    public static string ConvertEnumValueToString(int mask) => StringUtils.EnumFlagsToString((UserAssetUsageScopeMask)mask, false);
}
