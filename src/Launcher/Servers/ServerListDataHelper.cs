using System;
using System.Collections.Generic;
using System.Linq;
using Assets.Plugins.Launcher;
using Morvek.Base;
using Morvek.Localization;
using Morvek.Modules.PatchSystem;
using static Launcher.ServerListDataHelperAPI;
using AssetLocation = Morvek.Base.StreamingAssetsLoader.AssetLocation;
using Retries = Morvek.Modules.Downloader.Retries;

namespace Launcher;

/// <summary>
/// Holds the current list of game servers, and chooses the player's server from it. There is no list until somebody hands over a text or
/// downloads one.
/// </summary>
public sealed partial class ServerListDataHelper : BehaviourSingleton<ServerListDataHelper>, IServerListDataHelper
{
    public const string GlobalFieldPrefix = ApplicationWorkingEnv.KeyPrefix_PackageGroup;
    public const string FileName = ServerListDataHelperAPI.FileName;

    public static readonly string Default_CdnRoot = ServerListDataHelperAPI.Default_CdnRoot;

    static Func<bool>? s_valid, s_isReady;
    static Func<IServerListDataHelper?>? s_sharedInstance;

    Data? _data;

    public Data? data { get => _data; set => _data = value; }

    IData? IServerListDataHelper.data
    {
        get => _data;
        set => data = value as Data;
    }

    /// <summary>Whether there is a current list with servers.</summary>
    public static bool isReady => Current is { Count: > 0 };

    /// <summary>The current list, without making the singleton.</summary>
    static Data? Current => valid ? sharedInstance!._data : null;

    public string cdnUrl => ServerListAddress.GetCdnUrl(_data);

    /// <summary>Fills the record from the data files. <paramref name="force"/> and <paramref name="externalFilePath"/> have no effect.</summary>
    public static bool Load(Data data, bool force = false, bool print = false, string? externalFilePath = null)
    {
        using var scope = StreamingAssetsLoader.FallbackToBuiltinResources.Scope();
        // An updated copy that is of no use gives way to the installed file.
        return Load(data, false, print, out AssetLocation location) || (location.type == AssetLocation.Type.PersistentFile && Load(data, true, print, out _));
    }

    static bool Load(Data data, bool builtin, bool print, out AssetLocation location)
    {
        string text = StreamingAssetsLoader.LoadText(FileName, ref builtin, out location);
        if (print && text.Length > 0) ULogFile.Shared.instance.Log(ServerListTrust.ToPrintable(text));
        return ServerListReader.LoadFromText(data, text, 0, location);
    }

    /// <summary>Makes the list of the data files the current one, unless it has no server.</summary>
    public void Load()
    {
        var list = new Data();
        if (Load(list)) data = list;
    }

    /// <summary>
    /// Makes the list in the text the current one. When the text has no server, the last one that came from a server stands in for it, else that of the data
    /// files.
    /// </summary>
    public static void SetDataFromJSON(string? text, AssetLocation? location = null)
    {
        if (TrySetDataFromJSON(text, location ?? AssetLocation.Empty)) return;
        var list = new Data();
        if (LastServerList.TryRead(list)) ULogFile.Shared.instance.LogWarning("There is no new ServerList. The last one stands in for it.");
        else
        {
            ULogFile.Shared.instance.LogError("Fallback to local ServerList...");
            Load(list, print: UDebug.enabled);
        }
        list.fallback = true;
        SetCurrent(list);
    }

    /// <summary>Leaves the current list when the text has no server.</summary>
    internal static bool TrySetDataFromJSON(string? text, AssetLocation location)
    {
        var list = new Data();
        if (!ServerListReader.LoadFromText(list, text, 0, location)) return false;
        if (location.type is AssetLocation.Type.Web or AssetLocation.Type.Unknown) LastServerList.Keep(text!);
        SetCurrent(list);
        return true;
    }

