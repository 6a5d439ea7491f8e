using System;
using System.Reflection;
using System.Runtime.CompilerServices;
using System.Threading;
using Engine;
using Morvek.Generators;
using StackFrame = System.Diagnostics.StackFrame;
using StackTrace = System.Diagnostics.StackTrace;

namespace Morvek.Base;

/// <summary>
/// Writes to the engine's console: a switch, a level, routes that can be silenced, and counters. For reports that must not get
/// lost there is <see cref="ULogFile"/>.
/// </summary>
public static partial class UDebug
{
    /// <summary>Each level passes its own kind of message and every kind before it.</summary>
    public enum LogLevel { None, Log, LogWarning, LogError, LogException, Full }

    public delegate void LogDelegate(string? msg);
    public delegate void LogExceptionDelegate(Exception e);

    const int PrintedFrames = 6;

    public static bool showCallStackEnabled = true;

    static readonly object s_lock = new();
    static volatile bool s_enabled = StartsEnabled();
    static volatile LogLevel s_logLevel = LogLevel.Full;
    static bool? s_profilerEnabled;

    static readonly LogDelegate s_consoleLog = static text => Call(text, Debug.Log);
    static readonly LogDelegate s_consoleWarning = static text => Call(text, Debug.LogWarning);
    static readonly LogDelegate s_consoleError = static text => Call(text, Debug.LogError);
    static readonly LogExceptionDelegate s_consoleException = static e => Call(e, Debug.LogException);
    static readonly LogDelegate s_consolePrint =
        static text => Write(EngineLogType.Log, text, s_enabled ? GetCallerStack(PrintedFrames) : "");
    static readonly LogDelegate s_silent = NoAction;
    static readonly LogExceptionDelegate s_silentException = NoActionException;

    // The routes of the messages. Until the switch is used for the first time everything reaches the console, also when the switch reads off.
    static volatile LogDelegate s_log = s_consoleLog;
    static volatile LogDelegate s_logWarning = s_consoleWarning;
    static volatile LogDelegate s_logError = s_consoleError;
    static volatile LogExceptionDelegate s_logException = s_consoleException;

    // Messages count also when their route is silent.
    static int s_logCount, s_warningCount, s_errorCount, s_exceptionCount, s_assertFailCount;

    /// <summary>How deep this thread is in calls that this class makes to the engine's console.</summary>
    [ThreadStatic] static int s_apiWrapped;
    [ThreadStatic] static int s_colorIndex;

    /// <summary>Whether the console log is on; the whole system reads it as its debug mode.</summary>
    public static bool enabled
    {
        get => s_enabled;
        set => SetEnable(value, true);
    }

    public static LogLevel logLevel
    {
        get => s_enabled ? s_logLevel : LogLevel.None;
        set
        {
            lock (s_lock) Route(value);
        }
    }

    /// <summary>Returns what the switch was before.</summary>
    /// <param name="enable">On also goes back to the full level.</param>
    /// <param name="withLog">Notes a change in the log file.</param>
    public static bool SetEnable(bool enable, bool withLog)
    {
        lock (s_lock)
        {
            if (s_enabled == enable) return enable;
            Route(enable ? LogLevel.Full : LogLevel.None);
        }
        // Only now: listeners of the log may wait for somebody who asks for the switch.
        if (withLog) Announce(ULogFile.Shared.instance);
        return !enable;
    }

    static void Route(LogLevel level)
    {
        s_enabled = level != LogLevel.None;
        s_logLevel = level;
        s_log = level >= LogLevel.Log ? s_consoleLog : s_silent;
        s_logWarning = level >= LogLevel.LogWarning ? s_consoleWarning : s_silent;
        s_logError = level >= LogLevel.LogError ? s_consoleError : s_silent;
        s_logException = level >= LogLevel.LogException ? s_consoleException : s_silentException;
    }

