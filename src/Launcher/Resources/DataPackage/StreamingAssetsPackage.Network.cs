using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Core.Net;
using Morvek.Pylonix;
using Asset = Morvek.Modules.PatchSystem.AssetsVersionManifest.Asset;
using BundleInfo = Morvek.Core.Internal.AssetBundleManifest.BundleInfo;

namespace Launcher;

// What is known of a bundle that only the server has is kept with its entry of the manifest: the task that downloads it, then its bytes.
public static partial class StreamingAssetsPackage
{
    const string TaskField = "taskId", DataField = "downloadHandler", AddressField = "unsafePtr";
    const int MostRetries = 3, OpenedAgain = -1;

    /// <summary>1 when the bundle's bytes are there, or when it is none of the server's; 0 while it has to be downloaded first.</summary>
    internal static int GetUsability(string id)
    {
        Asset? asset = FindNetworkBundle(id);
        return asset == null || LoadedData(asset) != null ? 1 : 0;
    }

    static Asset? FindNetworkBundle(string id) =>
        DefaultResources.valid ? DefaultResources.sharedInstance!.networkBundles?.GetValueOrDefault(id) : null;

    /// <summary>Frees the bytes; a download that runs ends by itself.</summary>
    public static void ReleaseNetworkBundle(Asset asset)
    {
        asset.userData?.Get<MemoryBlock>(DataField)?.Dispose();
        asset.userData?.Dispose();
        asset.userData = null;
    }

    /// <summary>An unloaded bundle leaves no bytes behind, unless it is opened again at once.</summary>
    /// <param name="type">As <see cref="AssetBundleManager._OnBundleUnload"/> tells it.</param>
    public static void OnBundleUnload(AssetBundle? bundle, bool unloadAllLoadedObjects, BundleInfo bundleInfo, int type)
    {
        if (type != OpenedAgain && FindNetworkBundle(bundleInfo.id) is { } asset) ReleaseNetworkBundle(asset);
    }

    /// <summary>For whoever hears of both; a bundle that was loaded needs nothing from here.</summary>
    public static void OnBundleLoaded(AssetBundle? bundle, BundleInfo bundleInfo, bool loadedFromRequest, bool loadFromMemory) { }

    static MemoryBlock? LoadedData(Asset asset) => asset.userData == null || asset.userData.Contains(TaskField) ? null : asset.userData.Get<MemoryBlock>(DataField);

    static void Download(Asset asset, Dataset answer)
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
            int timeout = ResourceRequests._GetSuggestedWebRequestTimeoutWithDownloadFileSize(asset.size);
            _request = SimpleDownloader.WebRequest(url, timeout, UDebug.enabled, withTimestamp);
            if (asset.size > 0) _request.sizeLimit = asset.size;
            ResourceRequests._SendWebRequest(_request, timeout, false);
        }

        /// <summary>Once a frame, until it answers true.</summary>
        bool Look()
        {
            bool isWanted = asset.userData != null && asset.userData.Get<ID64>(TaskField) == _id;
            if (isWanted && !_request.isDone) return false;
            using WebRequest finished = _request;
            if (!isWanted) return true;
            bool isWhole = finished.result == WebRequestResult.Success;
            if (isWhole && Take(finished)) return true;
            if (_retries++ < MostRetries)
            {
                // A whole file with the wrong content is an old copy on the way; the time stamp leads past it.
                Send(isWhole);
                return false;
            }
            asset.userData!.Remove(TaskField);
            return true;
        }

        /// <summary>False for a file that is to be fetched again.</summary>
        bool Take(WebRequest finished)
        {
            byte[] body = finished.downloadHandler!.data;
            bool hasRightSize = UDebug.Ensure(body.Length == asset.size, $"download size incorrect: '{asset.fullPath}'");
            if (hasRightSize)
            {
                if (!_CheckHashMD5(body, asset.md5, asset.crc32))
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
