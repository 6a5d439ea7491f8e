using System;
using System.Collections.Generic;
using System.Linq;
using System.Net.Http;
using System.Text;
using Player.Tests;

namespace Endurance;

/// <summary>
/// An update whose code is sound, but one of its data files is not: settings, tables, lists, bundles. Whatever the game makes of it, it has to fetch the next
/// update, and to play with that.
/// </summary>
static class HostileData
{
    const int Hostile = 3, Sound = 4;

    /// <summary>As many as a game may take to see that it does not get on with an update.</summary>
    const int MostStarts = 5;

    internal static IEnumerable<string> Run(int atOnce, string only)
    {
        using ContentCopy content = ContentCopy.OfGame();
        var damages = from file in content.DataFiles()
                      from damage in Enum.GetValues<Damage>()
                      where damage != Damage.Gone
                      select new Change($"{file}, {damage}", file, data => damage.Apply(data, new Random(1)));
        Change[] all = [.. damages, new("Locale.cfg, another region", "Locale.cfg", Move)];
        foreach (string fault in Game.PlayAll(all.Select(static one => (one.Name, one)), only, atOnce, Play)) yield return fault;
    }

    /// <summary>Into a region of which the installed settings know nothing.</summary>
    static byte[] Move(byte[] settings) => Encoding.UTF8.GetBytes(Encoding.UTF8.GetString(settings).Replace("Universal", "Japan"));

    sealed record Change(string Name, string File, Func<byte[], byte[]> Apply);

    static IEnumerable<string> Play(Change change)
    {
        using ContentCopy content = ContentCopy.OfGame();
        content.Offer(Hostile, change.File, change.Apply);
        using var server = new ServerProcess("", content.Package);
        using var player = new PlayerProcess();
        player.AllowConsole();
        string[] options = ["--headless", "--account", "Ash", "--profile", player.Save(content.DeviceFor(server))];
        string first = Start(player, options) ?? "plays";
        if (ContentCopy.VersionOn(player) != Hostile) yield return $"the update has not come: {first}";
        string? second = Start(player, options);

        content.Offer(Sound);
        string? last = null;
        int starts = 0;
        while (starts++ < MostStarts && ((last = Start(player, options)) != null || ContentCopy.VersionOn(player) != Sound)) { }
        Console.WriteLine($"{change.Name}: {(second == null ? "plays" : second.Split('\n')[0])}; mended by start {starts}");
        if (last != null) yield return $"the next update does not help: {last}";
        else if (starts > MostStarts) yield return "the next update never comes";
    }

    /// <summary>Null when the hero comes into the clearing, else why not.</summary>
    static string? Start(PlayerProcess player, string[] options)
    {
        try
        {
            using var game = new PlayedGame(player, null, options);
            game.Arrive("Clearing");
            int code = game.Quit();
            return code is 0 or 1 ? null : $"It ended with {code}. {game.Errors}";
        }
        catch (Exception failure) when (failure is InvalidOperationException or HttpRequestException)
        {
            return failure.Message;
        }
    }
}
