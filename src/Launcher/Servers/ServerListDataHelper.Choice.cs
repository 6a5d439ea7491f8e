/*
 * Settles which game server the player is on and finds the texts shown about it.
 * TryGetCurrentServerName reads the remembered name and passes it by reference to
 * TryGetDefaultServerName, which keeps it when FindUsable finds a record and otherwise takes the
 * one from FindOther. The dirty and fallback results then decide whether the new name is written
 * back through SelectedServer. Names are compared exactly, against m_data unless the caller hands
 * in a list with servers. Notes and display names come from m_data alone, so they need a current
 * list.
 */
using System.Collections.Generic;
using System.Linq;
using Assets.Plugins.Launcher;
using Morvek.Base;
using Morvek.Localization;
using static Launcher.ServerListDataHelperAPI;

namespace Launcher;

// The server that the player has chosen, and what he reads about it.
public partial class ServerListDataHelper
{
    /// <summary>
    /// Read from LocalPrefs at each access; an empty string counts as no choice.
    /// </summary>
    public static string curSelectedServer => LocalPrefs.GetString(CurrentServerKey);
    public string GetCurrentSelectedServer() => curSelectedServer;

    public Data.ServerInfo? GetServerInfo(string? serverName)
    {
        // A missing list or name gives null silently; a name that the present list lacks is logged
        // as an error.
        if (m_data?.serverList == null || string.IsNullOrEmpty(serverName)) return null;
        Data.ServerInfo? server = m_data.serverList.Find(server => server.name == serverName);
        if (server == null) ULogFile.Shared.instance.LogError("GetServerInfo failed: '{0}'", serverName);
        return server;
    }

    /// <summary>
    /// Explicit, because an interface method cannot be implemented by one with a more specific
    /// return type.
    /// </summary>
    IServerInfo? IServerListDataHelper.GetServerInfo(string? serverName) => GetServerInfo(serverName);

    /// <summary>The remembered server while it is offered, else the best one, which is remembered instead unless the list only stands in for another.</summary>
    public bool TryGetCurrentServerName(out string serverName, Data? serverListData, VersionStatus status = VersionStatus.NotSet)
    {
        serverName = curSelectedServer;
        if (serverName.Length > 0) ULogFile.Shared.instance.Log("[LocalPrefs] Read current server name: '{0}'", serverName);
        TryGetDefaultServerName(ref serverName, out bool fallback, out bool dirty, out IServerInfo? server, serverListData, status);
        if (dirty && (!fallback || serverName.Length == 0)) SaveCurrentServerName(serverName, server?.GetId() ?? 0);
        return serverName.Length > 0;
    }

    public bool TryGetCurrentServerName(out string serverName, VersionStatus status) => TryGetCurrentServerName(out serverName, null, status);

    /// <summary>Ids below 1 are not remembered.</summary>
    public void SaveCurrentServerName(string? serverName, int serverId = 0)
    {
        SelectedServer.Store(serverName ?? "", serverId);
    }

    /// <summary>
    /// Stores nothing: a caller that wants the replacement remembered has to save it when dirty is
    /// true.
    /// </summary>
    public bool TryGetDefaultServerName(ref string serverName, out bool dirty, Data? serverListData = null, VersionStatus status = VersionStatus.NotSet) =>
        TryGetDefaultServerName(ref serverName, out _, out dirty, out _, serverListData, status);

    /// <summary>Keeps a name that can be used and replaces every other.</summary>
    /// <param name="fallback">Whether the servers are those of a list that only stands in for another.</param>
    /// <param name="dirty">Whether the name was replaced.</param>
    public bool TryGetDefaultServerName(
        ref string serverName, out bool fallback, out bool dirty, out IServerInfo? serverInfo, Data? serverListData = null, VersionStatus status = VersionStatus.NotSet)
    {
        serverName ??= "";
        (dirty, serverInfo) = (false, null);
        List<Data.ServerInfo>? servers = serverListData?.serverList ?? m_data?.serverList;
        // A passed list with its own servers makes this false, whatever m_data says about itself.
        fallback = serverListData?.serverList == null && m_data is { Count: > 0, fallback: true };
        Data? record = serverListData ?? m_data;
        if (status == VersionStatus.NotSet) status = m_data?.status ?? VersionStatus.NotSet;
        status = ServerVisibility.FixVersionStatus(status, record?.devIds);
        ULogFile.Shared.instance.Log("TryGet current selected server from list: '{0}', dev: {1}", serverName, ApplicationWorkingEnvAPI.IsDevEnv());
        LogServers(servers);
        // Without servers the name cannot be checked, so it stays as it is and dirty stays false,
        // which keeps the stored choice from being overwritten.
        if (servers is not { Count: > 0 }) return serverName.Length > 0;

        serverInfo = FindUsable(servers, serverName, status);
        if (serverInfo != null) return true;
        // The old name is still needed for the log and for dirty, while the result must already be
        // empty if no replacement turns up.
        string unusable = serverName;
        serverName = "";
        Data.ServerInfo? other = FindOther(servers, GetVisibleServers(record, status));
        if (other is not { name.Length: > 0 })
        {
            // Losing "A" is a change, but a name that was empty before is not.
            dirty = unusable.Length > 0;
            return false;
        }
        ULogFile.Shared.instance.Log("Current save server '{0}' can not be used, change to '{1}'", unusable, other.name);
        (serverName, serverInfo, dirty) = (other.name, other, true);
        return true;
    }

