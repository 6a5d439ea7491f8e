using System;
using System.Globalization;

namespace Engine;

/// <summary>The console log. Any thread.</summary>
public static partial class Debug
{
    public static void Log(object? message) => Write(LogType.Log, message);
    public static void LogWarning(object? message) => Write(LogType.Warning, message);
    public static void LogError(object? message) => Write(LogType.Error, message);
    public static void LogAssertion(object? message) => Write(LogType.Assert, message);

    public static void LogException(Exception? exception)
    {
        if (exception == null) return;
        ConsoleLog.Write(LogType.Exception, $"{exception.GetType().Name}: {exception.Message}", ConsoleLog.Describe(exception));
    }

    /// <summary>With a call stack that the caller has found, or none.</summary>
    public static void Log(LogType type, string message, string stackTrace) => ConsoleLog.Write(type, message, stackTrace);

    /// <summary>Arguments of a text that is not a format must come with the format "{0}".</summary>
    public static void LogFormat(LogType type, LogOption option, string format, params object?[] arguments)
    {
        ConsoleLog.Write(type, Format(format, arguments), option == LogOption.NoStacktrace ? "" : ConsoleLog.CallerStack(type));
    }

    /// <summary>Stops in a debugger elsewhere; does nothing here.</summary>
    public static void Break() { }

    static void Write(LogType type, object? message) => ConsoleLog.Write(type, Text(message), ConsoleLog.CallerStack(type));

    static string Format(string format, object?[] arguments)
    {
        if (format == "{0}" && arguments is { Length: > 0 }) return Text(arguments[0]);
        try
        {
            return string.Format(CultureInfo.InvariantCulture, format, arguments);
        }
        catch (Exception)
        {
            return Text(format);
        }
    }

    /// <summary>Whoever logs must not fail because a value has no text.</summary>
    static string Text(object? value)
    {
        try
        {
            return Convert.ToString(value, CultureInfo.InvariantCulture) ?? "Null";
        }
        catch (Exception failure)
        {
            return $"{value!.GetType().FullName} (its text failed: {failure.Message})";
        }
    }
}

public enum LogType { Error = 0, Assert = 1, Warning = 2, Log = 3, Exception = 4 }

public enum LogOption { None = 0, NoStacktrace = 1 }
