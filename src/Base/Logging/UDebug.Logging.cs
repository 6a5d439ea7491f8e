/*
 * Counts plain messages and passes them on. Each call first raises its counter, then invokes the
 * delegate that is the current route for its kind, so a message counts even if the route throws.
 * Threads share the counters, which is why they change through Interlocked and are read through
 * Volatile.
 */
using System;
using System.Threading;
using Morvek.Generators;

namespace Morvek.Base;

// Messages count also when their route is silent.
partial class UDebug
{
    static int _LogCount;
    static int _WarningCount;
    static int _ErrorCount;
    static int _ExceptionCount;
    static int _AssertFailCount;

    public static int errorCount => Volatile.Read(ref _ErrorCount);
    public static int warningCount => Volatile.Read(ref _WarningCount);
    public static int exceptionCount => Volatile.Read(ref _ExceptionCount);
    /// <summary>Failed <see cref="Assert"/> conditions.</summary>
    public static int failCount => Volatile.Read(ref _AssertFailCount);
    public static bool hasWarning => hasError || warningCount > 0;
    public static bool hasError => errorCount + exceptionCount + failCount > 0;

    /// <summary>
    /// Each counter is reset atomically, but not the five as one: a message that another thread
    /// logs meanwhile may stay counted or not.
    /// </summary>
    public static void ClearLogCounter()
    {
        Interlocked.Exchange(ref _LogCount, 0);
        Interlocked.Exchange(ref _ErrorCount, 0);
        Interlocked.Exchange(ref _WarningCount, 0);
        Interlocked.Exchange(ref _ExceptionCount, 0);
        Interlocked.Exchange(ref _AssertFailCount, 0);
    }

    public static void Log(string? arg)
    {
        Interlocked.Increment(ref _LogCount);
        // Only this kind takes on the thread's colour; warnings and errors go out unchanged.
        _Log(SafeFormat(arg));
    }

    public static void LogWarning(string? arg)
    {
        Interlocked.Increment(ref _WarningCount);
        _LogWarning(arg);
    }

    public static void LogError(string? arg)
    {
        Interlocked.Increment(ref _ErrorCount);
        _LogError(arg);
    }

    public static void LogException(Exception e)
    {
        Interlocked.Increment(ref _ExceptionCount);
        _LogException(e);
    }

    /// <summary>
    /// The string overload is preferred to the generic one, so this does not call itself. A null
    /// value still counts, as a null text.
    /// </summary>
    public static void Log<T>(T arg) => Log(arg?.ToString());
    public static void LogWarning<T>(T arg) => LogWarning(arg?.ToString());
    public static void LogError<T>(T arg) => LogError(arg?.ToString());

    // The forms with a format are switched off: nothing is written, nothing counts. Print writes such texts.
    public static void Log(string? format, params object?[]? args) { }
    public static void LogWarning(string? format, params object?[]? args) { }
    public static void LogError(string? format, params object?[]? args) { }
    [Overloads(16)] public static void Log<T1>(string? format, T1 arg1) { }
    [Overloads(16)] public static void LogWarning<T1>(string? format, T1 arg1) { }
    /// <summary>
    /// LogError("{0}", 5) leaves hasError as it was, though its arguments are still evaluated.
    /// </summary>
    [Overloads(16)] public static void LogError<T1>(string? format, T1 arg1) { }
}
