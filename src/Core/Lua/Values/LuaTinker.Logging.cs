using Morvek.Base;
using Morvek.Generators;

namespace NativeLua;

// The typed forms write the same entries as the others, but nothing is boxed for them.
partial class LuaTinker
{
    public static void LogError(string? s) => ULogFile.sharedInstance.LogError(s);

    public static void LogError(string? format, params object?[]? args) => ULogFile.sharedInstance.LogError(format, args);

    public static void LogError<T>(T o) => ULogFile.sharedInstance.LogError(o);

    [Overloads(5)]
    public static void LogError<T1>(string? format, T1 arg1) => ULogFile.sharedInstance.LogError(format, arg1);

    public static void Print(string? s) => UDebug.Print(s);

    public static void Print(string? format, params object?[]? args) => UDebug.Print(format, args);

    public static void Print<T>(T s) => UDebug.Print(s);

    [Overloads(3)]
    public static void Print<T1>(string? format, T1 arg1) => UDebug.Print(format, arg1);

    // Kept for callers; they have no effect.
    public static void Log(string? format, params object?[]? args) { }

    public static void Log<T>(T o) { }

    [Overloads(5)]
    public static void Log<T1>(string? format, T1 arg1) { }

    public static void Assert(bool cond, string? msg = null) { }
}
