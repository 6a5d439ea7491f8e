/*
 * Two tests drive the built game through PlayedGame, one in a window on a virtual screen and one
 * headless. Both walk the hero to a lantern with GoToLantern and check what its paper shows: the
 * first across two starts with one account, the second across a logout within a single run. The
 * later half of each test rests on what the earlier half left behind, so the steps can't be
 * reordered.
 */
using System;
using PlumeGame;
using PlumeGame.Login;

namespace Player.Tests;

/// <summary>What players write and set in the clearing, and find there again.</summary>
public sealed class WishTests : IDisposable
{
    readonly PlayerProcess _player = new();
    readonly VirtualScreen _screen = new();

    public void Dispose()
    {
        _player.Dispose();
        _screen.Dispose();
    }

    [Fact]
    public void A_wish_hangs_on_its_lantern_and_the_game_speaks_the_chosen_language_the_next_time()
    {
        _player.AllowConsole();
        using (var game = new PlayedGame(_player, _screen, "--account", "Ash"))
        {
            game.Arrive("Clearing");
            game.DoubleClick("Settings");
            game.Click("中文");
            game.Read("设置");
            game.Click("Close");

            GoToLantern(game);
            Write(game, "free casino");
            // The wish is turned down and the paper stays open with its text, which is why the
            // same words can be read again after the question.
            game.Read("请换一种说法");
            // The keys are for the question, not for the paper below it.
            _screen.CloseWindow();
            game.Read("确定退出吗?");
            game.Hold(Keysym.Escape);
            game.Hold();
            game.WaitFor("the end of the question", () => !game.Sees("确定退出吗?"));
            game.Read("free casino");
            game.ClickAndMoveOn("No", "Yes");
            Write(game, "a calm summer");
            game.Read("Ash");
            Assert.Equal("", game.Errors);
        }
        using (var game = new PlayedGame(_player, _screen, "--account", "Ash"))
        {
            game.Arrive("Clearing");
            GoToLantern(game);
            game.Read("a calm summer");
            // Nobody touches the settings in this second run, so the Chinese label shows that the
            // language was kept.
            game.Read("写下心愿");
            Assert.Equal("", game.Errors);
        }
    }

    [Fact]
    public void Who_signs_in_after_another_player_begins_at_the_start_and_with_an_empty_paper()
    {
        _player.AllowConsole();
        using var game = new PlayedGame(_player, null, "--headless");
        game.Enter();
        (float X, float Z) start = Map.Read(game.Ask("place"))!.Hero;
        // The hero leaves the start and the paper gets words that are never confirmed, so that
        // both have something to forget.
        GoToLantern(game);
        game.Click("Write a wish");
        game.Type("for my eyes");
        game.Read("for my eyes");
        game.Hold(Keysym.Escape);
        game.Hold();
        game.Ask($"cs.rscall PlumeGame.LevelLoadingStateBase ChangeState \"{(int)GameStateId.World},null\" Plugins.AOT");
        game.Arrive("Pond");

        // The logout happens inside the running process, so whatever the game keeps in memory
        // could still reach the next player.
        game.Ask($"cs.rscall Network.Messages.PlumeGame.NetReconnectorAPI TryReturnToLoginState \"out,{(int)LogoutMode.WithLogout}\" Plugins.AOT");
        game.Enter();
        Assert.Equal(start, Map.Read(game.Ask("place"))!.Hero);
        GoToLantern(game);
        game.Click("Write a wish");
        game.Read("What do you wish for?");
        // Asked only after the empty paper has been read; before that, missing words would prove
        // nothing.
        Assert.False(game.Sees("for my eyes"));
        Assert.Equal("", game.Errors);
    }

    static void Write(PlayedGame game, string wish)
    {
        game.Click("写下心愿");
        game.Read("你有什么心愿？");
        game.Type(wish);
        game.Read(wish);
        game.Click("Yes");
    }

    /// <summary>To the nearest one of the middle; from the side of the viewer nothing stands in the way.</summary>
    static void GoToLantern(PlayedGame game) => game.Walk(map =>
    {
        (float x, float z) = map.Lanterns[0];
        (float X, float Z) goal = (x + 0.6f, z - 1.2f);
        // With a lantern at (3, 5) the goal is (3.6, 3.8); a hero at (3.9, 3.5) is within 0.5 on
        // both axes and gets null instead of a goal.
        return Math.Abs(map.Hero.X - goal.X) < 0.5f && Math.Abs(map.Hero.Z - goal.Z) < 0.5f ? null : goal;
    });
}
