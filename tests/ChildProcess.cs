using System;
using System.Diagnostics;
using System.IO;

/// <summary>This test program run again, to see how a process ends. Its files are gone with it.</summary>
sealed class ChildProcess : IDisposable
{
    internal const string Option = "--scenario";
    const int MostSeconds = 30;

    internal string Root { get; } = Directory.CreateTempSubdirectory("engine-child-").FullName;

    /// <summary>Answers with the lines that the scenario wrote and its exit code.</summary>
    internal (string[] Lines, int ExitCode) Run(string scenario, Action<Process>? whenReady = null)
    {
        var start = new ProcessStartInfo("dotnet", [typeof(ChildProcess).Assembly.Location, Option, scenario, Root]) { RedirectStandardOutput = true };
        using var process = Process.Start(start)!;
        string first = process.StandardOutput.ReadLine() ?? "";
        whenReady?.Invoke(process);
        string output = first + "\n" + process.StandardOutput.ReadToEnd();
        if (!process.WaitForExit(TimeSpan.FromSeconds(MostSeconds))) process.Kill();
        return (output.Split('\n', StringSplitOptions.RemoveEmptyEntries), process.ExitCode);
    }

    public void Dispose() => Directory.Delete(Root, true);
}
