/*
 * Checks when routines continue, stop and clean up, for those an Actor runs within the frame and
 * for those a RoutineRunner steps on demand. Most tests start the Log iterator with a list of
 * waits, step the host and compare _log, where entries carry the frame number. Actor hands its
 * engine callbacks to delegates, so a test can act from inside Update or LateUpdate. Dispose
 * resets the time scale and destroys the object.
 */
using System;
using System.Collections;
using System.Collections.Generic;

namespace Engine.Tests;

public class RoutineTests : IDisposable
{
    readonly HeadlessHost _host = TestHost.Get();
    readonly GameObject _object = new("routines");
    readonly List<string> _log = [];
    readonly Actor _actor;

    public RoutineTests() => _actor = _object.AddComponent<Actor>();

    public void Dispose()
    {
        Time.timeScale = 1;
        EngineObject.DestroyImmediate(_object);
    }

    sealed class Actor : Behaviour
    {
        internal Action? OnUpdate, OnLateUpdate, OnTick;

        void Update() => OnUpdate?.Invoke();
        void LateUpdate() => OnLateUpdate?.Invoke();
        void Tick() => OnTick?.Invoke();
        /// <summary>
        /// Started by its name. It ticks before each wait, so the first tick comes from
        /// StartRoutine itself.
        /// </summary>
        IEnumerator Count(int steps)
        {
            for (int i = 0; i < steps; i++)
            {
                OnTick?.Invoke();
                yield return null;
            }
        }
    }

    /// <summary>As a way by a speed, when both are 0.</summary>
    [Fact]
    public void Waits_of_no_number_are_over_at_once()
    {
        int ticks = 0;
        _actor.OnTick = () => ticks++;
        _actor.InvokeRepeating("Tick", float.NaN, 100);
        _actor.StartRoutine(Log("routine", new WaitForSeconds(float.NaN)));
        var runner = new RoutineRunner();
        runner.Run(Steps());
        for (int i = 0; i < 2; i++)
        {
            _host.Step(0.01);
            runner.Update();
        }
        // One tick, as the next is 100 seconds away, and three entries: the routine's step, its
        // clean-up and the runner's.
        Assert.Equal((1, 3), (ticks, _log.Count));

        IEnumerator<float> Steps()
        {
            yield return float.NaN;
            _log.Add("runner");
        }
    }

    sealed class Countdown(int frames) : CustomYieldInstruction
    {
        internal int Asked;
        /// <summary>
        /// Asking changes the count: with 3 frames the first two questions give true and the third
        /// gives false.
        /// </summary>
        public override bool keepWaiting => ++Asked < frames;
    }

    /// <summary>
    /// Logs after each wait is over. The finally block runs at the normal end and also when a
    /// started routine is disposed, so "cleaned up" shows both.
    /// </summary>
    IEnumerator Log(string name, params object?[] waits)
    {
        try
        {
            foreach (object? wait in waits)
            {
                yield return wait;
                _log.Add($"{name} {Time.frameCount}");
            }
        }
        finally
        {
            _log.Add($"{name} cleaned up");
        }
    }

    [Fact]
    public void End_of_frame_comes_once_per_frame_and_switching_the_object_off_cleans_up()
    {
        var endOfFrame = new WaitForEndOfFrame();
        // The routine starts in the Update of the next frame and ends one wait in it, though all
        // three waits are the same object. In the frame after, LateUpdate switches the object off
        // before the second wait is over, and the clean-up runs inside SetActive, between "off"
        // and "done".
        int first = Time.frameCount + 1;
        _actor.OnUpdate = () =>
        {
            if (Time.frameCount == first) _actor.StartRoutine(Log("r", endOfFrame, endOfFrame, endOfFrame));
        };
        _actor.OnLateUpdate = () =>
        {
            if (Time.frameCount != first + 1) return;
            _log.Add("off");
            _object.SetActive(false);
            _log.Add("done");
        };

        _host.Step(0.1);
        _host.Step(0.1);

        Assert.Equal([$"r {first}", "off", "r cleaned up", "done"], _log);
    }

    [Fact]
    public void Scaled_waits_stand_still_in_a_paused_game_while_repeating_calls_go_on()
    {
        int calls = 0;
        _actor.OnTick = () => calls++;
        _actor.StartRoutine(Log("second", new WaitForSeconds(1)));
        Time.timeScale = 0;
        _actor.InvokeRepeating("Tick", 0, 1);
        // Even with no delay the first call waits for a step.
        Assert.Equal(0, calls);

        for (int i = 0; i < 30; i++) _host.Step(0.1);
        // Thirty steps make three seconds of unscaled time, with calls at 0, 1 and 2. Rounding
        // decides whether the one at 3 still falls within.
        Assert.InRange(calls, 3, 4);
        Assert.Empty(_log);

        Time.timeScale = 1;
        // Eleven steps pass the full second even if ten sums of 0.1 fall just short. The two
        // entries are the wait and the clean-up.
        for (int i = 0; i < 11; i++) _host.Step(0.1);
        Assert.Equal(2, _log.Count);
        Assert.True(_actor.IsInvoking("Tick"));
        _actor.CancelInvoke();
        Assert.False(_actor.IsInvoking());
    }

