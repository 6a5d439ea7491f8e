using System;
using System.Collections.Generic;
using System.IO;
using Engine;
using Morvek.Base;
using Morvek.Core;
using AssetBundleHolder = Launcher.IDefaultResources.AssetBundleHolder;
using BundleInfo = Launcher.AssetBundleManifest.BundleInfo;

namespace Launcher;

/// <summary>
/// The default bundles of <see cref="DefaultResources"/>: finds their manifest, fetches and opens them, and counts how many assets need each of them.
/// </summary>
sealed class DefaultBundles
{
    const string ManifestName = "DefaultAssetBundleManifest.json", DebugManifestName = "DefaultAssetBundleManifest_Debug.json",
        InfoListName = "BundleInfo.json";
    const int MostFetchesAtOnce = 4;

    static readonly WaitForEndOfFrame s_endOfFrame = new();

    readonly ContentStates _contents;
    /// <summary>With these functions the records of assets count their references on bundles.</summary>
    readonly BundleRefVTable _references;
    readonly List<WWWLoaderImp> _loaders = [];
    /// <summary>Where the bundles are fetched from, when the device has no newer ones.</summary>
    string _root = "";
    AssetBundleManifest? _manifest;
    /// <summary>Whether what updates have brought counts. It does not when its bundles cannot all be opened: the game could show nothing.</summary>
    bool _usesCopy;
    /// <summary>By the number of the bundle; null while no bundles are open.</summary>
    Dictionary<ulong, AssetBundleHolder>? _opened;
    /// <summary>Assets hold references on the bundles only while this handle resolves.</summary>
    HandleRef<Dataset.Value> _openedHandle;

    internal DefaultBundles(ContentStates contents)
    {
        _contents = contents;
        _references = new BundleRefVTable(
            (guid, dependencies, _, _, _) => CountReferences(guid, dependencies, 1),
            (guid, dependencies, _, _, checkhash, _) => UDebug.Ensure(CountReferences(guid, dependencies, -1) == checkhash, "UnrefBundle hash error!"));
    }

    /// <summary>Size and digest of each published bundle; null when there is no such list.</summary>
    internal BundleInfoList? InfoList { get; private set; }

    internal bool AreOpen => _opened != null;

    /// <summary>Whether the last <see cref="Load"/> has opened all bundles of the manifest.</summary>
    internal bool AreComplete { get; private set; }

    /// <summary>Opens all bundles of the manifest, those that others need first, and stops at the first that cannot be had.</summary>
    /// <param name="downloadURL">Takes the place of the installed data's address; empty for none.</param>
    internal IEnumerable<object?> Load(string downloadURL)
    {
        AreComplete = false;
        try
        {
            _root = ResourceLocations.GetBundleRootURL(downloadURL);
            ULogFile.Shared.instance.Log("DefaultResources: Preload start, root: '{0}'", _root);
            _usesCopy = true;
            foreach (object? wait in LoadAll()) yield return wait;
            if (AreComplete || !File.Exists(InCopy(ManifestName))) yield break;
            ULogFile.Shared.instance.LogError("DefaultResources: the updated bundles are incomplete; the installed ones are used");
            Close();
            _usesCopy = false;
            foreach (object? wait in LoadAll()) yield return wait;
        }
        finally
        {
            foreach (WWWLoaderImp loader in _loaders) loader.Dispose();
            _loaders.Clear();
        }
    }

    /// <summary>The open bundle with the asset; null when there is none.</summary>
    internal AssetBundle? Find(string assetPath, out BundleInfo? bundle)
    {
        bundle = _manifest?.Find(assetPath);
        return bundle == null ? null : _opened?.GetValueOrDefault(bundle.guid)?._ab;
    }

    /// <summary>What the record of an asset needs to count its references on the asset's bundle.</summary>
    internal AssetBundleRef MakeReference(BundleInfo bundle) => new()
    {
        guid = bundle.guid,
        flags = bundle.ToABRefFlags(),
        depGuids = bundle.depGuids,
        depFlags = bundle.deps is { Count: > 0 } dependencies ? [.. dependencies.ConvertAll(static dependency => (byte)dependency.ToABRefFlags())] : null,
        owner = _openedHandle,
        vtable = _references,
    };

