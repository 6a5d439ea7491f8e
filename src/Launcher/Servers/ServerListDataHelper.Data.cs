using System;
using System.Collections.Generic;
using System.Linq;
using Morvek.Base;
using Morvek.Localization;
using static Launcher.ServerListDataHelperAPI;

namespace Launcher;

public partial class ServerListDataHelper
{
    /// <summary>A game-server list, filled by <see cref="ServerListReader.LoadFromText"/> and replaced as a whole by the next one.</summary>
    public sealed partial class Data : IData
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

        /// <summary>A line for people.</summary>
        public string GetBrief()
        {
            string platforms = platform == 0 ? "" : StringUtils.EnumFlagsToString(platform, false) + "-";
            string servers = serverList == null ? "--" : string.Join(", ", serverList.Select(static server => server.name));
            return $"[{platforms}{status}@{appVersion}]: {servers}";
        }

        /// <summary>Shares the other record's lists from then on.</summary>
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
    }
}
