using System;
using System.Diagnostics;
using System.IO;
using Player.Tests;

namespace Endurance;

/// <summary>The game as ./play builds it.</summary>
static class Game
{
    internal static string Script { get; } = Path.GetFullPath(PlayerProcess.ProgramFolder + "../../../../../play");

    /// <exception cref="InvalidOperationException">It does not build, or not play for a moment.</exception>
    internal static void Build()
    {
        using var player = new PlayerProcess();
        var start = new ProcessStartInfo(Script, ["--headless", "--offline", "--frames", "1"]) { RedirectStandardOutput = true };
        start.Environment["XDG_DATA_HOME"] = player.Home;
        using Process process = Process.Start(start)!;
        process.StandardOutput.ReadToEnd();
        process.WaitForExit();
        if (process.ExitCode != 0) throw new InvalidOperationException($"./play ended with {process.ExitCode}.");
    }
}