    /// <summary>Keeps the objects that were loaded from the bundle when it is closed, as the scene still shows them.</summary>
    internal void KeepObjects(BundleInfo? bundle)
    {
        if (bundle == null || _opened == null) return;
        foreach (ulong guid in (ulong[])[bundle.guid, .. bundle.depGuids ?? []])
        {
            if (_opened.TryGetValue(guid, out AssetBundleHolder? holder)) holder._weakref++;
        }
    }

    /// <summary>Closes all bundles, and destroys the objects of those that nobody needs. Gives the number of closed bundles.</summary>
    internal int Close()
    {
        int count = 0;
        foreach ((ulong guid, AssetBundleHolder holder) in _opened ?? [])
        {
            _contents.Withdraw(ContentName(guid));
            if (holder._ab == null) continue;
            holder._ab.Unload(holder is { _ref: 0, _weakref: 0 });
            count++;
        }
        _opened = null;
        Veakref.Delete(ref _openedHandle);
        return count;
    }

    IEnumerable<object?> LoadAll()
    {
        foreach (object? wait in LoadManifest()) yield return wait;
        foreach (object? wait in LoadInfoList()) yield return wait;
        foreach (object? wait in OpenAll()) yield return wait;
    }

    IEnumerable<object?> LoadManifest()
    {
        bool isPackaged = StreamingAssetsPackage.containsAssetBundle;
        foreach (string name in EngineUtils.isDebugBuild ? (string[])[DebugManifestName, ManifestName] : [ManifestName, DebugManifestName])
        {
            // An update that was broken off can leave a part of the file.
            string path = InCopy(name);
            if (IsInCopy(name) && TakeManifest(File.ReadAllText(path), path) && _manifest!.allAssets.Length > 0) yield break;
            if (isPackaged)
            {
                if (TakeManifest(ReadPackageText($"{DefaultResources.AssetBundles}/{name}"), $"{DefaultResources.AssetBundles}/{name}")) yield break;
                continue;
            }
            WWWLoaderImp loader = Fetch(name);
            yield return loader;
            if (TakeManifest(TextOf(loader), loader.url)) yield break;
        }
    }

    bool TakeManifest(string text, string path)
    {
        var manifest = new AssetBundleManifest();
        if (text.Length == 0) return false;
        if (!manifest.Load(text))
        {
            ULogFile.Shared.instance.LogError("DefaultResources: '{0}' is not used", path);
            return false;
        }
        _manifest = manifest;
        _contents.Set(ManifestName, ContentStates.Ready);
        ULogFile.Shared.instance.Log("DefaultResources: AssetBundleManifest loaded: '{0}'", path);
        return true;
    }

    /// <summary>Without this list the bundles are fetched all the same, but a copy on the device is not compared with what is published.</summary>
    IEnumerable<object?> LoadInfoList()
    {
        string text, path = InCopy(InfoListName);
        if (IsInCopy(InfoListName))
        {
            text = File.ReadAllText(path);
        }
        else if (StreamingAssetsPackage.containsAssetBundle)
        {
            text = ReadPackageText(path = $"{DefaultResources.AssetBundles}/{InfoListName}");
        }
        else
        {
            WWWLoaderImp loader = Fetch(InfoListName);
            yield return loader;
            (path, text) = (loader.url, TextOf(loader));
        }
        if (text.Length == 0) yield break;
        InfoList = new BundleInfoList();
        InfoList.Load(text);
        _contents.Set(InfoListName, ContentStates.Ready);
        ULogFile.Shared.instance.Log("DefaultResources: BundleInfo.json loaded: '{0}', count: {1}", path, InfoList.count);
    }

