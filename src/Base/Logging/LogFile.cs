using System;
using System.Collections.Generic;
using System.Globalization;
using System.Threading;
using Engine;
using Morvek.Generators;

namespace Morvek.Base;

/// <summary>
/// The log of this run, one file per group. An entry is made on the calling thread, shown on the console while that is on, and left for the
/// <see cref="LogWriter"/> to write.
/// </summary>
public partial class LogFile : IDisposable
{
    public const string DefaultLogFileName = "default";
    /// <summary>The folder of a run that began earlier is deleted at a later start.</summary>
    public const int HowLongForStoreLogInHours = 7 * 24;

    /// <summary>Every kind but plain entries.</summary>
    public const int DefaultStackTraceMask = 23;

    const int MostNestedHooks = 3;

    /// <summary>How many calls of <see cref="logHook"/> this thread is in, one within another.</summary>
    [ThreadStatic] static int s_hooks;

    readonly LogWriter _writer;
    /// <summary>Each thread decides for itself which kinds of its entries carry a call stack: bit (1 &lt;&lt; kind).</summary>
    readonly ThreadLocal<int> _stackTraceMask = new(static () => DefaultStackTraceMask);
    volatile bool _isOpen = true;
    volatile bool _isDisposed;

    public LogFile()
    {
        Debug.Log("Create file logger with thread.");
        _ = LogFolders.OfThisRun;
        _writer = new LogWriter();
        AppDomain.CurrentDomain.ProcessExit += FlushAtExit;
        AppDomain.CurrentDomain.UnhandledException += FlushAtExit;
    }

    /// <summary>
    /// Called on the logging thread for every entry. Listeners may log, and hear that too, but not endlessly: entries that are made several
    /// listeners deep are only written.
    /// </summary>
    public static event Action<EngineLogArgs>? logHook;

    public static void ResetLogHook() => logHook = null;

    // Names without a G write to the default file, names with a G to the file of a group. "@" in front of a group's name only tags
    // the entry and leaves it in the default file.

    public void Log(string? o) => WriteText(EngineLogType.Log, null, o);
    public void Log<T>(T o) => WriteValue(EngineLogType.Log, null, o);
    public void Log(string? format, params object?[]? args) => WriteList(EngineLogType.Log, null, format, args);
    [Overloads(16)]
    public void Log<T1>(string? format, T1 arg1) => WriteFormat(EngineLogType.Log, null, format, arg1);

    public void GLog(string? groupName, string? o) => WriteText(EngineLogType.Log, groupName, o);
    public void GLog<T>(string? groupName, T o) => WriteValue(EngineLogType.Log, groupName, o);
    public void GLog(string? groupName, string? format, params object?[]? args) => WriteList(EngineLogType.Log, groupName, format, args);
    [Overloads(16)]
    public void GLog<T1>(string? groupName, string? format, T1 arg1) => WriteFormat(EngineLogType.Log, groupName, format, arg1);

    public void LogWarning(string? o) => WriteText(EngineLogType.Warning, null, o);
    public void LogWarning<T>(T o) => WriteValue(EngineLogType.Warning, null, o);
    public void LogWarning(string? format, params object?[]? args) => WriteList(EngineLogType.Warning, null, format, args);
    [Overloads(16)]
    public void LogWarning<T1>(string? format, T1 arg1) => WriteFormat(EngineLogType.Warning, null, format, arg1);

    public void GLogWarning(string? groupName, string? o) => WriteText(EngineLogType.Warning, groupName, o);
    public void GLogWarning<T>(string? groupName, T o) => WriteValue(EngineLogType.Warning, groupName, o);
    public void GLogWarning(string? groupName, string? format, params object?[]? args) => WriteList(EngineLogType.Warning, groupName, format, args);
    [Overloads(16)]
    public void GLogWarning<T1>(string? groupName, string? format, T1 arg1) => WriteFormat(EngineLogType.Warning, groupName, format, arg1);

    public void LogError(string? o) => WriteText(EngineLogType.Error, null, o);
    public void LogError<T>(T o) => WriteValue(EngineLogType.Error, null, o);
    public void LogError(string? format, params object?[]? args) => WriteList(EngineLogType.Error, null, format, args);
    [Overloads(16)]
    public void LogError<T1>(string? format, T1 arg1) => WriteFormat(EngineLogType.Error, null, format, arg1);

    public void GLogError(string? groupName, string? o) => WriteText(EngineLogType.Error, groupName, o);
    public void GLogError<T>(string? groupName, T o) => WriteValue(EngineLogType.Error, groupName, o);
    public void GLogError(string? groupName, string? format, params object?[]? args) => WriteList(EngineLogType.Error, groupName, format, args);
    [Overloads(16)]
    public void GLogError<T1>(string? groupName, string? format, T1 arg1) => WriteFormat(EngineLogType.Error, groupName, format, arg1);

