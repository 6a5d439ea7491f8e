using System;
using System.IO;
using Engine;
using Morvek.Base;
using Morvek.Core.Internal;

namespace Morvek.Core;

/// <summary>
/// The bundles of the scripts' data, which have a manifest of their own. It keeps the open ones with the count of their users; a game without such
/// data has none.
/// </summary>
public sealed class ScriptDataLoader : Singleton<ScriptDataLoader>, IRefable
{
    const string ManifestName = "AssetBundleManifest.json";
    const int SweepInterval = 600;

    static ID64Generator s_idGen;

    readonly ID64 _id = s_idGen.GenerateUUID();
    AssetBundleManifest? _manifest;
    string _abFileRoot = "";
    DataCache<ulong, AssetBundleItem>? _abCache;
    HandleRef<Dataset.Value> _abCacheRef;
    bool _onExit;

    public sealed class AssetBundleItem
    {
        public AssetBundle? ab;
        public int refCount;
        /// <summary>How often the bundle was closed while its objects were in use; these stay loaded.</summary>
        public int weak;
        public Stream? stream;
    }

    public static bool isLoaded => valid && sharedInstance!._manifest != null;

    /// <summary>Where the bundle files lie: a folder, or a place in the package.</summary>
    public string fileRoot => _abFileRoot;

    public ID64 GetRefID() => _id;

    public bool LoadManifest()
    {
        if (_manifest != null)
        {
            ULogFile.Shared.instance.Log("ScriptData manifest is already loaded.");
            return true;
        }
        string file = $"ScriptData/{AssetPaths.GetRuntimePlatformAssetGroup(Application.platform)}/{ManifestName}";
        try
        {
            bool builtin = false;
            string text = StreamingAssetsLoader.LoadText(file, ref builtin, out StreamingAssetsLoader.AssetLocation place, fileIsMandatory: false);
            if (text.Length == 0)
            {
                ULogFile.Shared.instance.Log("ScriptDataLoader.LoadManifest: '{0}' skipped, no data.", file);
                return false;
            }
            file = place.pathOrUrl;
            var manifest = new AssetBundleManifest();
            bool isRead = manifest.Load(text, file, false, false);
            ULogFile.Shared.instance.Log(isRead ? "ScriptDataLoader.LoadManifest: '{0}'" : "ScriptDataLoader.LoadManifest: '{0}' failed.", file);
            if (!isRead) return false;
            foreach (string id in place.isFile ? [] : manifest.allBundles) manifest.FindById(id)!.fromStream = true;
            (_manifest, _abFileRoot) = (manifest, Path.GetDirectoryName(file)! + "/");
            if (_abCache == null) MakeCache();
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
        }
        return _manifest != null;
    }

    /// <summary>Reads the manifest again, or one that has come since; the old one stays when there is no file. True for a game that has none.</summary>
    public bool ReloadManifest()
    {
        (AssetBundleManifest? old, _manifest) = (_manifest, null);
        if (LoadManifest()) return true;
        _manifest = old;
        return old == null;
    }

    /// <summary>Closes all bundles; objects in use stay loaded. Handles on the cache become invalid.</summary>
    public bool Close()
    {
        if (_abCache == null) return true;
        _onExit = true;
        try
        {
            _abCache.Clear();
            _abCacheRef = Veakref.Realloc(ref _abCacheRef);
            return true;
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
            return false;
        }
        finally
        {
            _onExit = false;
        }
    }

    public void Sweep(bool force)
    {
        if (_abCache is { Count: > 0 }) _abCache.Sweep(force ? DataCacheSweepLevel.ForceCollect : DataCacheSweepLevel.Default);
    }

    /// <summary>Adds an open bundle, which stays until its last reference is released.</summary>
    public bool Add(ulong guid, AssetBundleItem item) => _abCache?.Add(guid, item) ?? false;

    /// <summary>The bundle reference for records of assets out of these bundles, which count in this loader.</summary>
    public AssetBundleRef MakeReference(ulong guid, ulong[]? dependencies) =>
        new() { guid = guid, depGuids = dependencies, owner = _abCacheRef, vtable = new BundleRefVTable(TakeReferences, GiveBackReferences) };

    protected override void OnUninitialize()
    {
        Close();
        (_manifest, _abFileRoot) = (null, "");
    }

    int TakeReferences(ulong guid, ulong[]? dependencies, int flags, byte[]? dependencyFlags, object? cue) => CountReferences(guid, dependencies, 1);

    bool GiveBackReferences(ulong guid, ulong[]? dependencies, int flags, byte[]? dependencyFlags, int checkhash, object? cue) =>
        _manifest != null && UDebug.Ensure(CountReferences(guid, dependencies, -1) == checkhash, "UnrefBundle hash error!");

    /// <summary>The answer has a bit for each bundle that was found, so that giving back can be checked against taking.</summary>
    int CountReferences(ulong guid, ulong[]? dependencies, int change)
    {
        int mask = Count(guid, change) ? 1 : 0;
        for (int i = 0; i < dependencies?.Length; i++)
        {
            if (Count(dependencies[i], change)) mask |= 1 << ((i + 1) % 32);
        }
        return mask;
    }

    bool Count(ulong guid, int change)
    {
        if (guid == 0 || _abCache == null || !_abCache.TryGetValue(guid, out AssetBundleItem? item)) return false;
        item.refCount += change;
        return true;
    }

    void MakeCache()
    {
        _abCache = new DataCache<ulong, AssetBundleItem>(
            sweeper: new GcFramebasedSweepingStrategy(SweepInterval), gen: GcFramebasedGenerationStrategy.sharedInstance, valueReleaser: CloseBundle,
            collectableFunc: static item => item.ab != null && item.refCount > 0 ? DataCacheCollectableFlag.No : DataCacheCollectableFlag.Yes);
        _abCacheRef = Veakref.Alloc(_abCache);
    }

    void CloseBundle(AssetBundleItem item)
    {
        if (item.ab != null)
        {
            if (_onExit && item.refCount > 0) item.weak++;
            item.ab.Unload(item.weak == 0);
        }
        item.ab = null;
        item.stream?.Dispose();
        item.stream = null;
    }
}
