/*
 * Drives the pooled timers by hand: a test registers timers, moves the clock with _host.Step and
 * then counts callbacks. Timers and the time scale are shared by the whole process, so tests step
 * on until their timers have ended and put the scale back. A finished timer is reused for a later
 * Register, which is why much here is about old references and handles that must not touch the
 * next user.
 */
using System;
using System.Collections.Generic;
using Engine;

namespace Morvek.Base.Tests;

public class TimerTests
{
    readonly HeadlessHost _host = TestHost.Get();

    [Fact]
    public void A_paused_timer_on_the_scaled_clock_fires_when_its_time_is_over()
    {
        TimeSettings.timeScale = 0.53f;
        Assert.Equal(0.5f, Time.timeScale);
        int frame = 0, fired = 0;
        HandleRef<Timer> timer = Timer.Register(1.97f, _ => fired = frame, useRealTime: false);
        // The scale reads 0.5, so a frame adds 0.0625 to the scaled clock and 1.97 is reached
        // after 32 running frames (31 give 1.9375). The timer rests during frames 5 to 12, eight
        // in all, and so fires in frame 40. Frame 41 would show a second call.
        for (frame = 1; frame <= 41; frame++)
        {
            _host.Step(0.125);
            if (frame == 4) timer.refvalue!.Pause();
            if (frame == 8) Assert.Equal(0.25f, timer.refvalue!.GetTimeElapsed());
            if (frame == 12) timer.refvalue!.Resume();
        }
        TimeSettings.timeScale = 1;
        Assert.Equal(40, fired);
        Assert.Null(timer.refvalue);
    }

    [Fact]
    public void A_failing_callback_comes_once_and_stops_no_other()
    {
        int failed = 0, called = 0, loops = 0;
        Timer.Register(0.1f, _ =>
        {
            failed++;
            throw new InvalidOperationException();
        });
        Timer.Register(0.1f, _ => called++);
        HandleRef<Timer> loop = Timer.Register(0.1f, _ => loops++, isLooped: true);
        var owner = new GameObject("owner").AddComponent<BehaviourTracker>();
        // The owner is gone before this is due; a call would show as 100 in the count.
        owner.AttachTimer(0.1f, _ => called += 100);
        EngineObject.DestroyImmediate(owner.gameObject);
        for (int i = 0; i < 5; i++) _host.Step(0.11);
        loop.refvalue!.Cancel();
        _host.Step(0.11);
        Assert.Equal((1, 1, 5), (failed, called, loops));
    }

    [Fact]
    public void Who_keeps_an_attached_timer_does_not_reach_those_of_others()
    {
        var owner = new GameObject("owner").AddComponent<BehaviourTracker>();
        Timer kept = owner.AttachTimer(0.1f, null)!;
        for (int i = 0; i < 3; i++) _host.Step(0.11);
        Assert.True(kept.isCompleted);
        int called = 0;
        for (int i = 0; i < 5; i++) Timer.Register(0.1f, _ => called++);
        kept.Cancel();
        // The holder has a plain reference, not a handle. Had the finished timer been given to one
        // of the five new registrations, Cancel or Free would silence it and the count would be 4.
        Timer.Free(kept);
        for (int i = 0; i < 3; i++) _host.Step(0.11);
        Assert.Equal(5, called);

        EngineObject.DestroyImmediate(owner.gameObject);
        owner.AttachTimer(0.1f, _ => called++);
        for (int i = 0; i < 3; i++) _host.Step(0.11);
        Assert.Equal(5, called);
    }

    [Fact]
    public void A_timer_that_is_freed_while_it_runs_ends_and_serves_one_other_only()
    {
        int called = 0;
        HandleRef<Timer> freed = Timer.Register(0.1f, _ => called++);
        Timer running = freed.refvalue!;
        Timer.Free(running);
        // A second Free must not put the timer into the pool twice, or two later registrations
        // would share one object. The set below proves nine different timers, and a count of 9
        // that the freed one did not fire.
        Timer.Free(running);
        Assert.Null(freed.refvalue);
        for (int i = 0; i < 3; i++) _host.Step(0.11);
        var next = new HashSet<Timer?>();
        for (int i = 0; i < 9; i++) next.Add(Timer.Register(0.1f, _ => called++).refvalue);
        for (int i = 0; i < 3; i++) _host.Step(0.11);
        Assert.Equal((9, 9), (next.Count, called));
    }

