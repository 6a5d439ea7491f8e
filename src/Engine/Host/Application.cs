using System;

namespace Engine;

/// <summary>What the program asks about itself and its host; answered by the <see cref="HostProfile"/>.</summary>
public static partial class Application
{
    public delegate void LogCallback(string message, string stackTrace, LogType type);

    public static RuntimePlatform platform => throw new NotImplementedException();
    public static bool isEditor => false;
    public static bool isPlaying => throw new NotImplementedException();
    public static bool isMobilePlatform => throw new NotImplementedException();
    public static bool isDebugBuild => throw new NotImplementedException();
    public static string version => throw new NotImplementedException();
    public static string identifier => throw new NotImplementedException();
    public static string productName => throw new NotImplementedException();
    public static string companyName => throw new NotImplementedException();
    public static string buildGUID => throw new NotImplementedException();
    public static string[] buildTags => throw new NotImplementedException();
    public static string installerName => throw new NotImplementedException();
    public static string engineVersion => throw new NotImplementedException();
    public static string dataPath => throw new NotImplementedException();
    public static string streamingAssetsPath => throw new NotImplementedException();
    public static string persistentDataPath => throw new NotImplementedException();
    public static string temporaryCachePath => throw new NotImplementedException();
    public static string consoleLogPath => throw new NotImplementedException();
    public static string absoluteURL => throw new NotImplementedException();
    public static SystemLanguage systemLanguage => throw new NotImplementedException();
    public static NetworkReachability internetReachability => throw new NotImplementedException();
    public static int targetFrameRate { get; set; } = -1;
    public static bool runInBackground { get; set; }
    public static ThreadPriority backgroundLoadingPriority { get; set; } = ThreadPriority.Normal;

    /// <summary>Every listener is asked; one false answer cancels the quit.</summary>
    public static event Func<bool>? wantsToQuit;
    public static event Action? lowMemory;
    /// <summary>Main thread only; messages of other threads arrive in the next frame.</summary>
    public static event LogCallback? logMessageReceived;
    /// <summary>Raised on the logging thread, inside the log call.</summary>
    public static event LogCallback? logMessageReceivedThreaded;

    public static void Quit(int exitCode = 0) => throw new NotImplementedException();
    public static void OpenURL(string url) => throw new NotImplementedException();

    static void Raise()
    {
        wantsToQuit?.Invoke();
        lowMemory?.Invoke();
        logMessageReceived?.Invoke("", "", LogType.Log);
        logMessageReceivedThreaded?.Invoke("", "", LogType.Log);
    }
}

public enum SystemLanguage { Afrikaans, Arabic, Basque, Belarusian, Bulgarian, Catalan, Chinese, Czech, Danish, Dutch, English, Unknown = 42 }
