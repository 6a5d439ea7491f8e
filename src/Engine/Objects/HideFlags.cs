using System;

namespace Engine;

/// <summary>Stored with the object; only <see cref="DontUnloadUnusedAsset"/> has an effect at run time.</summary>
[Flags]
public enum HideFlags
{
    None = 0,
    HideInHierarchy = 1,
    HideInInspector = 2,
    DontSaveInEditor = 4,
    NotEditable = 8,
    DontSaveInBuild = 16,
    DontUnloadUnusedAsset = 32,
}
