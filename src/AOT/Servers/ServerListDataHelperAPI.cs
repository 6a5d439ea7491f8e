using System;
using System.Collections.Generic;
using Morvek.Base;
using AssetLocation = Morvek.Base.StreamingAssetsLoader.AssetLocation;

namespace Launcher;

/// <summary>The game-server list for every layer. Without the launcher its members answer false, none or an empty text.</summary>
public static partial class ServerListDataHelperAPI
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
        Utils.ext.RflxStaticCall("Launcher.ServerListDataHelper", nameof(ExportAPIs), exports, AssemblyID.Assembly_Host_firstpass);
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

    /// <summary>The value reads true until the list is there; the caller disposes it.</summary>
    public static Dataset.Value? DownloadServerList(string? serverListURL = null, int retry = 3) => API_DownloadServerList?.Invoke(serverListURL, retry);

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
}
