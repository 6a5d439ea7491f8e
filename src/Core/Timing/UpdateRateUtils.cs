/*
 * Provides controllers that decide how many simulation steps a frame makes and what time each step
 * sees. FixedRateUpdateProxy calls ShouldUpdate in a loop: a true answer usually leaves the step's
 * time pushed on the group's stack, and the following call pops it. _didPushTime carries that fact
 * between calls, so the loop must go on until the answer is false, and a controller must not be
 * shared between groups.
 */
using System;
using System.Diagnostics;
using Engine;

namespace Morvek.Base;

public static class UpdateRateUtils
{
    /// <summary>
    /// A timestep of zero or less is raised to this bound; with a step of zero the catch-up
    /// controller would never get nearer its target and would answer true without end.
    /// </summary>
    public const float MinFixedDeltaTime = 0.0001f;
    public const float MaxFixedDeltaTime = 10;

    /// <summary>One step a frame, however long it took.</summary>
    public sealed class SimpleFixedUpdateRateController(float fixedDeltaTime) : IUpdateRateController
    {
        float _fixedTimestep = Clamp(fixedDeltaTime);
        double _lastFixedUpdateTime;
        bool _didPushTime;

        public float timestep
        {
            get => _fixedTimestep;
            set => _fixedTimestep = Clamp(value);
        }

        public bool ShouldUpdate(FixedRateUpdateProxy group)
        {
            // The second call of a frame lands here, takes the time of the finished step off the
            // stack and ends the loop.
            if (_didPushTime)
            {
                group.timeStack.PopTime();
                return _didPushTime = false;
            }
            var time = new TimeData { ElapsedTime = _lastFixedUpdateTime, DeltaTime = _fixedTimestep };
            group.timeStack.PushTime(ref time);
            // Advanced only after the push, so the first step sees time 0 and the next one sees
            // one timestep.
            _lastFixedUpdateTime += _fixedTimestep;
            return _didPushTime = true;
        }
    }

    /// <summary>As many steps as the time of the frame asks for, but never more in one frame than its longest delta allows.</summary>
    public sealed class CatchUpFixedUpdateRateController(float fixedDeltaTime) : IUpdateRateController
    {
        float _fixedTimestep = Clamp(fixedDeltaTime);
        double _lastFixedUpdateTime;
        long _fixedUpdateCount;
        bool _didPushTime;
        double _maxFinalElapsedTime;

        public float timestep
        {
            get => _fixedTimestep;
            set => _fixedTimestep = Clamp(value);
        }

        public bool ShouldUpdate(FixedRateUpdateProxy group)
        {
            // The pop must come before the target is computed, since that reads the base time from
            // the stack. The limit is set once a frame, on the first call, and is at least one
            // timestep, as a longer step could otherwise never become due.
            if (_didPushTime) group.timeStack.PopTime();
            else _maxFinalElapsedTime = _lastFixedUpdateTime + Math.Max(Time.maximumDeltaTime, _fixedTimestep);
            double target = Math.Min(_maxFinalElapsedTime, group.timeStack.current.ElapsedTime);
            // The first step happens at time 0.
            if (_fixedUpdateCount != 0)
            {
                // With a step of 0.02, a last step at 1.00 and a base time of 1.05, steps run at
                // 1.02 and 1.04; the remaining 0.01 waits for a later frame. Time cut off by the
                // limit is likewise kept and caught up later.
                if (target - _lastFixedUpdateTime < _fixedTimestep) return _didPushTime = false;
                _lastFixedUpdateTime += _fixedTimestep;
            }
            _fixedUpdateCount++;
            var time = new TimeData { ElapsedTime = _lastFixedUpdateTime, DeltaTime = _fixedTimestep };
            group.timeStack.PushTime(ref time);
            return _didPushTime = true;
        }
    }

    /// <summary>At most one step a frame, as long as the time that really passed, and never shorter than the rate.</summary>
    public sealed class VariableUpdateRateController : IUpdateRateController
    {
        const uint MinUpdateRateMS = 1;

        readonly bool _shouldPushToWorld;
        readonly long _updateRate;
        long _previousTimestamp = Stopwatch.GetTimestamp();
        double _elapsedTime;
        bool _didPushTime;
        long _tickCount;

        public VariableUpdateRateController(uint updateRateInMS, bool pushToWorld)
        {
            _shouldPushToWorld = pushToWorld;
            // Converts milliseconds to Stopwatch ticks: at 10,000,000 ticks a second, 5 ms are
            // 50,000. A rate of 0 counts as 1 ms.
            _updateRate = (long)(Stopwatch.Frequency / 1000f * Math.Max(updateRateInMS, MinUpdateRateMS));
            // Starting with a full count makes the first call step at once.
            _tickCount = _updateRate;
        }

        public float timestep { get; set; }

        public bool ShouldUpdate(FixedRateUpdateProxy group)
        {
            long now = Stopwatch.GetTimestamp();
            _tickCount += now - _previousTimestamp;
            _previousTimestamp = now;
            if (_didPushTime) group.timeStack.PopTime();
            _didPushTime = false;
            if (_tickCount < _updateRate) return false;
            // The whole measured time becomes one step, so 25 ms at a rate of 10 ms give a single
            // step of 0.025. This overwrites whatever was set from outside.
            timestep = _tickCount / (float)Stopwatch.Frequency;
            _tickCount = 0;
            // Without a push _didPushTime stays false, so the next call pops nothing.
            if (!_shouldPushToWorld) return true;
            _elapsedTime += timestep;
            var time = new TimeData { ElapsedTime = _elapsedTime, DeltaTime = timestep };
            group.timeStack.PushTime(ref time);
            return _didPushTime = true;
        }
    }

    /// <summary>What is no number would make steps without end.</summary>
    static float Clamp(float timestep) => float.IsNaN(timestep) ? Time.fixedDeltaTime : Math.Clamp(timestep, MinFixedDeltaTime, MaxFixedDeltaTime);
}
