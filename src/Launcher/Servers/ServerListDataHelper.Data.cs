using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.Localization;
using static Launcher.ServerListDataHelperAPI;

namespace Launcher;

public partial class ServerListDataHelper
{
    /// <summary>A game-server list, filled by <see cref="ServerListReader.LoadFromText"/> and replaced as a whole by the next one.</summary>
    public sealed class Data : IData
    {
        internal const string StatusNotSet = "ServerList: game server version status is notset.";

        public long version;
        public StreamingAssetsLoader.AssetLocation location;
        public Platform platform;

        // The package can belong to another product, platform, region or group than its build.
        public string overridedProductCode = "";
        public BuildPlatformGroup overridedPlatform;
        public string overridedRegion = "";
        public string overridedGroup = "";

        /// <summary>The application that the list was made for.</summary>
        public string? appVersion;
        public VersionStatus status;

        // What the login server sends around its list.
        public string uid = "";
        public int code;
        public string sign = "";
        public int channel;
        public int sdkType;

        public string? log;
        bool _fallback;
        public List<ServerInfo>? serverList;
        public List<ServerName>? serverDisplayNames;
        public List<ServerNote>? serverNotes;
        public List<KeyValue<string, string>>? devIds;

        public sealed class LocalizedText
        {
            public Language language;
            public string text = "";

            public string guiDisplayName => EnumInt32<Language>.ToString(language);
        }

        public sealed class ServerName
        {
            public string? name;
            public List<LocalizedText>? localizedNames;
        }

        public sealed class ServerNote
        {
            public string? name;
            public List<LocalizedText>? localizedTexts;
        }

        public bool fallback { get => _fallback; set => _fallback = value; }
        public int Count => serverList?.Count ?? 0;
        public string cdnUrl => ServerListAddress.GetCdnUrl(this);

        public VersionStatus GetStatus() => status;
        public List<KeyValue<string, string>>? GetDevIds() => devIds;
        public List<IServerInfo>? GetServerInfoList() => Count == 0 ? null : [.. serverList!];
        public List<string> GetServerNameList() => [.. (serverList ?? []).Select(static server => server.name).Where(static name => name.Length > 0)];

        public string GetDisplayServerName(string? name)
        {
            if (string.IsNullOrEmpty(name)) return "";
            List<LocalizedText>? texts = serverDisplayNames?.Find(entry => entry.name == name)?.localizedNames;
            return (FindText(texts, Locale.curLanguage) ?? FindText(texts, Language.NotSet))?.text ?? name;

            static LocalizedText? FindText(List<LocalizedText>? texts, Language language) =>
                texts?.Find(text => text.language == language && text.text.Length > 0);
        }

        public SValue GetProperty(string? name)
        {
            if (Is("sdktype")) return SValue.Ctor(sdkType);
            if (Is("channel")) return SValue.Ctor(channel);
            if (Is("uid")) return SValue.Ctor(uid ?? "");
            if (Is("sign")) return SValue.Ctor(sign ?? "");
            return Is("code") ? SValue.Ctor(code) : default;

            bool Is(string property) => property.Equals(name, StringComparison.OrdinalIgnoreCase);
        }

        /// <summary>One line about the list, for developers.</summary>
        public string GetBrief()
        {
            string platforms = platform == 0 ? "" : StringUtils.EnumFlagsToString(platform, false) + "-";
            string servers = serverList == null ? "--" : string.Join(", ", serverList.Select(static server => server.name));
            return $"[{platforms}{status}@{appVersion}]: {servers}";
        }

        /// <summary>Copies the other record, whose lists both share from then on.</summary>
        public void CopyFrom(Data? other)
        {
            if (other == null) return;
            (serverList, serverDisplayNames, serverNotes, devIds) = (other.serverList, other.serverDisplayNames, other.serverNotes, other.devIds);
            (appVersion, location, version, status, log) = (other.appVersion, other.location, other.version, other.status, other.log ?? "");
            (channel, sdkType, uid, code, sign) = (other.channel, other.sdkType, other.uid, other.code, other.sign);
        }

        /// <summary>Reports a list from which this build could offer no server.</summary>
        public void Check()
        {
            UDebug.Ensure(HasEnabled(null), "ServerList: no enabled server in list.");
            switch (status)
            {
                case VersionStatus.NotSet:
                    UDebug.Ensure(false, StatusNotSet);
                    break;
                case VersionStatus.Verifing:
                    UDebug.Ensure(HasEnabled(ServerType.Verify), $"ServerList[{status}]: no verifing server in list.");
                    break;
                case VersionStatus.Published:
                    UDebug.Ensure(HasEnabled(ServerType.Prod), $"ServerList[{status}]: no published server in list.");
                    break;
            }
        }

        bool HasEnabled(ServerType? type) => serverList?.Exists(server => server.enable && (type == null || server.type == type)) ?? false;

        internal void Clear()
        {
            serverList?.Clear();
            serverDisplayNames?.Clear();
            serverNotes?.Clear();
            devIds?.Clear();
            (sign, uid, appVersion, log) = ("", "", "", null);
            (channel, sdkType, code) = (0, 0, 0);
            (_fallback, status, platform) = (false, VersionStatus.NotSet, 0);
        }

        /// <summary>A game server as the list describes it.</summary>
        public class ServerInfo : IServerInfo, IComparable, IComparable<ServerInfo>
        {
            /// <summary>The name by which a server is chosen and stored.</summary>
            public string name = "";
            public int id;
            /// <summary>Servers with a higher number come first.</summary>
            public int order;
            public bool enable = true;
            /// <summary>Whether the server is taken when no other can be used.</summary>
            public bool @default;
            public ServerStatus status;
            public ServerType type = ServerType.Prod;
            /// <summary>A host name or address, also with "ws://", "wss://", "http://" or "https://" in front.</summary>
            public string ip = "";
            public int port;
            public List<Port>? ports;
            public int defaultLine;
            public int currentLine;
            /// <summary>Milliseconds to the server and back; -1 while they are not known.</summary>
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

            /// <summary>Sorts the better server first.</summary>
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
