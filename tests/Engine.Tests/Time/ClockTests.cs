/*
 * Checks how a clock derives its time from the game's and from the clocks above it. The tests step
 * the shared headless host by a stated number of seconds and compare what a clock has gained, or
 * read the scale it ends up with. Time.timeScale and the scene clock outlive a test, so they are
 * set back to 1.
 */
using System;
using System.Collections.Generic;
using System.Linq;

namespace Engine.Tests;

public class ClockTests
{
    readonly HeadlessHost _host = TestHost.Get();

    [Fact]
    public void Clocks_follow_those_above_them()
    {
        using var stage = new Stage();
        GlobalClock scene = Timekeeper.instance.Clock("Scene")!;
        var clock = stage.Add<LocalClock>();
        (clock.parent, clock.localTimeScale, scene.localTimeScale) = (scene, 0.5f, 0.5f);
        // The scales multiply to 0.5 × 0.5 = 0.25, so 0.2 seconds of the game become 0.05.
        _host.Step(0.2);
        Assert.Equal((0.25f, 0.05f), (clock.timeScale, MathF.Round(clock.time, 4)));
        scene.localTimeScale = 1;

        // In a circle none would ever have a time.
        scene.parent = clock;
        Assert.Null(scene.parent);
    }

    sealed class Steps : Behaviour
    {
        /// <summary>
        /// Has to be set before the first step, since FixedUpdate reads it unchecked.
        /// </summary>
        internal Clock Clock = null!;
        internal bool Pauses;
        internal readonly List<(double Passed, float Delta)> Seen = [];
        internal double Start;

        void FixedUpdate()
        {
            Seen.Add((Time.unscaledTimeAsDouble - Start, Clock.deltaTime));
            if (Pauses) Time.timeScale = 0;
        }
    }

    /// <summary>
    /// A frame of 2 seconds counts as only a third of one; 0.3 seconds at a tenth give 0.03; and
    /// 0.2 at a half give the full 0.1 although the game is paused during that frame.
    /// </summary>
    [Theory]
    [InlineData(1, 2, false, 1 / 3f)]
    [InlineData(0.1f, 0.3f, false, 0.03f)]
    [InlineData(0.5f, 0.2f, true, 0.1f)]
    public void A_clock_goes_with_the_game_in_slow_motion_long_frames_and_pauses(float scale, float seconds, bool pauses, float expected)
    {
        using var stage = new Stage();
        var steps = stage.Add<Steps>();
        LocalClock above = stage.Add<LocalClock>(), clock = stage.Add<LocalClock>();
        (clock.parent, steps.Clock, steps.Pauses) = (above, clock, pauses);
        Time.timeScale = scale;
        _host.Step(0.2);
        // In the pausing case the step above may have left the scale at 0, so the records are
        // dropped and the scale is set again before the measured frame.
        steps.Seen.Clear();
        (steps.Start, float before, Time.timeScale) = (Time.unscaledTimeAsDouble, clock.time, scale);
        _host.Step(seconds);
        Time.timeScale = 1;
        Assert.Equal(expected, clock.time - before, 0.0001f);
        Assert.NotEmpty(steps.Seen);
        // Each step lies in this frame, after the one before, and is as long for a clock as for the game.
        Assert.Equal(steps.Seen.OrderBy(static step => step.Passed), steps.Seen);
        Assert.All(steps.Seen, step => Assert.Equal((true, Time.fixedDeltaTime), (step.Passed >= 0 && step.Passed <= seconds + 1e-6, step.Delta)));
        Assert.Equal(Time.fixedDeltaTime, clock.fixedDeltaTime);
    }

    [Fact]
    public void Clocks_that_a_scene_puts_in_a_circle_still_have_a_time()
    {
        ObjectDocument document = ObjectDocument.Parse("""
            {"objects": [{"name": "A", "components": [
              {"id": 1, "type": "Engine.LocalClock, Engine", "f": {"parent": {"o": 2}}},
              {"id": 2, "type": "Engine.LocalClock, Engine", "f": {"parent": {"o": 3}, "localTimeScale": 0.5}},
              {"id": 3, "type": "Engine.LocalClock, Engine", "f": {"parent": {"o": 2}}}]}]}
            """u8.ToArray(), "clocks.prefab");
        GameObject clocks = document.CreateTemplate();
        document.Fill(null);
        // Clocks 1 and 2 run at their own scales, as if without a parent, while clock 3 still gets
        // 1 × 0.5 from clock 2.
        Assert.Equal([1, 0.5f, 0.5f], clocks.GetComponents<Clock>().Select(clock => clock.timeScale));
    }
}
