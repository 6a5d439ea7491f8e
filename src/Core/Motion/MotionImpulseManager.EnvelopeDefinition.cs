using System;
using Engine;

namespace Morvek.Modules.MotionImpulse;

partial class MotionImpulseManager
{
    /// <summary>How strong an impulse is over its time: it rises, stays and fades.</summary>
    public struct EnvelopeDefinition
    {
        /// <summary>Over 0 to 1; without one the strength approaches its end quickly at first.</summary>
        public AnimationCurve? m_AttackShape;
        /// <inheritdoc cref="m_AttackShape"/>
        public AnimationCurve? m_DecayShape;
        public float m_AttackTime;
        public float m_SustainTime;
        public float m_DecayTime;
        /// <summary>A harder hit fades longer.</summary>
        public bool m_ScaleWithImpact;
        public bool m_HoldForever;

        public static EnvelopeDefinition Default() => new() { m_SustainTime = 0.2f, m_DecayTime = 0.7f, m_ScaleWithImpact = true };

        /// <summary>-1 without end.</summary>
        public readonly float Duration => m_HoldForever ? -1 : m_AttackTime + m_SustainTime + m_DecayTime;

        public readonly float GetValueAt(float offset)
        {
            if (!(offset >= 0)) return 0;
            if (offset < m_AttackTime && m_AttackTime > Damper.Epsilon)
            {
                return m_AttackShape is { length: >= 2 } rise ? rise.Evaluate(offset / m_AttackTime) : Damper.Damp(1, m_AttackTime, offset);
            }
            float fading = offset - m_AttackTime - m_SustainTime;
            if (m_HoldForever || fading < 0) return 1;
            if (m_DecayTime <= fading || m_DecayTime <= Damper.Epsilon) return 0;
            return m_DecayShape is { length: >= 2 } fall ? fall.Evaluate(fading / m_DecayTime) : 1 - Damper.Damp(1, m_DecayTime, fading);
        }

        /// <summary>Begins to fade at this time, or ends there.</summary>
        public void ChangeStopTime(float offset, bool forceNoDecay)
        {
            offset = Math.Max(offset, 0);
            if (offset < m_AttackTime) m_AttackTime = 0;
            m_SustainTime = offset - m_AttackTime;
            if (forceNoDecay) m_DecayTime = 0;
        }

        public void Clear()
        {
            (m_AttackShape, m_DecayShape) = (null, null);
            (m_AttackTime, m_SustainTime, m_DecayTime) = (0, 0, 0);
        }

        public void Validate() =>
            (m_AttackTime, m_SustainTime, m_DecayTime) = (Math.Max(0, m_AttackTime), Math.Max(0, m_SustainTime), Math.Max(0, m_DecayTime));
    }
}