    sealed class Clock : ITime
    {
        internal bool Fails;
        /// <summary>
        /// Each reading moves the clock on by 1, unscaledTime included, so a few frames come
        /// nowhere near the 100 of the standing timer.
        /// </summary>
        public float time => Fails ? throw new InvalidOperationException("no time") : ++Now;
        internal float Now;
        public float timeScale => 1;
        public float deltaTime => 1;
        public float fixedDeltaTime => 1;
        public float unscaledTime => time;
    }

    [Fact]
    public void A_clock_that_fails_stands_still_and_stops_no_other_timer()
    {
        int called = 0, late = 0;
        var clock = new Clock();
        HandleRef<Timer> standing = Timer.Register(100, _ => late++, timeAPI: clock);
        Timer.Register(0.1f, _ => called++);
        clock.Fails = true;
        using var log = new LogNotes();
        for (int i = 0; i < 3; i++) _host.Step(0.11);
        Timer.PauseAllRegisteredTimers();
        Timer.ResumeAllRegisteredTimers();
        // Three frames plus a pause and a resume met the failing clock, yet just one error is
        // logged.
        Assert.Equal((1, 0, 1), (called, late, log.TakeErrors().Length));
        (clock.Fails, clock.Now) = (false, 200);
        // The clock works again and reads past 200, so the timer's 100 are over at once.
        _host.Step(0.11);
        Assert.Equal(1, late);
    }

    [Fact]
    public void A_callback_decides_whether_there_is_another_round()
    {
        var rounds = new List<float>();
        Timer.Register(0.1f, timer =>
        {
            rounds.Add(timer.GetTimeElapsed());
            // The timer was registered without a loop; the flag is read after the callback, so it
            // runs again after rounds 1 and 2 and ends after the third. The elapsed time is held
            // at 0.1 although a frame lasts 0.11.
            timer.isLooped = rounds.Count < 3;
        });
        for (int i = 0; i < 6; i++) _host.Step(0.11);
        Assert.Equal([0.1f, 0.1f, 0.1f], rounds);
    }

    [Fact]
    public void A_handle_does_not_reach_the_next_use_of_its_timer()
    {
        HandleRef<Timer> first = Timer.Register(0.1f, null);
        Timer recycled = first.refvalue!;
        _host.Step(0.11);
        // The first frame fires the timer, the second returns it to the pool, from where the next
        // Register takes it.
        _host.Step(0.11);
        HandleRef<Timer> second = Timer.Register(0.1f, null);
        Assert.Same(recycled, second.refvalue);
        Assert.Null(first.refvalue);
        _host.Step(0.11);
    }

    /// <summary>Two that are done go back to the pool in the frame in which the third one's callback runs.</summary>
    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void A_callback_that_stops_all_timers_does_not_stop_those_to_come(bool cancels)
    {
        int called = 0;
        Timer.Register(0.1f, null);
        Timer.Register(0.1f, null);
        // Due at 0.15, this runs in the second frame, at 0.22. If stopping all also hit the timers
        // just pooled, the three registered later would start out cancelled or paused and not
        // fire.
        Timer.Register(0.15f, _ =>
        {
            if (cancels) Timer.CancelAllRegisteredTimers();
            else Timer.PauseAllRegisteredTimers();
        });
        for (int i = 0; i < 3; i++) _host.Step(0.11);
        for (int i = 0; i < 3; i++) Timer.Register(0.1f, _ => called++);
        for (int i = 0; i < 3; i++) _host.Step(0.11);
        Assert.Equal(3, called);
    }
}
