using System;
using System.Collections.Generic;
using System.Threading;
using Engine;
using Morvek.Generators;

namespace Morvek.Base;

/// <summary>
/// Writes log entries to the files of this run, one file per group. Callers only leave the bytes of their entries in memory; one
/// thread writes.
/// </summary>
public partial class LogFile : IDisposable
{
    volatile bool m_willExit;
    volatile bool m_enable = true;
    /// <summary>Changes under the lock of the writer.</summary>
    bool m_paused;
    volatile bool m_disposed;

    public LogFile()
    {
        Debug.Log("Create file logger with thread.");
        _ = RunFolder;
        m_entries = new ThreadLocal<ThreadEntries>(AddThread);
        m_workThread = new Thread(TaskFun) { IsBackground = true, Name = "Log file" };
        m_workThread.Start();
        AppDomain.CurrentDomain.ProcessExit += FlushAtExit;
        AppDomain.CurrentDomain.UnhandledException += FlushAtExit;
    }

    /// <summary>
    /// Called on the logging thread for every entry. A listener that fails keeps those after it from seeing the entry; the entry
    /// is written all the same.
    /// </summary>
    public static event Action<EngineLogArgs>? logHook;

    public static void ResetLogHook() => logHook = null;

    public bool disposed => m_disposed;

    void FlushAtExit(object? sender, EventArgs e) => Flush();

    /// <summary>Does nothing: the logger has a thread of its own.</summary>
    public void Step(long maxSystemTicks) { }

    /// <summary>While paused, entries wait in memory. Whatever is being written at the moment is in the files when this returns.</summary>
    public void Pause(bool pause)
    {
        lock (m_writing) m_paused = pause;
        if (!pause) m_event.Set();
    }

    /// <summary>Closes the files; the next entry of a group opens its file again and goes on where it ended.</summary>
    public void CloseStreams()
    {
        lock (m_writing)
        {
            foreach (Group group in m_groups) group.CloseStream();
        }
    }

    /// <summary>Name and file of every group so far.</summary>
    public List<KeyValuePair<string, string>> GetCurrentLogFiles()
    {
        var files = new List<KeyValuePair<string, string>>();
        foreach (Group group in m_groups) files.Add(new(group.groupName, group.outputFilePath));
        return files;
    }

    /// <summary>Writes what is left and closes the files. Entries made from now on are dropped.</summary>
    public void Exit()
    {
        m_enable = false;
        m_willExit = true;
        m_event.Set();
        m_workThread.Join(1000);
        Flush();
        foreach (Group group in TakeGroups())
        {
            bool wasOpen;
            lock (m_writing) wasOpen = group.CloseStream();
            if (wasOpen) UDebug.Print("Logger [{0}] has exited.", group.groupName);
        }
    }

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected virtual void Dispose(bool disposing)
    {
        if (m_disposed) return;
        m_disposed = true;
        Exit();
        AppDomain.CurrentDomain.ProcessExit -= FlushAtExit;
        AppDomain.CurrentDomain.UnhandledException -= FlushAtExit;
    }

    void WriteText(EngineLogType type, string? group, string? text)
    {
        if (!m_enable) return;
        LogEntry entry = BeginEntry(ref group);
        entry.Text.Append(text.AsSpan());
        EndEntry(ref entry, type, group);
    }

    void WriteValue<T>(EngineLogType type, string? group, T value)
    {
        if (!m_enable) return;
        if (value == null) throw new NullReferenceException("There is nothing to log: the value is null.");
        LogEntry entry = BeginEntry(ref group);
        entry.Text.Append(value);
        EndEntry(ref entry, type, group);
    }

    // A format that fails leaves the message empty; the entry is written all the same.
    void WriteList(EngineLogType type, string? group, string? format, object?[]? args)
    {
        if (!m_enable) return;
        LogEntry entry = BeginEntry(ref group);
        entry.Text.AppendFormat(format, args);
        EndEntry(ref entry, type, group);
    }

