/*
 * Holds a sortable list of asset paths for an object while it is being edited. When the component
 * awakes, it replaces the stored data with an empty one and ties that to its object.
 */
using System;
using System.Collections.Generic;
using Engine;

namespace ZUVovadar;

/// <summary>A list that an authoring tool keeps on an object; the running game drops it.</summary>
public class GOU_AssetPathListPro : Behaviour
{
    public AssetPathListPro data = new();

    void Awake()
    {
        data = new AssetPathListPro();
        data.Awake(gameObject);
    }
}

public class AssetPathListPro
{
    public bool show_loaderType, show_fullPath;

    [Stored] internal List<Item>? m_pathList;
    GameObject? _gameObject;

    public struct Item
    {
        public bool withDependencies;
        public AssetReferencePath assetPath;

        public readonly string? fullPath => assetPath.fullPath;
        public readonly LoaderType loaderType => assetPath.loaderType;
    }

    public GameObject? gameObject => _gameObject;

    public void Awake(GameObject owner) => _gameObject = owner;

    /// <summary>By loader, then by path.</summary>
    public void SortList()
    {
        // An empty list becomes null, so both mean no paths. Prefab (1) sorts before SFX (3)
        // whatever their paths; items equal in both may change places, as List.Sort is not stable.
        if (m_pathList is { Count: 0 }) m_pathList = null;
        m_pathList?.Sort(static (a, b) =>
            a.loaderType != b.loaderType
                ? a.loaderType.CompareTo(b.loaderType)
                : string.Compare(a.fullPath ?? "", b.fullPath ?? "", StringComparison.CurrentCulture));
    }
}
