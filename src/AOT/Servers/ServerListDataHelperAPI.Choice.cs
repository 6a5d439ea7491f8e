/*
 * Answers which server the player has chosen, by two routes. CurrentServer needs a ready list and
 * looks the chosen name up in the shared holder; the name and id getters build on it. The
 * LocalPrefs methods read the stored choice without consulting the list, so they can name a server
 * it lacks.
 */
using System.Collections.Generic;
using Morvek.Base;
using Morvek.Core;

namespace Launcher;

public static partial class ServerListDataHelperAPI
{
    /// <summary>The preferences that hold the player's server.</summary>
    public const string CurrentServerKey = "SERVERLIST_CURRENT", CurrentServerIdKey = "SERVERLIST_CURRENT_ID";

    /// <summary>Followed by the server's id; the game writes it.</summary>
    const string ChannelIdKey = "CUR_SELECT_SERVER_ID";

    public static string GetCurrentServerName() => CurrentServer()?.GetName() ?? "";
    /// <summary>
    /// -1 means no server was found, also while the list is not ready.
    /// </summary>
    public static int GetCurrentServerId() => CurrentServer()?.GetId() ?? -1;

    public static bool HasSelectedServer() => TryGetServerNameFromLocalPrefs(out _, out _);

    /// <summary>
    /// The name alone decides: when it is empty the result is false, whatever serverId holds.
    /// </summary>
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
        // Server 12 gives the key "CUR_SELECT_SERVER_ID12".
        string key = ChannelIdKey + serverId;
        // Tells a channel never stored from a stored 0, as channelId is 0 in both cases.
        if (!LocalPrefs.HasKey(key)) return false;
        channelId = LocalPrefs.GetInt(key);
        return true;
    }

    /// <summary>
    /// A null ip leaves only the port part, such as ":80".
    /// </summary>
    public static string IP2Address(string? ip, int port) => $"{ip}:{port}";

    /// <param name="defaultValue">The answer without any task.</param>
    public static bool HasAnyPingFinished(List<long>? pingTaskIds, bool defaultValue = false) =>
        pingTaskIds is not { Count: > 0 } ? defaultValue : pingTaskIds.Exists(static id => DeferredActionQueue.IsAlive((ID64)id) != true);

    /// <summary>The one that the player has chosen.</summary>
    public static IServerInfo? CurrentServer() =>
        isReady && sharedInstance is { } helper && helper.TryGetCurrentServerName(out string name, VersionStatus.NotSet) ? helper.GetServerInfo(name) : null;
}
