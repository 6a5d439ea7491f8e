/*
 * Works out what one impulse does to a listener: an envelope gives its strength over time,
 * distance weakens and delays it, and a signal source supplies the movement. GetDecayedSignal
 * turns the manager's clock into the impulse's own time, and GetSignalAt scales the signal for
 * that time and may turn it. The manager tests Expired before it samples an event and clears the
 * ones that are over. AddImpulseEvent sets the start time, on the same clock that is read here.
 */
using System;
using Engine;

namespace Morvek.Modules.MotionImpulse;

partial class MotionImpulseManager
{
    /// <summary>A shake on its way through the world.</summary>
    public sealed class ImpulseEvent
    {
        public enum DissipationMode { LinearDecay = 0, SoftDecay = 1, ExponentialDecay = 2 }
        public enum DirectionMode { Fixed = 0, RotateTowardSource = 1 }

        public float m_StartTime;
        public EnvelopeDefinition m_Envelope;
        public ISignalSource6D? m_SignalSource;
        public Vector3 m_Position;
        public float m_Radius;
        public DirectionMode m_DirectionMode;
        public bool m_DirectionDecay;
        public int m_Channel;
        public DissipationMode m_DissipationMode;
        public float m_DissipationDistance;
        public float m_PropagationSpeed;

        /// <summary>Over everywhere: its end has passed the farthest place that it can reach.</summary>
        public bool Expired =>
            m_Envelope.Duration > 0
            && m_StartTime + m_Envelope.Duration <= Instance.CurrentTime - TravelTime(m_Radius + m_DissipationDistance);

        /// <summary>
        /// A speed below 1 counts as 1, so a speed of 0 still gives a finite delay.
        /// </summary>
        float TravelTime(float distance) => distance / Math.Max(1, m_PropagationSpeed);

        public void Cancel(float time, bool forceNoDecay)
        {
            // While this is set, Duration is -1 and the event neither fades nor expires.
            m_Envelope.m_HoldForever = false;
            m_Envelope.ChangeStopTime(Math.Max(0, time - m_StartTime), forceNoDecay);
        }

        /// <summary>The strength that is left at this distance, 0 to 1.</summary>
        public float DistanceDecay(float distance)
        {
            float radius = Math.Max(m_Radius, 0), beyond = distance - radius;
            if (distance < radius) return 1;
            // Also catches a dissipation distance of 0, so nothing below divides by it. With
            // radius 10 and distance 15, a dissipation distance of 20 leaves 0.75 in linear mode
            // and about 0.85 in soft mode.
            if (beyond >= m_DissipationDistance) return 0;
            return m_DissipationMode switch
            {
                DissipationMode.SoftDecay => 0.5f * (1 + MathF.Cos(MathF.PI * beyond / m_DissipationDistance)),
                DissipationMode.ExponentialDecay => 1 - Damper.Damp(1, m_DissipationDistance, beyond),
                _ => Math.Clamp(1 - beyond / m_DissipationDistance, 0, 1),
            };
        }

        /// <summary>False when nothing of it is felt there now.</summary>
        /// <param name="use2D">The distance is measured in x and y only.</param>
        public bool GetDecayedSignal(Vector3 listenerPosition, bool use2D, out Vector3 pos, out Quaternion rot)
        {
            Vector3 way = listenerPosition - m_Position;
            // The time is negative until the shake arrives, and the envelope gives 0 for that: at
            // speed 10, a place 30 away feels nothing for the first 3 seconds.
            float distance = DistanceOf(way, use2D), time = Instance.CurrentTime - m_StartTime - TravelTime(distance);
            return GetSignalAt(way, distance, time, m_Envelope.GetValueAt(time), out pos, out rot);
        }

        public static float DistanceOf(Vector3 way, bool use2D) => use2D ? new Vector3(way.x, way.y).magnitude : way.magnitude;

        /// <summary>For whoever has a time and a strength of its own. False when nothing is felt at this distance.</summary>
        /// <param name="way">From the impulse to the place.</param>
        public bool GetSignalAt(Vector3 way, float distance, float time, float strength, out Vector3 pos, out Quaternion rot)
        {
            (pos, rot) = (Vector3.zero, Quaternion.identity);
            strength *= DistanceDecay(distance);
            if (m_SignalSource == null || strength == 0) return false;
            m_SignalSource.GetSignal(time, out pos, out rot);
            pos *= strength;
            // Curves and callers may give a strength above 1; unclamped, the rotation then grows
            // past the signal's own, as the position does.
            rot = Quaternion.SlerpUnclamped(Quaternion.identity, rot, strength);
            if (m_DirectionMode == DirectionMode.RotateTowardSource && distance > Damper.Epsilon) pos = Direction(way, distance) * pos;
            return true;
        }

        Quaternion Direction(Vector3 way, float distance)
        {
            Quaternion turn = Quaternion.FromToRotation(Vector3.up, way);
            if (!m_DirectionDecay || m_Radius <= Damper.Epsilon) return turn;
            // 1 at the centre, where the signal keeps its own direction, and 0 from the radius on,
            // where it is turned fully; halfway it is about 0.71.
            float near = MathF.Cos(Math.Clamp(distance / m_Radius, 0, 1) * MathF.PI / 2);
            return Quaternion.Slerp(turn, Quaternion.identity, near);
        }

        public void Clear()
        {
            m_Envelope.Clear();
            m_SignalSource = null;
            (m_StartTime, m_Position, m_Radius, m_Channel) = (0, Vector3.zero, 0, 0);
            (m_DissipationDistance, m_DissipationMode) = (100, DissipationMode.ExponentialDecay);
        }
    }
}
