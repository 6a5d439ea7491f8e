/*
 * Steps the headless host and checks the times of a frame and the order of what runs in it. Time,
 * PlayerLoop and Camera.onPreCull are static, so tests that change them put them back.
 */
using System;
using System.Collections.Generic;

namespace Engine.Tests;

public class FrameTests
{
    [Fact]
    public void A_long_frame_is_capped_for_the_game_but_not_unscaled()
    {
        var host = TestHost.Get();
        double before = Time.fixedTimeAsDouble;

        host.Step(2);

        Assert.Equal(2, Time.unscaledDeltaTime, 1e-6f);
        Assert.Equal(1f / 3, Time.deltaTime, 1e-6f);
        // The capped third of a second holds 16 or 17 fixed steps, depending on the time left over
        // from earlier frames. The full two seconds would give about six times as many.
        Assert.InRange((Time.fixedTimeAsDouble - before) / Time.fixedDeltaTime, 15.9, 17.1);
    }

    [Fact]
    public void A_frame_ends_at_any_time_scale()
    {
        Time.timeScale = float.PositiveInfinity;
        TestHost.Get().Step(0.01);
        Time.timeScale = 1;
        // The frame of 0.01 seconds counts as 1, as with a scale of 100, so an infinite scale
        // still gives a finite time.
        Assert.Equal(1, Time.deltaTime, 1e-4f);
    }

    [Fact]
    public void Systems_can_be_inserted_into_the_frame()
    {
        var host = TestHost.Get();
        var log = new List<string>();
        var loop = PlayerLoop.Get();
        // The frame number is read when the system runs, and matches the one read after the step.
        // Nothing inserted takes effect before PlayerLoop.Set.
        Insert(ref loop.subSystems![0], 1, () => log.Add("begin " + Time.frameCount));
        Insert(ref loop.subSystems![5], 6, () => log.Add("end"));
        PlayerLoop.Set(loop);
        var camera = new GameObject("camera").AddComponent<Camera>();
        Action<Camera> draw = _ => log.Add("camera");
        Camera.onPreCull += draw;
        try
        {
            MainThread.Post(() => log.Add("posted"));
            host.Step(0.1);
            Assert.Equal(["begin " + Time.frameCount, "posted", "camera", "end"], log);
        }
        finally
        {
            Camera.onPreCull -= draw;
            EngineObject.DestroyImmediate(camera.gameObject);
            PlayerLoop.Set(PlayerLoop.GetDefault());
        }

        // Puts a new array, with the system at the index, into the parent itself; that is why the
        // parent is passed by ref.
        static void Insert(ref PlayerLoopSystem parent, int index, Action update) =>
            parent.subSystems = [.. parent.subSystems![..index], new(typeof(FrameTests), update), .. parent.subSystems![index..]];
    }
}
