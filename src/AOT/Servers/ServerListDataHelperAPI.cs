using System;
using System.Collections.Generic;
using Morvek.Base;
using Morvek.Core;
using AssetLocation = Morvek.Base.StreamingAssetsLoader.AssetLocation;
using Retries = Morvek.Modules.Downloader.Retries;

namespace Launcher;

/// <summary>The game-server list for every layer. Without the launcher its members answer false, none or an empty text.</summary>
public static class ServerListDataHelperAPI
{
    public const string FileName = "ServerList.json";
    public static readonly string Default_CdnRoot = "https://localhost";

    public delegate bool Func_TryGetCurrentServerName(out string serverName);

    /// <summary>Called at the end of every ping, answered or not.</summary>
    public static Action<IServerInfo>? onPingFinished;

    public static Func<bool>? API_valid;
    public static Func<IServerListDataHelper?>? API_sharedInstance;
    public static Func<bool>? API_isReady;
    public static Func<string?, int, Dataset.Value>? API_DownloadServerList;
    public static Func<string?, string?, Dictionary<string, string>?, Action<IData?>?, Dataset.Value?>? API_QueryServerList;
    public static Func<IServerInfo?, VersionStatus, List<KeyValue<string, string>>?, bool>? API_IsVisible;
    public static Func<IData?, VersionStatus, List<IServerInfo>?>? API_GetVisibleServers;
    public static Func<bool?, bool>? API_HasVisibleServersToManualSelect;
    public static Func<string?>? API_GetServerListURL;
    public static Action<string?, AssetLocation?>? API_SetDataFromJSON;

    static ServerListDataHelperAPI() => Utils.PCall(ExportAPIs);

    public static void ExportAPIs()
    {
        using Dataset exports = Dataset.FromPool(Dataset.Type.HashTable);
        exports.AskFor(typeof(ServerListDataHelperAPI), "Launcher.ServerListDataHelper", AssemblyID.Assembly_Host_firstpass);
        exports.Take(ref API_isReady);
        exports.Take(ref API_valid);
        exports.Take(ref API_sharedInstance);
        exports.Take(ref API_DownloadServerList);
        exports.Take(ref API_QueryServerList);
        exports.Take(ref API_IsVisible);
        exports.Take(ref API_GetVisibleServers);
        exports.Take(ref API_HasVisibleServersToManualSelect);
        exports.Take(ref API_GetServerListURL);
        exports.Take(ref API_SetDataFromJSON);
    }

    public static bool valid => API_valid?.Invoke() ?? false;

    /// <summary>Makes the holder on first use.</summary>
    public static IServerListDataHelper? sharedInstance => API_sharedInstance?.Invoke();

    /// <summary>Whether a list with servers is there.</summary>
    public static bool isReady => API_isReady?.Invoke() ?? false;

    /// <summary>Gives a value that is true until the list is there. The caller disposes it.</summary>
    public static Dataset.Value? DownloadServerList(string? serverListURL = null, int retry = Retries.ServerList) =>
        API_DownloadServerList?.Invoke(serverListURL, retry);

    /// <summary>Asks the API server for a list and hands it to the callback, null when there is none. The value is as with a download.</summary>
    public static Dataset.Value? QueryServerList(string? apiServerURL, string? api, Dictionary<string, string>? args, Action<IData?>? callback = null) =>
        API_QueryServerList?.Invoke(apiServerURL, api, args, callback);

    public static bool IsVisible(IServerInfo? server, VersionStatus status = VersionStatus.NotSet, List<KeyValue<string, string>>? devIds = null) =>
        API_IsVisible?.Invoke(server, status, devIds) ?? false;

    public static List<IServerInfo>? GetVisibleServers(IData? data, VersionStatus status = VersionStatus.NotSet) => API_GetVisibleServers?.Invoke(data, status);
    public static bool HasVisibleServersToManualSelect(bool? defaultValue = null) => API_HasVisibleServersToManualSelect?.Invoke(defaultValue) ?? false;
    public static string GetServerListURL() => API_GetServerListURL?.Invoke() ?? "";

    /// <summary>Makes the list in the text the current one, or the built-in list when the text holds none.</summary>
    public static void SetDataFromJSON(string? json, AssetLocation? location = null) => API_SetDataFromJSON?.Invoke(json, location);

    /// <summary>The preferences that hold the player's server.</summary>
    public const string CurrentServerKey = "SERVERLIST_CURRENT", CurrentServerIdKey = "SERVERLIST_CURRENT_ID";

    /// <summary>The prefix of a preference that the game writes; the id of the server follows.</summary>
    const string ChannelIdKey = "CUR_SELECT_SERVER_ID";

    public static string GetCurrentServerName() => CurrentServer()?.GetName() ?? "";
    public static int GetCurrentServerId() => CurrentServer()?.GetId() ?? -1;

    public static bool HasSelectedServer() => TryGetServerNameFromLocalPrefs(out _, out _);

    public static bool TryGetServerNameFromLocalPrefs(out string serverName, out int serverId)
    {
        serverName = LocalPrefs.GetString(CurrentServerKey);
        serverId = LocalPrefs.GetInt(CurrentServerIdKey);
        return serverName.Length > 0;
    }

    public static bool TrgGetServerChannelIdFromLocalPrefs(out int channelId)
    {
        channelId = 0;
        if (!TryGetServerNameFromLocalPrefs(out _, out int serverId)) return false;
        string key = ChannelIdKey + serverId;
        if (!LocalPrefs.HasKey(key)) return false;
        channelId = LocalPrefs.GetInt(key);
        return true;
    }

    public static string IP2Address(string? ip, int port) => $"{ip}:{port}";

    /// <param name="defaultValue">The answer without any task.</param>
    public static bool HasAnyPingFinished(List<long>? pingTaskIds, bool defaultValue = false) =>
        pingTaskIds is not { Count: > 0 } ? defaultValue : pingTaskIds.Exists(static id => DeferredActionQueue.IsAlive((ID64)id) != true);

    /// <summary>The server that the player has chosen.</summary>
    public static IServerInfo? CurrentServer() =>
        isReady && sharedInstance is { } helper && helper.TryGetCurrentServerName(out string name, VersionStatus.NotSet) ? helper.GetServerInfo(name) : null;

    /// <summary>Whom a server is for.</summary>
    public enum ServerType { Verify = 0, Prod = 1, Dev = 2 }

    /// <summary>The state of the build that reads the list; it decides which servers are offered.</summary>
    public enum VersionStatus { NotSet = 0, Development = 1, Verifing = 2, Published = 3 }

    public enum ServerStatus { Normal = 0, Closed = 1 }

    [Flags]
    public enum Platform { Android = 1, iOS = 2, Standalone = 4, WebGL = 8 }

    public interface IServerInfo
    {
        int GetId();
        string GetName();
        string GetIP();
        int GetPort();
        ServerType GetServerType();
        void SetEnable(bool enable);
        bool IsEnabled();
    }

    /// <summary>A game-server list.</summary>
    public interface IData
    {
        /// <summary>Devices that see every server: any key, and as value an id with or without a type in front.</summary>
        List<KeyValue<string, string>>? GetDevIds();
        VersionStatus GetStatus();

        /// <summary>Whether the built-in list stands in for one that could not be had.</summary>
        bool fallback { get; set; }

        int Count { get; }
        List<IServerInfo>? GetServerInfoList();

        /// <summary>What the login server sent along: "sdktype", "channel", "uid", "sign" or "code".</summary>
        SValue GetProperty(string name);
    }
}