    IEnumerable<object?> OpenAll()
    {
        if (_manifest == null)
        {
            ULogFile.Shared.instance.LogError("Load default AssetBundleManifest failed!");
            yield break;
        }
        if (_opened == null) _openedHandle = Veakref.Alloc(_opened = []);
        foreach (string asset in _manifest.allAssets)
        {
            BundleInfo bundle = _manifest.Find(asset)!;
            for (int first = 0; first < bundle.deps?.Count; first += MostFetchesAtOnce)
            {
                List<BundleInfo> group = bundle.deps.GetRange(first, Math.Min(MostFetchesAtOnce, bundle.deps.Count - first));
                foreach (object? wait in OpenGroup(group)) yield return wait;
                if (group.Find(needed => !IsOpen(needed)) is not { } missing) continue;
                ULogFile.Shared.instance.LogError("Load Bundle failed! path = '{0}'", missing.id);
                yield break;
            }
            foreach (object? wait in OpenGroup([bundle])) yield return wait;
            if (IsOpen(bundle)) continue;
            ULogFile.Shared.instance.LogError("Load Bundle failed! path = {0}, encrypted = {1}", $"{_root}/{bundle.fileName}", bundle.encrypted);
            yield break;
        }
        AreComplete = true;
    }

    /// <summary>Fetches the bundles side by side and opens them in their order, up to the first that fails.</summary>
    IEnumerable<object?> OpenGroup(List<BundleInfo> group)
    {
        var pending = new List<(BundleInfo bundle, WWWLoaderImp loader)>();
        foreach (BundleInfo bundle in group)
        {
            if (IsOpen(bundle) || pending.Exists(other => other.bundle.guid == bundle.guid)) continue;
            pending.Add((bundle, NewLoader(AddressOf(bundle), InfoList?.Get(bundle.id) ?? default)));
        }
        foreach ((BundleInfo bundle, WWWLoaderImp loader) in pending)
        {
            // A damaged copy is noticed when it is opened, and is fetched again then.
            while (loader.assetBundle == null && !loader.isDone) yield return s_endOfFrame;
            if (loader.assetBundle == null) yield break;
            _opened!.TryAdd(bundle.guid, new AssetBundleHolder { _pathOrUrl = loader.url, _ab = loader.assetBundle });
            _contents.Set(ContentName(bundle.guid), ContentStates.Ready);
        }
    }

    bool IsOpen(BundleInfo bundle) => _opened!.ContainsKey(bundle.guid);

    /// <summary>Gives a bit for each bundle that was found. Releasing an asset has to give the same bits as loading it.</summary>
    int CountReferences(ulong guid, ulong[]? dependencies, int change)
    {
        int found = Count(guid) ? 1 : 0;
        for (int i = 0; i < dependencies?.Length; i++)
        {
            if (Count(dependencies[i])) found |= 1 << ((i + 1) % 32);
        }
        return found;

        bool Count(ulong bundle)
        {
            if (bundle == 0 || _opened?.GetValueOrDefault(bundle) is not { } holder) return false;
            holder._ref += change;
            return true;
        }
    }

    WWWLoaderImp Fetch(string name)
    {
        string url = $"{_root}/{name}";
        ULogFile.Shared.instance.Log("WWW Load: '{0}'", url);
        return NewLoader(url, default);
    }

    WWWLoaderImp NewLoader(string url, BundleInfoList.Info published)
    {
        var loader = new WWWLoaderImp(url, published);
        _loaders.Add(loader);
        return loader;
    }

    /// <summary>Updates bring new bundles into the device's copy of the data.</summary>
    string AddressOf(BundleInfo bundle) => IsInCopy(bundle.fileName) ? "file://" + InCopy(bundle.fileName) : $"{_root}/{bundle.fileName}";

    bool IsInCopy(string name) => _usesCopy && File.Exists(InCopy(name));

    static string InCopy(string name) => $"{ProjectPath.persistentDataPath_StreamingAssets}/{DefaultResources.AssetBundles}/{name}";

    static string TextOf(WWWLoaderImp loader) => loader.error.Length == 0 ? loader.text : "";

    static string ReadPackageText(string path) =>
        StreamingAssetsLoader.GetPackageFileSize(path) < 1
            ? ""
            : StreamingAssetsLoader.ReadStringFromUTF8Stream(StreamingAssetsLoader.OpenPackageFileStream(path), true);

    static string ContentName(ulong guid) => $"DefaultAssetBundle.{guid}";
}
