using System;
using System.Collections.Generic;
using System.Globalization;
using Player.Tests;

namespace Endurance;

/// <summary>
/// Somebody walks to the pond and back, and no frame takes so long that he would see it. Tells something only on a machine that has nothing else to do.
/// </summary>
static class Ways
{
    const double LongestMilliseconds = 33;

    internal static IEnumerable<string> Run(int ways)
    {
        using var player = new PlayerProcess();
        player.AllowConsole();
        using var game = new PlayedGame(player, null, "--headless");
        game.Enter();
        for (int i = 1; i <= ways; i++)
        {
            foreach ((string from, string to) in new[] { ("Clearing", "Pond"), ("Pond", "Clearing") })
            {
                game.Ask("slowest");
                game.Leave(from);
                game.Arrive(to);
                double slowest = double.Parse(game.Ask("slowest"), CultureInfo.InvariantCulture);
                Console.WriteLine($"{from} to {to}, {i}: the longest frame took {slowest:0} ms");
                if (slowest > LongestMilliseconds) yield return $"{from} to {to}, {i}: a frame took {slowest:0} ms";
            }
        }
    }
}
