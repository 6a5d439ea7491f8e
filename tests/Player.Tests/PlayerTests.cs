/*
 * Runs the player program from outside and judges it by what a user or the system can see: exit
 * code, error text, saved picture, the server's request log and the processes left over. Most
 * tests start it through PlayerProcess and collect the result with End; those about scripts and
 * warnings talk to the console through PlayedGame. Files under the test's own home tell how far a
 * running game has come, so they are polled before the next step.
 */
using System;
using System.Diagnostics;
using System.IO;
using System.Linq;
using System.Runtime.Versioning;
using System.Threading;

namespace Player.Tests;

/// <summary>
/// The tests read /proc, send signals and check Unix file modes.
/// </summary>
[SupportedOSPlatform("linux")]
public sealed class PlayerTests : IDisposable
{
    readonly PlayerProcess _player = new();

    public void Dispose() => _player.Dispose();

    [Fact]
    public void It_ends_after_the_last_frame_and_keeps_its_picture()
    {
        string picture = _player.Home + "/last.png";
        var (code, errors) = PlayerProcess.End(_player.Start("offscreen", "--frames", "5", "--size", "200x100", "--picture", picture));
        Assert.Equal((0, ""), (code, errors));
        // The width follows eight bytes of signature and eight of the first block's head.
        Assert.Equal([0, 0, 0, 200, 0, 0, 0, 100], File.ReadAllBytes(picture)[16..24]);
    }

    [Fact]
    public void The_first_start_updates_the_game_and_the_next_one_only_asks()
    {
        // Runs the player to its end and gives the paths it asked for: "200 GET
        // cdn.plume.test/Android/AssetsVersion_2.json" becomes "AssetsVersion_2.json", the 8 being
        // the length of "Android/".
        string[] Start()
        {
            Assert.Equal((0, ""), PlayerProcess.End(_player.Start("offscreen", "--frames", "5", "--size", "200x100")));
            return [.. File.ReadAllLines(_player.Home + "/plume/android/server/requests.log")
                .Where(static line => line.Contains("GET cdn.plume.test/Android/"))
                .Select(static line => line[(line.IndexOf("Android/", StringComparison.Ordinal) + 8)..])];
        }
        string[] first = Start();
        Assert.Contains("AssetsVersion_2.json", first);
        Assert.Contains(first, static file => file.StartsWith("Sound/StarLantern_", StringComparison.Ordinal));
        Assert.Contains(first, static file => file.StartsWith("AssetBundles/", StringComparison.Ordinal) && file.EndsWith(".ab", StringComparison.Ordinal));
        // The home is the same, so what the first start fetched is there already. Sorted, because
        // the order of the two requests does not matter.
        Assert.Equal(["Universal/1.0.0/ServerList.json", "Universal/RemoteVersioning.json"], Start().Order());
    }

    /// <summary>
    /// No file can be made in /proc, not even by root, so saving fails on every machine.
    /// </summary>
    [Fact]
    public void A_picture_that_cannot_be_saved_is_a_failure() =>
        Assert.Equal(1, PlayerProcess.End(_player.Start("offscreen", "--frames", "2", "--picture", "/proc/last.png")).Code);

    [Fact]
    public void Several_may_start_at_once_where_the_package_must_be_unpacked_first()
    {
        // The array is filled before the first End waits, so all six run at once in the same home.
        // A lazy sequence would run them one after another.
        Process[] games = [.. Enumerable.Range(0, 6).Select(_ => _player.Start("none", "--headless", "--offline", "--profile", "linux", "--frames", "2"))];
        Assert.All(games, static game => Assert.Equal((0, ""), PlayerProcess.End(game)));
    }

    [Fact]
    public void A_signal_ends_it_cleanly()
    {
        using Process process = _player.Start("offscreen");
        // Before the first frame it would end at once.
        string requests = _player.Home + "/plume/android/server/requests.log";
        Assert.True(SpinWait.SpinUntil(() => File.Exists(requests) && File.ReadAllText(requests).Contains("GET "), 60_000));
        PlayerProcess.Signal(process, "TERM");
        // A process that the signal simply ended would give 128 + 15 = 143.
        Assert.Equal(0, PlayerProcess.End(process).Code);
    }

    [Fact]
    public void The_game_runs_its_scripts_which_the_console_can_ask()
    {
        _player.AllowConsole();
        // AllowConsole has to come first, as it makes the folder into which this is written.
        File.WriteAllText(_player.Home + "/plume/android/files/dbgmode", "");
        using var game = new PlayedGame(_player, null);
        // The console may answer before the scripts are loaded; what follows needs them.
        game.WaitFor("the scripts", () => game.Ask("lua type(DatabaseTool)") == "table");
        // Several results are joined by a comma and a blank, and the two blanks within the string
        // survive.
        Assert.Equal("42, a  b", game.Ask("lua 6 * 7, \"a  b\""));
        Assert.Contains("attempt to index global 'nothing'", game.Ask("lua nothing.here"));
        // An assignment has no result, so the answer is empty; x stays for the next question.
        Assert.Equal("", game.Ask("lua x = StartScript('Hints')"));
        Assert.Equal("number", game.Ask("lua type(x)"));
        game.WaitFor("what a script prints", () => game.Output.Contains("runs the scripts of the game"));
    }

