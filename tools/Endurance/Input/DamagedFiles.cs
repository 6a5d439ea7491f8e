using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Net.Http;
using System.Threading;
using Player.Tests;

namespace Endurance;

/// <summary>
/// One file of a device is damaged before the game starts: settings, tables, manifests, scripts, code, bundles, preferences. It plays all the same,
/// and soon has mended the damage.
/// </summary>
static class DamagedFiles
{
    const string Device = "/plume/android", Bundles = "files/StreamingAssets/AssetBundles/", CopiesOfBundles = "files/__cache__";

    /// <summary>A game that ends while it mends a file goes on with it at the next start.</summary>
    const int MostStarts = 3;
    /// <summary>In each place: music and voices of the wood come last.</summary>
    const int ListeningSeconds = 3;

    /// <summary>Without the walk, as there are many games to play. The number is that of the state "World".</summary>
    const string GoToPond = "cs.rscall PlumeGame.LevelLoadingStateBase ChangeState \"6,null\" Plugins.AOT";

    static readonly string[] s_options = ["--headless", "--account", "Ash"], s_others = ["files/Log/", "log/", "server/"];

    internal static IEnumerable<string> Run(int atOnce, string only)
    {
        using var whole = new PlayerProcess();
        whole.AllowConsole();
        if (Start(whole) is { Fault: { } fault }) yield return $"a game whose files are whole: {fault}";
        string root = whole.Home + Device;
        var all = from file in Directory.GetFiles(root, "*", SearchOption.AllDirectories).Select(file => Path.GetRelativePath(root, file)).Order()
                  where !s_others.Any(file.StartsWith)
                  from damage in Enum.GetValues<Damage>()
                  select ($"{file}, {damage}", (file, damage));
        foreach (string found in Game.PlayAll(all, only, atOnce, one => Play(whole.Home, one.file, one.damage))) yield return found;
    }

    static IEnumerable<string> Play(string whole, string file, Damage damage)
    {
        using var player = new PlayerProcess();
        Copy(whole, player.Home);
        string damaged = $"{player.Home}{Device}/{file}";
        if (damage == Damage.Gone) File.Delete(damaged);
        else File.WriteAllBytes(damaged, damage.Apply(File.ReadAllBytes(damaged), new Random(1)));
        if (file == "files/preferences.json") player.AllowConsole();   // without it nobody could look
        // As long as there are copies, nobody reads the bundles themselves.
        if (file.StartsWith(Bundles, StringComparison.Ordinal)) Directory.Delete($"{player.Home}{Device}/{CopiesOfBundles}", true);

        var (fault, errors) = Start(player);
        Console.WriteLine($"{file}, {damage}: {(errors.Length > 0 ? errors.Split('\n')[0] : "no error")}");
        foreach (string stumble in Game.FindStumbles(errors)) yield return stumble;
        for (int i = 1; i < MostStarts && fault == null && errors.Length > 0; i++) (fault, errors) = Start(player);
        if (fault != null) yield return fault;
        else if (errors.Length > 0) yield return $"never mended. {errors}";
    }

    /// <summary>Starts the game, looks at both places, and quits. Returns the fault, if there was one, and what the game wrote as errors.</summary>
    static (string? Fault, string Errors) Start(PlayerProcess player)
    {
        using var game = new PlayedGame(player, null, s_options);
        try
        {
            game.Arrive("Clearing");
            Thread.Sleep(ListeningSeconds * 1000);
            game.Ask(GoToPond);
            game.Arrive("Pond");
            Thread.Sleep(ListeningSeconds * 1000);
            int code = game.Quit();
            return (code is 0 or 1 ? null : $"it ended with {code}. {game.Errors}", game.Errors);
        }
        catch (Exception failure) when (failure is InvalidOperationException or HttpRequestException)
        {
            return (failure.Message, game.Errors);
        }
    }

    static void Copy(string from, string to)
    {
        foreach (string folder in Directory.GetDirectories(from, "*", SearchOption.AllDirectories)) Directory.CreateDirectory(to + folder[from.Length..]);
        foreach (string file in Directory.GetFiles(from, "*", SearchOption.AllDirectories)) File.Copy(file, to + file[from.Length..], true);
    }
}
