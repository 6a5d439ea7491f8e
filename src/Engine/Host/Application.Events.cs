using System;
using System.Runtime.CompilerServices;

namespace Engine;

public static partial class Application
{
    public delegate void LogCallback(string message, string stackTrace, LogType type);

    /// <summary>Every listener is asked; one false answer cancels the quit.</summary>
    public static event Func<bool>? wantsToQuit;
    public static event Action? lowMemory;
    /// <summary>Main thread only; messages of other threads arrive in the next frame.</summary>
    public static event LogCallback? logMessageReceived;
    /// <summary>Raised on the logging thread, inside the log call.</summary>
    public static event LogCallback? logMessageReceivedThreaded;

    internal static void RaiseLog(string message, string stackTrace, LogType type) => Raise(logMessageReceived, message, stackTrace, type);
    internal static void RaiseLogThreaded(string message, string stackTrace, LogType type) => Raise(logMessageReceivedThreaded, message, stackTrace, type);

    internal static void RaiseLowMemory()
    {
        foreach (Action listener in Delegate.EnumerateInvocationList(lowMemory)) Guard.Run(listener);
    }

    /// <summary>Asks all listeners, also after one refused.</summary>
    internal static bool AskToQuit()
    {
        bool agreed = true;
        foreach (var listener in Delegate.EnumerateInvocationList(wantsToQuit))
        {
            try
            {
                agreed &= listener();
            }
            catch (Exception failure)
            {
                Failures.Report(failure, listener);
            }
        }
        return agreed;
    }

    static void Raise(LogCallback? listeners, string message, string stackTrace, LogType type)
    {
        foreach (var listener in Delegate.EnumerateInvocationList(listeners))
        {
            try
            {
                // A listener that logs something at every message would call itself without end.
                RuntimeHelpers.EnsureSufficientExecutionStack();
                listener(message, stackTrace, type);
            }
            catch (Exception failure)
            {
                // Through the log itself a failing listener would be called again, without end.
                ConsoleLog.Sink.Write(LogType.Exception, $"A log listener failed: {failure.Message}", ConsoleLog.Describe(failure));
            }
        }
    }
}
