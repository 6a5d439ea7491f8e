/*
 * Drives a stack of game states frame by frame and compares the callbacks it makes with an
 * expected text. Push puts a logging TestState on the scene, but the state is entered only when
 * Frames runs the scene's two update calls; Frames clears the old log first and returns the new
 * one. The action given with a push decides what becomes of the states below: suspended, still
 * ticked or ended. A TestState can be told to throw, to end itself, to take longer over its way
 * out or to call back into the scene.
 */
using System;
using System.Collections.Generic;
using Morvek.GameManager;

namespace Morvek.Base.Tests;

public class SceneStackTests
{
    /// <summary>
    /// A constant cast that leaves the range of its target type does not compile unless it is
    /// unchecked.
    /// </summary>
    const ReservedAction Recursive = unchecked((ReservedAction)StateCue.RecursiveFlag), StopsRecursion = (ReservedAction)StateCue.StopRecursiveFlag;

    readonly List<string> _log = [];
    readonly TestScene _scene = new();

    sealed class TestScene() : IGameScene(1);

    sealed class TestState(string name, List<string> log) : IGameState
    {
        /// <summary>Names of methods.</summary>
        public string[] Fails = [];
        /// <summary>
        /// Returned by OnUpdate; false makes the state end after that tick.
        /// </summary>
        public bool Stays = true;
        /// <summary>
        /// How often OnTransitionOut answers "not yet": with 3 it returns false three times and
        /// true on the fourth call, with 0 it is done at once.
        /// </summary>
        public int TransitionFrames;
        public float TimeOut;

        /// <summary>
        /// Run inside OnEnter and OnLeave after the log entry, so the entry is there even when the
        /// action throws.
        /// </summary>
        public Action? Entering, Leaving;

        public override void OnEnter(StateCue cue)
        {
            log.Add($"{name}.Enter");
            Entering?.Invoke();
        }

        public override void OnSuspend(StateCue cue)
        {
            log.Add($"{name}.Suspend");
            MayFail(nameof(OnSuspend));
        }

        public override void OnResume(StateCue cue) => log.Add($"{name}.Resume");
        public override void OnRelease() => log.Add($"{name}.Release");

        public override void OnLeave(StateCue cue)
        {
            log.Add($"{name}.Leave");
            Leaving?.Invoke();
        }

        public override bool OnUpdate(float deltaTime)
        {
            log.Add(name);
            MayFail(nameof(OnUpdate));
            return Stays;
        }

        public override bool OnTransitionIn(float dt)
        {
            MayFail(nameof(OnTransitionIn));
            return true;
        }

        public override bool OnTransitionOut(float dt)
        {
            MayFail(nameof(OnTransitionOut));
            TimeOut += dt;
            return TransitionFrames-- <= 0;
        }

        void MayFail(string method)
        {
            if (Array.IndexOf(Fails, method) >= 0) throw new InvalidOperationException($"{method} of {name}");
        }
    }

    TestState Push(string name, ReservedAction action)
    {
        var state = new TestState(name, _log);
        Assert.True(_scene.PushState(state, null, action, false));
        return state;
    }

    /// <summary>
    /// Both update calls get a time of 1, and a state entered in one frame has its first tick in
    /// the next: two frames after a push give "A.Enter A".
    /// </summary>
    string Frames(int count)
    {
        _log.Clear();
        for (int i = 0; i < count; i++)
        {
            _scene._Update_Internal(1);
            _scene._Update_Finished(1);
        }
        return string.Join(' ', _log);
    }

    [Fact]
    public void States_tick_suspend_and_end_as_those_above_ask()
    {
        Push("A", ReservedAction.Suspend);
        Assert.Equal("A.Enter A", Frames(2));
        Push("B", ReservedAction.Suspend | StopsRecursion);
        Assert.Equal("A.Suspend B.Enter B", Frames(2));
        Push("C", ReservedAction.TickAndRender);
        Assert.Equal("C.Enter B C", Frames(2));
        // Terminate ends C, and the recursive flag carries it on to B. B was pushed with the flag
        // that stops recursion, so A below it is only suspended and resumes once D is gone.
        TestState d = Push("D", ReservedAction.Terminate | Recursive);
        Assert.Equal("C.Leave B.Leave D.Enter D", Frames(2));
        _scene.PopState(d);
        Assert.Equal("D.Leave A.Resume A", Frames(1));
    }

    [Fact]
    public void Two_states_of_one_frame_run_one_after_the_other_and_wake_the_one_below()
    {
        Push("A", ReservedAction.Suspend);
        Frames(2);
        // Pushed in the same frame, they queue: B is entered and ticks while C waits. A is
        // suspended once and resumes only after C has left too.
        TestState b = Push("B", ReservedAction.Suspend), c = Push("C", ReservedAction.Suspend);
        Assert.Equal("A.Suspend B.Enter B", Frames(2));
        b.Stays = false;
        Assert.Equal("B B.Leave", Frames(1));
        c.Stays = false;
        Assert.Equal("C.Enter C C.Leave A.Resume A", Frames(3));
    }

