using System;
using System.Diagnostics;
using System.IO;

namespace Engine;

/// <summary>What the program asks about itself and its host; answered by the <see cref="HostProfile"/>.</summary>
public static class Application
{
    const int MostNestedLogListeners = 3;

    static HostProfile s_profile = new();
    /// <summary>How many listeners of the log this thread is in, one within another.</summary>
    [ThreadStatic] static int s_logListeners;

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

    public delegate void AdvertisingIdentifierCallback(string advertisingId, bool trackingEnabled, string errorMessage);

    /// <summary>False when the platform has no such identifier; then no answer comes.</summary>
    public static bool RequestAdvertisingIdentifierAsync(AdvertisingIdentifierCallback callback)
    {
        if (!isMobilePlatform) return false;
        var answers = s_profile.Permissions;
        HostAnswers.After(1 + answers.DelayFrames, () => callback(answers.AdvertisingId, answers.AdvertisingId != "", ""));
        return true;
    }

    public delegate void LogCallback(string message, string stackTrace, LogType type);

    /// <summary>Every listener is asked; one false answer cancels the quit.</summary>
    public static event Func<bool>? wantsToQuit;
    public static event Action? lowMemory;
    /// <summary>Main thread only; messages of other threads arrive in the next frame.</summary>
    public static event LogCallback? logMessageReceived;
    /// <summary>Raised on the logging thread, inside the log call.</summary>
    public static event LogCallback? logMessageReceivedThreaded;

    internal static void RaiseLog(string message, string stackTrace, LogType type) => Raise(logMessageReceived, message, stackTrace, type);
    internal static void RaiseLogThreaded(string message, string stackTrace, LogType type) => Raise(logMessageReceivedThreaded, message, stackTrace, type);

    internal static void RaiseLowMemory()
    {
        foreach (Action listener in Delegate.EnumerateInvocationList(lowMemory)) Guard.Run(listener);
    }

    /// <summary>Asks all listeners, also after one refused.</summary>
    internal static bool AskToQuit()
    {
        bool agreed = true;
        foreach (var listener in Delegate.EnumerateInvocationList(wantsToQuit))
        {
            try
            {
                agreed &= listener();
            }
            catch (Exception failure)
            {
                Failures.Report(failure, listener);
            }
        }
        return agreed;
    }

    static void Raise(LogCallback? listeners, string message, string stackTrace, LogType type)
    {
        // Listeners may log, and hear that too. One that does so at every message would otherwise call itself without end.
        if (s_logListeners == MostNestedLogListeners) return;
        s_logListeners++;
        foreach (var listener in Delegate.EnumerateInvocationList(listeners))
        {
            try
            {
                listener(message, stackTrace, type);
            }
            catch (Exception failure)
            {
                // Through the log itself a failing listener would be called again, without end.
                ConsoleLog.Sink.Write(LogType.Exception, $"A log listener failed: {failure.Message}", ConsoleLog.Describe(failure));
            }
        }
        s_logListeners--;
    }

    /// <summary>Ends the process as a crash would, with a report for the next run. Any thread.</summary>
    public static void ForceCrash(CrashKind kind)
    {
        string text = $"Forced crash: {kind}{Environment.NewLine}{new StackTrace(1, true)}";
        CrashReports.Write(text);
        Environment.FailFast(text);
    }

    /// <summary>Ends the process at once: nothing is told, nothing is saved. Any thread.</summary>
    public static void Kill() => Process.GetCurrentProcess().Kill();

    /// <summary>Ends the process without asking the game; its exit events still run. Any thread.</summary>
    public static void Exit(int exitCode = 0) => Environment.Exit(exitCode);

    /// <summary>Starts the program anew, with the same command line, in place of this process. Any thread.</summary>
    public static void Restart() => EngineHost.Current!.Options.Restart();
}

public enum CrashKind { Fatal = 1, Abort = 2 }
