using System;
using System.Diagnostics;

namespace Engine;

public enum CrashKind { Fatal = 1, Abort = 2 }

public static partial class Application
{
    /// <summary>Ends the process as a crash would, with a report for the next run. Any thread.</summary>
    public static void ForceCrash(CrashKind kind)
    {
        string text = $"Forced crash: {kind}{Environment.NewLine}{new StackTrace(1, true)}";
        CrashReports.Write(text);
        Environment.FailFast(text);
    }

    /// <summary>Ends the process at once: nothing is told, nothing is saved. Any thread.</summary>
    public static void Kill() => Process.GetCurrentProcess().Kill();

    /// <summary>Ends the process without asking the game; its exit events still run. Any thread.</summary>
    public static void Exit(int exitCode = 0) => Environment.Exit(exitCode);

    /// <summary>Starts the program anew, with the same command line, in place of this process. Any thread.</summary>
    public static void Restart() => EngineHost.Current!.Options.Restart();
}