    public void LogException(Exception? e) => WriteException(null, e);
    public void GLogException(string? groupName, Exception? e) => WriteException(groupName, e);

    void WriteText(EngineLogType type, string? group, string? text)
    {
        if (!_isOpen) return;
        LogEntry entry = LogEntry.Begin(ref group);
        entry.Text.Append(text.AsSpan());
        EndEntry(ref entry, type, group);
    }

    void WriteValue<T>(EngineLogType type, string? group, T value)
    {
        if (!_isOpen) return;
        LogEntry entry = LogEntry.Begin(ref group);
        if (value == null) entry.Text.Append("Null"u8);
        else entry.Text.Append(value);
        EndEntry(ref entry, type, group);
    }

    // A text that does not fit its arguments is written as it is.
    void WriteList(EngineLogType type, string? group, string? format, object?[]? args)
    {
        if (!_isOpen) return;
        LogEntry entry = LogEntry.Begin(ref group);
        if (!entry.Text.AppendFormat(format, args)) entry.Text.Append(format.AsSpan());
        EndEntry(ref entry, type, group);
    }

    [Overloads(16)]
    void WriteFormat<T1>(EngineLogType type, string? group, string? format, T1 arg1)
    {
        if (!_isOpen) return;
        LogEntry entry = LogEntry.Begin(ref group);
        if (!entry.Text.AppendFormat(format, arg1)) entry.Text.Append(format.AsSpan());
        EndEntry(ref entry, type, group);
    }

    void WriteException(string? group, Exception? exception)
    {
        if (!_isOpen) return;
        string text = exception?.ToString() ?? "Null", stack = exception?.StackTrace ?? "";
        // The call stack is written on its own, if entries of this kind have one.
        if (stack != "" && text.EndsWith(stack, StringComparison.Ordinal)) text = text[..^stack.Length].TrimEnd();
        LogEntry entry = LogEntry.Begin(ref group);
        entry.Text.Append(text.AsSpan());
        EndEntry(ref entry, EngineLogType.Exception, group, exception);
    }

    void EndEntry(ref LogEntry entry, EngineLogType type, string? group, Exception? exception = null)
    {
        entry.AppendSign();
        bool withStack = type != EngineLogType.Log && CheckStackTraceEnabled(type);
        string stack = !withStack ? "" : exception == null ? UDebug.GetCallerStack() : exception.StackTrace ?? "";
        if (logHook != null)
            CallHook(new EngineLogArgs { type = type, message = entry.Message, stackTrace = stack, exception = exception, title = LogEntry.Title });
        if (withStack)
        {
            entry.AppendLine();
            entry.Text.Append(stack.AsSpan());
        }
        Store(ref entry, group);
        if (UDebug.enabled) Echo(entry.ToString(), type, exception);
        entry.Dispose();
    }

    static void CallHook(in EngineLogArgs args)
    {
        if (s_hooks == MostNestedHooks) return;
        s_hooks++;
        foreach (Action<EngineLogArgs> listener in Delegate.EnumerateInvocationList(logHook))
        {
            try
            {
                listener(args);
            }
            catch (Exception e)
            {
                // Only the console is told: the log file would call the listener again.
                using var scope = new EngineUtils.DisableEngineLogToFile(0);
                Debug.LogException(e);
            }
        }
        s_hooks--;
    }

    /// <summary>Writes an entry that the console has already: it is not shown there again.</summary>
    public void RawLog(string? text, string? group, EngineLogArgs? args, bool notify)
    {
        if (!_isOpen) return;
        if (notify && args != null) CallHook(args.Value);
        var entry = new LogEntry();
        entry.Text.Append(text.AsSpan());
        Store(ref entry, group);
        entry.Dispose();
    }

    void Store(ref LogEntry entry, string? groupName)
    {
        entry.End();
        _writer.Add(groupName, entry.Text.Text);
    }

    static void Echo(string text, EngineLogType type, Exception? exception)
    {
        using var scope = new EngineUtils.DisableEngineLogToFile(0);
        if (type == EngineLogType.Log) UDebug.Print(text);
        else if (exception != null) Debug.LogException(exception);
        else UDebug.Write(type, text);
    }

    public int stackTraceEnableMask => _stackTraceMask.Value;

    public bool CheckStackTraceEnabled(EngineLogType type) => (stackTraceEnableMask & 1 << (int)type) != 0;

    /// <summary>Returns the mask as it was.</summary>
    public int EnableStackTrace(EngineLogType type, bool enable) =>
        SetStackTraceEnableMask(SetStackTraceEnableMask(stackTraceEnableMask, type, enable));

    /// <summary>Returns the mask as it was.</summary>
    public int SetStackTraceEnableMask(int mask)
    {
        int previous = stackTraceEnableMask;
        _stackTraceMask.Value = mask;
        return previous;
    }

    public static int SetStackTraceEnableMask(int mask, EngineLogType type, bool enable) =>
        enable ? mask | 1 << (int)type : mask & ~(1 << (int)type);

