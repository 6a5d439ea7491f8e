/*
 * Declares the log's entry points: one for each severity, taking any object or null, one for
 * exceptions and one for a format with arguments.
 */
using System;

namespace Engine;

/// <summary>The console log. Any thread.</summary>
public static partial class Debug
{
    public static void Log(object? message) => throw new NotImplementedException();
    public static void LogWarning(object? message) => throw new NotImplementedException();
    public static void LogError(object? message) => throw new NotImplementedException();
    public static void LogException(Exception exception) => throw new NotImplementedException();
    public static void LogFormat(LogType type, LogOption option, string format, params object?[] arguments) => throw new NotImplementedException();
    /// <summary>
    /// Has no effect, so execution goes on after the call.
    /// </summary>
    public static void Break() { }
}
