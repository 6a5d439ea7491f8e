using System;
using Engine;
using Morvek.Generators;

namespace Morvek.Base;

partial class LogFile
{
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
}
