using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Base;

namespace ZUVovadar;

public interface GOU_IAssetPathList
{
    int Count { get; }

    /// <summary>Null without paths.</summary>
    List<AssetReferencePath>? GetPathList();

    /// <summary>Adds the paths to the list, which is made when there is none.</summary>
    bool TryGetPathList(ref List<AssetReferencePath>? list);
}

/// <summary>Lists assets to load before the object is used, or, on a level's root, before the level starts.</summary>
public class GOU_AssetPathList : Behaviour, GOU_IAssetPathList
{
    [Stored] Item[]? m_pathList;

    public record struct Item(AssetReferencePath assetPath) : IComparable<Item>
    {
        public AssetReferencePath assetPath = assetPath;

        public readonly LoaderType loaderType => assetPath.loaderType;

        public readonly int CompareTo(Item other) => assetPath.CompareTo(other.assetPath);
        public override readonly string ToString() => assetPath.ToString();
    }

    public TArrayView<Item> pathList => m_pathList ?? [];

    public virtual int Count => m_pathList?.Length ?? 0;

    public virtual List<AssetReferencePath>? GetPathList()
    {
        List<AssetReferencePath>? list = null;
        TryGetPathList(ref list);
        return list;
    }

    public virtual bool TryGetPathList(ref List<AssetReferencePath>? list)
    {
        if (Count == 0) return false;
        (list ??= []).AddRange(m_pathList!.Select(static item => item.assetPath));
        return true;
    }
}