    internal static void Announce(LogFile log)
    {
        using var red = new SetColor(ColorIndex.Red);
        log.Log(SafeFormat("UDebug.enabled = {0}", s_enabled ? "true" : "false"));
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

    public static int errorCount => Volatile.Read(ref s_errorCount);
    public static int warningCount => Volatile.Read(ref s_warningCount);
    public static int exceptionCount => Volatile.Read(ref s_exceptionCount);
    /// <summary>Failed <see cref="Assert"/> conditions.</summary>
    public static int failCount => Volatile.Read(ref s_assertFailCount);
    public static bool hasWarning => hasError || warningCount > 0;
    public static bool hasError => errorCount + exceptionCount + failCount > 0;

    public static void ClearLogCounter()
    {
        Interlocked.Exchange(ref s_logCount, 0);
        Interlocked.Exchange(ref s_errorCount, 0);
        Interlocked.Exchange(ref s_warningCount, 0);
        Interlocked.Exchange(ref s_exceptionCount, 0);
        Interlocked.Exchange(ref s_assertFailCount, 0);
    }

    public static void Log(string? arg)
    {
        Interlocked.Increment(ref s_logCount);
        s_log(SafeFormat(arg));
    }

    public static void LogWarning(string? arg)
    {
        Interlocked.Increment(ref s_warningCount);
        s_logWarning(arg);
    }

    public static void LogError(string? arg)
    {
        Interlocked.Increment(ref s_errorCount);
        s_logError(arg);
    }

    public static void LogException(Exception e)
    {
        Interlocked.Increment(ref s_exceptionCount);
        s_logException(e);
    }

    public static void Log<T>(T arg) => Log(arg?.ToString());
    public static void LogWarning<T>(T arg) => LogWarning(arg?.ToString());
    public static void LogError<T>(T arg) => LogError(arg?.ToString());

    // The forms with a format are switched off: nothing is written, nothing counts. Print writes such texts.
    public static void Log(string? format, params object?[]? args) { }
    public static void LogWarning(string? format, params object?[]? args) { }
    public static void LogError(string? format, params object?[]? args) { }
    [Overloads(16)] public static void Log<T1>(string? format, T1 arg1) { }
    [Overloads(16)] public static void LogWarning<T1>(string? format, T1 arg1) { }
    [Overloads(16)] public static void LogError<T1>(string? format, T1 arg1) { }

    /// <summary>Whether this thread is writing to the engine's console through this class.</summary>
    public static bool engineAPIWrapped => s_apiWrapped > 0;

    static void Call<T>(T message, Action<T> write)
    {
        s_apiWrapped++;
        try
        {
            write(message);
        }
        finally
        {
            s_apiWrapped--;
        }
    }

    /// <summary>Writes a text as it is, with this call stack in place of the engine's own.</summary>
    internal static void Write(EngineLogType type, string? text, string stackTrace = "")
    {
        s_apiWrapped++;
        try
        {
            Debug.Log(type, text ?? "", stackTrace);
        }
        finally
        {
            s_apiWrapped--;
        }
    }

    /// <summary>Writes to the console whatever the switch and the level say; nothing is counted.</summary>
    public static void Print(string? arg) => s_consolePrint(SafeFormat(arg));
    public static void Print<T>(T arg) => s_consolePrint(SafeFormat(arg?.ToString()));
    public static void Print(string? format, params object?[]? args) => s_consolePrint(SafeFormat(format, args));

    [Overloads(16)]
    public static void Print<T1>(string? format, T1 arg1) => s_consolePrint(SafeFormat(format, arg1));

    /// <summary>The colour of what this thread prints; an unknown one counts as none.</summary>
    public static ColorIndex color
    {
        get => (ColorIndex)s_colorIndex;
        set => s_colorIndex = (uint)value <= (uint)ColorIndex.Clear ? (int)value : 0;
    }

    public static SetColor ChangeColor(ColorIndex color) => new(color);

    /// <summary>Colours what the calling thread prints until the end of a block.</summary>
    public readonly struct SetColor : IDisposable
    {
        readonly ColorIndex _oldValue;
        readonly bool _valid;

        public SetColor(ColorIndex color)
        {
            _valid = true;
            _oldValue = UDebug.color;
            UDebug.color = color;
        }

        public void Dispose()
        {
            if (_valid) color = _oldValue;
        }
    }

    public static string? SafeFormat(string? s) =>
        s == null || color == ColorIndex.Default ? s : string.Concat(ColorHelper.GetColorHTML(color), s, ColorHelper.ClosingTag);

    /// <summary>A text that does not fit its arguments stays as it is.</summary>
    public static string SafeFormat(string? format, params object?[]? args)
    {
        TextBuilder text = BeginText();
        if (!text.AppendFormat(format, args)) text.Append(format.AsSpan());
        return EndText(ref text);
    }

    [Overloads(16)]
    public static string SafeFormat<T1>(string? format, T1 arg1)
    {
        TextBuilder text = BeginText();
        if (!text.AppendFormat(format, arg1)) text.Append(format.AsSpan());
        return EndText(ref text);
    }

    static TextBuilder BeginText()
    {
        var text = new TextBuilder();
        if (color != ColorIndex.Default) text.Append(ColorHelper.GetColorHTML(color));
        return text;
    }

    static string EndText(ref TextBuilder text)
    {
        if (color != ColorIndex.Default) text.Append(ColorHelper.ClosingTag);
        string result = text.ToString();
        text.Dispose();
        return result;
    }

    /// <summary>Returns the condition. One that fails is reported in the log file with the caller's position; nothing stops.</summary>
    public static bool Ensure(
        bool condition, string? info = null, [CallerMemberName] string memberName = "",
        [CallerFilePath] string sourceFilePath = "", [CallerLineNumber] int sourceLineNumber = 0)
    {
        if (!condition) ReportFailed(info, memberName, sourceFilePath, sourceLineNumber);
        return condition;
    }

    /// <summary>The same with a text that is made only for a condition that fails.</summary>
    public static bool Ensure<TText>(
        bool condition, TText info, [CallerMemberName] string memberName = "",
        [CallerFilePath] string sourceFilePath = "", [CallerLineNumber] int sourceLineNumber = 0)
        where TText : struct, ILazyFormatedString
    {
        if (!condition) ReportFailed(info.GetFormatedString(), memberName, sourceFilePath, sourceLineNumber);
        return condition;
    }

    static void ReportFailed(string? info, string memberName, string sourceFilePath, int sourceLineNumber)
    {
        using var scope = new EngineUtils.DisableEngineLogToFile(0);
        try
        {
            string position = GetSourceCodePosition(memberName, sourceFilePath, sourceLineNumber);
            string reason = string.IsNullOrEmpty(info) ? "" : info + Environment.NewLine;
            ULogFile.Shared.instance.LogError($"Assertion failed!{Environment.NewLine}{reason}{position}{Environment.NewLine}");
        }
        catch (Exception e)
        {
            Call(e, Debug.LogException);
        }
    }

    /// <summary>Only counts failures, in <see cref="failCount"/>.</summary>
    public static void Assert(
        bool condition, string? assertString = null, int alertAfterTriggerMaxCount = 0, int level = 0,
        [CallerMemberName] string memberName = "", [CallerFilePath] string sourceFilePath = "",
        [CallerLineNumber] int sourceLineNumber = 0)
    {
        if (!condition) Interlocked.Increment(ref s_assertFailCount);
    }

    public static string GetSourceCodePosition(
        [CallerMemberName] string memberName = "", [CallerFilePath] string sourceFilePath = "",
        [CallerLineNumber] int sourceLineNumber = 0)
    {
        ArgumentNullException.ThrowIfNull(memberName);
        ArgumentNullException.ThrowIfNull(sourceFilePath);
        return $"{memberName}(at {sourceFilePath}: {sourceLineNumber})";
    }

    /// <summary>The calling thread's stack, a line for each frame: 0 begins with this method, 1 with its caller.</summary>
    [MethodImpl(MethodImplOptions.NoInlining | MethodImplOptions.NoOptimization)]
    public static string GetCallStack(int skipFrame) => Describe(new StackTrace(skipFrame, true), 0, int.MaxValue);

    /// <summary>The number of frames on the calling thread's stack, without this method's own.</summary>
    [MethodImpl(MethodImplOptions.NoInlining | MethodImplOptions.NoOptimization)]
    public static int GetCallStackSize() => new StackTrace(1, false).FrameCount;

    /// <summary>The stack from the frame that called into logging.</summary>
    internal static string GetCallerStack(int maxFrame = int.MaxValue)
    {
        var trace = new StackTrace(true);
        int first = 0;
        while (first < trace.FrameCount && IsLogging(trace.GetFrame(first)?.GetMethod())) first++;
        return Describe(trace, first, maxFrame);
    }

    static bool IsLogging(MethodBase? method)
    {
        Type? type = method?.DeclaringType;
        while (type?.DeclaringType != null) type = type.DeclaringType;
        return type == typeof(UDebug) || type == typeof(LogFile);
    }

    static string Describe(StackTrace trace, int first, int max)
    {
        var text = new TextBuilder();
        int end = (int)Math.Min(trace.FrameCount, (long)first + max);
        for (int i = first; i < end; i++)
        {
            StackFrame? frame = trace.GetFrame(i);
            if (frame?.GetMethod() is { } method)
                text.AppendFormat("{0}(at {1}: {2})", method, frame.GetFileName(), frame.GetFileLineNumber());
            text.Append(Environment.NewLine);
        }
        if (end < trace.FrameCount) text.AppendFormat("...{0}", Environment.NewLine);
        string result = text.ToString();
        text.Dispose();
        return result;
    }

    // Only an authoring tool and its profiler do something with these.

    public static bool profilerEnabled => (s_profilerEnabled ??= Profiler.enabled) && Profiler.enabled;

    public static void SetProfilerEnabled(bool enable, bool withEngineAPI)
    {
        if (withEngineAPI) Profiler.enabled = enable;
        s_profilerEnabled = enable;
    }

    /// <summary>Asks the engine to pause.</summary>
    public static void Break() => Debug.Break();

    public static void MessageBox(string s) { }
    public static void BreakPoint() { }
    public static void NoAction(string? msg) { }
    public static void NoActionException(Exception e) { }
    public static void ShowCallStack() { }

    public readonly struct FrameGapTimeScope : IDisposable
    {
        public FrameGapTimeScope(int scale) { }

        public double value => 0;
        public int scale => 1;

        public static FrameGapTimeScope New(int scale) => new(scale);
        public void Reset() { }
        public void Dispose() { }
    }
}
