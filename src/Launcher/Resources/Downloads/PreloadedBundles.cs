using System;
using System.Collections.Generic;
using System.IO;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Core.Net;
using Morvek.Modules.PatchSystem;
using AssetBundleHolder = Launcher.IDefaultResources.AssetBundleHolder;

namespace Launcher;

/// <summary>Bundles that the game has from its start on, each with one asset.</summary>
sealed class PreloadedBundles(ContentStates contents)
{
    Dictionary<string, AssetBundleHolder>? _holders;
    Dictionary<string, string>? _assetPaths;

    /// <summary>The bundles, by the asset that they hold; null until there is one.</summary>
    internal Dictionary<string, AssetBundleHolder>? Holders => _holders;

    /// <summary>For the name of a built-in resource, the asset that takes its place.</summary>
    internal Dictionary<string, string>? AssetPathOfResource => _assetPaths;

    /// <summary>Starts the downloads of a list, which gives the file of each asset.</summary>
    internal void Read(AssetsVersionManifest? localManifest, JsonNode files, string root)
    {
        for (int i = 0; i < files.Count; i++)
        {
            if (files.Children[i] is { IsString: true } path) Add(localManifest, files.Names[i], path.Text!, root);
        }
    }

    void Add(AssetsVersionManifest? localManifest, string asset, string path, string root)
    {
        string name = Path.GetFileNameWithoutExtension(path);
        if (localManifest != null) path = localManifest.assets.Find(file => file.name == name)?.fullPath ?? path;
        var holder = new AssetBundleHolder { _pathOrUrl = StringUtils.CombinePath(root, path) };
        holder._request = SimpleDownloader.WebRequest(holder._pathOrUrl, ResourceRequests.WebRequest_DefaultTimeout);
        holder._asyncOp = ResourceRequests.Request(holder._request, ResourceRequests.WebRequest_DefaultTimeout, false);
        holder._asyncOp.completed += _ => Finish(holder);
        _holders ??= new Dictionary<string, AssetBundleHolder>(StringComparer.Ordinal);
        if (_holders.TryGetValue(asset, out AssetBundleHolder? older)) Release(older);
        _holders[asset] = holder;
        if (!asset.StartsWith(AssetPaths.DefaultResourcesRoot, StringComparison.Ordinal)) return;
        string resource = asset[AssetPaths.ResourcesRoot.Length..];
        int dot = resource.LastIndexOf('.');
        (_assetPaths ??= [])[dot < 1 ? resource : resource[..dot]] = asset;
    }

    /// <summary>Gives up the bundles that have not arrived; each of the others was opened at once.</summary>
    internal void Finish()
    {
        foreach ((_, AssetBundleHolder holder) in _holders ?? []) Finish(holder);
    }

    void Finish(AssetBundleHolder holder)
    {
        if (holder._request is not { } request) return;
        (holder._request, holder._asyncOp) = (null, null);
        if (request is { isDone: true, result: WebRequestResult.Success })
        {
            Span<byte> file = request.downloadHandler!.data;
            WWWLoaderImp._decrypt_ab_header(file, out int offset);
            holder._ab = AssetBundle.LoadFromMemory(file[offset..]);
            if (holder._ab != null) contents.Set(holder._pathOrUrl, ContentStates.Ready);
        }
        request.Dispose();
    }

    internal void Release()
    {
        foreach ((_, AssetBundleHolder holder) in _holders ?? []) Release(holder);
        _holders = null;
    }

    void Release(AssetBundleHolder holder)
    {
        contents.Withdraw(holder._pathOrUrl);
        if (holder._ab != null) holder._ab.Unload(false);
        holder._request?.Dispose();
        (holder._ab, holder._request, holder._asyncOp) = (null, null, null);
    }
}
