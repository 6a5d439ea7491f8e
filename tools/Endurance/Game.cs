using System;
using System.Diagnostics;
using System.IO;
using Player.Tests;

namespace Endurance;

/// <summary>The game as ./play builds it.</summary>
static class Game
{
    /// <exception cref="InvalidOperationException">It does not build, or not play for a moment.</exception>
    internal static void Build()
    {
        using var player = new PlayerProcess();
        string folder = Path.GetFullPath(PlayerProcess.ProgramFolder + "../../../../..");
        var start = new ProcessStartInfo(folder + "/play", ["--headless", "--offline", "--frames", "1"]) { RedirectStandardOutput = true };
        start.Environment["XDG_DATA_HOME"] = player.Home;
        using Process process = Process.Start(start)!;
        process.StandardOutput.ReadToEnd();
        process.WaitForExit();
        if (process.ExitCode != 0) throw new InvalidOperationException($"./play ended with {process.ExitCode}.");
    }
}