    /// <summary>While paused, entries wait in memory. Whatever is being written at the moment is in the files when this returns.</summary>
    public void Pause(bool pause) => _writer.Pause(pause);

    /// <summary>Returns when everything logged so far is in the files, also while paused.</summary>
    public void Flush() => _writer.Flush();

    void FlushAtExit(object? sender, EventArgs e) => Flush();

    /// <summary>Does nothing: the logger has a thread of its own.</summary>
    public void Step(long maxSystemTicks) { }

    /// <summary>Closes the files; the next entry of a group opens its file again and goes on where it ended.</summary>
    public void CloseStreams() => _writer.CloseFiles();

    /// <summary>Writes what is left and closes the files. Entries made from now on are dropped.</summary>
    public void Exit()
    {
        _isOpen = false;
        _writer.End();
    }

    public bool disposed => _isDisposed;

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected virtual void Dispose(bool disposing)
    {
        if (_isDisposed) return;
        _isDisposed = true;
        Exit();
        AppDomain.CurrentDomain.ProcessExit -= FlushAtExit;
        AppDomain.CurrentDomain.UnhandledException -= FlushAtExit;
    }

    /// <summary>The folder of all runs; null until the engine knows its folders, and where none can be written to.</summary>
    public static string? ROOT => LogFolders.Root;

    /// <summary>The file of a group; "" while this run has no folder.</summary>
    public static string GetLogFilePath(string? groupName = null, string? suffix = null) => LogFolders.GetFile(groupName, suffix);

    /// <summary>Name and file of every group so far.</summary>
    public List<KeyValuePair<string, string>> GetCurrentLogFiles() => _writer.GetFiles();

    /// <summary>Bytes and number of all log files, those of earlier runs included.</summary>
    public static long GetLogFileSizeInTotal(out int fileNum) => LogFolders.GetTotalSize(out fileNum);

    /// <summary>Deletes the folders of runs that began more than a week ago.</summary>
    public static void ClearOldLogs() => LogFolders.ClearOld();

    /// <summary>The time as it names the folder of a run.</summary>
    public static string GetFormatedTimeText() => LogFolders.MakeName();

    /// <summary>Time and frame in front of a text. The text of the time is made anew every 10 ms at most.</summary>
    public struct Timestamp
    {
        const long KeptFor = 10 * TimeSpan.TicksPerMillisecond;

        public long lastDateTimeUtcTicks;
        /// <summary>Negative for none.</summary>
        public int frameCount;
        public string? formatedDateTime;

        public static Timestamp Now()
        {
            Timestamp now = default;
            now.Refresh();
            return now;
        }

        internal void Refresh()
        {
            DateTime now = DateTime.UtcNow;
            if (now.Ticks - lastDateTimeUtcTicks < KeptFor && lastDateTimeUtcTicks <= now.Ticks) return;
            lastDateTimeUtcTicks = now.Ticks;
            formatedDateTime = now.ToLocalTime().ToString("yyyy-MM-dd HH:mm:ss.ff", CultureInfo.InvariantCulture);
        }
    }

    /// <summary>Heads a text with the time, and with the frame unless that is negative.</summary>
    public static string ToQualifiedLogText(string? text, ref Timestamp timestamp, string? tag)
    {
        if (timestamp.frameCount < 1 && LogTime.Frame is >= 0 and int current) timestamp.frameCount = current;
        timestamp.Refresh();
        string frame = timestamp.frameCount < 0 ? "" : $"(frame:{timestamp.frameCount})";
        return $"<{timestamp.formatedDateTime}>{tag} {frame}{Environment.NewLine}{text}{Environment.NewLine}";
    }

    public static string ToQualifiedLogText(string? text)
    {
        Timestamp timestamp = default;
        return ToQualifiedLogText(text, ref timestamp, "");
    }

    /// <summary>What a listener of <see cref="LogFile.logHook"/> gets for every entry.</summary>
    public struct EngineLogArgs
    {
        public EngineLogType type;
        /// <summary>The entry's text without its call stack.</summary>
        public string? message;
        public string? stackTrace;
        public Exception? exception;
        public bool uncaught;
        public LogTitle? title;
        /// <summary>0 for entries of the logging API, 2 for messages copied from the engine's console.</summary>
        public int fromEngineCallback;
    }

    /// <summary>Says at the end of every entry which build wrote it.</summary>
    public struct LogSign
    {
        public string? platform;
        public string? version;
        public string? location;
        public string? uuid;
    }

    /// <summary>A thread's current title, printed in front of its entries.</summary>
    public struct LogTitle
    {
        public ColorIndex color;
        /// <summary>The label; a leading "@" is not printed.</summary>
        public string? type;
        public string? userdata;
        /// <summary>Who owns the work; "&amp;" stands for the location of the process-wide sign.</summary>
        public string? owner;
        public string? desc;
        public string? version;
    }
}
