using System;
using System.Collections.Generic;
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
    /// The start may have fetched the list already; its copy serves once.
    /// </summary>
    public static Dataset.Value DownloadServerList(string? serverListURL = null, int retry = Retries.ServerList)
    {
        string url = string.IsNullOrEmpty(serverListURL) ? ServerListAddress.GetServerListURL() : serverListURL;
        Dataset.Value isRunning = Dataset.Value.FromPool();
        if (TakeFromCache(url, isRunning)) return isRunning;
        isRunning.Set(true);
        HandleRef<Dataset.Value> handle = isRunning;
        SimpleDownloader.DownloadFileAsync(url, (address, bytes) => OnDownloaded(address, bytes, handle), null, retry, null, SimpleDownloader.DefaultTimeout);
        return isRunning;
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
        try
        {
            ServerListDataHelper.SetDataFromJSON(text, new AssetLocation(AssetLocation.Type.Web, url));
            RuntimePrefs.Remove(key);
            ULogFile.Shared.instance.Log("Load server list '{0}' from cache.", url);
        }
        finally
        {
            isRunning.Set(false);
        }
        return true;
    }

    static void OnDownloaded(string url, byte[]? bytes, HandleRef<Dataset.Value> isRunning)
    {
        isRunning.refvalue?.Set(false);
        string text = "";
        if (bytes == null) ULogFile.Shared.instance.LogError("Download From URL '{0}' failed.", url);
        else text = Encoding.UTF8.GetString(bytes);
        if (text.Length > 0 && UDebug.enabled) UDebug.Print(ServerListTrust.ToPrintable(text));
        ServerListDataHelper.SetDataFromJSON(text, new AssetLocation(AssetLocation.Type.Web, url));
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