    [Overloads(16)]
    void WriteFormat<T1>(EngineLogType type, string? group, string? format, T1 arg1)
    {
        if (!m_enable) return;
        LogEntry entry = BeginEntry(ref group);
        entry.Text.AppendFormat(format, arg1);
        EndEntry(ref entry, type, group);
    }

    void WriteException(string? group, Exception exception)
    {
        if (!m_enable) return;
        string text = exception.ToString(), stack = exception.StackTrace ?? "";
        // The stack follows by itself, when it is wanted.
        if (stack != "" && text.EndsWith(stack, StringComparison.Ordinal)) text = text[..^stack.Length].TrimEnd();
        LogEntry entry = BeginEntry(ref group);
        entry.Text.Append(text.AsSpan());
        EndEntry(ref entry, EngineLogType.Exception, group, exception);
    }

    void EndEntry(ref LogEntry entry, EngineLogType type, string? group, Exception? exception = null)
    {
        AppendSign(ref entry.Text);
        bool withStack = type != EngineLogType.Log && CheckStackTraceEnabled(type);
        string stack = !withStack ? "" : exception == null ? UDebug.GetCallerStack() : exception.StackTrace ?? "";
        if (logHook != null)
            CallHook(new EngineLogArgs { type = type, message = entry.Message, stackTrace = stack, exception = exception, title = _curLogTitle });
        if (withStack)
        {
            entry.AppendLine();
            entry.Text.Append(stack.AsSpan());
        }
        _RawLog(ref entry, group);
        if (UDebug.enabled) Echo(entry.ToString(), type, exception);
        entry.Dispose();
    }

    static void CallHook(in EngineLogArgs args)
    {
        try
        {
            logHook?.Invoke(args);
        }
        catch (Exception)
        {
            // Whoever logs is not to blame for a listener.
        }
    }

    /// <summary>Writes an entry that the console has already: it is not shown there again.</summary>
    public void RawLog(string? text, string? group, EngineLogArgs? args, bool notify)
    {
        if (!m_enable) return;
        if (notify && args != null) CallHook(args.Value);
        var entry = new LogEntry();
        entry.Text.Append(text.AsSpan());
        _RawLog(ref entry, group);
        entry.Dispose();
    }

    void _RawLog(ref LogEntry entry, string? groupName)
    {
        entry.End();
        Enqueue(GetGroup(groupName), entry.Text.Text);
    }

    static void Echo(string text, EngineLogType type, Exception? exception)
    {
        using var scope = new EngineUtils.DisableEngineLogToFile(0);
        if (type == EngineLogType.Log) UDebug.Print(text);
        else if (exception != null) Debug.LogException(exception);
        else UDebug.Write(type, text);
    }

    // Each thread decides for itself which kinds of its entries carry a call stack: bit (1 << kind).

    /// <summary>Every kind but plain entries.</summary>
    public const int DefaultStackTraceMask = 23;

    readonly ThreadLocal<int> m_stackTraceEnableMask = new(static () => DefaultStackTraceMask);

    public int stackTraceEnableMask => m_stackTraceEnableMask.Value;

    public bool CheckStackTraceEnabled(EngineLogType type) => (stackTraceEnableMask & 1 << (int)type) != 0;

    /// <summary>Returns the mask as it was.</summary>
    public int EnableStackTrace(EngineLogType type, bool enable) =>
        SetStackTraceEnableMask(SetStackTraceEnableMask(stackTraceEnableMask, type, enable));

    /// <summary>Returns the mask as it was.</summary>
    public int SetStackTraceEnableMask(int mask)
    {
        int previous = stackTraceEnableMask;
        m_stackTraceEnableMask.Value = mask;
        return previous;
    }

    public static int SetStackTraceEnableMask(int mask, EngineLogType type, bool enable) =>
        enable ? mask | 1 << (int)type : mask & ~(1 << (int)type);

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
}
