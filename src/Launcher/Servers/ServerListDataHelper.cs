using System;
using System.Collections.Generic;
using Assets.Plugins.Launcher;
using Morvek.Base;
using Morvek.Core;
using Morvek.Modules.PatchSystem;
using static Launcher.ServerListDataHelperAPI;
using AssetLocation = Morvek.Base.StreamingAssetsLoader.AssetLocation;

namespace Launcher;

/// <summary>Holds the current game-server list. It has none until somebody hands it a text or downloads one.</summary>
public sealed partial class ServerListDataHelper : BehaviourSingleton<ServerListDataHelper>, IServerListDataHelper
{
    public const string GlobalFieldPrefix = ApplicationWorkingEnv.KeyPrefix_PackageGroup;
    public const string FileName = ServerListDataHelperAPI.FileName;

    public static readonly string Default_CdnRoot = ServerListDataHelperAPI.Default_CdnRoot;

    Data? m_data;
    List<long>? m_pingTasks;

    public Data? data
    {
        get => m_data;
        set
        {
            if (value == m_data) return;
            m_data = value;
            m_pingTasks?.Clear();
        }
    }

    IData? IServerListDataHelper.data
    {
        get => m_data;
        set => data = value as Data;
    }

    /// <summary>Whether there is a current list with servers.</summary>
    public static bool isReady => Current is { Count: > 0 };

    /// <summary>The current list, without making the singleton.</summary>
    static Data? Current => valid ? sharedInstance!.m_data : null;

    public string cdnUrl => ServerListAddress.GetCdnUrl(m_data);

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

    /// <summary>Makes the list in the text the current one, or that of the data files when the text has no server.</summary>
    public static void SetDataFromJSON(string? text, AssetLocation? location = null)
    {
        var list = new Data();
        if (!ServerListReader.LoadFromText(list, text, 0, location ?? AssetLocation.Empty))
        {
            ULogFile.Shared.instance.LogError("Fallback to local ServerList...");
            list = new Data();
            Load(list, print: UDebug.enabled);
            list.fallback = true;
        }
        string listVersion = list.appVersion ?? "", appVersion = GetCurrentAppVersion();
        if (listVersion != appVersion)
        {
            ULogFile.Shared.instance.LogError(
                "{0} version '{1}' does not match with the application's '{2}': '{3}'", FileName, listVersion, appVersion, list.location.pathOrUrl);
        }
        if (sharedInstance is { } holder) holder.data = list;
    }

    public bool isPingRunning
    {
        get
        {
            m_pingTasks?.RemoveAll(static id => DeferredActionQueue.IsAlive(id) != true);
            return m_pingTasks is { Count: > 0 };
        }
    }

    /// <summary>Starts none: servers are pinged one by one, see <see cref="Data.ServerInfo.Ping"/>.</summary>
    public int PingAllAsync(List<long>? taskIds) => 0;

    /// <inheritdoc cref="PingAllAsync(List{long})"/>
    public void PingAllAsync() { }

    public static string GetCurrentAppVersion() => PatchSystem.GetAppVersion();

    public static string GetServerListURL() => ServerListAddress.GetServerListURL();
    public static Dataset.Value DownloadServerList(string? serverListURL = null, int retry = 3) => ServerListDownload.DownloadServerList(serverListURL, retry);

    public static Dataset.Value? QueryServerList(string? apiServerURL, string? api, Dictionary<string, string>? args, Action<IData?>? callback) =>
        ServerListDownload.QueryServerList(apiServerURL, api, args, callback);

    public static bool IsVisible(IServerInfo? server, VersionStatus status = VersionStatus.NotSet, List<KeyValue<string, string>>? devIds = null) =>
        ServerVisibility.IsVisible(server, status, devIds);

    public static List<IServerInfo>? GetVisibleServers(IData? data, VersionStatus status = VersionStatus.NotSet) => ServerVisibility.GetVisibleServers(data, status);

    public static string GetCurrentServerName() => ServerListDataHelperAPI.GetCurrentServerName();
    public static int GetCurrentServerId() => ServerListDataHelperAPI.GetCurrentServerId();
    public static bool HasSelectedServer() => ServerListDataHelperAPI.HasSelectedServer();

    public static bool TryGetServerNameFromLocalPrefs(out string serverName, out int serverId) =>
        ServerListDataHelperAPI.TryGetServerNameFromLocalPrefs(out serverName, out serverId);

    public static bool TrgGetServerChannelIdFromLocalPrefs(out int channelId) => ServerListDataHelperAPI.TrgGetServerChannelIdFromLocalPrefs(out channelId);
    public static string IP2Address(string? ip, int port) => ServerListDataHelperAPI.IP2Address(ip, port);

    public static bool HasAnyPingFinished(List<long>? pingTaskIds, bool defaultValue = false) =>
        ServerListDataHelperAPI.HasAnyPingFinished(pingTaskIds, defaultValue);

    protected override void OnInitialize() { }
}
