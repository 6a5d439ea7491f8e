using Morvek.Base;
using Morvek.Generators;

namespace NativeLua;

// The same entries as those of the untyped forms, but nothing is boxed for them.
partial class LuaTinker
{
    public static void LogError<T>(T o) => ULogFile.sharedInstance.LogError(o);

    [Overloads(5)]
    public static void LogError<T1>(string? format, T1 arg1) => ULogFile.sharedInstance.LogError(format, arg1);

    public static void Print<T>(T s) => UDebug.Print(s);

    [Overloads(3)]
    public static void Print<T1>(string? format, T1 arg1) => UDebug.Print(format, arg1);

    public static void Log<T>(T o) { }

    [Overloads(5)]
    public static void Log<T1>(string? format, T1 arg1) { }
}
