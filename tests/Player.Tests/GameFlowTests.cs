/*
 * Runs the game inside the test process and drives it frame by frame through the desktop host.
 * Changes of state and answers to questions arrive in callbacks, which add to _heard; the tests
 * compare that list, the current state and the place of the camera. StepFor and StepUntil make the
 * frames that let all this happen.
 */
using System;
using System.Collections.Generic;
using Engine;
using Engine.Desktop;
using Game.UI;
using Network.Messages.PlumeGame;
using PlumeGame;
using PlumeGame.Login;

namespace Player.Tests;

/// <summary>What is asked of the game while something else is under way.</summary>
public sealed class GameFlowTests
{
    readonly DesktopHost _game = WindowHost.Get();
    readonly List<string> _heard = [];

    static GameStateId State => IGameSceneManagerAPI.Static.curStateId;

    [Fact]
    public void Ways_follow_each_other_but_none_leads_away_from_the_one_to_the_login()
    {
        // The second change is asked for in the callback of the first, in the midst of the game's
        // own handling of it.
        Go(GameStateId.World, () => Go(GameStateId.Lobby));
        StepUntil(() => _heard.Count == 2 && State == GameStateId.Lobby);
        Assert.Equal(["World", "Lobby"], _heard);

        Assert.True(NetReconnectorAPI.TryReturnToLoginState("test", LogoutMode.None));
        // The hero has just reached the way out.
        Go(GameStateId.World);
        // The refused way still calls back, which makes the third entry, but the state goes to
        // Login. LevelLoading lies between two states and must be waited out.
        StepUntil(() => _heard.Count == 3 && State != GameStateId.LevelLoading);
        Assert.Equal(GameStateId.Login, State);

        Go(GameStateId.Lobby);
        // The server throws the player out again in the moment in which he goes in.
        Assert.True(NetReconnectorAPI.TryReturnToLoginState("test", LogoutMode.None));
        StepUntil(() => _heard.Count == 4 && State != GameStateId.LevelLoading);
        Assert.Equal(GameStateId.Login, State);
        // Once the login is reached, it no longer holds the player, and ways lead on as usual.
        Go(GameStateId.Lobby);
        StepUntil(() => State == GameStateId.Lobby);
    }

    [Fact]
    public void Each_question_is_answered_and_the_hero_stands_still_meanwhile()
    {
        // A state counts one frame before its place is there.
        StepUntil(static () => GameObject.Find("World") != null);
        StepFor(2);
        // The camera follows the hero.
        Transform view = Camera.main!.transform;
        Vector3 place = view.position;
        // The latest question is answered first: Escape says no to "Quit?", and only then does
        // Return say yes to the older one.
        Ask("A new version?");
        Ask("Quit?");
        StepFor(0.1f);
        // The key stays down until the end. The camera must keep its place while a question is
        // open and move once both are answered, without a new key press.
        _game.Input.KeyDown(Key.Left);
        Press(Key.Escape);
        Assert.Equal(["Quit? no"], _heard);
        StepFor(0.5f);
        Assert.True((view.position - place).magnitude < 0.05f);
        Press(Key.Return);
        Assert.Equal(["Quit? no", "A new version? yes"], _heard);
        StepFor(0.5f);
        Assert.True((view.position - place).magnitude > 0.1f);
        _game.Input.KeyUp(Key.Left);
        _game.Step();
    }

    /// <summary>
    /// The entry is made before the next step runs, so _heard keeps the order even if that step
    /// asks for another change.
    /// </summary>
    void Go(GameStateId to, Action? next = null) => LevelLoadingStateBase.ChangeState(to, () =>
    {
        _heard.Add($"{to}");
        next?.Invoke();
    });

    void Ask(string question) => CommonUtilsAPI.OpenConfirmWindow(
        question, "", "Yes", "No", () => _heard.Add(question + " yes"), () => _heard.Add(question + " no"), ConfirmType.YesOrNo, null);

    /// <summary>
    /// Down and up get a frame each, since the game could miss a key that is released within the
    /// same frame.
    /// </summary>
    void Press(int key)
    {
        _game.Input.KeyDown(key);
        _game.Step();
        _game.Input.KeyUp(key);
        _game.Step();
    }

    void StepFor(float seconds)
    {
        for (float end = Time.realtimeSinceStartup + seconds; Time.realtimeSinceStartup < end;) _game.Step();
    }

    void StepUntil(Func<bool> isReached)
    {
        // The limit is 60 seconds of real time, however many frames that makes.
        for (float end = Time.realtimeSinceStartup + 60; !isReached();)
        {
            Assert.True(Time.realtimeSinceStartup < end, $"The game stays in '{State}': {string.Join(", ", _heard)}");
            _game.Step();
        }
    }
}
