/*
 * Plays one guest on two servers in four starts that share a home, so each start builds on what
 * the earlier ones left. Begin saves the host names anew each time, which is how a change to them
 * reaches the next game.
 */
using System;
using System.Collections.Generic;
using System.IO;
using Engine;

namespace Player.Tests;

/// <summary>Two game servers that know nothing of each other, and a guest who plays on both.</summary>
public sealed class GuestTests(ServerProcess server) : IClassFixture<ServerProcess>, IDisposable
{
    const string Fernhollow = "game.plume.test:8010", Mossbrook = "game.plume.test:8011";
    /// <summary>
    /// More than the first game picks, so the count tells whose acorns are shown.
    /// </summary>
    const int Untold = 30;

    readonly PlayerProcess _player = new();
    readonly ServerProcess _other = new();

    public void Dispose()
    {
        _player.Dispose();
        _other.Dispose();
    }

    [Fact]
    public void A_guest_has_a_game_on_each_server_and_begins_anew_where_it_is_forgotten()
    {
        _player.AllowConsole();
        // An earlier version knew players by their numbers alone, and was last on Mossbrook: these acorns are of that game.
        string preferences = _player.Home + "/plume/android/files/preferences.json";
        // Trimming leaves { "RemoteConsole": { "I": 1 and the added text closes that object, adds
        // two more entries and ends the whole.
        File.WriteAllText(preferences, File.ReadAllText(preferences).TrimEnd(' ', '}')
            + $$""" }, "LOGIN_SERVER_ID": { "I": 2 }, "GameSetting.10001.UntoldAcorns": { "I": {{Untold}} } }""");
        // Players of this build have accounts; only developers play as guests.
        File.WriteAllText(_player.Home + "/plume/android/files/dbgmode", "");
        Dictionary<string, string> hosts = server.HostNames;
        hosts[Mossbrook] = _other.HostNames[Mossbrook];
        using (PlayedGame first = Begin(hosts, "Fernhollow"))
        {
            first.Arrive("Clearing");
            first.PickAcorns(1);
            // Thirty or more would mean that the old acorns went to the wrong server.
            Assert.InRange(first.CountAcorns(), 1, Untold - 1);
            first.Quit();
        }
        using (PlayedGame second = Begin(hosts, "Mossbrook"))
        {
            second.Arrive("Clearing");
            second.WaitFor("the acorns of the earlier version, and no others", () => second.CountAcorns() == Untold);
            second.Quit();
        }
        using (PlayedGame third = Begin(hosts, "Fernhollow"))
        {
            third.Arrive("Clearing");
            third.WaitFor("the acorns of that game", () => third.CountAcorns() > 0);
            third.Quit();
        }
        // The name Fernhollow now leads to the other server, where this guest never played under
        // it, so the saved login must fail.
        hosts["game.plume.test"] = hosts[Fernhollow] = _other.HostNames[Fernhollow];
        using PlayedGame forgotten = Begin(hosts, "Fernhollow");
        forgotten.Read("The login failed (-3)");
        forgotten.Click("All right");
        // A second start, after the failed login, must make a new guest.
        forgotten.Click("Start");
        forgotten.Arrive("Clearing");
    }

    PlayedGame Begin(Dictionary<string, string> hosts, string place)
    {
        var game = new PlayedGame(_player, null, "--profile", _player.Save(HostProfile.SimulatedAndroid with { HostNames = hosts }));
        game.WaitFor("the servers", () => game.Sees("Fernhollow") || game.Sees("Mossbrook"));
        // Only the chosen server may be in sight; the click on the plate brings up the other one.
        if (!game.Sees(place))
        {
            game.Click("Plate");
            game.Click(place);
        }
        game.Click("Guest");
        game.Click("Start");
        return game;
    }
}
