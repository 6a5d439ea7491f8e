using System;
using Engine;
using Morvek.Core;

namespace ZUVovadar;

/// <summary>Loads an asset when its object starts, so that it is there when somebody asks.</summary>
public sealed class GOU_AssetsLoader : Behaviour
{
    [Stored] AssetReferencePath m_assetReference;
    /// <summary>Not read here; scenes have it.</summary>
    [Stored] bool m_persistent;
    [Stored] bool m_async = true;
    [Stored] AssetLoadFlag m_assetLoadFlags;

    /// <summary>Keeps a template or an effect ready in its pool while the caller keeps the reference; null for other kinds of assets.</summary>
    public static AssetReference? Load(AssetReferencePath assetRef, bool async, Action<AssetReference, object?, bool>? callback, int assetUsageScopeMask)
    {
        if (!async || string.IsNullOrEmpty(assetRef.fullPath)) return null;
        return assetRef.loaderType switch
        {
            LoaderType.VFX => AssetLoader.PreloadVFX(assetRef.fullPath, true, assetUsageScopeMask, callback),
            LoaderType.Prefab => AssetLoader.PreloadPrefab(assetRef.fullPath, true, assetUsageScopeMask, callback),
            _ => null,
        };
    }

    void Start()
    {
        if (string.IsNullOrEmpty(m_assetReference.path) || m_assetReference.pathType != AssetPathType.Project) return;
        Type? type = AssetReferencePath.GetAssetType(m_assetReference.assetType);
        if (m_async) AssetLoader.LoadAsync(m_assetReference.fullPath!, static (_, _) => { }, null, type, m_assetLoadFlags);
        else AssetLoader.Load(m_assetReference.fullPath!, type, m_assetLoadFlags);
    }
}
