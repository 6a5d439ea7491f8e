using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using static Launcher.ServerListDataHelperAPI;

namespace Launcher;

public partial class ServerListDataHelper
{
    partial class Data
    {
        public partial class ServerInfo : IServerInfo, IComparable, IComparable<ServerInfo>
        {
            /// <summary>By it a server is chosen and remembered.</summary>
            public string name = "";
            public int id;
            /// <summary>Higher comes first.</summary>
            public int order;
            public bool enable = true;
            /// <summary>Taken when nothing else fits.</summary>
            public bool @default;
            public ServerStatus status;
            public ServerType type = ServerType.Prod;
            /// <summary>A host name or address, also with "ws://", "wss://", "http://" or "https://" in front.</summary>
            public string ip = "";
            public int port;
            public List<Port>? ports;
            public int defaultLine;
            public int currentLine;
            /// <summary>Milliseconds there and back, -1 while unknown.</summary>
            public int ping = -1;

            /// <summary>The login server lists only what this client may see, and gives no other type than <see cref="ServerType.Prod"/>.</summary>
            internal bool isChosenByLoginServer;

            public sealed class Port
            {
                /// <summary>"gate_tcp", "gate_ws" or "gate_http".</summary>
                public string type = "";
                public int port;
                public bool ssEncrypt;
            }

            public bool isDev => type == ServerType.Dev;
            public bool isProd => type == ServerType.Prod;

            public virtual int GetId() => id;
            public virtual string GetName() => name;
            public virtual string GetIP() => ip;
            public virtual int GetPort() => port;
            public virtual ServerType GetServerType() => type;
            public virtual void SetEnable(bool enable) => this.enable = enable;
            public virtual bool IsEnabled() => enable;

            public virtual int CompareTo(object? other) => CompareTo((ServerInfo?)other);

            /// <summary>The better offer comes first.</summary>
            public virtual int CompareTo(ServerInfo? other)
            {
                if (other == null) return 1;
                int result = other.enable.CompareTo(enable);
                if (result == 0) result = status.CompareTo(other.status);
                if (result == 0) result = other.@default.CompareTo(@default);
                if (result == 0) result = type.CompareTo(other.type);
                if (result == 0) result = other.order.CompareTo(order);
                // As unsigned numbers the unknown ones are the largest.
                return result != 0 ? result : ((uint)Math.Max(ping, -1)).CompareTo((uint)Math.Max(other.ping, -1));
            }

            /// <summary>Measures the way to the server and back in whole frames. The id is that of a task which lives as long as an answer counts.</summary>
            public ID64 Ping() => new ServerPing(this).Start();

            public Color GUIColor_Ping() => ping switch
            {
                < 0 => new Color(0.5f, 0.5f, 0.5f, 1),
                <= 100 => new Color(0, 1, 0, 1),
                <= 500 => new Color(1, 235 / 255f, 4 / 255f, 1),
                _ => new Color(1, 0, 0, 1),
            };

            public override string ToString()
            {
                string address = ip.Length > 0 ? $" {ip}:{port}" : "";
                string state = status != ServerStatus.Normal ? $" <{status}>" : "";
                return $"[{(enable ? "" : "-")}{type}]{address}{state}{(name.Length > 0 ? $" <{name}>" : "")}";
            }
        }
    }
}
