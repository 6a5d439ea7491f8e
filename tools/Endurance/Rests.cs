using System;
using System.Collections.Generic;
using System.Globalization;
using System.Threading;
using Player.Tests;

namespace Endurance;

/// <summary>
/// Somebody stands still, first in the clearing and then at the pond, with all that lives there and the line to the game server. Frames leave nothing to the
/// garbage collector; what happens every few seconds, like a new line of text, may.
/// </summary>
static class Rests
{
    const int SettlingSeconds = 30;
    /// <summary>A single lambda that is allocated in each of 60 frames takes more than this.</summary>
    const int MostBytesPerSecond = 3000;

    internal static IEnumerable<string> Run(int seconds)
    {
        using var player = new PlayerProcess();
        player.AllowConsole();
        using var game = new PlayedGame(player, null, "--headless");
        game.Enter();
        foreach (string place in (string[])["Clearing", "Pond"])
        {
            if (place == "Pond") game.Leave("Clearing");
            game.Arrive(place);
            Thread.Sleep(SettlingSeconds * 1000);
            // Asking allocates memory too: how much is measured first, and taken off.
            game.Ask("garbage");
            long price = Read(game.Ask("garbage"));
            Thread.Sleep(seconds * 1000);
            long perSecond = Math.Max(0, Read(game.Ask("garbage")) - price) / seconds;
            Console.WriteLine($"{place}: {perSecond} bytes in a second");
            if (perSecond > MostBytesPerSecond) yield return $"{place}: {perSecond} bytes in a second";
        }
    }

    static long Read(string number) => long.Parse(number, CultureInfo.InvariantCulture);
}
