using System;
using System.Diagnostics;
using Engine;

namespace Morvek.Base;

public static class UpdateRateUtils
{
    public const float MinFixedDeltaTime = 0.0001f;
    public const float MaxFixedDeltaTime = 10;

    /// <summary>One step a frame, however long it took.</summary>
    public sealed class SimpleFixedUpdateRateController(float fixedDeltaTime) : IUpdateRateController
    {
        float m_fixedTimestep = Clamp(fixedDeltaTime);
        double m_lastFixedUpdateTime;
        bool m_didPushTime;

        public float timestep
        {
            get => m_fixedTimestep;
            set => m_fixedTimestep = Clamp(value);
        }

        public bool ShouldUpdate(FixedRateUpdateProxy group)
        {
            if (m_didPushTime)
            {
                group.timeStack.PopTime();
                return m_didPushTime = false;
            }
            var time = new TimeData { ElapsedTime = m_lastFixedUpdateTime, DeltaTime = m_fixedTimestep };
            group.timeStack.PushTime(ref time);
            m_lastFixedUpdateTime += m_fixedTimestep;
            return m_didPushTime = true;
        }
    }

    /// <summary>As many steps as the time of the frame asks for, but never more in one frame than its longest delta allows.</summary>
    public sealed class CatchUpFixedUpdateRateController(float fixedDeltaTime) : IUpdateRateController
    {
        float m_fixedTimestep = Clamp(fixedDeltaTime);
        double m_lastFixedUpdateTime;
        long m_fixedUpdateCount;
        bool m_didPushTime;
        double m_maxFinalElapsedTime;

        public float timestep
        {
            get => m_fixedTimestep;
            set => m_fixedTimestep = Clamp(value);
        }

        public bool ShouldUpdate(FixedRateUpdateProxy group)
        {
            if (m_didPushTime) group.timeStack.PopTime();
            else m_maxFinalElapsedTime = m_lastFixedUpdateTime + Math.Max(Time.maximumDeltaTime, m_fixedTimestep);
            double target = Math.Min(m_maxFinalElapsedTime, group.timeStack.current.ElapsedTime);
            // The first step happens at time 0.
            if (m_fixedUpdateCount != 0)
            {
                if (target - m_lastFixedUpdateTime < m_fixedTimestep) return m_didPushTime = false;
                m_lastFixedUpdateTime += m_fixedTimestep;
            }
            m_fixedUpdateCount++;
            var time = new TimeData { ElapsedTime = m_lastFixedUpdateTime, DeltaTime = m_fixedTimestep };
            group.timeStack.PushTime(ref time);
            return m_didPushTime = true;
        }
    }

    /// <summary>At most one step a frame, as long as the time that really passed, and never shorter than the rate.</summary>
    public sealed class VariableUpdateRateController : IUpdateRateController
    {
        const uint MinUpdateRateMS = 1;

        readonly bool m_shouldPushToWorld;
        readonly long m_updateRate;
        long m_previousTimestamp = Stopwatch.GetTimestamp();
        double m_elapsedTime;
        bool m_didPushTime;
        long m_tickCount;

        public VariableUpdateRateController(uint updateRateInMS, bool pushToWorld)
        {
            m_shouldPushToWorld = pushToWorld;
            m_updateRate = (long)(Stopwatch.Frequency / 1000f * Math.Max(updateRateInMS, MinUpdateRateMS));
            m_tickCount = m_updateRate;
        }

        public float timestep { get; set; }

        public bool ShouldUpdate(FixedRateUpdateProxy group)
        {
            long now = Stopwatch.GetTimestamp();
            m_tickCount += now - m_previousTimestamp;
            m_previousTimestamp = now;
            if (m_didPushTime) group.timeStack.PopTime();
            m_didPushTime = false;
            if (m_tickCount < m_updateRate) return false;
            timestep = m_tickCount / (float)Stopwatch.Frequency;
            m_tickCount = 0;
            if (!m_shouldPushToWorld) return true;
            m_elapsedTime += timestep;
            var time = new TimeData { ElapsedTime = m_elapsedTime, DeltaTime = timestep };
            group.timeStack.PushTime(ref time);
            return m_didPushTime = true;
        }
    }

    static float Clamp(float timestep) => Math.Clamp(timestep, MinFixedDeltaTime, MaxFixedDeltaTime);
}
