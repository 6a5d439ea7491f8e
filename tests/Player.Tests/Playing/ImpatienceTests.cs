/*
 * Checks that pressing Return over and over during a slow login opens just one line to the game
 * server. The relay's handler counts its calls and delays what it passes on, leaving time for many
 * presses.
 */
using System;
using System.Threading.Tasks;
using Engine;

namespace Player.Tests;

/// <summary>Somebody who does not wait for a slow game server.</summary>
public sealed class ImpatienceTests(ServerProcess server) : IClassFixture<ServerProcess>, IDisposable
{
    readonly PlayerProcess _player = new();

    public void Dispose() => _player.Dispose();

    [Fact]
    public void Who_presses_Return_again_and_again_gets_in_by_one_login()
    {
        int lines = 0;
        using var slow = new Relay(server.Port + 1, async (from, to) =>
        {
            lines++;
            await Task.Delay(500);
            await from.CopyToAsync(to);
        });
        _player.AllowConsole();
        var hosts = server.HostNames;
        hosts["game.plume.test"] = hosts["game.plume.test:8010"] = slow.Address;
        string profile = _player.Save(HostProfile.SimulatedAndroid with { HostNames = hosts });
        using var game = new PlayedGame(_player, null, "--headless", "--account", "Ash", "--profile", profile);
        // Each look presses and releases Return once more, until the console reports a place.
        game.WaitFor("the way into the game", () =>
        {
            game.Hold(Keysym.Return);
            game.Hold();
            return Map.Read(game.Ask("place")) != null;
        });
        game.Arrive("Clearing");
        Assert.Equal((1, ""), (lines, game.Errors));
    }
}
