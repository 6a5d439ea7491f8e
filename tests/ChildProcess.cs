using System;
using System.Diagnostics;
using System.IO;
using System.Threading;

/// <summary>This test program run again, to see how a process ends. Its files are gone with it.</summary>
sealed class ChildProcess : IDisposable
{
    internal const string Option = "--scenario";
    const int MostSeconds = 120;

    internal string Root { get; } = Directory.CreateTempSubdirectory("engine-child-").FullName;

    /// <summary>Answers with the lines that the scenario wrote and its exit code.</summary>
    /// <param name="isCrashWanted">Then nobody needs to read of it among the results of the tests.</param>
    internal (string[] Lines, int ExitCode) Run(string scenario, Action<Process>? whenReady = null, bool isCrashWanted = false)
    {
        // What a script starts in the background ignores the interrupt, and so would its children.
        var start = new ProcessStartInfo("env", ["--default-signal=INT", "dotnet", typeof(ChildProcess).Assembly.Location, Option, scenario, Root])
        {
            RedirectStandardOutput = true, RedirectStandardError = isCrashWanted,
        };
        using var process = Process.Start(start)!;
        if (isCrashWanted) process.BeginErrorReadLine();
        // A child that hangs keeps its output open: the reading below ends with it only.
        using var limit = new CancellationTokenSource(TimeSpan.FromSeconds(MostSeconds));
        using var end = limit.Token.Register(process.Kill);
        string first = process.StandardOutput.ReadLine() ?? "";
        whenReady?.Invoke(process);
        string output = first + "\n" + process.StandardOutput.ReadToEnd();
        process.WaitForExit();
        return (output.Split('\n', StringSplitOptions.RemoveEmptyEntries), process.ExitCode);
    }

    public void Dispose() => Directory.Delete(Root, true);
}
