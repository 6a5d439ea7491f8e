using System;
using System.Diagnostics;

namespace Engine;

/// <summary>Brings each log message to the console, to the listeners of any thread, and to those of the main thread.</summary>
static class ConsoleLog
{
    /// <summary>Where messages end up as text; replaced by a host that keeps a log file.</summary>
    internal static LogSink Sink { get; set; } = new();

    internal static void Write(LogType type, string message, string stackTrace)
    {
        Sink.Write(type, message, stackTrace);
        Application.RaiseLogThreaded(message, stackTrace, type);
        if (MainThread.IsCurrent) Application.RaiseLog(message, stackTrace, type);
        else MainThread.Post(() => Application.RaiseLog(message, stackTrace, type));
    }

    /// <summary>Stacks are walked for failures only: the walk costs more than the message.</summary>
    internal static string CallerStack(LogType type) =>
        type is LogType.Log or LogType.Warning ? "" : new StackTrace(2, true).ToString();

    /// <summary>The stack of the exception, then kind, message and stack of each inner one.</summary>
    internal static string Describe(Exception exception)
    {
        string stack = exception.StackTrace ?? "";
        for (var inner = exception.InnerException; inner != null; inner = inner.InnerException)
            stack += $"{Environment.NewLine}Caused by {inner.GetType().Name}: {inner.Message}{Environment.NewLine}{inner.StackTrace}";
        return stack;
    }
}
