using System;
using System.Runtime.CompilerServices;
using Engine;
using Morvek.Generators;

namespace Morvek.Base;

// An entry is made in one buffer of the calling thread: title and tag, message, sign, call stack.
partial class LogFile
{
    void WriteText(EngineLogType type, string? group, string? text)
    {
        if (!m_enable) return;
        TextBuilder entry = BeginEntry(ref group);
        entry.Append(text);
        EndEntry(ref entry, type, group);
    }

    void WriteValue<T>(EngineLogType type, string? group, T value)
    {
        if (!m_enable) return;
        if (value == null) throw new NullReferenceException("There is nothing to log: the value is null.");
        TextBuilder entry = BeginEntry(ref group);
        entry.Append(value);
        EndEntry(ref entry, type, group);
    }

    void WriteList(EngineLogType type, string? group, string? format, object?[]? args)
    {
        if (!m_enable) return;
        TextBuilder entry = BeginEntry(ref group);
        entry.AppendFormat(format, args);
        EndEntry(ref entry, type, group);
    }

    // A format that fails leaves the message empty; the entry is written all the same.
    [Overloads(16)]
    void WriteFormat<T1>(EngineLogType type, string? group, string? format, T1 arg1)
    {
        if (!m_enable) return;
        TextBuilder entry = BeginEntry(ref group);
        entry.AppendFormat(format, arg1);
        EndEntry(ref entry, type, group);
    }

    void WriteException(string? group, Exception exception)
    {
        if (!m_enable) return;
        string text = exception.ToString(), stack = exception.StackTrace ?? "";
        // The stack follows by itself, when it is wanted.
        if (stack != "" && text.EndsWith(stack, StringComparison.Ordinal)) text = text[..^stack.Length].TrimEnd();
        TextBuilder entry = BeginEntry(ref group);
        entry.Append(text);
        EndEntry(ref entry, EngineLogType.Exception, group, exception);
    }

    void EndEntry(ref TextBuilder entry, EngineLogType type, string? group, Exception? exception = null)
    {
        AppendSign(ref entry);
        int message = entry.Length, stack = message;
        if (type != EngineLogType.Log && CheckStackTraceEnabled(type))
        {
            entry.Append(Environment.NewLine);
            stack = entry.Length;
            if (exception == null) UDebug.AppendCallerStack(ref entry);
            else entry.Append(exception.StackTrace);
        }
        if (logHook != null)
        {
            CallHook(new EngineLogArgs
            {
                type = type, message = entry.Text[..message].ToString(), stackTrace = entry.Text[stack..].ToString(),
                exception = exception, title = _curLogTitle,
            });
        }
        _RawLog(entry.Text, group, type, exception);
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
        Enqueue(text, group);
    }

    void _RawLog(ReadOnlySpan<char> text, string? group, EngineLogType type, Exception? exception)
    {
        Timestamp timestamp = Enqueue(text, group);
        if (UDebug.enabled) Echo(Qualify(text, timestamp, ":"), type, exception);
    }

    Timestamp Enqueue(ReadOnlySpan<char> text, string? groupName)
    {
        Group group = GetGroup(groupName);
        if (group.Add(text, CurrentFrame(), out Timestamp timestamp)) m_event.Set();
        if (group.IsOverfull)
        {
            // Who logs faster than the disk writes has to wait for it.
            if (!m_paused) group.ToFile();
            group.DropOldest();
        }
        return timestamp;
    }

    static void Echo(string text, EngineLogType type, Exception? exception)
    {
        using var scope = new EngineUtils.DisableEngineLogToFile(0);
        if (type == EngineLogType.Log) UDebug.Print(text);
        else if (type == EngineLogType.Exception) Debug.LogException(exception!);
        else UDebug.Write(type, text);
    }
}
