using System;
using System.Text;
using Morvek.Base;
using Morvek.Localization;

namespace ZUVovadar;

/// <summary>Where an asset lives.</summary>
public enum AssetPathType { Project = 0, Resources = 1, ResourcesPrefab = 2, StreamingAssets = 3 }

/// <summary>Which loader serves an asset.</summary>
public enum LoaderType { Default = 0, Prefab = 1, VFX = 2, SFX = 3, UI = 4, UIAsset = 5, AtlasSprite = 6, Scene = 7, WwiseEvent = 8 }

/// <summary>How scenes and data name an asset: its path in the project, and what its loader must know.</summary>
public partial record struct AssetReferencePath : IComparable<AssetReferencePath>
{
    /// <summary>Full name of the type that is expected.</summary>
    public string? assetType;
    public AssetPathType pathType;
    public LoaderType loaderType;
    public DistributionRegion region;
    public Language language;
    public string? fullPath;
    public string? guid;
    /// <summary>What the loader expects.</summary>
    public string? path;
    public bool isDefaultResource;
    public string? subAssetName;
    public string? customLoaderArgs;

    /// <summary>Large regions reach into the byte of the language; orders depend on it.</summary>
    readonly uint PackedKey => (uint)pathType | (uint)loaderType << 8 | (uint)region << 16 | (uint)language << 24 | (isDefaultResource ? 1u << 31 : 0);

    public readonly int CompareTo(AssetReferencePath other)
    {
        int order = PackedKey.CompareTo(other.PackedKey);
        if (order == 0) order = Compare(fullPath, other.fullPath);
        if (order == 0) order = Compare(path, other.path);
        if (order == 0) order = Compare(subAssetName, other.subAssetName);
        if (order == 0) order = Compare(assetType, other.assetType);
        if (order == 0) order = Compare(guid, other.guid);
        return order != 0 ? order : Compare(customLoaderArgs, other.customLoaderArgs);
    }

    static int Compare(string? a, string? b) => string.Compare(a ?? "", b ?? "", StringComparison.CurrentCulture);

    /// <summary>A line for each field that is set.</summary>
    public override readonly string ToString()
    {
        StringBuilder? text = StringBuilderPool.Alloc();
        try
        {
            Append(text, nameof(fullPath), fullPath);
            Append(text, nameof(path), path);
            Append(text, nameof(subAssetName), subAssetName);
            Append(text, nameof(assetType), assetType);
            if (pathType != AssetPathType.Project) Append(text, nameof(pathType), pathType.ToString());
            if (loaderType != LoaderType.Default) Append(text, nameof(loaderType), loaderType.ToString());
            if (region != DistributionRegion.NotSet) Append(text, nameof(region), region.ToString());
            if (language != Language.NotSet) Append(text, nameof(language), language.ToString());
            Append(text, nameof(guid), guid);
            if (isDefaultResource) Append(text, nameof(isDefaultResource), "True");
            Append(text, "extraLoaderArgs", customLoaderArgs);
            return text.ToString();
        }
        finally
        {
            StringBuilderPool.Free(ref text);
        }
    }

    static void Append(StringBuilder text, string name, string? value)
    {
        if (!string.IsNullOrEmpty(value)) text.Append(name).Append(" = ").Append(value).AppendLine();
    }
}
