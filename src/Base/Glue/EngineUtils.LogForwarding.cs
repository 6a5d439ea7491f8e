using System;
using Engine;

namespace Morvek.Base;

// What the engine writes to its console the players cannot send us. Its errors are copied into the log file, which they can.
public static partial class EngineUtils
{
    static readonly object _LogCallbackInitedLock = new();
    static volatile bool _LogCallbackInited;
    // Events and no plain delegates: any thread may come and go.
    static event Application.LogCallback? _LogCallback, _LogCallbackThreaded;

    /// <summary>Messages on the main thread; those of other threads come in the next frame.</summary>
    public static event Application.LogCallback? LogCallback
    {
        add
        {
            EnsureLogCallback();
            _LogCallback += value;
        }
        remove => _LogCallback -= value;
    }

    /// <summary>Messages on the thread that they come from.</summary>
    public static event Application.LogCallback? LogCallbackThreaded
    {
        add
        {
            EnsureLogCallback();
            _LogCallbackThreaded += value;
        }
        remove => _LogCallbackThreaded -= value;
    }

    /// <summary>From now on the log file gets the engine's errors.</summary>
    public static void RegisterLogCallback() => EnsureLogCallback();

    public static bool DoesUserLogCallbackExist() => _LogCallback != null || _LogCallbackThreaded != null;

    /// <summary>Whether messages of the kind are copied into the log file.</summary>
    public static bool IsEngineToFileLogType(EngineLogType type) => type is EngineLogType.Error or EngineLogType.Assert or EngineLogType.Exception;

    static void EnsureLogCallback()
    {
        if (_LogCallbackInited) return;
        lock (_LogCallbackInitedLock)
        {
            if (_LogCallbackInited) return;
            Utils.SaveMainThreadId();
            Application.logMessageReceived += LogCallbackWrapper;
            Application.logMessageReceivedThreaded += LogCallbackThreadedWrapper;
            _LogCallbackInited = true;
        }
    }

    static void LogCallbackWrapper(string condition, string stackTrace, EngineLogType type) => Tell(_LogCallback, condition, stackTrace, type);

    static void LogCallbackThreadedWrapper(string condition, string stackTrace, EngineLogType type)
    {
        Tell(_LogCallbackThreaded, condition, stackTrace, type);
        if (!LogToFileDisabled && IsEngineToFileLogType(type)) _PostToFileLogger(condition, stackTrace, type);
    }

    static void Tell(Application.LogCallback? listeners, string condition, string stackTrace, EngineLogType type)
    {
        try
        {
            listeners?.Invoke(condition, stackTrace, type);
        }
        catch (Exception)
        {
            // To log it would call the listener again.
        }
    }

    static void _PostToFileLogger(string condition, string stackTrace, EngineLogType type)
    {
        // What listeners of the log file report on their part must not come back here.
        using DisableEngineLogToFile scope = DisableLogCallbackScope();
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

    /// <summary>Open <see cref="DisableEngineLogToFile"/> scopes of this thread.</summary>
    [ThreadStatic] static int _DisableEngineLogToFile;

    /// <summary>Whether messages that this thread writes to the engine's console stay out of the log file.</summary>
    public static bool LogToFileDisabled => _DisableEngineLogToFile > 0;

    public static DisableEngineLogToFile DisableLogCallbackScope() => new(0);

    /// <summary>Keeps what the calling thread writes to the engine's console out of the log file until the end of a block.</summary>
    public struct DisableEngineLogToFile : IDisposable
    {
        /// <summary>1 while open, -1 once closed, 0 for one that was never opened.</summary>
        int valid;

        public DisableEngineLogToFile(int dummy)
        {
            valid = 1;
            _DisableEngineLogToFile++;
        }

        public void Dispose()
        {
            if (valid > 0) _DisableEngineLogToFile--;
            valid = -1;
        }
    }
}
