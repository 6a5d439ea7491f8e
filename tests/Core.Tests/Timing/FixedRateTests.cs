/*
 * Checks when the update rate controllers let a fixed step run and which time that step sees.
 * StepsOf puts a controller, wrapped in a Recorder, into a proxy and steps the host once for each
 * given frame length. The Recorder notes the time of each step, and the tests compare these notes
 * frame by frame.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Base;

namespace Morvek.Tests.Timing;

public sealed class FixedRateTests : IDisposable
{
    readonly TestObjects _objects = new();
    readonly float _longestDelta = Time.maximumDeltaTime;

    public void Dispose()
    {
        // The limit is static and StepsOf changes it, so the value read at construction is put
        // back for other tests.
        Time.maximumDeltaTime = _longestDelta;
        _objects.Dispose();
    }

    [Fact]
    public void One_step_a_frame_however_long_it_took() =>
        Assert.Equal(["0", "0.02", "0.04"], StepsOf(new UpdateRateUtils.SimpleFixedUpdateRateController(0.02f), 0.1, 0.001, 0.3));

    /// <summary>
    /// The frames last 0.103 seconds in all, so the steps end at 0.1. The first frame runs just the
    /// step at 0; after it, two steps of 0.02 fit into the 0.05 that a frame may make good.
    /// </summary>
    [Fact]
    public void Steps_catch_up_with_a_long_frame_little_by_little() =>
        Assert.Equal(["0", "0.02 0.04", "0.06 0.08", "0.1"], StepsOf(new UpdateRateUtils.CatchUpFixedUpdateRateController(0.02f), 0.1, 0.001, 0.001, 0.001));

    [Fact]
    public void Steps_as_long_as_the_time_that_passed_begin_at_once()
    {
        var controller = new UpdateRateUtils.VariableUpdateRateController(0, true);
        // One, or some more where the machine is busy: the steps themselves take time.
        Assert.NotEqual("", StepsOf(controller, 0.01)[0]);
        Assert.InRange(controller.timestep, 0.001f, 5);
    }

    [Theory]
    [InlineData(0, 0.0001f)]
    [InlineData(20, 10)]
    [InlineData(float.NaN, 0.02f)]
    public void A_time_step_stays_within_reason(float given, float expected)
    {
        IUpdateRateController controller = new UpdateRateUtils.CatchUpFixedUpdateRateController(given);
        Assert.Equal(expected, controller.timestep);
        controller.timestep = given;
        Assert.Equal(expected, controller.timestep);
    }

    /// <summary>The times that the steps of each frame see.</summary>
    string[] StepsOf(IUpdateRateController controller, params double[] frames)
    {
        var proxy = _objects.Add<FixedRateUpdateProxy>();
        var recorder = new Recorder(controller);
        proxy.updateRateController = recorder;
        return [.. frames.Select(seconds =>
        {
            recorder.Times.Clear();
            _objects.Host.Step(seconds);
            // The frame itself may take long; only what it makes good again is limited.
            Time.maximumDeltaTime = 0.05f;
            return string.Join(' ', recorder.Times);
        })];
    }

    sealed class Recorder(IUpdateRateController inner) : IUpdateRateController
    {
        internal readonly List<double> Times = [];

        public float timestep
        {
            get => inner.timestep;
            set => inner.timestep = value;
        }

        public bool ShouldUpdate(FixedRateUpdateProxy group)
        {
            bool isStep = inner.ShouldUpdate(group);
            // One frame can ask several times, and each yes is a step. The time is read after the
            // inner controller has answered, and rounding turns the float 0.02 back into a plain
            // 0.02.
            if (isStep) Times.Add(Math.Round(group.timeStack.current.ElapsedTime, 4));
            return isStep;
        }
    }
}
