using System;
using System.Diagnostics;
using System.Linq;
using System.Reflection;
using System.Threading.Tasks;
using Engine;
using Morvek.Base;

/// <summary>
/// Shows a developer what would only stand in the game's logs: warnings, errors, and what the game's own code and scripts print. The many lines with
/// which the system tells its steps stay there.
/// </summary>
static class Terminal
{
    /// <summary>Through these each message comes; who calls them wrote it.</summary>
    static readonly string[] s_logging = ["Debug", "ConsoleLog", "Application", "EngineUtils", "UDebug"];
    /// <summary>With these the system begins a Lua state.</summary>
    static readonly string[] s_firstLines = ["LUA_VERSION = ", "package.path = "];

    /// <summary>What failed downloads name.</summary>
    static readonly string[] s_download = ["://", "ServerList"];

    /// <summary>Where the last exception was thrown.</summary>
    static volatile string? s_lastPlace;
    static readonly Repeats s_repeats = new();

    /// <param name="isOffline">Then failed downloads are no news.</param>
    internal static void Listen(bool isOffline)
    {
        LogFile.logHook += entry => ShowFailure(entry, isOffline);
        Application.logMessageReceivedThreaded += ShowPrint;
        // The runtime learns that nobody waited for a task when it collects garbage: so this comes late, but it comes.
        TaskScheduler.UnobservedTaskException += static (_, failure) => Engine.Debug.LogException(failure.Exception.GetBaseException());
    }

    /// <summary>What comes from the engine's log, or goes there too, is shown by the engine.</summary>
    static void ShowFailure(LogFile.EngineLogArgs entry, bool isOffline)
    {
        if (entry.type == LogType.Log || entry.fromEngineCallback != 0 || UDebug.enabled) return;
        string message = entry.message?.Trim() ?? "";
        if (isOffline && Array.Exists(s_download, message.Contains)) return;
        bool mayShow = s_repeats.MayShow(message, out string note);
        if (note != "") Console.WriteLine(note);
        if (!mayShow) return;
        if (entry.type == LogType.Warning)
        {
            Console.WriteLine($"Warning: {message}");
            return;
        }
        // What fails in one place again and again tells it once.
        bool isElsewhere = entry.exception != null && entry.stackTrace != s_lastPlace;
        if (isElsewhere) s_lastPlace = entry.stackTrace;
        Console.Error.WriteLine(isElsewhere ? $"{message}{Environment.NewLine}{entry.stackTrace}" : message);
    }

    static void ShowPrint(string message, string stackTrace, LogType type)
    {
        if (type == LogType.Log && !Array.Exists(s_firstLines, message.StartsWith) && IsPrinted()) Console.WriteLine(message);
    }

    /// <summary>A call at the end of a method can leave no trace of it. Then the engine stands there, which writes nothing else.</summary>
    static bool IsPrinted()
    {
        foreach (StackFrame frame in new StackTrace(2, false).GetFrames())
        {
            if (FindOuterType(frame.GetMethod()) is not { } type || s_logging.Contains(type.Name)) continue;
            if (type.Name is "LuaGlobals" or "LuaTinker") return true;
            return type != typeof(StartClock) && !GameModules.Names.Contains(type.Assembly.GetName().Name);
        }
        return true;
    }

    /// <summary>Local functions and routines are methods of types within the one that has them.</summary>
    static Type? FindOuterType(MethodBase? method)
    {
        Type? type = method?.DeclaringType;
        while (type?.DeclaringType is { } outer) type = outer;
        return type;
    }
}
