/*
 * Fetches the server list early and leaves the text in RuntimePrefs, where it can be found by its
 * key. StartPreDownloadingTasks chooses between two ways: with a login server configured,
 * RequestServerList posts a request to the API server, otherwise the list file is downloaded. Both
 * return at once and store the text in a callback; a failed or empty answer stores nothing.
 */
using System.Text;
using Assets.Plugins.Launcher;
using Engine;
using GOActions;
using Morvek.Base;
using Morvek.Core.Net;
using Morvek.Modules.PatchSystem;
using Morvek.Services.Authentication;
using Retries = Morvek.Modules.Downloader.Retries;

namespace Launcher;

/// <summary>Downloads the list of game servers while the game loads, and keeps it for the login, which asks for it first.</summary>
static class ServerListAhead
{
    internal static void StartPreDownloadingTasks()
    {
        if (!ApplicationWorkingEnv.hasData) return;
        string loginServer = ApplicationWorkingEnvAPI.GetCurrent(false).GetLoginServerURL();
        // The login server's address only decides the way; the request itself goes to the API
        // server.
        if (loginServer.Length > 0)
        {
            ULogFile.Shared.instance.Log("Login Server URL: '{0}'", loginServer);
            RequestServerList();
            return;
        }
        SimpleDownloader.DownloadFileAsync(ServerListDataHelperAPI.GetServerListURL(), static (url, bytes) =>
        {
            string text = bytes == null ? "" : Encoding.UTF8.GetString(bytes);
            // Null bytes mean a failed download, which is logged; an empty file is passed over
            // silently.
            if (bytes == null) ULogFile.Shared.instance.LogError("Download failed: '{0}'", url);
            else if (text.Length > 0) EngineAPIWrapper.RuntimePrefs.Set(ServerListDownload.CacheKey(url), text);
        }, null, Retries.ServerList, null, SimpleDownloader.DefaultTimeout);
    }

    /// <summary>Channels that keep a server list of their own are asked for it.</summary>
    static void RequestServerList()
    {
        AuthenticationType type = AuthenticationHelperAPI.current;
        string server = ApplicationWorkingEnvAPI.GetCurrent(false).GetApiServerURL();
        if (type == AuthenticationType.Unknown || !AuthenticationHelperAPI.IsSupported(type) || server.Length == 0) return;
        ServerListDataHelperAPI.TrgGetServerChannelIdFromLocalPrefs(out int channel);
        int sdkType = (int)AuthenticationHelperAPI.GetAccountType(type, null, false);
        string version = PatchSystem.GetAppVersion(), url = StringUtils.CombinePath(server, "getServerList");
        // The key holds the address and each value that is sent, so an answer for one channel or
        // version is not taken for another. An answer already stored under it saves the request.
        string key = $"ServerListData.cache[{url}-{sdkType}-{channel}-{version}]";
        if (EngineAPIWrapper.RuntimePrefs.HasValue(key)) return;
        using var fields = GlobalDictionary<string, string>.Get();
        fields["sdkType"] = sdkType.ToString();
        fields["channel"] = channel.ToString();
        fields["version"] = version;
        // The callback can run after this method has ended and disposed fields, so it uses only
        // the key.
        GOA_PostWebRequest.WebPost(url, fields, operation =>
        {
            if (operation?.request is { result: WebRequestResult.Success, downloadHandler.text: { Length: > 0 } text })
                EngineAPIWrapper.RuntimePrefs.Set(key, text);
        }, toJson: true, withLog: UDebug.enabled);
    }
}
