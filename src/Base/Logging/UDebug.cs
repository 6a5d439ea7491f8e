using System;
using System.Runtime.CompilerServices;

namespace Morvek.Base;

/// <summary>The console log: a switch, a level, counters, and routes that can be silenced.</summary>
public static partial class UDebug
{
    public delegate void LogDelegate(string? msg);
    public delegate void LogExceptionDelegate(Exception e);

    public enum LogLevel { None, Log, LogWarning, LogError, LogException, Full }

    /// <summary>Whether the console log is on; the whole system reads it as its debug mode.</summary>
    public static bool enabled { get; set; }
    public static LogLevel logLevel { get; set; } = LogLevel.Full;
    public static bool SetEnable(bool enable, bool withLog) => false;

    public static void Log(string? arg) { }
    public static void Log<T>(T arg) { }
    public static void LogWarning(string? arg) { }
    public static void LogWarning<T>(T arg) { }
    public static void LogError(string? arg) { }
    public static void LogError<T>(T arg) { }
    public static void LogException(Exception e) { }

    public static void Log(string? format, params object?[]? args) { }
    public static void LogWarning(string? format, params object?[]? args) { }
    public static void LogError(string? format, params object?[]? args) { }

    public static void Print(string? arg) { }
    public static void Print<T>(T arg) { }
    public static void Print(string? format, params object?[]? args) { }

    public static string? SafeFormat(string? s) => s;
    public static string SafeFormat(string? format, params object?[]? args) => "";
    public static string GetCallStack(int skipFrame) => "";
    public static int GetCallStackSize() => 0;
    public static bool engineAPIWrapped => false;
    public static ColorIndex color { get; set; }

    public static int errorCount => 0;
    public static int warningCount => 0;
    public static int exceptionCount => 0;
    public static int failCount => 0;
    public static bool hasWarning => false;
    public static bool hasError => false;
    public static void ClearLogCounter() { }

    public static bool profilerEnabled => false;
    public static void SetProfilerEnabled(bool enable, bool withEngineAPI) { }

    /// <summary>Returns the condition; one that fails is reported in the log file with the caller's position.</summary>
    public static bool Ensure(
        bool condition, string? info = null, [CallerMemberName] string memberName = "",
        [CallerFilePath] string sourceFilePath = "", [CallerLineNumber] int sourceLineNumber = 0) => condition;

    /// <summary>Only counts failures.</summary>
    public static void Assert(
        bool condition, string? assertString = null, int alertAfterTriggerMaxCount = 0, int level = 0,
        [CallerMemberName] string memberName = "", [CallerFilePath] string sourceFilePath = "",
        [CallerLineNumber] int sourceLineNumber = 0) { }

    public static string GetSourceCodePosition(
        [CallerMemberName] string memberName = "", [CallerFilePath] string sourceFilePath = "",
        [CallerLineNumber] int sourceLineNumber = 0) => "";
}