    [Fact]
    public void Warnings_of_the_game_reach_the_terminal_but_not_without_end()
    {
        _player.AllowConsole();
        using var game = new PlayedGame(_player, null, "--headless", "--offline");
        // Nobody can delete these.
        for (int i = 0; i < 7; i++) game.Ask("cs.rscall Morvek.Base.FileUtils RemoveTree \"/proc/sys/kernel/random,false\" Morvek_Base");
        game.WaitFor("the last warning", () => game.Output.Contains("From now on only the log file has: "));
        // Split gives one piece more than there are matches: six warnings make seven pieces. The
        // seventh deletion is therefore not told in the terminal.
        Assert.Equal(6, game.Output.Split("could not be deleted").Length - 1);
    }

    [Fact]
    public void Its_server_answers_and_ends_with_it_however_it_ends()
    {
        using var process = _player.Start("offscreen");
        string requests = _player.Home + "/plume/android/server/requests.log";
        string[] expected = ["200 GET cdn.plume.test/Android/Universal/1.0.0/ServerList.json", "200 POST beacons.plume.test/gather/dot beacon 10100"];
        // Both must be logged before the kill, so that the server is known to be at work when its
        // game dies.
        foreach (string request in expected)
            Assert.True(SpinWait.SpinUntil(() => File.Exists(requests) && File.ReadAllText(requests).Contains(request), 60_000), request);
        process.Kill();
        process.WaitForExit();
        // No process may be left whose command line names this home; games of other tests have
        // other homes and do not count.
        Assert.True(SpinWait.SpinUntil(() => !Directory.GetDirectories("/proc").Any(IsOurs), 60_000));

        bool IsOurs(string process)
        {
            // A process may end between the listing and the reading, and some folders of /proc are
            // no processes. Both count as not ours.
            try
            {
                return File.ReadAllText(process + "/cmdline").Contains(_player.Home);
            }
            catch (Exception gone) when (gone is IOException or UnauthorizedAccessException)
            {
                return false;
            }
        }
    }

    [Fact]
    public void Games_that_play_at_the_same_time_have_one_server_which_goes_with_the_last()
    {
        string players = _player.Home + "/plume/android/server/players.json", address = _player.Home + "/plume/android/server/address";
        using Process first = _player.Start("none", "--headless", "--account", "Ash", "--frames", "1000000");
        // Numbers are given in the order of arrival, so each game must be known before the next
        // one starts.
        Assert.True(SpinWait.SpinUntil(() => Knows(10001), 60_000));
        using Process second = _player.Start("none", "--headless", "--account", "Fern", "--frames", "1000000");
        Assert.True(SpinWait.SpinUntil(() => Knows(10002), 60_000));
        // The game that came first is gone when the third arrives, so the server must outlive it
        // and still count on to 10003.
        first.Kill();
        using Process third = _player.Start("none", "--headless", "--account", "Wren", "--frames", "1000000");
        Assert.True(SpinWait.SpinUntil(() => Knows(10003), 60_000));
        // Only the owner may read and write the list of players.
        Assert.Equal(UnixFileMode.UserRead | UnixFileMode.UserWrite, File.GetUnixFileMode(players));
        second.Kill();
        third.Kill();
        // The address file must vanish once the last two games are killed, though neither could
        // tidy up.
        Assert.True(SpinWait.SpinUntil(() => !File.Exists(address), 60_000));

        bool Knows(int player) => File.Exists(players) && File.ReadAllText(players).Contains($"\"Id\":{player}");
    }

    /// <summary>
    /// Code 2 stands for arguments that cannot be used, 1 for a start that fails with valid ones.
    /// The last case has no arguments: without --headless the driver "none" offers no screen.
    /// </summary>
    [Theory]
    [InlineData(2, "There is no option '--fast'", "--fast")]
    [InlineData(2, "'3' is no size", "--size", "3")]
    [InlineData(2, "'20000x10' is no size", "--size", "20000x10")]
    [InlineData(2, "'ash_1' is no name", "--account", "ash_1")]
    [InlineData(2, "--picture needs --frames", "--picture", "last.png")]
    [InlineData(2, "--picture needs a window", "--headless", "--picture", "last.png", "--frames", "5")]
    [InlineData(2, "--scene needs a value", "--scene", "--headless")]
    [InlineData(2, "'nothing' cannot be read", "--profile", "nothing")]
    [InlineData(1, "There is no screen")]
    public void It_says_in_one_line_why_it_cannot_play(int expected, string reason, params string[] arguments)
    {
        var (code, errors) = PlayerProcess.End(_player.Start("none", arguments));
        Assert.Equal(expected, code);
        Assert.Contains(reason, errors);
        // A stack trace or a second message would make more than one line.
        Assert.Single(errors.Split('\n', StringSplitOptions.RemoveEmptyEntries));
    }
}
