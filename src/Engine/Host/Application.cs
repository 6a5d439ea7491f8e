using System;
using System.IO;

namespace Engine;

/// <summary>What the program asks about itself and its host; answered by the <see cref="HostProfile"/>.</summary>
public static partial class Application
{
    static HostProfile s_profile = new();

    internal static HostProfile Profile
    {
        get => s_profile;
        set
        {
            s_profile = value;
            dataPath = Place(value.DataPath);
            persistentDataPath = Place(value.PersistentDataPath);
            temporaryCachePath = Place(value.TemporaryCachePath);
            consoleLogPath = Place(value.ConsoleLogPath);
            keyStorePath = Place(value.KeyStorePath);
            streamingAssetsPath = value.Platform == RuntimePlatform.Android ? $"jar:file://{dataPath}!/assets" : dataPath;
        }
    }

    public static RuntimePlatform platform => s_profile.Platform;
    public static bool isEditor => false;
    /// <summary>True from the start to the very end of the process, through all quit callbacks.</summary>
    public static bool isPlaying => EngineHost.Current != null;
    /// <summary>True after the last object was destroyed: nothing may be created any more.</summary>
    public static bool isUnloading => EngineHost.Current is { HasEnded: true };
    public static bool isMobilePlatform => platform is RuntimePlatform.Android or RuntimePlatform.IPhonePlayer;
    public static bool isDebugBuild => s_profile.DebugBuild;
    public static string version => s_profile.Version;
    public static string identifier => s_profile.Identifier;
    public static string productName => s_profile.ProductName;
    public static string companyName => s_profile.CompanyName;
    public static string buildGUID => s_profile.BuildGuid;
    public static string[] buildTags => [.. s_profile.BuildTags];
    public static string installerName => s_profile.InstallerName;
    public static string engineVersion => typeof(Application).Assembly.GetName().Version!.ToString(3);
    public static string absoluteURL => s_profile.AbsoluteUrl;
    public static SystemLanguage systemLanguage => s_profile.Language;
    /// <summary>Name of the player's culture, such as "zh-CN".</summary>
    public static string systemCulture => s_profile.Culture;
    /// <summary>Two letters.</summary>
    public static string systemRegion => s_profile.Region;
    public static NetworkReachability internetReachability => s_profile.Network;
    public static ChannelProfile channel => s_profile.Channel;

    /// <summary>The package file on a phone, the data folder elsewhere. No path ends with "/".</summary>
    public static string dataPath { get; private set; } = "";
    public static string streamingAssetsPath { get; private set; } = "";
    public static string persistentDataPath { get; private set; } = "";
    public static string temporaryCachePath { get; private set; } = "";
    public static string consoleLogPath { get; private set; } = "";
    internal static string keyStorePath { get; private set; } = "";

    public static int targetFrameRate { get; set; } = -1;
    public static bool runInBackground { get; set; }
    public static ThreadPriority backgroundLoadingPriority { get; set; } = ThreadPriority.Normal;

    /// <summary>Asks for the end; it comes after this frame, unless a listener of <see cref="wantsToQuit"/> refuses. Any thread.</summary>
    public static void Quit(int exitCode = 0) => EngineHost.RequestQuit(exitCode);

    /// <summary>Shows the address outside the game. Only whole addresses count, so that none can pass for an option of another program.</summary>
    public static void OpenURL(string url)
    {
        if (Uri.TryCreate(url, UriKind.Absolute, out _)) EngineHost.Current?.OpenUrl(url);
        else Debug.LogWarning($"'{url}' was not opened: it is no address.");
    }

    static string Place(string path) => path == "" ? "" : Path.GetFullPath(Path.Combine(s_profile.Root, path)).Replace('\\', '/').TrimEnd('/');
}
