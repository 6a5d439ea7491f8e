using System;
using System.Diagnostics;
using Engine;
using Morvek.Base;

namespace ZUVovadar;

/// <summary>Shows the log in the output of an attached debugger: entries of the log file, and what the engine's console gets beside them.</summary>
public class GOU_EngineLogToDebuggerProxy : Behaviour
{
    public static Application.LogCallback logMessageReceivedThreaded { get; } = OnEngineLog;
    public static Action<LogFile.EngineLogArgs> logFileReceived { get; } = WriteToFile;

    void OnEnable()
    {
        Utils.SaveMainThreadId();
        Uninstall();
        Install();
    }

    void OnDisable()
    {
        Utils.SaveMainThreadId();
        Uninstall();
    }

    public static void Install()
    {
        Application.logMessageReceivedThreaded += logMessageReceivedThreaded;
        LogFile.logHook += logFileReceived;
    }

    static void Uninstall()
    {
        Application.logMessageReceivedThreaded -= logMessageReceivedThreaded;
        LogFile.logHook -= logFileReceived;
    }

    public static int LogTypeToLevel(EngineLogType type) => type switch
    {
        EngineLogType.Error => 3,
        EngineLogType.Assert => 2,
        EngineLogType.Warning => 1,
        EngineLogType.Exception => 4,
        _ => 0,
    };

    public static bool _LogMessageWillForwardToFile(EngineLogType type) => !EngineUtils.LogToFileDisabled && EngineUtils.IsEngineToFileLogType(type);

    static void WriteToFile(LogFile.EngineLogArgs args)
    {
        if (Debugger.IsLogging()) Debugger.Log(LogTypeToLevel(args.type), null, MakeText(args) + "\n");
    }

    /// <summary>Shows a message of the engine, unless it also goes into the log file, whose entries are shown anyway.</summary>
    static void OnEngineLog(string condition, string stackTrace, EngineLogType type)
    {
        if (Debugger.IsLogging() && !_LogMessageWillForwardToFile(type))
            WriteToFile(new LogFile.EngineLogArgs { type = type, message = condition, stackTrace = stackTrace });
    }

    internal static string MakeText(in LogFile.EngineLogArgs args)
    {
        string text = args.message ?? "";
        if (args is { type: EngineLogType.Exception, exception: { } exception }) text += (text.Length > 0 ? "\n" : "") + exception.Message;
        return args.type == EngineLogType.Log || string.IsNullOrEmpty(args.stackTrace) ? text : $"{text}\n{args.stackTrace}";
    }
}
