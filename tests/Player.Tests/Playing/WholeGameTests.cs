using System;
using System.Collections.Generic;
using System.Diagnostics;
using System.IO;
using System.Threading;
using Engine;

namespace Player.Tests;

/// <summary>The game as somebody plays it, from the first start on, with keys and clicks on a screen of its own.</summary>
public sealed class WholeGameTests(ServerProcess server) : IClassFixture<ServerProcess>, IDisposable
{
    /// <summary>An empty, garbled or wrong picture is farther away, one of another graphics driver is not. Two runs differ by less than 1.</summary>
    const double FarthestPicture = 14;

    static readonly TimeSpan s_longestChange = TimeSpan.FromSeconds(15);

    readonly PlayerProcess _player = new();
    readonly VirtualScreen _screen = new();
    readonly Relay _line = new(server.Port + 1);

    public void Dispose()
    {
        _player.Dispose();
        _screen.Dispose();
        _line.Dispose();
    }

    [Fact]
    public void A_new_player_finds_the_pond_and_the_way_back_and_is_known_the_next_time()
    {
        _player.AllowConsole();
        Dictionary<string, string> hosts = server.HostNames;
        hosts["game.plume.test"] = hosts["game.plume.test:8010"] = _line.Address;
        string profile = _player.Save(HostProfile.SimulatedAndroid with { HostNames = hosts });

        int acorns;
        using (var game = new PlayedGame(_player, _screen, "--profile", profile))
        {
            game.Read("Fernhollow");
            LooksLike("Evening");
            game.Click("Start");
            game.Read("Who is playing?");
            game.Hold(Keysym.Escape);
            game.Hold();
            game.Read("Nobody has signed in yet");
            game.Click("Start");
            game.Click("Someone new");
            game.Arrive("Clearing");
            LooksLike("Clearing");
            game.PickAcorns(1);

            game.Wish("warm rain");
            game.WaitFor("the wish to hang on its lantern", () => !game.Sees("Hang it up") && game.Sees("warm rain"));

            _screen.HideWindow();
            game.Rests();
            _screen.ShowWindow();

            // The next line brings a key and "accepted", and breaks again.
            _line.AnswersOfNextLine = 2;
            _line.Break();
            game.PickAcorns(1);
            game.WaitFor("the server to hear of it", () => File.ReadAllText(server.Folder + "/players.json").Contains($"\"Acorns\":{game.CountAcorns()}"));

            game.Leave("Clearing");
            game.Arrive("Pond");
            LooksLike("Pond");
            game.Leave("Pond");
            game.Arrive("Clearing");

            game.Click("Settings");
            game.Click("Low");
            game.Click("中文");
            game.Read("设置");
            game.Click("Close");

            // The server learns of this one at the next start.
            _line.IsDown = true;
            _line.Break();
            game.PickAcorns(1);
            acorns = game.CountAcorns();

            _screen.CloseWindow();
            game.Click("No");
            _screen.CloseWindow();
            game.Click("Yes");
            Assert.Equal((0, ""), (game.WaitForExit(), game.Errors));
        }
        _line.IsDown = false;
        using (var game = new PlayedGame(_player, _screen, "--profile", profile))
        {
            game.Click("Start");
            game.Arrive("Clearing");
            Assert.InRange(game.CountAcorns(), acorns, acorns + 2);
            game.Click("Settings");
            game.Read("设置");
            Assert.Equal("", game.Errors);
        }
    }

    /// <summary>Waits until the screen looks like the kept picture: a veil may still open, a leaf turn.</summary>
    void LooksLike(string name)
    {
        Thumbnail kept = Thumbnail.Load($"{AppContext.BaseDirectory}/Playing/Pictures/{name}.bmp"), seen = _screen.TakePicture();
        for (var clock = Stopwatch.StartNew(); seen.DifferenceTo(kept) >= FarthestPicture && clock.Elapsed < s_longestChange; seen = _screen.TakePicture())
            Thread.Sleep(100);
        double difference = seen.DifferenceTo(kept);
        if (difference < FarthestPicture) return;
        string file = $"{Path.GetTempPath()}{name}.bmp";
        seen.Save(file);
        Assert.Fail($"'{name}' looks different, by {difference:0}. If it is to look so, the picture to keep lies in '{file}'.");
    }
}
