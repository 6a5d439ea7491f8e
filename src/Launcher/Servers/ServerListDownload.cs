using System;
using System.Collections.Generic;
using System.Linq;
using System.Text;
using Engine;
using GOActions;
using Morvek.Base;
using Morvek.Core.Net;
using static Launcher.ServerListDataHelperAPI;
using AssetLocation = Morvek.Base.StreamingAssetsLoader.AssetLocation;
using Retries = Morvek.Modules.Downloader.Retries;
using RuntimePrefs = Morvek.Base.EngineAPIWrapperBase.RuntimePrefsAPI;
using ServerList = Launcher.ServerListDataHelper.Data;

namespace Launcher;

/// <summary>Gets server lists from the content server and from the login server.</summary>
public static class ServerListDownload
{
    /// <summary>
    /// Makes the list at the address the current one, or the built-in list when it cannot be had. The value, which the caller disposes, reads true meanwhile.
    /// The start may have fetched the list already; its copy serves once. Without an address all are asked where the list can lie.
    /// </summary>
    public static Dataset.Value DownloadServerList(string? serverListURL = null, int retry = Retries.ServerList)
    {
        IEnumerable<string> urls = string.IsNullOrEmpty(serverListURL) ? ServerListAddress.FindServerListURLs().Distinct() : [serverListURL];
        IEnumerator<string> addresses = urls.GetEnumerator();
        addresses.MoveNext();
        Dataset.Value isRunning = Dataset.Value.FromPool();
        if (!TakeFromCache(addresses.Current, isRunning)) Download(addresses, retry, isRunning);
        return isRunning;
    }

    static void Download(IEnumerator<string> addresses, int retry, HandleRef<Dataset.Value> isRunning)
    {
        isRunning.refvalue?.Set(true);
        SimpleDownloader.DownloadFileAsync(
            addresses.Current, (url, bytes) => OnDownloaded(url, bytes, addresses, isRunning), null, retry, null, SimpleDownloader.DefaultTimeout);
    }

    /// <summary>Asks the API server for a list, which goes to the callback only; null when there is none.</summary>
    public static Dataset.Value? QueryServerList(string? apiServerURL, string? api, Dictionary<string, string>? args, Action<IData?>? callback)
    {
        HandleRef<Dataset.Value> handle = Dataset.Value.FromPool();
        string url = StringUtils.CombinePath(apiServerURL, string.IsNullOrEmpty(api) ? "getServerList" : api);
        WebRequestOperation? operation = GOA_PostWebRequest.WebPost(
            url, args, done => OnAnswered(url, done, handle, callback), toJson: true, withLog: UDebug.enabled);
        // The callback runs in a later frame, also when the answer is there already.
        handle.refvalue?.Set(operation != null);
        return handle.refvalue;
    }

    /// <summary>The name under which the start leaves the list that it has fetched, for the rest of the run.</summary>
    internal static string CacheKey(string url) => $"SimpleDownloader.cache[{url}]";

    static bool TakeFromCache(string url, Dataset.Value isRunning)
    {
        string key = CacheKey(url);
        if (!RuntimePrefs.TryGetValue(key, out string? text) || string.IsNullOrEmpty(text)) return false;
        RuntimePrefs.Remove(key);
        // It can be somebody else's page, such as the sign-in of a hotel's network.
        if (!ServerListDataHelper.TrySetDataFromJSON(text, new AssetLocation(AssetLocation.Type.Web, url))) return false;
        ULogFile.Shared.instance.Log("Load server list '{0}' from cache.", url);
        isRunning.Set(false);
        return true;
    }

    static void OnDownloaded(string url, byte[]? bytes, IEnumerator<string> addresses, HandleRef<Dataset.Value> isRunning)
    {
        isRunning.refvalue?.Set(false);
        string text = "";
        if (bytes == null) ULogFile.Shared.instance.LogError("Download From URL '{0}' failed.", url);
        else text = Encoding.UTF8.GetString(bytes);
        if (text.Length > 0 && UDebug.enabled) UDebug.Print(ServerListTrust.ToPrintable(text));
        if (ServerListDataHelper.TrySetDataFromJSON(text, new AssetLocation(AssetLocation.Type.Web, url))) return;
        // One attempt each: a server that is silent must not keep the player for much longer.
        if (addresses.MoveNext()) Download(addresses, 0, isRunning);
        else ServerListDataHelper.SetDataFromJSON("");
    }

    static void OnAnswered(string url, WebRequestOperation? operation, HandleRef<Dataset.Value> isRunning, Action<IData?>? callback)
    {
        isRunning.refvalue?.Set(false);
        ServerList? list = null;
        if (operation?.request is { isDisposed: false, result: WebRequestResult.Success, downloadHandler.text: { Length: > 0 } text })
        {
            list = new ServerList();
            if (!ServerListReader.LoadFromText(list, text, 0, new AssetLocation(AssetLocation.Type.Web, url))) list = null;
        }
        Utils.PCall(callback, list);
    }
}
