/*
 * Load turns a path and an optional type into a cache key, then tries three sources in turn: the
 * table of assets already loaded, the open bundles, and the built-in resources. Both loading
 * methods wrap what they find in an AssetObjectRef, and Load stores it under the key for later
 * calls. A record from a bundle also carries an AssetBundleRef, through which it counts its
 * references on that bundle and its dependencies until UnloadAll drops the table.
 */
using System;
using System.Collections.Generic;
using System.IO;
using Engine;
using Morvek.Base;
using Morvek.Core;
using BundleInfo = Launcher.AssetBundleManifest.BundleInfo;

namespace Launcher;

public sealed partial class DefaultResources
{
    /// <summary>
    /// Loads an asset from the default bundles, or else from the built-in resources; paths below "Default/" mean the latter only. A sprite is
    /// looked for among the parts of its picture.
    /// </summary>
    public (AssetObjectRef? asset, EngineObject? obj) Load(string filePath, Type? type)
    {
        try
        {
            LoadParams path = _FixAssetPathWithType(filePath, type);
            string? part = path.type == typeof(Sprite) ? Path.GetFileNameWithoutExtension(filePath) : null;
            string? fullPath = path.fullPath;
            bool isBuiltin = fullPath == null || filePath.StartsWith("Default/", StringComparison.Ordinal);
            // The manifest lists full project paths, so "UI/Icon.png" becomes
            // "Assets/Resources/UI/Icon.png" before it is looked up. Built-in paths stay as given.
            if (!isBuiltin && !fullPath!.StartsWith("Assets/", StringComparison.Ordinal)) fullPath = ResourcesRoot + fullPath;

            // A picture and the sprites in it are two assets.
            string? key = part == null ? fullPath : $"{fullPath}:{path.type.Name}";
            // A null key means that neither the path nor the type gave an extension; such an asset
            // is not remembered and is loaded anew on each call.
            AssetObjectRef? asset = key == null ? null : m_loadedAssets?.GetValueOrDefault(key);
            if (asset == null && !isBuiltin && m_loadedAssets != null)
            {
                asset = LoadFromBundle(filePath, fullPath!, path.type);
                if (asset == null) ULogFile.Shared.instance.LogError("AssetBundle.LoadAsset failed: '{0}' with type '{1}'", fullPath, path.type.Name);
            }
            if (asset == null)
            {
                asset = LoadBuiltin(filePath, RelateToResourcesPath(path.fullPathWithoutExt), path.type);
                if (asset == null) ULogFile.Shared.instance.LogError("Resources.LoadAsset failed: '{0}' with type '{1}'", filePath, path.type.Name);
            }
            if (asset == null) return default;
            if (key != null) (m_loadedAssets ??= []).TryAdd(key, asset);
            AssetObject? record = asset._asset;
            // For a sprite the record holds the picture with its parts, and the part named like
            // the file is picked: "Icon" for "UI/Icon.png". When it is missing the asset is still
            // returned, with a null object.
            EngineObject? obj = part == null ? record?.obj : record?.FindObject(part, path.type);
            if (obj == null) ULogFile.Shared.instance.LogError("AssetBundle.LoadAsset failed: '{0}' with type '{1}'", fullPath ?? filePath, path.type.Name);
            return (asset, obj);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            return default;
        }
    }

    AssetObjectRef? LoadFromBundle(string filePath, string fullPath, Type type)
    {
        // Nothing is opened here: the manifest must know the path and its bundle must be open
        // already. Otherwise null sends Load on to the built-in resources.
        if (m_manifest?.Find(fullPath) is not { } bundle || m_loadedBundles?.GetValueOrDefault(bundle.guid)?._ab is not { } file || file == null) return null;
        bool hasParts = type == typeof(Sprite);
        EngineObject[] found = hasParts ? file.LoadAssetWithSubAssets(fullPath, type) : file.LoadAsset(fullPath, type) is { } single ? [single] : [];
        if (found.Length == 0) return null;
        AssetLoadFlag flags = AssetLoadFlag.StrongReferences | (hasParts ? AssetLoadFlag.LoadAssetWithSubAssets : 0);
        return new AssetObjectRef(AssetObject.New(found, filePath, type, flags, MakeReference(bundle), CallStack(), fullPath), bundle);
    }

    AssetObjectRef? LoadBuiltin(string filePath, string resourcePath, Type type)
    {
        EngineObject[] found = type == typeof(Sprite) ? Resources.LoadAll(resourcePath, type) : Resources.Load(resourcePath, type) is { } single ? [single] : [];
        if (found.Length == 0) return null;
        HandleRef<AssetObject> record = AssetObject.New(found, filePath, type, AssetLoadFlag.StrongReferences, null, CallStack());
        // No bundle stands behind a built-in asset, so its record gets an owner here instead of a
        // bundle reference.
        record.refvalue!.SetOwner(AssetObject.Owner.Scope_WebRequest, this);
        return new AssetObjectRef(record, null);
    }

    /// <summary>
    /// The lists depGuids and depFlags follow the order of deps, so an index means the same bundle
    /// in both.
    /// </summary>
    AssetBundleRef MakeReference(BundleInfo bundle) => new()
    {
        guid = bundle.guid,
        flags = bundle.ToABRefFlags(),
        depGuids = bundle.depGuids,
        depFlags = bundle.deps is { Count: > 0 } dependencies ? [.. dependencies.ConvertAll(static dependency => (byte)dependency.ToABRefFlags())] : null,
        owner = m_loadedCacheRef,
        vtable = _references,
    };

    static string? CallStack() => UDebug.enabled ? UDebug.GetCallStack(2) : null;
}