    static void SetCurrent(Data list)
    {
        string listVersion = list.appVersion ?? "", appVersion = GetCurrentAppVersion();
        if (listVersion != appVersion)
        {
            ULogFile.Shared.instance.LogError(
                "{0} version '{1}' does not match with the application's '{2}': '{3}'", FileName, listVersion, appVersion, list.location.pathOrUrl);
        }
        if (sharedInstance is { } holder) holder.data = list;
    }

    protected override void OnInitialize() { }

    // The player's server.

    public static string curSelectedServer => LocalPrefs.GetString(CurrentServerKey);
    public string GetCurrentSelectedServer() => curSelectedServer;

    public Data.ServerInfo? GetServerInfo(string? serverName)
    {
        if (_data?.serverList == null || string.IsNullOrEmpty(serverName)) return null;
        List<Data.ServerInfo> servers = _data.serverList.FindAll(server => server.name == serverName);
        if (servers.Count == 0) ULogFile.Shared.instance.LogError("GetServerInfo failed: '{0}'", serverName);
        // Players and reviewers can have servers of one name.
        Data.ServerInfo? own = servers.Count < 2 ? null : FindUsable(servers, serverName, ServerVisibility.FixVersionStatus(_data.status, _data.devIds));
        return own ?? servers.FirstOrDefault();
    }

    IServerInfo? IServerListDataHelper.GetServerInfo(string? serverName) => GetServerInfo(serverName);

    /// <summary>
    /// The server that the player has chosen, while the list offers it; else another one stands in for it, until it is back. Who has none yet gets the best
    /// one for good, unless the list itself stands in for another.
    /// </summary>
    public bool TryGetCurrentServerName(out string serverName, Data? serverListData, VersionStatus status = VersionStatus.NotSet)
    {
        serverName = curSelectedServer;
        if (serverName.Length > 0) ULogFile.Shared.instance.Log("[LocalPrefs] Read current server name: '{0}'", serverName);
        TryGetDefaultServerName(ref serverName, out bool fallback, out bool dirty, out IServerInfo? server, serverListData, status);
        if (!fallback && server != null) Keep(server);
        return serverName.Length > 0;
    }

    /// <summary>The player has a game there now, and comes back to it also when the list only stood in for another.</summary>
    public void Keep(IServerInfo server)
    {
        string own = curSelectedServer;
        // It can have got another name or another id since the last time.
        bool isOwn = own.Length == 0 || server.GetName() == own || SelectedServer.Is(server);
        if (!isOwn) SelectedServer.StoreStandIn(server);
        else if (server.GetName() != own || server.GetId() >= 1) SaveCurrentServerName(server.GetName(), server.GetId());
    }

    public bool TryGetCurrentServerName(out string serverName, VersionStatus status) => TryGetCurrentServerName(out serverName, null, status);

    /// <summary>Stores the player's server for the next start. Ids below 1 are not stored.</summary>
    public void SaveCurrentServerName(string? serverName, int serverId = 0) => SelectedServer.Store(serverName ?? "", serverId);

    public bool TryGetDefaultServerName(ref string serverName, out bool dirty, Data? serverListData = null, VersionStatus status = VersionStatus.NotSet) =>
        TryGetDefaultServerName(ref serverName, out _, out dirty, out _, serverListData, status);

