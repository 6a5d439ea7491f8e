/*
 * Checks in which frame the scheduler starts, runs and ends its requests. A test calls
 * `Scheduler.UpdateAll` once for each frame, and the requests and callbacks write into `_steps`,
 * whose order is then compared. The limits are static, so the constructor sets them for each test
 * and `Dispose` sets them to other values afterwards.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using Morvek.Modules.Downloader;

namespace Extensions.Tests.Scheduling;

public sealed class SchedulerTests : IDisposable
{
    readonly List<string> _steps = [];

    public SchedulerTests()
    {
        // Without slicing, time plays no part, and the order depends on the limit of two alone.
        TestHost.Get();
        (Scheduler.AutoSlicing, Scheduler.MaxRequests) = (false, 2);
    }

    public void Dispose() => (Scheduler.AutoSlicing, Scheduler.MaxRequests) = (true, 10);

    [Fact]
    public void Two_of_a_kind_run_at_once_and_one_that_fails_makes_room()
    {
        Slow[] requests = [.. "abcd".Select(name => new Slow($"{name}", _steps))];
        foreach (Slow request in requests) request.SendRequest();
        for (int frame = 0; frame < 8; frame++) Scheduler.UpdateAll();
        // "b" fails in its first update and leaves no "-b". Its place goes to "c" before "a" is
        // done; "d" has to wait for "a".
        Assert.Equal(["+a", "+b", "+c", "-a", "+d", "-c", "-d"], _steps);
        Assert.Equal((Request.Result.Failed, "b is broken"), (requests[1].result, requests[1].error));
    }

    [Fact]
    public void An_action_runs_in_the_next_frame_or_when_the_one_before_has_used_up_the_time()
    {
        foreach (string name in (ReadOnlySpan<string>)["x", "y"]) ActionRequest.CallAsync(() => _steps.Add(name)).completed = _ => _steps.Add(name + "!");
        // The call only queues the action; nothing runs before the next update.
        Assert.Empty(_steps);
        (Scheduler.AutoSlicing, Scheduler.MaxUpdateTimeSlice) = (true, -1);
        Scheduler.UpdateAll();
        Assert.Equal(["x"], _steps);
        Scheduler.AutoSlicing = false;
        Scheduler.UpdateAll();
        Assert.Equal(["x", "y", "x!", "y!"], _steps);
    }

    [Fact]
    public void A_callback_may_wait_for_the_next_action_too()
    {
        Next(null);
        for (int frame = 0; frame < 10; frame++) Scheduler.UpdateAll();
        Assert.Equal(["1", "2", "3"], _steps);

        // Queues the next action from inside the callback of the last. The count ends the chain at
        // three, and the spare frames would show a fourth.
        void Next(Request? last)
        {
            if (_steps.Count < 3) ActionRequest.CallAsync(() => _steps.Add($"{_steps.Count + 1}")).completed = Next;
        }
    }

    [Fact]
    public void An_action_that_asks_for_its_next_turn_runs_once_a_frame()
    {
        Scheduler.UpdateAll();
        void Again()
        {
            _steps.Add("again");
            // Queued while the scheduler is running this very action. If that counted for the same
            // frame, all five would run in the first.
            if (_steps.Count < 5) ActionRequest.CallAsync(Again);
        }
        ActionRequest.CallAsync(Again);
        for (int frame = 1; frame <= 6; frame++)
        {
            Scheduler.UpdateAll();
            // One step more in each frame up to the fifth; the sixth adds none.
            Assert.Equal(Math.Min(frame, 5), _steps.Count);
        }
    }

    [Fact]
    public void Who_cancels_an_action_that_is_over_cancels_no_other()
    {
        ActionRequest first = ActionRequest.CallAsync(() => _steps.Add("first"));
        // Lets the first action run and end, so that the later `Cancel` meets a finished request.
        for (int frame = 0; frame < 3; frame++) Scheduler.UpdateAll();
        ActionRequest.CallAsync(() => _steps.Add("second"));
        // Must not reach the second action, even if the scheduler were to use a finished request
        // again.
        first.Cancel();
        Scheduler.UpdateAll();
        Assert.Equal(["first", "second"], _steps);
    }

    /// <summary>Takes two frames; "b" fails in the first.</summary>
    sealed class Slow(string name, List<string> steps) : Request
    {
        int _frames;

        protected override void OnStart() => steps.Add("+" + name);

        protected override void OnUpdated()
        {
            // The scheduler turns the exception into a failed result with its message as the
            // error.
            if (name == "b") throw new InvalidOperationException("b is broken");
            if (++_frames == 2) SetResult(Result.Success, null);
        }

        protected override void OnCompleted()
        {
            // Written on success only, which is why a failed request shows no end in `_steps`.
            if (result == Result.Success) steps.Add("-" + name);
        }
    }
}