    static Data.ServerInfo? FindUsable(List<Data.ServerInfo> servers, string name, VersionStatus status)
    {
        if (name.Length == 0) return null;
        // Names can occur twice: of a disabled "S1" followed by an enabled "S1" the second is
        // taken. A disabled record is accepted for the Development status alone.
        Data.ServerInfo? server = servers.Find(server => server.enable && server.name == name);
        if (server == null && status == VersionStatus.Development) server = servers.Find(server => server.name == name);
        return IsVisible(server, status) ? server : null;
    }

    /// <summary>The best of the visible servers, or without any the one that the list names for this case.</summary>
    static Data.ServerInfo? FindOther(List<Data.ServerInfo> servers, List<IServerInfo>? visible)
    {
        // Min follows ServerInfo.CompareTo, where the better server is the smaller one: between
        // two that are otherwise equal, order 5 wins over order 3.
        if (visible is { Count: > 0 }) return visible.Cast<Data.ServerInfo>().Min();
        // Here the mark alone counts, not enable or visibility, and the first marked record wins.
        Data.ServerInfo? server = servers.Find(static server => server.@default);
        UDebug.Ensure(server != null, "No server of the list can be used, and none is marked as default.");
        return server;
    }

    static void LogServers(List<Data.ServerInfo>? servers)
    {
        foreach (Data.ServerInfo server in servers ?? [])
        {
            ULogFile.Shared.instance.Log(
                "Server: '{0}', ip = '{1}:{2}', type = {3}, enable = {4}", server.name, server.ip, server.port, EnumInt32<ServerType>.ToString(server.type), server.enable);
        }
    }

    /// <summary>The note of a closed server, of the current one without a name. False when there is none.</summary>
    public bool TryGetCurrentServerNote(out string text, string? serverName = null)
    {
        text = "";
        // This can also store a new choice, since it runs the whole selection.
        if (string.IsNullOrEmpty(serverName)) TryGetCurrentServerName(out serverName, null);
        if (serverName.Length == 0 || m_data?.serverList?.Find(server => server.name == serverName) is not { status: ServerStatus.Closed }) return false;
        if (FindText(m_data.serverNotes?.Find(note => note.name == serverName)?.localizedTexts) is not { } found) return false;
        text = found.text;
        return true;
    }

    /// <param name="showNativeNameForDebug">Developers see the name by which the list knows the server, in italics.</param>
    public string GetLocalizedServerName(string? name, bool showNativeNameForDebug = true)
    {
        if (string.IsNullOrEmpty(name)) name = "???";
        // Comes before the developer case, so without display names developers get the plain name
        // too.
        if (m_data?.serverDisplayNames is not { } displayNames) return name;
        if (showNativeNameForDebug && UDebug.enabled) return $"<I>{name}</I>";
        foreach (Data.ServerName entry in displayNames)
        {
            // An entry with an empty text does not end the search; a later one of the same name
            // can still answer.
            if (entry.name == name && FindText(entry.localizedNames) is { text.Length: > 0 } found) return found.text;
        }
        return name;
    }

    /// <summary>
    /// A text in the current language wins even when it is empty; the one without a language is
    /// tried when there is no such entry.
    /// </summary>
    static Data.LocalizedText? FindText(List<Data.LocalizedText>? texts) =>
        texts?.Find(static text => text.language == Locale.curLanguage) ?? texts?.Find(static text => text.language == Language.NotSet);
}
