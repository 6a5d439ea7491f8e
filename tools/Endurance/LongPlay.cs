using System;
using System.Collections.Generic;
using System.Diagnostics;
using System.Linq;
using System.Net.Http;
using System.Threading.Tasks;
using Player.Tests;

namespace Endurance;

/// <summary>
/// Somebody walks from the clearing to the pond and back, picks up acorns and changes the language, for a long time: once in a window and once
/// without, side by side. What the game holds at the end must not be more than after the first minutes.
/// </summary>
static class LongPlay
{
    /// <summary>Shares of the whole time. Figures between the first two count as the beginning, those after the third as the end.</summary>
    const double WarmUp = 1 / 6.0, WarmUpEnd = 2 / 6.0, LastPart = 4 / 6.0;

    internal static IEnumerable<string> Run(int minutes)
    {
        Task<List<string>>[] games = [Task.Run(() => Play(minutes, isHeadless: true)), Task.Run(() => Play(minutes, isHeadless: false))];
        return games.SelectMany(static game => game.Result);
    }

    static List<string> Play(int minutes, bool isHeadless)
    {
        string name = isHeadless ? "headless" : "window";
        List<string> faults = [];
        List<(double Time, Counts Counts)> rounds = [];
        using var player = new PlayerProcess();
        player.AllowConsole();
        using VirtualScreen? screen = isHeadless ? null : new VirtualScreen();
        try
        {
            using var game = isHeadless ? new PlayedGame(player, null, "--headless") : new PlayedGame(player, screen);
            game.Enter();
            var clock = Stopwatch.StartNew();
            while (clock.Elapsed.TotalMinutes < minutes)
            {
                PlayRound(game, rounds.Count);
                rounds.Add((clock.Elapsed.TotalMinutes / minutes, Counts.Take(game)));
                Console.WriteLine($"{name} {clock.Elapsed:mm\\:ss}: {rounds[^1].Counts}");
            }
            if (game.Errors.Length > 0) faults.Add($"{name}: {game.Errors}");
        }
        catch (Exception failure) when (failure is InvalidOperationException or HttpRequestException)
        {
            faults.Add($"{name}: {failure.Message}");
        }
        Counts[] before = [.. rounds.Where(static round => round.Time is > WarmUp and < WarmUpEnd).Select(static round => round.Counts)];
        Counts[] after = [.. rounds.Where(static round => round.Time > LastPart).Select(static round => round.Counts)];
        faults.AddRange(Counts.FindGrowth(before, after).Select(fault => $"{name}: {fault}"));
        return faults;
    }

    static void PlayRound(PlayedGame game, int round)
    {
        game.PickAcorns(2);
        game.Click("Settings");
        game.Click(round % 2 == 0 ? "中文" : "English");
        game.Click("Close");
        game.Leave("Clearing");
        game.Arrive("Pond");
        game.PickAcorns(1);
        game.Leave("Pond");
        game.Arrive("Clearing");
    }
}
