using System;
using System.Diagnostics;
using System.Linq;

namespace Engine.Tests.Host;

public sealed class ProcessEndTests : IDisposable
{
    readonly ChildProcess _child = new();

    public void Dispose() => _child.Dispose();

    [Fact]
    public void A_quit_may_be_refused_once_and_then_tells_all_components_before_it_destroys_them()
    {
        var (lines, exitCode) = _child.Run("quit");
        Assert.Equal(3, exitCode);
        Assert.Equal(["asked in frame 1", "asked in frame 2", "first quit", "disabled quit", "inactive quit", "boot quit", "guard quit"], lines.Take(7));
        Assert.Equal(["boot destroyed", "disabled destroyed", "first destroyed", "guard destroyed", "inactive destroyed"], lines.Skip(7).Order());
        Assert.Equal(5, SavedNumber());
    }

    [Theory]
    [InlineData("TERM", "wait")]
    [InlineData("INT", "stubborn")]
    public void Signals_end_it_cleanly_whatever_the_game_wants(string signal, string scenario)
    {
        var (_, exitCode) = _child.Run(scenario, process => Process.Start("sh", ["-c", $"kill -{signal} {process.Id}"]).WaitForExit());
        Assert.Equal(0, exitCode);
        Assert.Equal(5, SavedNumber());
    }

    [Fact]
    public void Preferences_reach_the_disk_only_when_they_are_saved()
    {
        _child.Run("kill");
        Assert.Null(SavedNumber());
        _child.Run("save and kill");
        Assert.Equal(5, SavedNumber());
    }

    [Fact]
    public void A_forced_crash_leaves_a_report()
    {
        var (_, exitCode) = _child.Run("crash", isCrashWanted: true);
        Assert.NotEqual(0, exitCode);
        string report = Assert.Single(System.IO.Directory.GetFiles(_child.Root + "/files/crashes"));
        Assert.StartsWith("Forced crash: Abort", System.IO.File.ReadAllText(report));
    }

    [Fact]
    public void A_restart_runs_the_exit_events_and_begins_anew_in_the_same_process()
    {
        var (lines, exitCode) = _child.Run("restart");
        Assert.Equal(7, exitCode);
        Assert.Equal([lines[0], "exit event", lines[0]], lines);
    }

    int? SavedNumber() => new ValueStore(() => _child.Root + "/files/preferences.json").Get("number").I;
}
