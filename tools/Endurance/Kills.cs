using System;
using System.Collections.Generic;
using System.Diagnostics;
using System.Globalization;
using System.IO;
using System.Linq;
using System.Net.Http;
using System.Text.Json.Nodes;
using System.Threading.Tasks;
using Player.Tests;

namespace Endurance;

/// <summary>
/// The game is killed at a random moment of its road: first start, update, login, the clearing, the way to the pond. The start after that has
/// to play, and to know what was saved.
/// </summary>
static class Kills
{
    /// <summary>How many kills in a row share a profile folder. The first start in a new folder fetches the update.</summary>
    const int KillsPerFolder = 3;

    /// <summary>
    /// What the player chose last, and the titles that the settings may have now: two when the game was killed during a choice.
    /// None before the first.
    /// </summary>
    static string? s_language;
    static string[] s_titles = [];

    /// <param name="seconds">When each game is killed; empty for random moments.</param>
    internal static IEnumerable<string> Run(int kills, string seconds)
    {
        var random = new Random(kills);
        double? only = seconds.Length > 0 ? double.Parse(seconds, CultureInfo.InvariantCulture) : null;
        TimeSpan road = MeasureRoad();
        Console.WriteLine($"The whole road takes {road.TotalSeconds:0.0} s");
        for (int done = 0; done < kills;)
        {
            using var player = new PlayerProcess();
            player.AllowConsole();
            (s_language, s_titles) = (null, []);
            for (int i = 0; i < KillsPerFolder && done < kills; i++, done++)
            {
                // Squared, so that more kills come early: the start and its update write the most.
                TimeSpan moment = only != null ? TimeSpan.FromSeconds(only.Value) : road * Math.Pow(random.NextDouble(), 2);
                PlayUntil(player, moment);
                int saved = ReadAcorns(player);
                string? fault = TryToPlay(player, saved);
                Console.WriteLine($"{done + 1}: after {moment.TotalSeconds:0.0} s, {saved} acorns, {s_language ?? "no language"} chosen");
                if (fault != null) yield return $"Kill {done + 1}, after {moment.TotalSeconds:0.0} s: {fault}";
            }
        }
    }

    static TimeSpan MeasureRoad()
    {
        using var player = new PlayerProcess();
        player.AllowConsole();
        var clock = Stopwatch.StartNew();
        Walk(player);
        return clock.Elapsed;
    }

    static void PlayUntil(PlayerProcess player, TimeSpan moment)
    {
        Task road = Task.Run(() => Walk(player));
        road.ContinueWith(static _ => { }).Wait(moment);
        player.Kill();
        try
        {
            road.Wait();
        }
        catch (AggregateException failure) when (failure.InnerException is InvalidOperationException or HttpRequestException or IOException)
        {
            // The game was killed while it answered.
        }
    }

    static void Walk(PlayerProcess player)
    {
        using var game = new PlayedGame(player, null, "--headless");
        game.Enter();
        ChooseLanguage(game);
        game.PickAcorns(1);
        game.Leave("Clearing");
        game.Arrive("Pond");
        game.PickAcorns(1);
    }

    static void ChooseLanguage(PlayedGame game)
    {
        (string language, string title) = s_language == "中文" ? ("English", "Settings") : ("中文", "设置");
        game.Click("Settings");
        s_titles = s_language == null ? [] : [.. s_titles, title];
        game.Click(language);
        game.Read(title);
        (s_language, s_titles) = (language, [title]);
        game.Click("Close");
    }

    /// <summary>The number of acorns that the server has saved for the only player of this folder.</summary>
    static int ReadAcorns(PlayerProcess player)
    {
        string file = player.Home + "/plume/android/server/players.json";
        return File.Exists(file) && JsonNode.Parse(File.ReadAllText(file))!["Players"] is JsonArray { Count: > 0 } players ? (int)players[0]!["Acorns"]! : 0;
    }

    /// <summary>Starts the game and compares it with what was saved. Returns the fault, null without one.</summary>
    static string? TryToPlay(PlayerProcess player, int saved)
    {
        try
        {
            using var game = new PlayedGame(player, null, "--headless");
            game.Enter();
            int known = game.CountAcorns();
            if (known != saved) return $"{saved} acorns were saved, {known} are left.";
            if (s_titles.Length > 0)
            {
                game.Click("Settings");
                // The settings open a moment after the click. With the title of another language they are not found, and the wait ends in a fault.
                game.WaitFor(string.Join(" or ", s_titles), () => s_titles.Any(game.Sees));
                game.Click("Close");
            }
            game.PickAcorns(1);
            return game.Errors.Length > 0 ? game.Errors : null;
        }
        catch (InvalidOperationException failure)
        {
            return failure.Message;
        }
    }
}
