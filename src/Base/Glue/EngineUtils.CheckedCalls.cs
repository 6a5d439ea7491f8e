using System;
using Engine;

namespace Morvek.Base;

partial class EngineUtils
{
    /// <summary>Calls something that reports its failures to the engine's console only.</summary>
    /// <param name="logType">A kind of failure makes errors on the console count; with any other only an exception does.</param>
    /// <param name="logTypeMask">The kinds of messages to copy into the log file: 1 &lt;&lt; kind for each.</param>
    /// <returns>Whether it went well.</returns>
    public static bool CheckEngineAPICall(Action? action, EngineLogType logType, int logTypeMask) =>
        action == null || CheckEngineAPIRCall(() => { action(); return true; }, logType, logTypeMask).ok;

    /// <inheritdoc cref="CheckEngineAPICall"/>
    public static (bool ok, T? result) CheckEngineAPIRCall<T>(Func<T>? function, EngineLogType logType, int logTypeMask)
    {
        if (function == null) return (true, default);
        bool failed = false;
        T? result = default;
        Application.LogCallback listener = (condition, stackTrace, type) =>
        {
            failed |= IsEngineToFileLogType(logType) && IsEngineToFileLogType(type);
            // The log file shows its entries on the console: they would come back for ever.
            if (!LogToFileDisabled && (logTypeMask >> (int)type & 1) != 0) ULogFile.Shared.instance.Log("{0}\n{1}", condition, stackTrace);
        };
        LogCallback += listener;
        try
        {
            result = function();
        }
        catch (Exception e)
        {
            failed = true;
            if ((logTypeMask >> (int)logType & 1) != 0) ULogFile.Shared.instance.LogException(e);
        }
        finally
        {
            LogCallback -= listener;
        }
        return (!failed, result);
    }
}
