namespace Engine;

/// <summary>Everything the program can learn about its host. Data, so that one build runs as any device.</summary>
public sealed partial record HostProfile
{
    public string Name { get; init; } = "";
    /// <summary>The folder in which the other paths lie when they are not absolute.</summary>
    public string Root { get; init; } = "";

    public RuntimePlatform Platform { get; init; } = RuntimePlatform.LinuxPlayer;
    public bool DebugBuild { get; init; }

    public string Identifier { get; init; } = "com.fernhollow.plume";
    public string ProductName { get; init; } = "Plume";
    public string CompanyName { get; init; } = "Fernhollow";
    public string Version { get; init; } = "1.0.0";
    public string BuildGuid { get; init; } = "00000000000000000000000000000000";
    public string[] BuildTags { get; init; } = [];
    public string InstallerName { get; init; } = "";
    public string AbsoluteUrl { get; init; } = "";

    public SystemLanguage Language { get; init; } = SystemLanguage.English;
    /// <summary>Name of the culture, such as "zh-CN".</summary>
    public string Culture { get; init; } = "en-US";
    /// <summary>Two letters.</summary>
    public string Region { get; init; } = "US";

    /// <summary>The package file on a phone, the data folder elsewhere.</summary>
    public string DataPath { get; init; } = "data";
    public string PersistentDataPath { get; init; } = "files";
    public string TemporaryCachePath { get; init; } = "cache";
    /// <summary>For keys only; on no account below the other folders.</summary>
    public string KeyStorePath { get; init; } = "keys";
    /// <summary>"" keeps no log file.</summary>
    public string ConsoleLogPath { get; init; } = "log/console.log";

    public DeviceProfile Device { get; init; } = new();
    public DisplayProfile Display { get; init; } = new();
    public NetworkReachability Network { get; init; } = NetworkReachability.ReachableViaLocalAreaNetwork;
    public PermissionProfile Permissions { get; init; } = new();
    public ChannelProfile Channel { get; init; } = new();
}
