using System;
using Engine;

namespace Morvek.Base;

/// <summary>
/// Copies the engine's errors into the log file, which players can send us; what the engine writes to its console they cannot. Others can listen
/// to the console here too.
/// </summary>
static class EngineLogCopy
{
    static readonly object s_lock = new();
    static volatile bool s_isListening;

    /// <summary>Open <see cref="EngineUtils.DisableEngineLogToFile"/> scopes of this thread.</summary>
    [ThreadStatic] public static int DisableCount;

    /// <summary>All that listen here.</summary>
    static event Application.LogCallback? s_listeners;

    /// <summary>Messages on the main thread; those of other threads come in the next frame.</summary>
    public static event Application.LogCallback? OnMainThread
    {
        add
        {
            Listen();
            Application.logMessageReceived += value;
            s_listeners += value;
        }
        remove
        {
            Application.logMessageReceived -= value;
            s_listeners -= value;
        }
    }

    /// <summary>Messages on the thread that they come from.</summary>
    public static event Application.LogCallback? OnAnyThread
    {
        add
        {
            Listen();
            Application.logMessageReceivedThreaded += value;
            s_listeners += value;
        }
        remove
        {
            Application.logMessageReceivedThreaded -= value;
            s_listeners -= value;
        }
    }

    public static bool HasListeners => s_listeners != null;

    /// <summary>From now on the log file gets the engine's errors.</summary>
    public static void Listen()
    {
        if (s_isListening) return;
        lock (s_lock)
        {
            if (s_isListening) return;
            Utils.SaveMainThreadId();
            Application.logMessageReceivedThreaded += Copy;
            s_isListening = true;
        }
    }

    static void Copy(string condition, string stackTrace, EngineLogType type)
    {
        if (DisableCount > 0 || !EngineUtils.IsEngineToFileLogType(type)) return;
        // What listeners of the log file report on their part must not come back here.
        using EngineUtils.DisableEngineLogToFile scope = EngineUtils.DisableLogCallbackScope();
        string regions = FunctionCallStack.sharedInstance.Dump(compact: true), text = condition;
        if (regions != "") text += Environment.NewLine + regions;
        if (stackTrace != "") text += Environment.NewLine + stackTrace;
        var entry = new LogFile.EngineLogArgs
        {
            type = type, message = condition, stackTrace = stackTrace, uncaught = type == EngineLogType.Exception, fromEngineCallback = 2,
        };
        ULogFile.Shared.instance.RawLog(text, null, entry, notify: true);
        if (regions != "") UDebug.Write(EngineLogType.Warning, $"<Extra stacktrace for below error>: {regions}");
    }
}
