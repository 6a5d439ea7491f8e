/*
 * Feeds made-up frames into the statistics of GamePlayerLoop, CallsPerFrame and FrameTimeStat and
 * compares the rates, levels and budgets that come out. UpdateFrameTime takes the clock first and
 * the length of the frame second: the long-term rate follows the clock, the short-term one the
 * frame length, so a test can hold one still and vary the other. GamePlayerLoop is static, hence
 * the reset before and after each test.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Tests.Frame;

public sealed class FrameStatisticsTests : IDisposable
{
    readonly HeadlessHost _host = TestHost.Get();

    public FrameStatisticsTests() => Reset();

    public void Dispose() => Reset();

    static void Reset() => GamePlayerLoop.ResetStatistics(Time.realtimeSinceStartup, 1 / 60f);

    [Fact]
    public void Long_term_windows_double_up_to_300_frames()
    {
        float now = Time.realtimeSinceStartup;
        Assert.Equal([30, 60, 120, 240, 300, 300], LengthsOfWindows(1100, ref now));
        // Starts the windows over at a single frame, which then double: 1, 2, 4 and 8 close within
        // 15 of the 20 frames.
        GamePlayerLoop.PostSyncLongTermFPS();
        Assert.Equal([1, 2, 4, 8], LengthsOfWindows(20, ref now));
    }

    [Fact]
    public void After_a_change_of_scene_the_next_frame_alone_tells_the_rate()
    {
        float now = Time.realtimeSinceStartup;
        for (int i = 0; i < 70; i++) GamePlayerLoop.UpdateFrameTime(now += 1 / 60f, 1 / 60f, 60);
        GamePlayerLoop.PostSyncLongTermFPS();
        GamePlayerLoop.UpdateFrameTime(now += 1 / 20f, 1 / 20f, 60);
        Assert.Equal(20, GamePlayerLoop.longTermFPS, 0.1f);
    }

    /// <summary>
    /// Finds the length of each window by watching for a change of the long-term interval, which
    /// moves only when a window closes. The frame length stays at 0.01, so the change has to come
    /// from the clock.
    /// </summary>
    static List<int> LengthsOfWindows(int frames, ref float now)
    {
        var lengths = new List<int>();
        for (int frame = 0, count = 1; frame < frames; frame++, count++)
        {
            float last = GamePlayerLoop.longTermFrameInterval;
            // Ever faster frames, so that each closed window shows.
            now += 0.0166f - frame * 0.000005f;
            GamePlayerLoop.UpdateFrameTime(now, 0.01f, 60);
            if (GamePlayerLoop.longTermFrameInterval == last) continue;
            lengths.Add(count);
            // The loop raises it to 1 again for the first frame of the next window.
            count = 0;
        }
        return lengths;
    }

    [Fact]
    public void A_clock_that_stands_still_leaves_the_rate_alone()
    {
        float now = Time.realtimeSinceStartup + 1;
        GamePlayerLoop.PostSyncLongTermFPS();
        GamePlayerLoop.UpdateFrameTime(now, 1, 60);
        GamePlayerLoop.PostSyncLongTermFPS();
        // No time has passed since the last window closed, so a plain division would give an
        // infinite rate.
        GamePlayerLoop.UpdateFrameTime(now, 0, 60);
        Assert.True(float.IsFinite(GamePlayerLoop.longTermFPS));
    }

    [Theory]
    [InlineData(49, 3)]
    [InlineData(37, 2)]
    [InlineData(35, 1)]
    public void A_rate_far_below_the_usual_one_lowers_the_level_after_a_second(int fps, int level)
    {
        // On a clock that stands still the usual rate stays as it was.
        float now = Time.realtimeSinceStartup;
        for (int i = 0; i < 130; i++) GamePlayerLoop.UpdateFrameTime(now, 1 / 60f, 60);
        // One second of slow frames isn't enough to leave level 3.
        for (int i = 0; i < fps; i++) GamePlayerLoop.UpdateFrameTime(now, 1f / fps, 60);
        Assert.Equal(3, GamePlayerLoop.shortTerm_PerformanceFPS_Level);
        // After three more seconds the fast frames no longer count: the short-term rate is fps
        // itself, and its deviation is close to 0.
        for (int i = 0; i < 3 * fps; i++) GamePlayerLoop.UpdateFrameTime(now, 1f / fps, 60);
        Assert.Equal((level, fps), (GamePlayerLoop.shortTerm_PerformanceFPS_Level, (int)MathF.Round(GamePlayerLoop.shortTermFPS)));
        Assert.Equal(0, GamePlayerLoop.shortTermFrameIntervalSD, 0.1f);
    }

    [Fact]
    public void Calls_are_counted_over_windows_of_20_frames()
    {
        var calls = new CallsPerFrame(1000);
        // The argument is a running total, not the calls of one frame. Each frame adds 2, except
        // frame 7, which adds 22. The first 20 frames make 60 calls, so the average is 3 and the
        // most 22, and this still stands at frame 39. Frame 40 closes the second window with 40
        // calls, 2 per frame.
        for (int frame = 1; frame <= 39; frame++) calls.EndFrame(1000 + 2 * frame + (frame < 7 ? 0 : 20));
        Assert.Equal((3, 22), (calls.Average, calls.Most));
        calls.EndFrame(1100);
        Assert.Equal((2, 2), (calls.Average, calls.Most));
    }

    [Theory]
    [InlineData(60)]
    [InlineData(120)]
    public void Budget_is_what_a_sixtieth_of_a_second_has_left(int fps)
    {
        UpdateProxies.Install();
        const double EngineTime = 0.002, Spent = 0.006;
        var clock = (ManualClock)_host.Clock;
        int budget = FrameTimeStat.GetBudgetRemainMS();
        Action work = () =>
        {
            clock.Advance(Spent);
            budget = FrameTimeStat.GetBudgetRemainMS();
            // Fills the frame up to 1 / fps; the step adds the engine's 2 ms.
            clock.Advance(1.0 / fps - Spent - EngineTime);
        };
        EngineUtils.RegisterGlobalUpdate(work, 0);
        for (int i = 0; i < 120; i++) _host.Step(EngineTime);
        EngineUtils.UnregisterGlobalUpdate(work, 0);
        // 16.67 ms less 2 ms of engine time and 6 ms spent leaves 8.67 ms, given as 9. At 120
        // frames per second a frame has just 8.33 ms, yet the answer is the same.
        Assert.Equal(9, budget);
    }
}
