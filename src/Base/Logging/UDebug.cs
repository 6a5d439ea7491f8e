using System;
using Engine;

namespace Morvek.Base;

/// <summary>
/// Writes to the engine's console: a switch, a level, routes that can be silenced, and counters. For reports that must not get
/// lost there is <see cref="ULogFile"/>.
/// </summary>
public static partial class UDebug
{
    /// <summary>Each level passes its own kind of message and every kind before it.</summary>
    public enum LogLevel { None, Log, LogWarning, LogError, LogException, Full }

    static readonly object _enabled_lock = new();
    static volatile bool _enabled = StartsEnabled();
    static volatile LogLevel _logLevel = LogLevel.Full;

    static readonly LogDelegate s_silent = NoAction;
    static readonly LogExceptionDelegate s_silentException = NoActionException;

    public static bool showCallStackEnabled = true;

    /// <summary>Whether the console log is on; the whole system reads it as its debug mode.</summary>
    public static bool enabled
    {
        get => _enabled;
        set => SetEnable(value, true);
    }

    public static LogLevel logLevel
    {
        get => _enabled ? _logLevel : LogLevel.None;
        set
        {
            lock (_enabled_lock) Route(value);
        }
    }

    /// <summary>Returns what the switch was before.</summary>
    /// <param name="enable">On also goes back to the full level.</param>
    /// <param name="withLog">Notes a change in the log file.</param>
    public static bool SetEnable(bool enable, bool withLog)
    {
        lock (_enabled_lock)
        {
            if (_enabled == enable) return enable;
            Route(enable ? LogLevel.Full : LogLevel.None);
        }
        // Only now: listeners of the log may wait for somebody who asks for the switch.
        if (withLog) Announce(ULogFile.Shared.instance);
        return !enable;
    }

    static void Route(LogLevel level)
    {
        _enabled = level != LogLevel.None;
        _logLevel = level;
        _Log = level >= LogLevel.Log ? _EngineAPI_Log : s_silent;
        _LogWarning = level >= LogLevel.LogWarning ? _EngineAPI_LogWarning : s_silent;
        _LogError = level >= LogLevel.LogError ? _EngineAPI_LogError : s_silent;
        _LogException = level >= LogLevel.LogException ? _EngineAPI_LogException : s_silentException;
    }

    internal static void Announce(LogFile log)
    {
        using var red = new SetColor(ColorIndex.Red);
        log.Log(SafeFormat("UDebug.enabled = {0}", _enabled ? "true" : "false"));
    }

    static bool StartsEnabled()
    {
        try
        {
            return Application.isDebugBuild || Application.isEditor || !Application.isPlaying;
        }
        catch (Exception)
        {
            return true;
        }
    }
}
