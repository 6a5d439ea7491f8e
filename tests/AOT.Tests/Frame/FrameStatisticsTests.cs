using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Tests.Frame;

public class FrameStatisticsTests
{
    readonly HeadlessHost _host = TestHost.Get();

    static float Begin()
    {
        float now = Time.realtimeSinceStartup + 1;
        GamePlayerLoop.ResetStatistics(now - 1 / 60f, 1 / 60f);
        return now;
    }

    [Fact]
    public void Long_term_windows_double_up_to_300_frames()
    {
        float now = Begin();
        var lengths = new List<int>();
        int count = 0;
        GamePlayerLoop.PostSyncLongTermFPS();
        GamePlayerLoop.UpdateFrameTime(now, 1, 60);
        float last = GamePlayerLoop.longTermFPS;
        for (int frame = 0; frame < 1100; frame++)
        {
            // Ever faster frames, so that each closed window shows.
            now += 0.01f - frame * 0.000005f;
            GamePlayerLoop.UpdateFrameTime(now, 0.01f, 60);
            count++;
            if (GamePlayerLoop.longTermFPS == last) continue;
            (last, count) = (GamePlayerLoop.longTermFPS, lengths.Count < 99 ? Note(lengths, count) : 0);
        }
        Assert.Equal([2, 4, 8, 16, 32, 64, 128, 256, 300], lengths);

        static int Note(List<int> lengths, int count)
        {
            lengths.Add(count);
            return 0;
        }
    }

    [Fact]
    public void A_clock_that_stands_still_leaves_the_rate_alone()
    {
        float now = Begin();
        GamePlayerLoop.PostSyncLongTermFPS();
        GamePlayerLoop.UpdateFrameTime(now, 1, 60);
        GamePlayerLoop.PostSyncLongTermFPS();
        GamePlayerLoop.UpdateFrameTime(now, 0, 60);
        Assert.True(float.IsFinite(GamePlayerLoop.longTermFPS));
    }

    [Fact]
    public void Short_term_rate_far_below_the_usual_one_lowers_the_level_after_a_second()
    {
        float now = Begin();
        for (int i = 0; i < 400; i++) GamePlayerLoop.UpdateFrameTime(now += 1 / 60f, 1 / 60f, 60);
        Assert.Equal(3, GamePlayerLoop.shortTerm_PerformanceFPS_Level);
        Assert.Equal(60, GamePlayerLoop.shortTermFPS, 0.01f);
        for (int i = 0; i < 60; i++) GamePlayerLoop.UpdateFrameTime(now += 1 / 30f, 1 / 30f, 60);
        Assert.True(GamePlayerLoop.shortTerm_PerformanceFPS_Level < 3);
    }

    [Fact]
    public void Budget_is_what_the_frame_has_left()
    {
        EngineUtils.SetGlobalPreUpdateRegister(PreUpdateProxy.GetRegs());
        EngineUtils.SetGlobalLateUpdateRegister(LateUpdateProxy.GetRegs());
        for (int i = 0; i < 60; i++)
        {
            FrameTimeStat.GetBudgetRemainMS();
            _host.Step(1 / 60.0);
        }
        Assert.InRange(FrameTimeStat.GetBudgetRemainMS(), 0, 17);
    }
}
