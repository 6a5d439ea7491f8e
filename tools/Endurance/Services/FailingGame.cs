/*
 * Plays one game against a server of which one service fails, comes back and fails again, and
 * returns what went wrong as a list of faults. Play leads the service's host names to a
 * FailingService, starts the game while that fails, and switches the failure off and on between
 * the steps. Enter and Wait poll the screen by the shared clock and add to the same list, so a
 * missed step is noted and the run goes on. Neither clock nor list is reset: an instance is good
 * for one Play.
 */
using System;
using System.Collections.Generic;
using System.Diagnostics;
using System.IO;
using System.Linq;
using System.Net.Http;
using System.Threading;
using Engine;
using Player.Tests;

namespace Endurance;

/// <summary>One player's evening with a service that fails, comes back, and fails once more.</summary>
sealed class FailingGame(Service service, Failure failure)
{
    /// <summary>Seconds: for a start with a failing service, for one without, for a failure in the middle of the game, for a frame.</summary>
    const int MostPatience = 150, Usual = 60, Break = 12, LongestFrame = 3;

    const string Text = "warm rain";

    readonly List<string> _faults = [];
    readonly Stopwatch _clock = Stopwatch.StartNew();

    internal IEnumerable<string> Play()
    {
        using var server = new ServerProcess();
        // A service that is not web is reached one port above the server's web port.
        using var failing = new FailingService(service.IsWeb ? server.Port : server.Port + 1, service.IsWeb, service.Concerns);
        using var player = new PlayerProcess();
        player.AllowConsole();
        Dictionary<string, string> hosts = server.HostNames;
        // Only this service's hosts lead to the proxy; the others keep the server's own addresses.
        // Services can share a host, and then Concerns tells which requests fail.
        foreach (string host in service.Hosts) hosts[host] = failing.Address;
        string[] options = ["--headless", "--profile", player.Save(HostProfile.SimulatedAndroid with { HostNames = hosts })];

        failing.Fail(failure);
        PlayedGame game = new(player, null, options);
        try
        {
            string outcome = Enter(game, MostPatience, acceptsWords: true);
            failing.Fail(Failure.None);
            if (game.HasEnded)
            {
                // The errors are read from this game object, so this has to happen before a new
                // one replaces it.
                _faults.AddRange(Game.FindStumbles(game.Errors));
                game.Dispose();
                game = new PlayedGame(player, null, options);
            }
            double back = _clock.Elapsed.TotalSeconds;
            string end = Enter(game, Usual, acceptsWords: false);
            Console.WriteLine($"{service.Name}, {failure}: {outcome}; whole again after {_clock.Elapsed.TotalSeconds - back:0} s: {end}");

            failing.Fail(failure);
            game.PickAcorns(1);
            SendLogs();
            game.Wish(Text);
            // The condition never holds, so the failure lasts 12 s while Wait still notes frames
            // that hang; only a game that ends cuts it short.
            Wait(game, Break, static _ => false);
            // HasFailed is never reset, so a request during the failing start counts here too.
            if (!failing.HasFailed) _faults.Add("nobody has asked this service");
            failing.Fail(Failure.None);
            SendLogs();
            if (!Wait(game, Usual, HangsUp)) _faults.Add($"the wish never hangs on its lantern. {game.Ask("screen")}");
            if (!Wait(game, Usual, _ => Directory.Exists(server.Folder + "/uploads"))) _faults.Add("the logs never arrive");
            string known = $"\"Acorns\":{game.CountAcorns()}";
            if (!Wait(game, Usual, _ => File.ReadAllText(server.Folder + "/players.json").Contains(known)))
                _faults.Add($"the server never hears of the acorn. {game.Ask("screen")}");
            _faults.AddRange(Game.FindStumbles(game.Errors));
        }
        catch (Exception fault) when (fault is InvalidOperationException or HttpRequestException)
        {
            _faults.Add($"{fault.Message} {game.Errors}");
        }
        finally
        {
            game.Dispose();
        }
        return _faults;

        void SendLogs() => game.Ask("cs.rscall LogReportHelper UploadLogFiles null Assembly-Host");

        // Tries again as long as the paper is there.
        bool HangsUp(string screen)
        {
            // While the paper is there, the text on the screen proves nothing: Return is held once
            // more, and a later look decides.
            if (!screen.Contains("Hang it up")) return screen.Contains(Text);
            game.Hold(Keysym.Return);
            game.Hold();
            return false;
        }
    }

    /// <summary>Tries like somebody who wants to play, until the hero is in the clearing.</summary>
    /// <param name="acceptsWords">Whether a text that tells the player to try again later counts as an end too.</param>
    string Enter(PlayedGame game, int seconds, bool acceptsWords)
    {
        string outcome = "";
        double nextClick = 0;
        bool isOver = Wait(game, seconds, screen =>
        {
            // Being in the game goes before a message. Of a line with "try again" only what
            // follows the first ": " is kept, so "a: b: c" becomes 'b: c', and the leading quote
            // marks the outcome as words further down.
            if (screen.Contains("Number:")) outcome = "plays";
            else if (acceptsWords && screen.Split('\n').FirstOrDefault(static line => line.Contains("try again")) is { } words)
                outcome = $"'{words.Split(": ", 2)[1]}'";
            if (outcome.Length > 0) return true;
            if (_clock.Elapsed.TotalSeconds < nextClick) return false;
            string? button = screen.Contains("Someone new") ? "Someone new" : screen.Contains("Start*") ? "Start" : null;
            if (button == null) return false;
            game.Click(button);
            nextClick = _clock.Elapsed.TotalSeconds + 2;
            return false;
        });
        // After such words the game may end. It gets up to 3 s for that, because Play then looks
        // at HasEnded to decide whether to start a new one.
        if (isOver && outcome.StartsWith('\'')) Wait(game, 3, _ => game.HasEnded);
        if (!isOver) _faults.Add($"neither a game nor a word after {seconds} s: {(game.HasEnded ? "" : game.Ask("screen"))}");
        return isOver ? $"{outcome} after {_clock.Elapsed.TotalSeconds:0} s" : "nothing";
    }

    /// <summary>Looks at the screen until the condition holds. The game answers between two frames, so a late answer shows a frame that hangs.</summary>
    bool Wait(PlayedGame game, int seconds, Func<string, bool> isSo)
    {
        for (double end = _clock.Elapsed.TotalSeconds + seconds; _clock.Elapsed.TotalSeconds < end; Thread.Sleep(50))
        {
            // An ended game has no screen, so the condition is asked once with an empty text: one
            // about files can still hold, one that looks for words cannot.
            if (game.HasEnded) return isSo("");
            double before = _clock.Elapsed.TotalSeconds;
            string screen;
            try
            {
                screen = game.Ask("screen");
            }
            catch (HttpRequestException)
            {
                continue;   // it ends
            }
            double frame = _clock.Elapsed.TotalSeconds - before;
            if (frame > LongestFrame) _faults.Add($"a frame took {frame:0.0} s");
            if (isSo(screen)) return true;
        }
        return false;
    }
}
