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
sealed class Kills : IDisposable
{
    /// <summary>How many kills in a row share a profile folder. The first start in a new folder fetches the update.</summary>
    const int KillsPerFolder = 3;

    readonly PlayerProcess _player = new();

    /// <summary>
    /// What the player chose last, and the titles that the settings may have now: two when the game was killed during a choice.
    /// None before the first.
    /// </summary>
    string? _language;
    string[] _titles = [];

    Kills() => _player.AllowConsole();

    public void Dispose() => _player.Dispose();

    /// <param name="seconds">When each game is killed; empty for random moments.</param>
    internal static IEnumerable<string> Run(int kills, string seconds)
    {
        var random = new Random(kills);
        double? only = seconds.Length > 0 ? double.Parse(seconds, CultureInfo.InvariantCulture) : null;
        TimeSpan road = MeasureRoad();
        Console.WriteLine($"The whole road takes {road.TotalSeconds:0.0} s");
        for (int done = 0; done < kills;)
        {
            using var player = new Kills();
            for (int i = 0; i < KillsPerFolder && done < kills; i++, done++)
            {
                // Squared, so that more kills come early: the start and its update write the most.
                TimeSpan moment = only != null ? TimeSpan.FromSeconds(only.Value) : road * Math.Pow(random.NextDouble(), 2);
                player.PlayUntil(moment);
                int saved = player.ReadAcorns();
                string? fault = player.TryToPlay(saved);
                Console.WriteLine($"{done + 1}: after {moment.TotalSeconds:0.0} s, {saved} acorns, {player._language ?? "no language"} chosen");
                if (fault != null) yield return $"Kill {done + 1}, after {moment.TotalSeconds:0.0} s: {fault}";
            }
        }
    }

    static TimeSpan MeasureRoad()
    {
        using var player = new Kills();
        var clock = Stopwatch.StartNew();
        player.Walk();
        return clock.Elapsed;
    }

    void PlayUntil(TimeSpan moment)
    {
        Task road = Task.Run(Walk);
        road.ContinueWith(static _ => { }).Wait(moment);
        _player.Kill();
        try
        {
            road.Wait();
        }
        catch (AggregateException failure) when (failure.InnerException is InvalidOperationException or HttpRequestException or IOException)
        {
            // The game was killed while it answered.
        }
    }

    void Walk()
    {
        using var game = new PlayedGame(_player, null, "--headless");
        game.Enter();
        ChooseLanguage(game);
        game.PickAcorns(1);
        game.Leave("Clearing");
        game.Arrive("Pond");
        game.PickAcorns(1);
    }

    void ChooseLanguage(PlayedGame game)
    {
        (string language, string title) = _language == "中文" ? ("English", "Settings") : ("中文", "设置");
        game.Click("Settings");
        _titles = _language == null ? [] : [.. _titles, title];
        game.Click(language);
        game.Read(title);
        (_language, _titles) = (language, [title]);
        game.Click("Close");
    }

    /// <summary>The number of acorns that the server has saved for the only player of this folder.</summary>
    int ReadAcorns()
    {
        string file = _player.Home + "/plume/android/server/players.json";
        return File.Exists(file) && JsonNode.Parse(File.ReadAllText(file))!["Players"] is JsonArray { Count: > 0 } players ? (int)players[0]!["Acorns"]! : 0;
    }

    /// <summary>Starts the game and compares it with what was saved. Returns the fault, null without one.</summary>
    string? TryToPlay(int saved)
    {
        try
        {
            using var game = new PlayedGame(_player, null, "--headless");
            game.Enter();
            int known = game.CountAcorns();
            if (known != saved) return $"{saved} acorns were saved, {known} are left.";
            if (_titles.Length > 0)
            {
                game.Click("Settings");
                // The settings open a moment after the click. With the title of another language they are not found, and the wait ends in a fault.
                game.WaitFor(string.Join(" or ", _titles), () => _titles.Any(game.Sees));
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
