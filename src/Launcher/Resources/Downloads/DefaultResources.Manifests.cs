using System;
using System.Collections.Generic;
using System.IO;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Core.Net;
using Morvek.Localization;
using Morvek.Modules.PatchSystem;
using AssetBundleHolder = Launcher.IDefaultResources.AssetBundleHolder;

namespace Launcher;

// Lists that the game hands over as soon as it knows the present version of its data.
public sealed partial class DefaultResources
{
    const string BuiltinRoot = ResourcesRoot + "Default/";

    /// <param name="type">The name of the list: it says what is in it.</param>
    public void PreloadFromManifest(
        AssetsVersionManifest? localManifest, string type, string jsonText, string? downloadURL, string? overridedProductCode = null,
        DistributionRegion? overridedRegion = null, BuildPlatformGroup? overridedPlatform = null, string? overridedGroup = null)
    {
        if (!JsonNode.TryParse(jsonText, out JsonNode? json, out _) || !json.IsObject) return;
        if (type == NetworkBundlesManifestFileName) ReadNetworkBundles(localManifest, json);
        if (type != PreloadBundlesManifestFileName) return;
        string root = StringUtils.SelectNonEmpty(downloadURL, GetStreamingAssetsURL(overridedProductCode, overridedRegion, overridedPlatform, overridedGroup), "")!;
        for (int i = 0; i < json.Count; i++)
        {
            if (json.Children[i] is { IsString: true } path) AddPreloader(localManifest, json.Names[i], path.Text!, root);
        }
    }

    /// <summary>Where bundles that no package holds are downloaded from.</summary>
    internal string GetDownloadRoot() => StringUtils.SelectNonEmpty(m_downloadURL, GetStreamingAssetsURL(), "")!;

    void AddPreloader(AssetsVersionManifest? localManifest, string asset, string path, string root)
    {
        string name = Path.GetFileNameWithoutExtension(path);
        if (localManifest != null) path = localManifest.assets.Find(file => file.name == name)?.fullPath ?? path;
        var holder = new AssetBundleHolder { _pathOrUrl = StringUtils.CombinePath(root, path) };
        holder._request = SimpleDownloader.WebRequest(holder._pathOrUrl, WebRequest_DefaultTimeout);
        holder._asyncOp = _SendWebRequest(holder._request, WebRequest_DefaultTimeout, false);
        holder._asyncOp.completed += _ => FinishPreloading(holder);
        m_preloaders ??= new Dictionary<string, AssetBundleHolder>(StringComparer.Ordinal);
        if (m_preloaders.TryGetValue(asset, out AssetBundleHolder? older)) Release(older);
        m_preloaders[asset] = holder;
        if (!asset.StartsWith(BuiltinRoot, StringComparison.Ordinal)) return;
        string resource = RelateToResourcesPath(asset);
        int dot = resource.LastIndexOf('.');
        (m_resPathToAssetPathMapping ??= [])[dot < 1 ? resource : resource[..dot]] = asset;
    }

    /// <summary>Gives up the bundles that have not arrived; each of the others was opened at once.</summary>
    public void FinishPreloading()
    {
        foreach ((_, AssetBundleHolder holder) in m_preloaders ?? []) FinishPreloading(holder);
    }

    void FinishPreloading(AssetBundleHolder holder)
    {
        if (holder._request is not { } request) return;
        (holder._request, holder._asyncOp) = (null, null);
        if (request is { isDone: true, result: WebRequestResult.Success })
        {
            Span<byte> file = request.downloadHandler!.data;
            WWWLoaderImp._decrypt_ab_header(file, out int offset);
            holder._ab = AssetBundle.LoadFromMemory(file[offset..]);
            if (holder._ab != null) m_loadedContents[holder._pathOrUrl] = ContentReady;
        }
        request.Dispose();
    }

    public void ReleasePreloaders()
    {
        foreach ((_, AssetBundleHolder holder) in m_preloaders ?? []) Release(holder);
        m_preloaders = null;
    }

    void Release(AssetBundleHolder holder)
    {
        if (m_loadedContents.ContainsKey(holder._pathOrUrl)) m_loadedContents[holder._pathOrUrl] = 0;
        if (holder._ab != null) holder._ab.Unload(false);
        holder._request?.Dispose();
        (holder._ab, holder._request, holder._asyncOp) = (null, null, null);
    }

    void ReadNetworkBundles(AssetsVersionManifest? localManifest, JsonNode json)
    {
        ReleaseNetworkBundles();
        StreamingAssetsPackage.Setup();
        if (json["files"] is { IsArray: true, Count: > 0 } names && localManifest != null)
        {
            var byName = new Dictionary<string, AssetsVersionManifest.Asset>(StringComparer.Ordinal);
            foreach (AssetsVersionManifest.Asset asset in localManifest.assets) UDebug.Ensure(byName.TryAdd(asset.name, asset), $"Two files are named '{asset.name}'");
            foreach (JsonNode name in names.Children)
            {
                if (byName.TryGetValue(name.Text ?? "", out AssetsVersionManifest.Asset? asset)) (m_networkBundles ??= new(StringComparer.Ordinal)).TryAdd(asset.name, asset);
            }
        }
        if (m_networkBundles != null) ABMApi.Func_GetAssetBundleUsablity = StreamingAssetsPackage.GetUsability;
        ULogFile.Shared.instance.Log(
            "NetworkBundle count = {0}, ABMApi.Func_GetAssetBundleUsablity = {1}", m_networkBundles?.Count ?? 0, ABMApi.Func_GetAssetBundleUsablity?.Method.Name);
    }

    public void ReleaseNetworkBundles()
    {
        foreach ((_, AssetsVersionManifest.Asset asset) in m_networkBundles ?? []) StreamingAssetsPackage.ReleaseNetworkBundle(asset);
        m_networkBundles = null;
    }
}
