using System;
using System.Collections.Generic;
using Morvek.Base;

namespace Launcher;

public static partial class ServerListDataHelperAPI
{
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
