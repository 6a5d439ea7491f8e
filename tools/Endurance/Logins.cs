using System;
using System.Collections.Generic;
using System.Diagnostics;
using System.Globalization;
using System.IO;
using System.Linq;
using System.Text.RegularExpressions;
using Player.Tests;

namespace Endurance;

/// <summary>
/// How long a player whom the channel knows waits between the tap on the button and the way into the lobby.
/// Nothing is drawn, so it is all the login's time.
/// </summary>
static partial class Logins
{
    const double MostSeconds = 1;

    internal static IEnumerable<string> Run(int logins)
    {
        using var player = new PlayerProcess { Command = [Game.Script] };
        LogIn(player);   // unpacks, updates, and makes the account
        (double Seconds, int Frames)[] all = [.. Enumerable.Range(0, logins).Select(_ => LogIn(player)).Order()];
        (double seconds, int frames) = all[all.Length / 2];
        Console.WriteLine($"{seconds:0.00} s, {frames} frames; the quickest one took {all[0].Seconds:0.00} s");
        if (seconds > MostSeconds) yield return $"A login takes {seconds:0.00} s.";
    }

    static (double Seconds, int Frames) LogIn(PlayerProcess player)
    {
        using Process process = player.Start("offscreen", "--headless", "--account", "Ash", "--frames", "500");
        string errors = PlayerProcess.End(process).Errors;
        string run = Directory.GetDirectories(player.Home + "/plume/android/files/Log").OrderDescending().First(), log = File.ReadAllText(run + "/default.txt");
        if (Find(log, "LoginFlow.Restart") is not { } start || Find(log, "Coroutine LoginProccessing done") is not { } end)
            throw new InvalidOperationException($"Nobody came into the game. {errors}");
        return ((end.Time - start.Time).TotalSeconds, end.Frame - start.Frame);
    }

    static (DateTime Time, int Frame)? Find(string log, string text) =>
        Entry().Matches(log).FirstOrDefault(entry => entry.Groups["text"].Value.StartsWith(text, StringComparison.Ordinal)) is { } found
            ? (DateTime.Parse(found.Groups["time"].Value, CultureInfo.InvariantCulture),
                int.Parse(found.Groups["frame"].Value, CultureInfo.InvariantCulture))
            : null;

    [GeneratedRegex(@"<(?<time>[^>]+)>: \(frame:(?<frame>\d+)\)\n(?<text>.*)")]
    private static partial Regex Entry();
}
