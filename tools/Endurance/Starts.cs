/*
 * Starts the game again and again through its script and prints the median time of each step up to
 * the login screen. A first start is not counted, as it does the unpacking and updating; Measure
 * then returns the marks of each further start and the files that the game has mapped. Read times
 * those files alone for comparison. A fault is returned only if the login screen comes too long
 * after the first picture.
 */
using System;
using System.Collections.Generic;
using System.Diagnostics;
using System.Globalization;
using System.IO;
using System.IO.Compression;
using System.Linq;
using Player.Tests;

namespace Endurance;

/// <summary>
/// How long a player waits after ./play when there is nothing to build or to update, and for what; beside it the time that it takes to read and
/// unpack the same files and do nothing else.
/// </summary>
static class Starts
{
    const string FirstPicture = "Loading screen", Login = "the game in sight";
    const double MostSecondsToLogin = 1;

    internal static IEnumerable<string> Run(int starts)
    {
        using var player = new PlayerProcess { Command = [Game.Script] };
        player.AllowConsole();
        using var screen = new VirtualScreen();
        Measure(player, screen, out _);   // unpacks and updates
        List<(string Step, double Seconds)[]> runs = [];
        string[] files = [];
        for (int i = 0; i < starts; i++) runs.Add(Measure(player, screen, out files));

        double last = 0;
        // Marks count from the start, so each line shows the difference to the step before:
        // medians of 0.50 and 0.80 print 0.50 and 0.30. The steps come from the first run, so
        // there must be one.
        foreach (string step in runs[0].Select(static mark => mark.Step))
        {
            double done = MedianOf(runs, step);
            Console.WriteLine($"{done - last,6:0.00} s  {step}");
            last = done;
        }
        Console.WriteLine($"{last,6:0.00} s  together; reading and unpacking {files.Length} files alone takes {Read(files):0.00} s");
        double toLogin = MedianOf(runs, Login) - MedianOf(runs, FirstPicture);
        if (toLogin > MostSecondsToLogin) yield return $"The login screen comes {toLogin:0.00} s after the first picture.";
    }

    static (string, double)[] Measure(PlayerProcess player, VirtualScreen screen, out string[] files)
    {
        using var game = new PlayedGame(player, screen);
        string steps = "";
        game.WaitFor("the login screen", () => (steps = game.Ask("start")).Contains(Login));
        // Has to be read while the game runs. The path begins at the first slash of a line; a
        // library has several lines, and some mappings have no file.
        files = [.. File.ReadLines($"/proc/{game.ProcessId}/maps")
            .Select(static line => line.IndexOf('/') is >= 0 and int at ? line[at..] : "").Distinct().Where(File.Exists)];
        // The limit of 2 keeps the spaces in a step's name: "0.42 Loading screen" gives ("Loading
        // screen", 0.42).
        return [.. steps.Split('\n').Select(static line => line.Split(' ', 2))
            .Select(static parts => (parts[1], double.Parse(parts[0], CultureInfo.InvariantCulture)))];
    }

    /// <summary>
    /// With an even count this takes the upper of the two middle values: index 2 of 4.
    /// </summary>
    static double MedianOf(List<(string Step, double Seconds)[]> runs, string step) =>
        runs.Select(run => run.First(mark => mark.Step == step).Seconds).Order().ElementAt(runs.Count / 2);

    /// <summary>The programs and libraries that the game maps, and its package.</summary>
    static double Read(string[] files)
    {
        var clock = Stopwatch.StartNew();
        foreach (string file in files) File.ReadAllBytes(file);
        using ZipArchive package = ZipFile.OpenRead(PlayerProcess.ProgramFolder + "content/base.apk");
        foreach (ZipArchiveEntry entry in package.Entries)
        {
            using Stream content = entry.Open();
            content.CopyTo(Stream.Null);
        }
        return clock.Elapsed.TotalSeconds;
    }
}
