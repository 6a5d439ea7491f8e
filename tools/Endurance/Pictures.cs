using System;
using System.Collections.Generic;
using System.Diagnostics;
using System.Globalization;
using System.Linq;
using System.Threading;
using Player.Tests;

namespace Endurance;

/// <summary>
/// What the game asks of a machine without a graphics card: processor time of all its threads for one picture of the clearing, and what it takes while nobody
/// does anything. With the folder of another build in the variable BESIDE both play at the same time, so that they can be compared also on a busy machine.
/// </summary>
static class Pictures
{
    /// <summary>The program goes on compiling what it uses often, and the driver its shaders.</summary>
    const int WarmingSeconds = 20;
    const int Hundred = 100;
    const double MostAtRest = 3, MostHidden = 1;

    static readonly string[] s_qualities = ["Low", "Middle", "High"];

    internal static IEnumerable<string> Run(int seconds)
    {
        string[] scripts = Environment.GetEnvironmentVariable("BESIDE") is { Length: > 0 } other ? [Game.Script, other + "/play"] : [Game.Script];
        PlayerProcess[] players = Array.ConvertAll(scripts, static script => new PlayerProcess { Command = [script] });
        try
        {
            string[] faults = [.. MeasureRest(players, seconds)];
            MeasurePictures(players, seconds);
            return faults;
        }
        finally
        {
            foreach (PlayerProcess player in players) player.Dispose();
        }
    }

    static void MeasurePictures(PlayerProcess[] players, int seconds)
    {
        foreach (PlayerProcess player in players) player.AllowConsole();
        PlayedGame[] games = [.. players.Select(static player => new PlayedGame(player, null, "--size", "1280x720", "--account", "Ash"))];
        try
        {
            foreach (PlayedGame game in games) game.Arrive("Clearing");
            for (int quality = 0; quality < s_qualities.Length; quality++)
            {
                foreach (PlayedGame game in games) game.Ask($"cs.rscall PlumeGame.PictureSettings Show {quality} Game.Main");
                Thread.Sleep(WarmingSeconds * 1000);
                (int Frames, double Seconds)[] before = Array.ConvertAll(games, Read);
                Thread.Sleep(seconds * 1000);
                (int Frames, double Seconds)[] after = Array.ConvertAll(games, Read);
                double[] each = [.. after.Zip(before, static (end, start) => (end.Seconds - start.Seconds) * 1000 / (end.Frames - start.Frames))];
                Tell($"{s_qualities[quality]}, milliseconds for a picture", each);
                Tell($"{s_qualities[quality]}, pictures in a second", [.. after.Zip(before, (end, start) => (double)(end.Frames - start.Frames) / seconds)]);
            }
        }
        finally
        {
            foreach (PlayedGame game in games) game.Dispose();
        }
    }

    static IEnumerable<string> MeasureRest(PlayerProcess[] players, int seconds)
    {
        double login = Share(players, seconds, "The login, percent of a processor without drawing", "android", null, "--headless");
        if (login > MostAtRest) yield return $"The login takes {login:0.0} % of a processor.";
        foreach (string profile in (string[])["android", "linux"])
        {
            using var screen = new VirtualScreen();
            double hidden = Share(players, seconds, $"Hidden, percent of a processor as {profile}", profile, screen);
            if (hidden > MostHidden) yield return $"A hidden game takes {hidden:0.0} % of a processor as {profile}.";
        }
    }

    /// <summary>One game after the other: the login, or on a screen the clearing, whose window is hidden. Answers for the first.</summary>
    static double Share(PlayerProcess[] players, int seconds, string what, string profile, VirtualScreen? screen, params string[] options)
    {
        double[] shares = Array.ConvertAll(players, player =>
        {
            player.AllowConsole(profile);
            using var game = new PlayedGame(player, screen, [.. options, "--profile", profile]);
            if (screen == null) game.Read("Fernhollow");
            else game.Enter();
            screen?.HideWindow();
            Thread.Sleep(WarmingSeconds * 1000);
            double before = ReadProcessorTime(game);
            Thread.Sleep(seconds * 1000);
            return (ReadProcessorTime(game) - before) / seconds * Hundred;
        });
        Tell(what, shares);
        return shares[0];
    }

    static void Tell(string what, double[] figures) =>
        Console.WriteLine($"{what}: {figures[0]:0.0}{(figures.Length > 1 ? $", beside it {figures[1]:0.0}: {figures[0] / figures[1] * Hundred:0} %" : "")}");

    /// <summary>Together, as a busy game takes its time to answer.</summary>
    static (int Frames, double Seconds) Read(PlayedGame game) => (int.Parse(game.Ask("frames"), CultureInfo.InvariantCulture), ReadProcessorTime(game));

    static double ReadProcessorTime(PlayedGame game)
    {
        using Process process = Process.GetProcessById(game.ProcessId);
        return process.TotalProcessorTime.TotalSeconds;
    }
}
