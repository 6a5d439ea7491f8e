using System;
using Engine;
using Morvek.Generators;

namespace Morvek.Base;

partial class UDebug
{
    public delegate void LogDelegate(string? msg);
    public delegate void LogExceptionDelegate(Exception e);

    const int PrintedFrames = 6;

    static readonly LogDelegate _EngineAPI_Log = static text => Call(text, Debug.Log);
    static readonly LogDelegate _EngineAPI_LogWarning = static text => Call(text, Debug.LogWarning);
    static readonly LogDelegate _EngineAPI_LogError = static text => Call(text, Debug.LogError);
    static readonly LogExceptionDelegate _EngineAPI_LogException = static e => Call(e, Debug.LogException);
    static readonly LogDelegate _EngineAPI_Log_NoStacktrace =
        static text => Write(EngineLogType.Log, text, _enabled ? GetCallerStack(PrintedFrames) : "");

    // Until the switch is used for the first time everything reaches the console, also when it reads off. They stand in
    // one file with what they begin with: the order between files is nobody's promise.
    static volatile LogDelegate _Log = _EngineAPI_Log;
    static volatile LogDelegate _LogWarning = _EngineAPI_LogWarning;
    static volatile LogDelegate _LogError = _EngineAPI_LogError;
    static volatile LogExceptionDelegate _LogException = _EngineAPI_LogException;

    /// <summary>How deep this thread is in calls that this class makes to the engine's console.</summary>
    [ThreadStatic] static int _apiWrapped;

    /// <summary>Whether this thread is writing to the engine's console through this class.</summary>
    public static bool engineAPIWrapped => _apiWrapped > 0;

    static void Call<T>(T message, Action<T> write)
    {
        _apiWrapped++;
        try
        {
            write(message);
        }
        finally
        {
            _apiWrapped--;
        }
    }

    /// <summary>Writes a text as it is, with this call stack in place of the engine's own.</summary>
    internal static void Write(EngineLogType type, string? text, string stackTrace = "")
    {
        _apiWrapped++;
        try
        {
            Debug.Log(type, text ?? "", stackTrace);
        }
        finally
        {
            _apiWrapped--;
        }
    }

    /// <summary>Writes to the console whatever the switch and the level say; nothing is counted.</summary>
    public static void Print(string? arg) => _EngineAPI_Log_NoStacktrace(SafeFormat(arg));
    public static void Print<T>(T arg) => _EngineAPI_Log_NoStacktrace(SafeFormat(arg?.ToString()));
    public static void Print(string? format, params object?[]? args) => _EngineAPI_Log_NoStacktrace(SafeFormat(format, args));

    [Overloads(16)]
    public static void Print<T1>(string? format, T1 arg1) => _EngineAPI_Log_NoStacktrace(SafeFormat(format, arg1));
}