    /// <summary>
    /// Keeps the name of a server that can be used, and replaces any other by the server that stood in for the player's last time, or the best one.
    /// </summary>
    /// <param name="fallback">Whether the built-in list stands in for another.</param>
    /// <param name="dirty">Whether the name was replaced.</param>
    public bool TryGetDefaultServerName(
        ref string serverName, out bool fallback, out bool dirty, out IServerInfo? serverInfo, Data? serverListData = null,
        VersionStatus status = VersionStatus.NotSet)
    {
        serverName ??= "";
        (dirty, serverInfo) = (false, null);
        List<Data.ServerInfo>? servers = serverListData?.serverList ?? _data?.serverList;
        fallback = serverListData?.serverList == null && _data is { Count: > 0, fallback: true };
        Data? record = serverListData ?? _data;
        if (status == VersionStatus.NotSet) status = _data?.status ?? VersionStatus.NotSet;
        status = ServerVisibility.FixVersionStatus(status, record?.devIds);
        ULogFile.Shared.instance.Log("TryGet current selected server from list: '{0}', dev: {1}", serverName, ApplicationWorkingEnvAPI.IsDevEnv());
        LogServers(servers);
        if (servers is not { Count: > 0 }) return serverName.Length > 0;

        serverInfo = FindUsable(servers, serverName, status);
        if (serverInfo != null)
        {
            // It may have got another name.
            dirty = serverInfo.GetName() != serverName;
            serverName = serverInfo.GetName();
            return true;
        }
        string unusable = serverName;
        serverName = "";
        Data.ServerInfo? other = FindUsable(servers, SelectedServer.StandIn, status) ?? FindOther(servers, GetVisibleServers(record, status));
        if (other is not { name.Length: > 0 })
        {
            dirty = unusable.Length > 0;
            return false;
        }
        ULogFile.Shared.instance.Log("Current save server '{0}' can not be used, change to '{1}'", unusable, other.name);
        (serverName, serverInfo, dirty) = (other.name, other, true);
        return true;
    }

    /// <summary>The player's server can have got another name: then its id tells which it is.</summary>
    static Data.ServerInfo? FindUsable(List<Data.ServerInfo> servers, string name, VersionStatus status)
    {
        if (name.Length == 0) return null;
        int id = SelectedServer.IdOf(name);
        return servers.Where(server => (server.name == name || (id >= 1 && server.id == id)) && IsVisible(server, status))
            .OrderByDescending(server => server.name == name).ThenByDescending(server => server.id == id)
            .ThenByDescending(static server => server.enable).FirstOrDefault();
    }

    /// <summary>The best of the visible servers; without any, the one that the list marks as default.</summary>
    static Data.ServerInfo? FindOther(List<Data.ServerInfo> servers, List<IServerInfo>? visible)
    {
        if (visible is { Count: > 0 }) return visible.Cast<Data.ServerInfo>().Min();
        Data.ServerInfo? server = servers.Find(static server => server.@default);
        UDebug.Ensure(server != null, "No server of the list can be used, and none is marked as default.");
        return server;
    }

    static void LogServers(List<Data.ServerInfo>? servers)
    {
        foreach (Data.ServerInfo server in servers ?? [])
        {
            ULogFile.Shared.instance.Log(
                "Server: '{0}', ip = '{1}:{2}', type = {3}, enable = {4}", server.name, server.ip, server.port, EnumInt32<ServerType>.ToString(server.type),
                server.enable);
        }
    }

    /// <summary>The note for players of a closed server; without a name that of the current one. False when there is none.</summary>
    public bool TryGetCurrentServerNote(out string text, string? serverName = null)
    {
        text = "";
        if (string.IsNullOrEmpty(serverName)) TryGetCurrentServerName(out serverName, null);
        if (serverName.Length == 0 || _data?.serverList?.Find(server => server.name == serverName) is not { status: ServerStatus.Closed }) return false;
        if (FindText(_data.serverNotes?.Find(note => note.name == serverName)?.localizedTexts) is not { } found) return false;
        text = found.text;
        return true;
    }

    /// <param name="showNativeNameForDebug">Developers see the name by which the list knows the server, in italics.</param>
    public string GetLocalizedServerName(string? name, bool showNativeNameForDebug = true)
    {
        if (string.IsNullOrEmpty(name)) name = "???";
        if (_data?.serverDisplayNames is not { } displayNames) return name;
        if (showNativeNameForDebug && UDebug.enabled) return $"<I>{name}</I>";
        foreach (Data.ServerName entry in displayNames)
        {
            if (entry.name == name && FindText(entry.localizedNames) is { text.Length: > 0 } found) return found.text;
        }
        return name;
    }

    static Data.LocalizedText? FindText(List<Data.LocalizedText>? texts) =>
        texts?.Find(static text => text.language == Locale.curLanguage) ?? texts?.Find(static text => text.language == Language.NotSet);