    [Fact]
    public void Two_states_enter_also_when_the_one_below_fails_to_sleep()
    {
        TestState a = Push("A", ReservedAction.Suspend);
        Frames(2);
        // The suspension is logged and then throws, yet B is entered, and A is still resumed at
        // the end like a state that went to sleep properly.
        a.Fails = ["OnSuspend"];
        TestState b = Push("B", ReservedAction.Suspend), c = Push("C", ReservedAction.Suspend);
        Assert.Equal("A.Suspend B.Enter B", Frames(2));
        Assert.True(_scene.PopState(b));
        Assert.Equal("B.Leave C.Enter", Frames(1));
        Assert.True(_scene.PopState(c));
        // The cue already names A before the next frame has made C leave.
        Assert.Same(a, _scene.GetCurrentStateCue()!.nextState);
        Assert.Equal("C.Leave A.Resume A", Frames(1));
    }

    [Fact]
    public void A_state_closes_only_itself_also_while_it_is_entered_and_when_it_asks_twice()
    {
        Push("A", ReservedAction.Suspend);
        Assert.False(_scene.PopState(null));
        Frames(2);
        TestState b = Push("B", ReservedAction.Suspend);
        // B is pushed but not entered yet, so there is nothing of its own to close and the call is
        // refused.
        Assert.False(_scene.PopState(b));
        // From inside OnEnter the first request is taken and the second refused. B then leaves
        // without a tick.
        b.Entering = () => Assert.True(_scene.PopState(b) && !_scene.PopState(b));
        Assert.Equal("A.Suspend B.Enter B.Leave A.Resume A", Frames(2));

        TestState c = Push("C", ReservedAction.Suspend);
        Frames(2);
        c.TransitionFrames = 3;
        Assert.True(_scene.PopState(c) && !_scene.PopState(c));
        // C needs several frames to get out, and A ticks again in those that remain of the five.
        // The first 18 characters are exactly "C.Leave A.Resume A" and leave the further ticks
        // out.
        Assert.Equal("C.Leave A.Resume A", Frames(5)[..18]);
        Assert.Same(_scene.GetState<TestState>(), _scene.GetCurrentState());
    }

    [Fact]
    public void States_that_were_never_entered_go_with_all_the_others()
    {
        Push("A", ReservedAction.Suspend);
        Frames(2);
        Push("B", ReservedAction.Suspend);
        Push("C", ReservedAction.Suspend);
        Frames(1);
        _scene.PopAll();
        Frames(2);
        Assert.Null(_scene.GetCurrentState());
        Push("D", ReservedAction.Suspend);
        Assert.Equal("D.Enter D", Frames(2));
        // Clearing the stack from within OnEnter takes the states from the top down, and D leaves
        // without being resumed first.
        Push("E", ReservedAction.Suspend).Entering = () => _scene.PopAll();
        Assert.Equal("D.Suspend E.Enter E.Leave D.Leave", Frames(2));
    }

    [Fact]
    public void A_state_that_fails_in_its_frames_stops_no_other_and_gets_in_and_out()
    {
        using var log = new LogNotes();
        TestState a = Push("A", ReservedAction.Suspend);
        a.Fails = ["OnTransitionIn", "OnUpdate", "OnTransitionOut"];
        Assert.Equal("A.Enter A", Frames(2));
        Push("B", ReservedAction.TickAndRender);
        Assert.Equal("B.Enter A B A B", Frames(3));
        _scene.PopAll();
        Assert.Equal("B.Leave A.Leave", Frames(2));
        // A ticked once in the first two frames and twice in the next three, which makes 3
        // failures. Each transition failed once and was not tried again, so a failure counts as
        // its end.
        Assert.True(log.Count("OnTransitionIn of A") == 1 && log.Count("OnUpdate of A") == 3 && log.Count("OnTransitionOut of A") == 1);
    }

    [Fact]
    public void A_transition_out_gets_each_frames_time_once()
    {
        TestState a = Push("A", ReservedAction.Suspend);
        Frames(2);
        // Five keeps the transition going beyond the two frames. Both update calls of a frame
        // carry a time of 1, so a sum of 2 and not 4 shows that only one of them passes it on.
        a.TransitionFrames = 5;
        _scene.PopAll();
        Frames(2);
        Assert.Equal(2, a.TimeOut);
    }

    [Fact]
    public void A_state_that_fails_to_enter_or_to_leave_does_so_once()
    {
        Push("A", ReservedAction.Suspend);
        Frames(2);
        TestState b = Push("B", ReservedAction.Suspend);
        // Both callbacks throw after their log entry. B still ticks and later makes way for A, and
        // neither callback is repeated.
        b.Entering = b.Leaving = static () => throw new InvalidOperationException();
        Assert.Equal("A.Suspend B.Enter B", Frames(2));
        _scene.PopState(b);
        Assert.Equal("B.Leave A.Resume A", Frames(1));
    }

    [Fact]
    public void The_exit_releases_all_and_leaves_only_what_was_entered()
    {
        Push("A", ReservedAction.Suspend);
        Frames(1);
        Push("B", ReservedAction.Suspend);
        _log.Clear();
        // B was pushed but no frame has run since, so it is released without a leave.
        _scene._Exit_Internal();
        Assert.Equal(["A.Leave", "A.Release", "B.Release"], _log);
    }
}