    [Fact]
    public void Nested_routines_continue_their_caller_in_the_same_step()
    {
        int now = Time.frameCount;
        var inner = _actor.StartRoutine(Log("inner", null, null));
        // The array is written out because a lone null would be taken for the whole params array.
        // In the first frame nested ends and outer goes on at once to wait for inner; in the
        // second inner ends and outer follows in the same step.
        _actor.StartRoutine(Log("outer", Log("nested", new object?[] { null }), inner));

        for (int i = 0; i < 3; i++) _host.Step(0.1);

        Assert.Equal(
            [$"inner {now + 1}", $"nested {now + 1}", "nested cleaned up", $"outer {now + 1}",
             $"inner {now + 2}", "inner cleaned up", $"outer {now + 2}", "outer cleaned up"], _log);
    }

    [Fact]
    public void A_routine_that_starts_itself_without_end_fails_alone()
    {
        int started = 0;
        _actor.StartRoutine(Start());
        _host.Step(0.1);
        // Each start runs the body at once and so starts the next inside itself. At least 100
        // levels must work, and then the chain has to break without ending the test or the frame.
        Assert.InRange(started, 100, int.MaxValue);

        IEnumerator Start()
        {
            started++;
            _actor.StartRoutine(Start());
            yield break;
        }
    }

    [Fact]
    public void A_loop_around_steps_that_end_at_once_does_not_hold_the_frame()
    {
        int asked = 0;
        Routine routine = _actor.StartRoutine(AskWithoutEnd())!;
        int first = asked;
        _host.Step(0.1);
        // Ask ends without waiting, so its caller could go round for ever in one step.
        // StartRoutine and Step must both return, with the routine still alive and asked again in
        // the later frame.
        Assert.True(asked > first && !routine.IsDone);

        IEnumerator AskWithoutEnd()
        {
            while (true) yield return Ask();
        }

        IEnumerator Ask()
        {
            asked++;
            yield break;
        }
    }

    [Fact]
    public void A_custom_wait_is_asked_once_per_frame()
    {
        var wait = new Countdown(3);
        int now = Time.frameCount;
        _actor.StartRoutine(Log("r", wait));
        for (int i = 0; i < 5; i++) _host.Step(0.1);

        // The questions come in frames now + 1, now + 2 and now + 3, and the third lets the
        // routine go on. A count of 3 shows that it was not asked at the start or after the end.
        Assert.Equal([$"r {now + 3}", "r cleaned up"], _log);
        Assert.Equal(3, wait.Asked);
    }

    [Fact]
    public void Stopping_disposes_inner_steps_first()
    {
        var steps = Log("outer", Log("inner", new object?[] { null }));
        _actor.StartRoutine(steps);
        _actor.StopRoutine(steps);
        Assert.Equal(["inner cleaned up", "outer cleaned up"], _log);

        int calls = 0;
        _actor.OnTick = () => calls++;
        _actor.StartRoutine("Count", 5);
        _host.Step(0.1);
        _actor.StopRoutine("Count");
        _host.Step(0.1);
        // One tick comes at the start and one in the first step; after the stop the second step
        // adds none.
        Assert.Equal(2, calls);
    }

    [Fact]
    public void A_runner_steps_its_routines_only_when_its_owner_does()
    {
        var runner = new RoutineRunner();
        var first = runner.Run(Steps("a", 0, 0.15f));
        runner.Run(Hold());
        // Run does not execute the first part of a routine; that waits for Update.
        Assert.Empty(_log);
        for (int i = 0; i < 4; i++)
        {
            _host.Step(0.1);
            runner.Update();
        }

        // Steps logs before each of its two waits and once at the end. The wait of 0.15 needs two
        // frames of 0.1, and Hold goes on only after that.
        Assert.Equal(["a", "a", "a", "held"], _log);
        // A routine that has ended can no longer be killed, so the answer is false.
        Assert.False(runner.Kill(first));

        IEnumerator<float> Steps(string name, params float[] waits)
        {
            foreach (float wait in waits)
            {
                _log.Add(name);
                yield return wait;
            }
            _log.Add(name);
        }

        IEnumerator<float> Hold()
        {
            // Waiting for another routine is also expressed as a float, yielded in the same way as
            // a time.
            yield return runner.HoldUntilDone(first);
            _log.Add("held");
        }
    }
}
