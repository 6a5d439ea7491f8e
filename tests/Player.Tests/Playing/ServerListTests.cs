/*
 * Puts a ServerNews in front of the shared server's content host, so that each test decides which
 * list of game servers the headless game receives. A test has to call Tell before it starts the
 * game, because the list is empty until then. One test replaces a closed list by the usual one
 * during play, the other offers an unsigned list.
 */
using System;
using System.Collections.Generic;
using Engine;

namespace Player.Tests;

/// <summary>Where the list of game servers leads a player.</summary>
public sealed class ServerListTests : IClassFixture<ServerProcess>, IDisposable
{
    readonly PlayerProcess _player = new();
    readonly ServerNews _news;
    readonly string[] _options;

    public ServerListTests(ServerProcess server)
    {
        _news = new ServerNews(server);
        _player.AllowConsole();
        Dictionary<string, string> hosts = server.HostNames;
        hosts["cdn.plume.test"] = _news.Address;
        _options = ["--headless", "--account", "Ash", "--profile", _player.Save(HostProfile.SimulatedAndroid with { HostNames = hosts })];
    }

    public void Dispose()
    {
        _player.Dispose();
        _news.Dispose();
    }

    [Fact]
    public void Who_came_during_maintenance_gets_in_when_it_is_over()
    {
        _news.Tell(ServerNews.Usual.Replace("\"Normal\"", "\"Closed\""));
        using var game = new PlayedGame(_player, null, _options);
        game.Read("being looked after");
        _news.Tell(ServerNews.Usual);
        // Each look clicks only while the notice is still shown, and the wait ends once the game
        // can name a place.
        game.WaitFor("the way into the game", () =>
        {
            if (game.Sees("being looked after")) game.Click("Start");
            return Map.Read(game.Ask("place")) != null;
        });
        game.Arrive("Clearing");
    }

    [Fact]
    public void A_forged_list_leads_nobody_to_a_strangers_server()
    {
        using var stranger = new Relay(1);
        _news.Tell(ServerNews.Usual.Replace("game.plume.test", "127.0.0.1").Replace("8010", stranger.Address.Split(':')[1]), isSigned: false);
        using var game = new PlayedGame(_player, null, _options);
        game.Arrive("Clearing");
        Assert.Contains("its signature is missing or wrong", game.Errors);
    }
}
