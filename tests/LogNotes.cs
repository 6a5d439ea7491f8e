using System;
using System.Collections.Generic;
using Morvek.Base;

/// <summary>What is logged while a test runs, but for the loading of modules: the platform does that when it likes.</summary>
sealed class LogNotes : IDisposable
{
    readonly List<LogFile.EngineLogArgs> _entries = [];

    internal LogNotes()
    {
        TestHost.Get();
        LogFile.logHook += Note;
    }

    internal List<LogFile.EngineLogArgs> Entries
    {
        get
        {
            lock (_entries) return [.. _entries];
        }
    }

    internal List<string> Messages => Entries.ConvertAll(static entry => entry.message ?? "");

    /// <summary>Those that hold the text.</summary>
    internal int Count(string text) => Messages.FindAll(message => message.Contains(text)).Count;

    /// <summary>The errors among them, without the spaces around; all entries are forgotten then.</summary>
    internal string[] TakeErrors()
    {
        ULogFile.Shared.instance.Flush();
        lock (_entries)
        {
            string[] errors = [.. _entries.FindAll(static entry => entry.type is Engine.LogType.Error or Engine.LogType.Exception)
                .ConvertAll(static entry => (entry.message ?? "").Trim())];
            _entries.Clear();
            return errors;
        }
    }

    internal void Clear()
    {
        lock (_entries) _entries.Clear();
    }

    public void Dispose() => LogFile.logHook -= Note;

    internal static bool IsModule(string? message) => message != null && message.Contains("Assembly loaded: ");

    void Note(LogFile.EngineLogArgs entry)
    {
        if (IsModule(entry.message)) return;
        lock (_entries) _entries.Add(entry);
    }
}