    /// <summary>There is no ping of all servers: they are pinged one by one, see <see cref="Data.ServerInfo.Ping"/>.</summary>
    public bool isPingRunning => false;

    /// <inheritdoc cref="isPingRunning"/>
    public int PingAllAsync(List<long>? taskIds) => 0;

    /// <inheritdoc cref="isPingRunning"/>
    public void PingAllAsync() { }

    // What other classes do, under the names by which the game calls it.

    public static string GetCurrentAppVersion() => PatchSystem.GetAppVersion();

    public static string GetServerListURL() => ServerListAddress.GetServerListURL();
    public static Dataset.Value DownloadServerList(string? serverListURL = null, int retry = Retries.ServerList) =>
        ServerListDownload.DownloadServerList(serverListURL, retry);

    public static Dataset.Value? QueryServerList(string? apiServerURL, string? api, Dictionary<string, string>? args, Action<IData?>? callback) =>
        ServerListDownload.QueryServerList(apiServerURL, api, args, callback);

    public static bool IsVisible(IServerInfo? server, VersionStatus status = VersionStatus.NotSet, List<KeyValue<string, string>>? devIds = null) =>
        ServerVisibility.IsVisible(server, status, devIds);

    public static List<IServerInfo>? GetVisibleServers(IData? data, VersionStatus status = VersionStatus.NotSet) =>
        ServerVisibility.GetVisibleServers(data, status);

    public static string GetCurrentServerName() => ServerListDataHelperAPI.GetCurrentServerName();
    public static int GetCurrentServerId() => ServerListDataHelperAPI.GetCurrentServerId();
    public static bool HasSelectedServer() => ServerListDataHelperAPI.HasSelectedServer();

    public static bool TryGetServerNameFromLocalPrefs(out string serverName, out int serverId) =>
        ServerListDataHelperAPI.TryGetServerNameFromLocalPrefs(out serverName, out serverId);

    public static bool TrgGetServerChannelIdFromLocalPrefs(out int channelId) => ServerListDataHelperAPI.TrgGetServerChannelIdFromLocalPrefs(out channelId);
    public static string IP2Address(string? ip, int port) => ServerListDataHelperAPI.IP2Address(ip, port);

    public static bool HasAnyPingFinished(List<long>? pingTaskIds, bool defaultValue = false) =>
        ServerListDataHelperAPI.HasAnyPingFinished(pingTaskIds, defaultValue);

    /// <summary>Hands the operations to <see cref="ServerListDataHelperAPI"/>, which finds this method by name.</summary>
    public static void ExportAPIs(Dataset? exports)
    {
        if (exports == null) return;
        exports.Set(nameof(API_valid), s_valid ??= static () => valid);
        exports.Set(nameof(API_sharedInstance), s_sharedInstance ??= static () => sharedInstance);
        exports.Set(nameof(API_isReady), s_isReady ??= static () => isReady);
        exports.Set<Func<string?, int, Dataset.Value>>(nameof(API_DownloadServerList), DownloadServerList);
        exports.Set<Func<string?, string?, Dictionary<string, string>?, Action<IData?>?, Dataset.Value?>>(nameof(API_QueryServerList), QueryServerList);
        exports.Set<Func<IServerInfo?, VersionStatus, List<KeyValue<string, string>>?, bool>>(nameof(API_IsVisible), IsVisible);
        exports.Set<Func<IData?, VersionStatus, List<IServerInfo>?>>(nameof(API_GetVisibleServers), GetVisibleServers);
        exports.Set<Func<bool?, bool>>(nameof(API_HasVisibleServersToManualSelect), ServerVisibility.HasVisibleServersToManualSelect);
        exports.Set<Func<string?>>(nameof(API_GetServerListURL), GetServerListURL);
        exports.Set<Action<string?, AssetLocation?>>(nameof(API_SetDataFromJSON), SetDataFromJSON);
    }
}
