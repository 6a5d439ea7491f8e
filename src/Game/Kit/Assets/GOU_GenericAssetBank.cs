/*
 * Keeps a list of asset references and loads or releases their handles through AssetLoader and
 * AssetReference.Delete. Enabling reloads the list if m_autoLoad is set, disabling unloads it if
 * asked to, and destruction and quitting unload it in any case. Paths go through
 * GetAssetFullPathByCurrentLanguage before the existence check and the load, so a subclass or
 * m_fixPathFunc can redirect both.
 */
using System;
using System.Collections.Generic;
using System.Runtime.InteropServices;
using Engine;
using Morvek.Core;

namespace ZUVovadar;

/// <summary>Assets of any kind that stay loaded while the object is there.</summary>
public class GOU_GenericAssetBank : Behaviour
{
    /// <summary>Finds the path that fits the language.</summary>
    [NotStored] public Func<string, string>? m_fixPathFunc;
    [Stored] List<GenericAssetRef>? m_genericAssetRefList;
    [Stored] bool m_autoLoad, m_unloadWhenDisabled;

    public struct GenericAssetRef
    {
        public AssetReferencePath m_pathReference;
        [NotStored] public AssetReference? handleRef;
        public bool async;

        public readonly bool HasHandleRef => handleRef != null;
        public readonly bool isLoading => handleRef is { isLoading: true };
        public readonly bool isLoaded => handleRef is { isLoaded: true };

        /// <summary>
        /// Compares the stored path before any change for the language; async and the handle don't
        /// count.
        /// </summary>
        internal readonly bool IsSameAs(in AssetReferencePath other)
        {
            AssetReferencePath own = m_pathReference;
            return (own.pathType, own.loaderType, own.region, own.language, own.assetType, own.fullPath, own.guid)
                == (other.pathType, other.loaderType, other.region, other.language, other.assetType, other.fullPath, other.guid);
        }
    }

    public int genericAssetCount => Assets.Length;
    public bool isLoading => m_genericAssetRefList?.Exists(static asset => asset.isLoading) ?? false;
    /// <summary>
    /// A null or empty list counts as loaded. An asset without a loaded handle keeps this false
    /// even if it doesn't exist, while isFullLoaded passes over a missing one.
    /// </summary>
    public bool isAllLoaded => m_genericAssetRefList?.TrueForAll(static asset => asset.isLoaded) ?? true;
    /// <summary>All assets of the bank.</summary>
    public bool isFullLoaded => m_genericAssetRefList?.TrueForAll(asset => asset.isLoaded || !CheckResourcesExisted(asset)) ?? true;

    /// <summary>
    /// Gives the entries by reference, so a handle set in a loop lands in the list and not in a
    /// copy of the struct. Empty for a null list. The list must not grow or shrink while the span
    /// is in use.
    /// </summary>
    Span<GenericAssetRef> Assets => CollectionsMarshal.AsSpan(m_genericAssetRefList);

    public virtual string GetAssetFullPathByCurrentLanguage(string path) => m_fixPathFunc?.Invoke(path) ?? path;

    public void ReloadAll()
    {
        foreach (ref GenericAssetRef asset in Assets)
        {
            // Comes before the check, so an asset that no longer exists gives up its old handle
            // too.
            AssetReference.Delete(ref asset.handleRef);
            if (!Exists(asset.m_pathReference, out string path, out Type? type)) continue;
            asset.handleRef = AssetLoader.LoadGeneric(path, type, null, asset.async, assetVariant: "");
        }
    }

    public void Unload()
    {
        foreach (ref GenericAssetRef asset in Assets) AssetReference.Delete(ref asset.handleRef);
    }

    /// <summary>An asset that the bank has is not added again.</summary>
    public void AddGenericAssetRef(GenericAssetRef asset)
    {
        m_genericAssetRefList ??= [];
        // Only adds; loading waits for the next ReloadAll.
        if (!m_genericAssetRefList.Exists(known => known.IsSameAs(asset.m_pathReference))) m_genericAssetRefList.Add(asset);
    }

    public bool CheckResourcesExisted(GenericAssetRef asset) =>
        !string.IsNullOrEmpty(asset.m_pathReference.assetType) && Exists(asset.m_pathReference, out _, out _);

    bool Exists(in AssetReferencePath asset, out string path, out Type? type)
    {
        type = AssetReferencePath.GetAssetType(asset.assetType);
        path = GetAssetFullPathByCurrentLanguage(asset.fullPath ?? "");
        return AssetLoader.Exists(path, type);
    }

    void OnEnable()
    {
        if (m_autoLoad) ReloadAll();
    }

    void OnDisable()
    {
        if (m_unloadWhenDisabled) Unload();
    }

    void OnDestroy() => Unload();
    void OnApplicationQuit() => Unload();
}
