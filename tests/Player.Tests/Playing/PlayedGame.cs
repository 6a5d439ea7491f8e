using System;
using System.Collections.Generic;
using System.Diagnostics;
using System.Globalization;
using System.IO;
using System.Linq;
using System.Net.Http;
using System.Text;
using System.Threading;
using System.Threading.Tasks;

namespace Player.Tests;

/// <summary>
/// The game on a virtual screen, played with keys and clicks. What is to be seen comes from its remote console, which answers between two frames:
/// so nothing here depends on how fast the machine is.
/// </summary>
sealed class PlayedGame : IDisposable
{
    const string Announced = "Remote console: ";
    const int MostSeconds = 60, Unanswered = 1000;

    readonly VirtualScreen? _screen;
    readonly Process _process;
    readonly HttpClient _console = new() { Timeout = TimeSpan.FromSeconds(MostSeconds) };
    /// <summary>Of the console. A game that starts itself anew has another one.</summary>
    volatile string? _address;
    readonly StringBuilder _output = new(), _errors = new();
    readonly HashSet<Keysym> _held = [];

    /// <param name="screen">Without one, keys and clicks go through the console too.</param>
    internal PlayedGame(PlayerProcess player, VirtualScreen? screen, params string[] options)
    {
        _screen = screen;
        // With a number of frames, errors of the game are told.
        string[] all = ["--frames", "10000000", "--size", $"{VirtualScreen.Width}x{VirtualScreen.Height}", .. options];
        _process = screen != null ? player.StartOn(screen.Name, "x11", all) : player.Start("offscreen", all);
        _process.OutputDataReceived += (_, line) =>
        {
            if (line.Data?.StartsWith(Announced, StringComparison.Ordinal) == true) _address = line.Data[Announced.Length..];
            lock (_output) _output.AppendLine(line.Data);
        };
        _process.ErrorDataReceived += (_, line) =>
        {
            lock (_errors) _errors.AppendLine(line.Data);
        };
        _process.BeginOutputReadLine();
        _process.BeginErrorReadLine();
        WaitFor("its console", () => _address != null);
        _screen?.FocusWindow();
    }

    /// <summary>What the game has printed.</summary>
    internal string Output
    {
        get
        {
            lock (_output) return _output.ToString();
        }
    }

    /// <summary>What the program and the game reported as errors.</summary>
    internal string Errors
    {
        get
        {
            lock (_errors) return _errors.ToString().Trim();
        }
    }

    internal int ProcessId => _process.Id;
    internal bool HasEnded => _process.HasExited;

    public void Dispose()
    {
        _console.Dispose();
        if (!_process.HasExited) _process.Kill();
        _process.WaitForExit();
        _process.Dispose();
    }

    internal string Ask(string command)
    {
        string address = _address!;
        try
        {
            return Ask(address, command);
        }
        catch (HttpRequestException) when (SpinWait.SpinUntil(() => _address != address || _process.HasExited, MostSeconds * 1000) && !_process.HasExited)
        {
            return Ask(_address!, command);
        }
    }

    string Ask(string address, string command)
    {
        using var question = new HttpRequestMessage(HttpMethod.Post, address) { Content = new StringContent(command) };
        try
        {
            using HttpResponseMessage answer = _console.Send(question);
            using var text = new StreamReader(answer.Content.ReadAsStream());
            return text.ReadToEnd();
        }
        catch (TaskCanceledException)
        {
            throw new InvalidOperationException($"The game has not answered '{command}' for {MostSeconds} s: a frame hangs. {Errors}");
        }
    }

    /// <summary>Waits until the text can be read on the screen.</summary>
    internal void Read(string text) => WaitFor($"'{text}'", () => Sees(text));

    internal bool Sees(string text) => Look().Any(thing => thing.Text.Contains(text));

    /// <summary>Clicks as soon as something of this name or text takes a click and stands still: what hangs on a lantern moves with the view.</summary>
    internal void Click(string name)
    {
        Thing? last = null;
        WaitFor($"a button '{name}'", () =>
        {
            Thing[] things = Look();
            // A label lies on its button.
            Thing? button = things.FirstOrDefault(thing => thing.TakesClicks && thing.Name == name)
                ?? (things.FirstOrDefault(thing => thing.Text == name) is { } label
                    ? things.FirstOrDefault(thing => thing.TakesClicks && Math.Abs(thing.X - label.X) + Math.Abs(thing.Y - label.Y) < 8) : null);
            bool isStill = button == last;
            last = button;
            if (button == null || !isStill) return false;
            if (_screen != null) _screen.Click(button.X, button.Y);
            else Ask($"click {button.X} {button.Y}");
            return true;
        });
    }

    /// <summary>Clicks and moves on at once, all of it within one frame of the game, as when it loads something.</summary>
    internal void ClickAndMoveOn(string name, string next)
    {
        Thing[] things = Look();
        Thing button = things.First(thing => thing.TakesClicks && thing.Name == name), other = things.First(thing => thing.TakesClicks && thing.Name == next);
        PlayerProcess.Signal(_process, "STOP");
        _screen!.Click(button.X, button.Y);
        _screen.Move(other.X, other.Y);
        PlayerProcess.Signal(_process, "CONT");
    }

