/*
 * Passes static questions about the stored server, addresses and pings on to
 * ServerListDataHelperAPI and returns its answers unchanged. No state is kept here, so a different
 * answer has to be made in the facade.
 */
using System.Collections.Generic;

namespace Launcher;

// What every layer may ask is answered by the facade.
public partial class ServerListDataHelper
{
    public static string GetCurrentServerName() => ServerListDataHelperAPI.GetCurrentServerName();
    public static int GetCurrentServerId() => ServerListDataHelperAPI.GetCurrentServerId();
    public static bool HasSelectedServer() => ServerListDataHelperAPI.HasSelectedServer();

    public static bool TryGetServerNameFromLocalPrefs(out string serverName, out int serverId) =>
        ServerListDataHelperAPI.TryGetServerNameFromLocalPrefs(out serverName, out serverId);

    public static bool TrgGetServerChannelIdFromLocalPrefs(out int channelId) => ServerListDataHelperAPI.TrgGetServerChannelIdFromLocalPrefs(out channelId);
    public static string IP2Address(string? ip, int port) => ServerListDataHelperAPI.IP2Address(ip, port);

    /// <summary>
    /// An omitted defaultValue reaches the facade as an explicit false, whatever default is
    /// declared there.
    /// </summary>
    public static bool HasAnyPingFinished(List<long>? pingTaskIds, bool defaultValue = false) =>
        ServerListDataHelperAPI.HasAnyPingFinished(pingTaskIds, defaultValue);
}
