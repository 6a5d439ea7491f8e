using Launcher;
using Morvek.Base;
using ServerInfo = Launcher.ServerListDataHelper.Data.ServerInfo;
using VersionStatus = Launcher.ServerListDataHelperAPI.VersionStatus;

namespace PlumeGame.Login;

/// <summary>To which game server a login connects.</summary>
static class GameServerChoice
{
    /// <summary>The server that the player chose from the list.</summary>
    internal static ServerInfo? Listed =>
        ServerListDataHelper.isReady && ServerListDataHelper.sharedInstance!.TryGetCurrentServerName(out string name, VersionStatus.NotSet)
            ? ServerListDataHelper.sharedInstance!.GetServerInfo(name) : null;

    /// <summary>The listed server counts before the one that the login was given, and that before the text on the login screen.</summary>
    internal static ServerInfo? Get(LoginContext context, out string ip, out int port)
    {
        ref LoginServerIPAddress given = ref context.loginServerInfo;
        if ((string.IsNullOrEmpty(given.ip) || given.port == 0) && LoginScreen.Ready is { } window)
        {
            window.GetIPPortFromUI(out string typedIp, out int typedPort);
            given = new() { id = -1, ip = typedIp, port = typedPort };
        }
        UDebug.Ensure(ServerListDataHelper.isReady, "There is no server list.");
        ServerInfo? listed = Listed;
        (ip, port) = listed == null ? (given.ip ?? "", given.port) : (listed.ip, listed.port);
        return listed;
    }
}
