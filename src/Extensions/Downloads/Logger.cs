/*
 * Sends the downloader's messages to the shared log file under one tag, dropping those below a
 * threshold. The threshold is static and so holds for every caller; a component of this type
 * overwrites it with its own field when it starts.
 */
using Engine;
using Morvek.Base;

namespace Morvek.Modules.Downloader;

public enum LogLevel { Debug = 0, Info = 1, Warning = 2, Error = 3 }

/// <summary>Writes the downloader's log entries. As a component it sets from which level on they are written.</summary>
public sealed class Logger : Behaviour
{
    public const string TAG = "@Downloader";

    public static LogLevel LogLevel = LogLevel.Info;

    public LogLevel logLevel = LogLevel.Info;

    public static void D(string msg)
    {
        // With the default level this asks 1 <= 0, so debug messages are dropped.
        if (LogLevel <= LogLevel.Debug) ULogFile.Shared.instance.GLog(TAG, msg);
    }

    public static void I(string msg)
    {
        if (LogLevel <= LogLevel.Info) ULogFile.Shared.instance.GLog(TAG, msg);
    }

    public static void W(string msg)
    {
        if (LogLevel <= LogLevel.Warning) ULogFile.Shared.instance.GLogWarning(TAG, msg);
    }

    public static void E(string msg)
    {
        if (LogLevel <= LogLevel.Error) ULogFile.Shared.instance.GLogError(TAG, msg);
    }

    /// <summary>
    /// Copied only once: changing the field later has no effect.
    /// </summary>
    void Start() => LogLevel = logLevel;
}
