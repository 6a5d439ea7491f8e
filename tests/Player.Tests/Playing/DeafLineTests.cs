/*
 * Checks that acorns picked while the line to the game server is deaf are not lost. The server's
 * host names are led to a relay, whose IsDeaf is set between arriving and picking; a second game
 * with the same home and account must then show them.
 */
using System;
using System.Collections.Generic;
using Engine;

namespace Player.Tests;

/// <summary>A device that has lost its network, while everything still looks well.</summary>
public sealed class DeafLineTests(ServerProcess server) : IClassFixture<ServerProcess>, IDisposable
{
    readonly PlayerProcess _player = new();

    public void Dispose() => _player.Dispose();

    [Fact]
    public void What_was_found_meanwhile_is_there_the_next_time_also_after_a_crash()
    {
        using var line = new Relay(server.Port + 1);
        _player.AllowConsole();
        Dictionary<string, string> hosts = server.HostNames;
        hosts["game.plume.test"] = hosts["game.plume.test:8010"] = line.Address;
        string[] options = ["--headless", "--account", "Ash", "--profile", _player.Save(HostProfile.SimulatedAndroid with { HostNames = hosts })];
        using (var game = new PlayedGame(_player, null, options))
        {
            game.Arrive("Clearing");
            line.IsDeaf = true;
            // The block ends here, and Dispose kills the game: this is the crash.
            game.PickAcorns(2);
        }
        line.IsDeaf = false;
        using (var game = new PlayedGame(_player, null, options))
        {
            game.Arrive("Clearing");
            // The number may come after the arrival, so it is awaited.
            game.WaitFor("the acorns", () => game.CountAcorns() >= 2);
            Assert.Equal("", game.Errors);
        }
    }
}
