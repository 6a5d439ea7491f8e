/*
 * Plays through two cases in which the game has to ask the player again: an account that the game
 * server refuses, and an update that is announced but not installed. The server of the fixture is
 * shared by the tests of this class, while the player, the screen and the second server are new
 * for each test.
 */
using System;
using System.Collections.Generic;
using Engine;

namespace Player.Tests;

/// <summary>The channel knows the player, the game server does not: here they belong to two worlds, whose tokens differ.</summary>
public sealed class RefusalTests(ServerProcess server) : IClassFixture<ServerProcess>, IDisposable
{
    readonly PlayerProcess _player = new();
    readonly VirtualScreen _screen = new();
    readonly ServerProcess _stranger = new();

    public void Dispose()
    {
        _player.Dispose();
        _screen.Dispose();
        _stranger.Dispose();
    }

    [Fact]
    public void A_player_whose_account_is_refused_is_asked_for_another_one()
    {
        _player.AllowConsole();
        Dictionary<string, string> hosts = server.HostNames;
        // Only this host moves to the second server; the other names still lead to the shared one.
        hosts["accounts.plume.test"] = _stranger.HostNames["accounts.plume.test"];
        using var game = new PlayedGame(_player, _screen, "--profile", _player.Save(HostProfile.SimulatedAndroid with { HostNames = hosts }));
        game.Read("Fernhollow");
        game.Click("Start");
        game.Click("Someone new");
        game.Read("The login failed (-3)");
        game.Click("All right");
        game.Click("Start");
        game.Read("Who is playing?");
    }

    [Fact]
    public void Who_comes_back_without_the_update_is_told_of_it_again()
    {
        _player.AllowConsole();
        string profile = _player.Save(HostProfile.SimulatedAndroid with { HostNames = server.HostNames });
        using var game = new PlayedGame(_player, null, "--headless", "--account", "Ash", "--profile", profile);
        game.Arrive("Clearing");
        game.Ask("app.outdate");
        // Each round needs the notice to be there for its click on Update, so with the final Read
        // it has to appear three times.
        for (int i = 0; i < 2; i++)
        {
            game.Click("Update");
            game.Click("Start");
        }
        game.Read("There is a new version of the game");
    }
}