    /// <summary>As people do who are used to it from their desktop.</summary>
    internal void DoubleClick(string name)
    {
        Thing? button = null;
        WaitFor($"a button '{name}'", () => (button = Look().FirstOrDefault(thing => thing.TakesClicks && thing.Name == name)) != null);
        _screen!.Click(button!.X, button.Y);
        Thread.Sleep(150);
        _screen.Click(button.X, button.Y);
    }

    /// <summary>Waits until the hero stands in the place and can be seen.</summary>
    internal void Arrive(string place) =>
        WaitFor($"the place '{place}'", () => Map.Read(Ask("place")) is { } map && map.Place == place && !Look().Any(static thing => thing.Name == "Title"));

    /// <summary>From the login screen into the clearing, as somebody new where the device knows nobody.</summary>
    internal void Enter()
    {
        Click("Start");
        WaitFor("the login", () => Sees("Someone new") || Map.Read(Ask("place")) != null);
        if (Sees("Someone new")) Click("Someone new");
        Arrive("Clearing");
    }

    /// <summary>The number in the corner.</summary>
    internal int CountAcorns() =>
        Look().FirstOrDefault(static thing => thing.Name == "Number") is { } number ? int.Parse(number.Text, CultureInfo.InvariantCulture) : 0;

    /// <summary>Another one or two may come a moment later: what the hero has shaken out of a tree falls into his hands.</summary>
    internal void PickAcorns(int count)
    {
        int wanted = CountAcorns() + count;
        Walk(map => CountAcorns() < wanted ? map.NearestAcorn : null);
    }

    /// <summary>Walks out of the place, which the other one follows.</summary>
    internal void Leave(string place)
    {
        Walk(map => map.Place == place ? map.Way : null);
        WaitFor("the way out", () => Map.Read(Ask("place"))?.Place != place);
    }

    /// <summary>Walks to the nearest acorn, to the way out or wherever the goal leads, until it is reached.</summary>
    /// <param name="goal">Null when there is nothing left to walk to.</param>
    internal void Walk(Func<Map, (float X, float Z)?> goal)
    {
        var way = new Stride();
        WaitFor("the end of the way", () =>
        {
            if (Map.Read(Ask("place")) is not { } map || goal(map) is not { } target)
            {
                Hold([]);
                return true;
            }
            Hold(way.Choose(map.Hero, target));
            return false;
        });
    }

    /// <summary>Small letters and blanks, into the field that has the focus.</summary>
    internal void Type(string text)
    {
        if (_screen == null) Ask($"type {text}");
        foreach (char letter in _screen != null ? text : "")
        {
            _screen!.Press((Keysym)letter);
            _screen.Release((Keysym)letter);
        }
    }

    /// <summary>Walks to the nearest lantern and writes on its paper.</summary>
    internal void Wish(string text)
    {
        Walk(static map => map.IsAtLantern ? null : map.NearestLantern);
        Click("Write a wish");
        Read("What do you wish for?");
        Type(text);
        Click("Hang it up");
    }

    internal void Hold(params Keysym[] keys)
    {
        foreach (Keysym key in _held.Except(keys).ToArray())
        {
            if (_screen != null) _screen.Release(key);
            else Ask($"release {key}");
            _held.Remove(key);
        }
        foreach (Keysym key in keys.Where(_held.Add))
        {
            if (_screen != null) _screen.Press(key);
            else Ask($"press {key}");
        }
    }

    /// <summary>Waits until no frame runs any more: then nobody answers.</summary>
    internal void Rests()
    {
        WaitFor("the game to rest", () => !Task.Run(() => Ask("place")).Wait(Unanswered));
    }

    /// <summary>As the system ends a program.</summary>
    internal int Quit()
    {
        PlayerProcess.Signal(_process, "TERM");
        return WaitForExit();
    }

    internal int WaitForExit()
    {
        if (!_process.WaitForExit(MostSeconds * 1000)) throw Failure("its end");
        _process.WaitForExit();   // for the rest of its output
        return _process.ExitCode;
    }

    internal void WaitFor(string what, Func<bool> happens)
    {
        var clock = Stopwatch.StartNew();
        while (!happens())
        {
            if (clock.Elapsed.TotalSeconds > MostSeconds || _process.HasExited) throw Failure(what);
            Thread.Sleep(20);
        }
    }

    Thing[] Look() => [.. Ask("screen").Split('\n', StringSplitOptions.RemoveEmptyEntries).Select(Thing.Read)];

    InvalidOperationException Failure(string what) => new(_process.HasExited
        ? $"The game ended with {_process.ExitCode} while the player waited for {what}. {Errors}"
        : $"The player waits in vain for {what}. On the screen: {(_address != null ? Ask("screen") : "")} {Errors}");

    sealed record Thing(int X, int Y, string Name, bool TakesClicks, string Text)
    {
        /// <summary>"320 184 Start*: text".</summary>
        internal static Thing Read(string line)
        {
            string[] parts = line.Split(' ', 3);
            string name = parts[2][..parts[2].IndexOf(':')];
            return new Thing(int.Parse(parts[0], CultureInfo.InvariantCulture), int.Parse(parts[1], CultureInfo.InvariantCulture),
                name.TrimEnd('*'), name.EndsWith('*'), parts[2][(name.Length + 1)..].Trim());
        }
    }
}
