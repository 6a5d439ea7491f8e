using System;
using System.Collections.Generic;
using System.Diagnostics;
using System.Threading;
using Engine;
using Player.Tests;

namespace Endurance;

/// <summary>
/// Players who come while the game servers are being looked after, and tap the button again and again. They get in as soon as it is over, without starting the
/// game anew, also when the servers have another address by then.
/// </summary>
static class Maintenance
{
    const int MostSeconds = 15, TapsMeanwhile = 5;

    internal static IEnumerable<string> Run(int rounds)
    {
        for (int round = 0; round < rounds; round++)
        {
            bool isMoved = round % 2 == 1;
            if (Play(isMoved) is { } fault) yield return $"{(isMoved ? "servers that move" : "servers that stay")}: {fault}";
        }
    }

    static string? Play(bool isMoved)
    {
        using var server = new ServerProcess();
        using var news = new ServerNews(server);
        using var player = new PlayerProcess();
        player.AllowConsole();
        Dictionary<string, string> hosts = server.HostNames;
        hosts["cdn.plume.test"] = news.Address;
        if (isMoved)
        {
            hosts["new.plume.test:8010"] = hosts["game.plume.test:8010"];
            // Where nobody is any more.
            hosts["game.plume.test:8010"] = hosts["game.plume.test"] = "127.0.0.1:1";
        }
        news.Tell(ServerNews.Usual.Replace("\"Normal\"", "\"Closed\""));
        string profile = player.Save(HostProfile.SimulatedAndroid with { HostNames = hosts });
        using var game = new PlayedGame(player, null, "--headless", "--account", "Ash", "--profile", profile);
        try
        {
            for (int i = 0; i < TapsMeanwhile; i++)
            {
                game.Read("being looked after");
                game.Click("Start");
                Thread.Sleep(500);
            }
            news.Tell(isMoved ? ServerNews.Usual.Replace("game.plume.test", "new.plume.test") : ServerNews.Usual);
            var clock = Stopwatch.StartNew();
            game.WaitFor("the way into the game", () =>
            {
                if (game.Sees("being looked after")) game.Click("Start");
                return game.Sees("The clearing");
            });
            Console.WriteLine($"in after {clock.Elapsed.TotalSeconds:0.0} s");
            return clock.Elapsed.TotalSeconds > MostSeconds ? $"the way in takes {clock.Elapsed.TotalSeconds:0} s" : null;
        }
        catch (InvalidOperationException failure)
        {
            return failure.Message;
        }
    }
}
