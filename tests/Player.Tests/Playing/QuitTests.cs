/*
 * Runs the player on a virtual screen, asks its window to close and expects exit code 0 with empty
 * error output. One test closes it under a profile whose channel fails to start, the other closes
 * it again while the exit question is open. The test framework makes a new instance for each test,
 * so neither shares a player or a screen with the other.
 */
using System;
using Engine;

namespace Player.Tests;

/// <summary>Whoever closes the window gets out, also when the channel, which is asked about it, never began to work.</summary>
public sealed class QuitTests : IDisposable
{
    readonly PlayerProcess _player = new();
    readonly VirtualScreen _screen = new();

    public void Dispose()
    {
        _player.Dispose();
        _screen.Dispose();
    }

    [Fact]
    public void A_channel_that_does_not_start_holds_nobody_back()
    {
        _player.AllowConsole();
        HostProfile profile = HostProfile.SimulatedAndroid;
        using var game = new PlayedGame(_player, _screen, "--profile", _player.Save(profile with { Channel = profile.Channel with { FailsToStart = true } }));
        game.Read("Fernhollow");
        _screen.CloseWindow();
        Assert.Equal((0, ""), (game.WaitForExit(), game.Errors));
    }

    [Fact]
    public void The_question_lies_above_the_sheet_and_whoever_closes_the_window_twice_need_not_answer()
    {
        _player.AllowConsole();
        using var game = new PlayedGame(_player, _screen);
        game.Click("Start");
        game.Read("Who is playing?");
        _screen.CloseWindow();
        game.Read("Exit Game?");
        game.Hold(Keysym.Escape);
        game.Hold();
        game.WaitFor("the end of the question", () => !game.Sees("Exit Game?"));
        Assert.True(game.Sees("Who is playing?"));
        // This second question gets no answer, so the exit below can only come from the request to
        // close that arrives while it is open.
        _screen.CloseWindow();
        game.Read("Exit Game?");
        _screen.CloseWindow();
        Assert.Equal((0, ""), (game.WaitForExit(), game.Errors));
    }
}
