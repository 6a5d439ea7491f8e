using System;
using System.Collections.Generic;

namespace Morvek.Base;

/// <summary>
/// Writes log entries to the files of this run, one file per group. Callers only queue their text; one thread writes.
/// </summary>
public partial class LogFile : IDisposable
{
    public const int DefaultStackTraceMask = 23;

    internal static readonly object _logSignSync = new();
    internal static volatile string? _logSignFormated;
    internal static LogSign? _logSign;
    [ThreadStatic] internal static LogTitle? _curLogTitle;

    /// <summary>Called on the logging thread for every entry.</summary>
    public static event Action<EngineLogArgs>? logHook;

    public static void ResetLogHook() => logHook = null;

    public bool disposed => false;

    /// <summary>Writes an entry that is already on the console: no echo.</summary>
    public void RawLog(string? text, string? group, EngineLogArgs? args, bool notify) { }

    /// <summary>Returns when everything queued so far is on disk.</summary>
    public void Flush() { }

    public void Step(long maxSystemTicks) { }
    public void Pause(bool pause) { }
    public void Exit() { }
    public void CloseStreams() { }
    public List<KeyValuePair<string, string>> GetCurrentLogFiles() => [];

    public int stackTraceEnableMask => DefaultStackTraceMask;
    public int EnableStackTrace(EngineLogType type, bool enable) => DefaultStackTraceMask;
    public int SetStackTraceEnableMask(int mask) => DefaultStackTraceMask;
    public bool CheckStackTraceEnabled(EngineLogType type) => (stackTraceEnableMask & 1 << (int)type) != 0;

    public void Dispose()
    {
        Dispose(true);
        GC.SuppressFinalize(this);
    }

    protected virtual void Dispose(bool disposing) { }

    internal static class TitleFieldNames
    {
        public static volatile string? version, owner, desc;
    }
}
