using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Core.Net;
using Asset = Morvek.Modules.PatchSystem.AssetsVersionManifest.Asset;
using AssetsVersionManifest = Morvek.Modules.PatchSystem.AssetsVersionManifest;
using Retries = Morvek.Modules.Downloader.Retries;

namespace Launcher;

/// <summary>
/// Bundles that only the server has, until somebody asks for them. The entry of each in the manifest keeps the task that downloads it, and then its
/// bytes.
/// </summary>
sealed class NetworkBundles
{
    const string TaskField = "taskId", DataField = "downloadHandler", AddressField = "unsafePtr";

    Dictionary<string, Asset>? _byName;

    /// <summary>The entries of these bundles, by name; null when there is none.</summary>
    internal Dictionary<string, Asset>? ByName => _byName;

    internal void Read(AssetsVersionManifest? localManifest, JsonNode json)
    {
        Release();
        StreamingAssetsPackage.Setup();
        if (json["files"] is { IsArray: true, Count: > 0 } names && localManifest != null)
        {
            var byName = new Dictionary<string, Asset>(StringComparer.Ordinal);
            foreach (Asset asset in localManifest.assets) UDebug.Ensure(byName.TryAdd(asset.name, asset), $"Two files are named '{asset.name}'");
            foreach (JsonNode name in names.Children)
            {
                if (byName.TryGetValue(name.Text ?? "", out Asset? asset)) (_byName ??= new(StringComparer.Ordinal)).TryAdd(asset.name, asset);
            }
        }
        if (_byName != null) ABMApi.Func_GetAssetBundleUsablity = GetUsability;
        ULogFile.Shared.instance.Log(
            "NetworkBundle count = {0}, ABMApi.Func_GetAssetBundleUsablity = {1}", _byName?.Count ?? 0, ABMApi.Func_GetAssetBundleUsablity?.Method.Name);
    }

    internal void Release()
    {
        foreach ((_, Asset asset) in _byName ?? []) Release(asset);
        _byName = null;
    }

    /// <summary>1 when the bundle's bytes are there, or when it is none of the server's; 0 while it has to be downloaded first.</summary>
    static int GetUsability(string id)
    {
        Asset? asset = Find(id);
        return asset == null || LoadedData(asset) != null ? 1 : 0;
    }

    /// <summary>The entry of the bundle with this id; null when the server's list does not name it.</summary>
    internal static Asset? Find(string id) => DefaultResources.valid ? DefaultResources.sharedInstance!.networkBundles?.GetValueOrDefault(id) : null;

    /// <summary>Frees the bytes; a download that runs ends by itself.</summary>
    internal static void Release(Asset asset)
    {
        asset.userData?.Get<MemoryBlock>(DataField)?.Dispose();
        asset.userData?.Dispose();
        asset.userData = null;
    }

    /// <summary>The bytes of the bundle; null until its download has ended.</summary>
    internal static MemoryBlock? LoadedData(Asset asset) =>
        asset.userData == null || asset.userData.Contains(TaskField) ? null : asset.userData.Get<MemoryBlock>(DataField);

    /// <summary>Puts the address of the bytes into the answer, or the task that downloads them.</summary>
    internal static void Download(Asset asset, Dataset answer)
    {
        if (LoadedData(asset) is { } data)
        {
            answer.Set(AddressField, data.Address);
            return;
        }
        asset.userData ??= Dataset.FromPool(Dataset.Type.HashTable);
        if (asset.userData.Contains(TaskField) && DeferredActionQueue.IsAlive(asset.userData.Get<ID64>(TaskField)) == true) return;
        var download = new BundleDownload(asset, StringUtils.CombinePath(DefaultResources.sharedInstance!.GetDownloadRoot(), asset.fullPath));
        ID64 task = download.Start();
        asset.userData.Set(TaskField, task);
        answer.Set(TaskField, task);
    }

    sealed class BundleDownload(Asset asset, string url)
    {
        WebRequest _request = null!;
        ID64 _id;
        int _retries;

        internal ID64 Start()
        {
            Send(false);
            return _id = DeferredActionQueue.PostTask(Look);
        }

        void Send(bool withTimestamp)
        {
            int timeout = ResourceRequests.SuggestTimeout(asset.size);
            _request = SimpleDownloader.WebRequest(url, timeout, UDebug.enabled, withTimestamp);
            if (asset.size > 0) _request.sizeLimit = asset.size;
            ResourceRequests.Request(_request, timeout, false);
        }

        /// <summary>Looks at the request, once per frame until the answer is true.</summary>
        bool Look()
        {
            bool isWanted = asset.userData != null && asset.userData.Get<ID64>(TaskField) == _id;
            if (isWanted && !_request.isDone) return false;
            using WebRequest finished = _request;
            if (!isWanted) return true;
            bool isWhole = finished.result == WebRequestResult.Success;
            if (isWhole && Take(finished)) return true;
            if (_retries++ < Retries.NetworkBundle)
            {
                // A whole file with the wrong digest is an old copy in a cache of the network. A time stamp in the address avoids it.
                Send(isWhole);
                return false;
            }
            asset.userData!.Remove(TaskField);
            return true;
        }

        /// <summary>Stores the bytes. False when the file has to be downloaded again.</summary>
        bool Take(WebRequest finished)
        {
            byte[] body = finished.downloadHandler!.data;
            bool hasRightSize = UDebug.Ensure(body.Length == asset.size, $"download size incorrect: '{asset.fullPath}'");
            if (hasRightSize)
            {
                if (!StreamingAssetsPackage.CheckHashMD5(body, asset.md5, asset.crc32))
                {
                    SimpleDownloader.DeleteTimestampForURL(finished.url);
                    return false;
                }
                SimpleDownloader.SaveTimestampForURL(finished.url);
                var data = new MemoryBlock(body);
                asset.userData!.Set(DataField, data);
                asset.userData.Set(AddressField, data.Address);
            }
            asset.userData!.Remove(TaskField);
            return true;
        }
    }
}
