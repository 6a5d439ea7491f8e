/*
 * Collects the messages that reach the log hook from construction until disposal, so that a test
 * can count those with a given text.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using Morvek.Base;

namespace Morvek.Tests;

/// <summary>What is logged while a test runs.</summary>
sealed class LogNotes : IDisposable
{
    readonly List<string> _messages = [];

    public LogNotes()
    {
        TestHost.Get();
        LogFile.logHook += Note;
    }

    /// <summary>Those that hold the text.</summary>
    public int Count(string text)
    {
        // Without the flush, messages still held back would be missing from the count.
        ULogFile.sharedInstance.Flush();
        return _messages.Count(message => message.Contains(text));
    }

    public void Dispose() => LogFile.logHook -= Note;

    void Note(LogFile.EngineLogArgs entry) => _messages.Add(entry.message ?? "");
}
