/*
 * Posts actions and ticks to the static DeferredActionQueue, steps a headless host frame by frame,
 * and checks when they ran and what their ids still answer. The queue outlives a test, so endless
 * ticks are cancelled at the end, and the constructor first brings the update proxies into the
 * loop. A tick that returns false asks for another frame, and one that returns true is done. The
 * clock moves by what the steps and the tests add, so delays can be worked out exactly.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Queue = Morvek.Core.DeferredActionQueue;

namespace Morvek.Tests.Frame;

public class DeferredActionQueueTests
{
    readonly HeadlessHost _host = TestHost.Get();

    public DeferredActionQueueTests()
    {
        UpdateProxies.Install();
        // The first registration makes the proxies; they take part from the next frame on.
        Queue.PostAction(() => { }, 0, Queue.UpdateType.Update);
        Queue.PostAction(() => { });
        _host.Step(0.01);
        _host.Step(0.01);
    }

    [Fact]
    public void Ticks_run_on_consecutive_frames_until_their_limit()
    {
        var frames = new List<int>();
        // The list is passed as state. Posted during frame n with a limit of 2, the tick runs in n
        // + 1 and n + 2 and then ends, though it still returns false.
        ID64 id = Queue.PostTick(list => { list.Add(Time.frameCount); return false; }, frames, frames: 2);
        int start = Time.frameCount, endless = 0;
        ID64 last = Queue.PostTick(() => ++endless < 0, int.MaxValue);
        for (int i = 0; i < 5; i++) _host.Step(0.01);
        Assert.Equal([start + 1, start + 2], frames);
        Assert.Equal((5, true), (endless, Queue.Cancel(last)));
        // The limit has already ended this tick, so there is nothing to cancel, yet the id is set
        // to 0.
        Assert.False(Queue.Cancel(ref id));
        Assert.Equal(0, id.Value);
    }

    [Fact]
    public void Waiting_actions_run_in_time_and_can_be_cancelled()
    {
        string ran = "";
        Queue.DelayAction(text => ran += text, "a", 0.05f, Queue.UpdateType.Update);
        ID64 cancelled = Queue.DelayAction(() => ran += "b", 0.01f);
        // Posted from Update for LateUpdate without delay, the inner action still runs in the same
        // frame, so one step is enough for "c".
        Queue.PostAction(() => Queue.PostAction(() => ran += "c", 0, Queue.UpdateType.LateUpdate), 0, Queue.UpdateType.Update);
        Assert.True(Queue.IsAlive(cancelled));
        Assert.True(Queue.Cancel(cancelled));
        Assert.False(Queue.IsAlive(cancelled));
        _host.Step(0.02);
        Assert.Equal("c", ran);
        // The clock is now 0.06 s on, past the 0.05 s that "a" waits for.
        _host.Step(0.04);
        Assert.Equal("ca", ran);
        // This id doesn't come from the queue. IsAlive answers null rather than false, and Cancel
        // leaves the value alone instead of zeroing it.
        ID64 foreign = AsyncID.GenID(200);
        Assert.Null(Queue.IsAlive(foreign));
        Assert.False(Queue.Cancel(ref foreign));
        Assert.NotEqual(0, foreign.Value);
    }

    [Fact]
    public void Actions_run_in_the_order_in_which_they_were_posted()
    {
        string ran = "";
        // The inner action is posted during the first step and "b" after it, so "a" must come
        // first.
        Queue.PostAction(() => Queue.PostAction(() => ran += "a"));
        _host.Step(0.01);
        Queue.PostAction(() => ran += "b");
        _host.Step(0.01);
        Assert.Equal("ab", ran);
    }

    [Fact]
    public void Each_action_that_fails_is_told_once()
    {
        var errors = new List<string>();
        void Note(LogFile.EngineLogArgs entry)
        {
            if (entry.message?.Contains("berries") == true) errors.Add(entry.message.Split('\n')[0]);
        }
        LogFile.logHook += Note;
        Queue.PostAction(() => throw new InvalidOperationException("no berries"));
        // The tick has three frames to fail in, but one report is expected.
        Queue.PostTick(() => throw new InvalidOperationException("no more berries"), frames: 3);
        for (int i = 0; i < 4; i++) _host.Step(0.01);
        LogFile.logHook -= Note;
        Assert.Equal(["Execute deferred action error.", "Execute task error."], errors.Order());
    }

    [Fact]
    public void An_action_can_hand_its_id_to_the_next()
    {
        int steps = 0;
        // LinkToNextAction passes the id of the running action to the one posted next. The
        // caller's id then stands for the follow-up, and cancelling it keeps steps at 1; 11 would
        // mean that the follow-up ran.
        ID64 id = Queue.PostAction(() =>
        {
            steps++;
            Queue.LinkToNextAction();
            Queue.PostAction(() => steps += 10, 3);
        });
        _host.Step(0.01);
        Assert.Equal(1, steps);
        Assert.True(Queue.Cancel(id));
        for (int i = 0; i < 5; i++) _host.Step(0.01);
        Assert.Equal(1, steps);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void An_id_kept_for_an_action_that_never_comes_goes_to_no_other(bool isTask)
    {
        // Both variants reserve their id for a next action and then post none. The tick returns
        // true, as the id isn't 0, and so ends after one run.
        ID64 id = isTask
            ? Queue.PostTick(static () => Queue.LinkToNextAction().Value != 0, type: Queue.UpdateType.Update)
            : Queue.PostAction(static () => Queue.LinkToNextAction(), 0, Queue.UpdateType.Update);
        _host.Step(0.01);
        bool hasRun = false;
        Queue.PostAction(() => hasRun = true, 0, Queue.UpdateType.Update);
        // If the reserved id had gone to the new action, this would cancel it and hasRun would
        // stay false.
        Assert.False(Queue.Cancel(id));
        _host.Step(0.01);
        Assert.True(hasRun);
    }

    [Fact]
    public void What_has_run_is_gone_for_the_others_of_the_same_tick()
    {
        string ran = "";
        ID64 first = Queue.PostAction(() =>
        {
            // Has the same effect as linking: the follow-up is posted under the id of first.
            Queue.SetNextActionId(Queue.GetCurrentActionId());
            Queue.PostAction(() => ran += "follow-up");
        });
        ID64 second = Queue.PostAction(() => ran += "second ");
        ID64 waiting = Queue.PostAction(() => ran += "waiting", 5);
        // Runs last in the tick. second has run and is dead; waiting is still pending and can be
        // cancelled; first lives on through its follow-up until that is cancelled here. Hence
        // neither "waiting" nor "follow-up" shows up in eight steps.
        Queue.PostAction(() => ran += $"{Queue.IsAlive(second)} {Queue.Cancel(waiting)} {Queue.IsAlive(waiting)} {Queue.Cancel(first)} {Queue.IsAlive(first)}");
        for (int i = 0; i < 8; i++) _host.Step(0.01);
        Assert.Equal("second False True False True False", ran);
    }

    [Fact]
    public void An_action_that_can_wait_leaves_busy_frames_alone_for_a_while()
    {
        var clock = (ManualClock)_host.Clock;
        // Makes a frame last 0.031 s together with its step of 0.001 s. Six such frames take 0.186
        // s and seven 0.217 s, so a wait of 0.2 s ends in the seventh.
        Action work = () => clock.Advance(0.03);
        // The usual rate has to be known before a frame can be busy.
        if (!FrameTimeStat.valid) FrameTimeStat.Create();
        EngineUtils.RegisterGlobalUpdate(work, 0);
        for (int i = 0; i < 60; i++) _host.Step(0.001);
        int frame = 0, patient = 0, hurried = 0, early = 0;
        Queue.PostSmoothAction(() => patient = frame);
        ID64 id = Queue.PostSmoothAction(() => hurried = frame);
        while (++frame <= 10)
        {
            // Expire ends the patience of the second action before frame 3 is stepped, so it runs
            // in that frame although it is busy.
            if (frame == 3) Assert.True(Queue.Expire(ref id));
            _host.Step(0.001);
        }
        EngineUtils.UnregisterGlobalUpdate(work, 0);
        // With the load gone, frames are calm again and a smooth action runs in the very next one.
        for (int i = 0; i < 20; i++) _host.Step(0.01);
        Queue.PostSmoothAction(() => early = 1);
        _host.Step(0.01);
        // 0.2 seconds are seven of these frames.
        Assert.Equal((7, 3, 1), (patient, hurried, early));
    }

    [Fact]
    public void Steady_ticking_allocates_nothing()
    {
        int calls = 0;
        ID64 id = Queue.PostTask(() => ++calls < 0);
        ID64 other = Queue.PostTick(static box => box[0]++ < 0, new int[1], type: Queue.UpdateType.Update);
        // Lets first-time allocations happen before the measurement starts.
        for (int i = 0; i < 10; i++) _host.Step(0.01);
        long before = GC.GetAllocatedBytesForCurrentThread();
        for (int i = 0; i < 100; i++) _host.Step(0.01);
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
        Queue.Cancel(id);
        Queue.Cancel(other);
    }
}
