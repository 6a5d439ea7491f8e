using System;
using System.Collections.Generic;
using Assets.Plugins.Launcher;
using Morvek.Base;
using Morvek.SDK;
using Morvek.Services.Authentication;
using static Launcher.ServerListDataHelperAPI;
using ServerList = Launcher.ServerListDataHelper.Data;

namespace Launcher;

/// <summary>Which servers this build and this device may see.</summary>
public static class ServerVisibility
{
    /// <summary>The state of the build for this device: developers, and the devices that a list names, see everything.</summary>
    public static VersionStatus FixVersionStatus(VersionStatus status, List<KeyValue<string, string>>? devIds = null)
    {
        if (ApplicationWorkingEnvAPI.IsDevEnv()) return VersionStatus.Development;
        if (status == VersionStatus.NotSet) status = VersionStatus.Published;
        if (devIds is not { Count: > 0 } || status == VersionStatus.Development) return status;
        try
        {
            return IsListed(devIds) ? VersionStatus.Development : status;
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            return status;
        }
    }

    public static bool IsVisible(IServerInfo? server, VersionStatus status = VersionStatus.NotSet, List<KeyValue<string, string>>? devIds = null)
    {
        if (server == null) return false;
        status = FixVersionStatus(status, devIds);
        if (status == VersionStatus.Development) return true;
        switch (server.GetServerType())
        {
            case ServerType.Dev:
                return false;
            case ServerType.Prod:
                bool isForReview = status == VersionStatus.Verifing && server is ServerList.ServerInfo { isChosenByLoginServer: true };
                return (status == VersionStatus.Published || isForReview) && server.IsEnabled();
            case ServerType.Verify:
                return status == VersionStatus.Verifing && server.IsEnabled();
            default:
                ULogFile.Shared.instance.LogError("Unknown ServerType: {0}, {1}", server.GetName(), server.GetServerType());
                return false;
        }
    }

    public static List<IServerInfo>? GetVisibleServers(IData? data, VersionStatus status = VersionStatus.NotSet)
    {
        if (data?.GetServerInfoList() is not { } servers) return null;
        status = FixVersionStatus(status, data.GetDevIds());
        return servers.FindAll(server => IsVisible(server, status));
    }

    public static bool HasVisibleServersToManualSelect(bool? defaultValue) => true;

    /// <summary>A player who is signed in with a channel is known by his account there, every other by the device.</summary>
    static bool IsListed(List<KeyValue<string, string>> devIds)
    {
        bool hasAccount = DistChannelSDKAPI.TryGetOpenID(out AuthenticationType type, out string identity)
            && type == AuthenticationHelperAPI.current && identity.Length > 0;
        if (!hasAccount) identity = EngineAPIWrapperBase.SystemInfoAPI.GetRuntimeDeviceUniqueIdentifier();
        if (identity.Length == 0) return false;
        foreach (KeyValue<string, string> entry in devIds)
        {
            string id = DistChannelSDKAPI.ParseSharedValue(entry.Value, out AuthenticationType idType);
            if (string.IsNullOrEmpty(entry.Key) || !id.Equals(identity, StringComparison.OrdinalIgnoreCase)) continue;
            if (!hasAccount || idType == type) return true;
        }
        return false;
    }
}
