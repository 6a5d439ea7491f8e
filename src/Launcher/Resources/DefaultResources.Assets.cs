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
            var path = new LoadParams(filePath, type);
            string? part = path.type == typeof(Sprite) ? Path.GetFileNameWithoutExtension(filePath) : null;
            string? fullPath = FullPath(path);
            bool isBuiltin = fullPath == null || filePath.StartsWith("Default/", StringComparison.Ordinal);

            // A picture and the sprites in it are two assets.
            string? key = part == null ? fullPath : $"{fullPath}:{path.type.Name}";
            AssetObjectRef? asset = key == null ? null : m_loadedAssets?.GetValueOrDefault(key);
            if (asset == null && !isBuiltin && m_loadedAssets != null)
            {
                asset = LoadFromBundle(filePath, fullPath!, path.type);
                if (asset == null) ULogFile.Shared.instance.LogError("AssetBundle.LoadAsset failed: '{0}' with type '{1}'", fullPath, path.type.Name);
            }
            if (asset == null)
            {
                AssetPaths.RelateToResourcesPath(path.fullPathWithoutExt, out ReadOnlySpan<char> resource);
                asset = LoadBuiltin(filePath, resource.ToString(), path.type);
                if (asset == null) ULogFile.Shared.instance.LogError("Resources.LoadAsset failed: '{0}' with type '{1}'", filePath, path.type.Name);
            }
            if (asset == null) return default;
            if (key != null) (m_loadedAssets ??= []).TryAdd(key, asset);
            AssetObject? record = asset._asset;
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

    /// <summary>Null when the type has no usual extension: only the built-in resources can have the asset then.</summary>
    static string? FullPath(LoadParams path)
    {
        if (!path.hasFullPath) return null;
        var text = new TextBuilder();
        path.AppendRooted(ref text, null);
        string fullPath = text.ToString();
        text.Dispose();
        return fullPath;
    }

    AssetObjectRef? LoadFromBundle(string filePath, string fullPath, Type type)
    {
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
        record.refvalue!.SetOwner(AssetObject.Owner.Scope_WebRequest, this);
        return new AssetObjectRef(record, null);
    }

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

    /// <summary>Through these the asset records count how many of them need a bundle.</summary>
    readonly BundleRefVTable _references;

    BundleRefVTable MakeReferences() => new(
        (guid, dependencies, _, _, _) => CountReferences(guid, dependencies, 1),
        (guid, dependencies, _, _, checkhash, _) => UDebug.Ensure(CountReferences(guid, dependencies, -1) == checkhash, "UnrefBundle hash error!"));

    /// <summary>Forgets all assets and bundles. Objects that are shown stay as they are.</summary>
    public void UnloadAll()
    {
        FinishPreloading();
        foreach ((_, AssetObjectRef asset) in m_loadedAssets ?? [])
        {
            if (asset.refCount > 0)
            {
                KeepObjects(asset._bundle);
                asset._asset.refvalue?.UnloadWeak();
            }
            AssetObject.Delete(ref asset._asset);
        }
        m_loadedAssets = null;
        CloseAssetBundles(false);
    }

    /// <summary>The bundles are closed, but what was loaded from them is still shown.</summary>
    void KeepObjects(AssetBundleManifest.BundleInfo? bundle)
    {
        if (bundle == null || m_loadedBundles == null) return;
        foreach (ulong guid in (ulong[])[bundle.guid, .. bundle.depGuids ?? []])
        {
            if (m_loadedBundles.TryGetValue(guid, out IDefaultResources.AssetBundleHolder? holder)) holder._weakref++;
        }
    }

    public void CloseAssetBundles(bool cleanCache)
    {
        int count = 0;
        foreach ((ulong guid, IDefaultResources.AssetBundleHolder holder) in m_loadedBundles ?? [])
        {
            _contents.Withdraw(BundleContentName(guid));
            if (holder._ab == null) continue;
            holder._ab.Unload(holder is { _ref: 0, _weakref: 0 });
            count++;
        }
        m_loadedBundles = null;
        Veakref.Delete(ref m_loadedCacheRef);
        if (cleanCache) ClearCache();
        ULogFile.Shared.instance.Log("DefaultResources.CloseAssetBundles( clearCache : {0} ) -> unload count: {1}", cleanCache, count);
    }

    /// <summary>The answer has a bit for each bundle that was found, so that giving back can be checked against taking.</summary>
    int CountReferences(ulong guid, ulong[]? dependencies, int change)
    {
        int mask = Count(guid) ? 1 : 0;
        for (int i = 0; i < dependencies?.Length; i++)
        {
            if (Count(dependencies[i])) mask |= 1 << ((i + 1) % 32);
        }
        return mask;

        bool Count(ulong bundle)
        {
            if (bundle == 0 || m_loadedBundles?.GetValueOrDefault(bundle) is not { } holder) return false;
            holder._ref += change;
            return true;
        }
    }

    /// <summary>Deletes the bundles that were taken out of the first data package.</summary>
    public void CleanBundlesByInfo()
    {
        ULogFile.Shared.instance.Log("pkg0 bundleinfo clear, begin");
        string[] names = m_bundleInfoList?.files ?? [];
        string folder = StringUtils.CombinePath(ProjectPath.persistentDataPath_StreamingAssets, AssetBundles);
        foreach (string name in names)
        {
            // The list comes from a server; a name that leads out of the folder is none of a bundle.
            if (Path.GetFileName(name) == name && File.Exists($"{folder}/{name}.ab")) Utils.PCall(File.Delete, $"{folder}/{name}.ab");
        }
        ULogFile.Shared.instance.Log("pkg0 bundleinfo clear, done {0}", names.Length);
    }
}
