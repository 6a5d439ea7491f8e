using System;
using Engine;

namespace ZUVovadar;

partial class GOU_Shaker
{
    /// <summary>How a shake begins, stays and ends.</summary>
    public struct TimeEnvelope
    {
        public EaseType attackCurve, decayCurve;
        /// <summary>Seconds.</summary>
        public float attackTime, sustainTime, decayTime;
        /// <summary>A harder hit fades longer.</summary>
        public bool scaleWithImpact;

        public static TimeEnvelope Default => new()
        {
            attackCurve = EaseType.EaseInExpo, decayCurve = EaseType.EaseOutExpo, sustainTime = 0.2f, decayTime = 0.7f, scaleWithImpact = true,
        };

        public readonly float duration => attackTime + decayTime + sustainTime;

        public readonly TimeEnvelope ScaleWithImpact(Vector3 velocity) => ScaleWithImpact(velocity.magnitude);
        public readonly TimeEnvelope ScaleWithImpact(float magnitude) =>
            this with { decayTime = decayTime > 0 ? decayTime * MathF.Sqrt(magnitude) : decayTime };

        public void SetDurationWithRatioMode(float duration, float attactTimeRatio, float sustainTimeRatio, float decayTimeRatio)
        {
            float part = duration / (attactTimeRatio + sustainTimeRatio + decayTimeRatio);
            attackTime = MathF.Max(attactTimeRatio * part, 0);
            sustainTime = MathF.Max(sustainTimeRatio * part, 0);
            decayTime = MathF.Max(decayTimeRatio * part, 0);
            scaleWithImpact = false;
        }
    }
}
