using System.Collections.Generic;
using Morvek.Base;
using Morvek.Localization;
using static Launcher.ServerListDataHelperAPI;

namespace Launcher;

public partial class ServerListDataHelper
{
    /// <summary>A game-server list, filled by <see cref="LoadFromText"/> and replaced as a whole by the next one.</summary>
    public sealed partial class Data : IData
    {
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
