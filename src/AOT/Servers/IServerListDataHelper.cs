using System.Collections.Generic;
using static Launcher.ServerListDataHelperAPI;

namespace Launcher;

/// <summary>The holder of the current game-server list, for layers that do not know the launcher.</summary>
public interface IServerListDataHelper
{
    bool isPingRunning { get; }
    string cdnUrl { get; }
    IData? data { get; set; }
    string GetCurrentSelectedServer();
    bool TryGetCurrentServerNote(out string text, string? serverName);
    string GetLocalizedServerName(string? name, bool showNativeNameForDebug);
    IServerInfo? GetServerInfo(string? serverName);
    void SaveCurrentServerName(string? serverName, int serverId);
    bool TryGetCurrentServerName(out string serverName, VersionStatus status);
    int PingAllAsync(List<long>? taskIds);
    void PingAllAsync();
}
