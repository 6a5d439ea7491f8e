using System;
using System.Collections.Generic;
using Engine;

namespace Morvek.Modules.MotionImpulse;

/// <summary>All impulses that are on their way, and what they add up to at a place.</summary>
public sealed class MotionImpulseManager
{
    static MotionImpulseManager? s_instance;

    /// <summary>Events that are over, and that nobody else holds.</summary>
    readonly List<ImpulseEvent> _expiredEvents = [];
    readonly List<ImpulseEvent> _activeEvents = [];

    MotionImpulseManager() { }

    public static MotionImpulseManager Instance => s_instance ??= new MotionImpulseManager();

    /// <summary>Impulses run on while the game's time is slow or stands still.</summary>
    public bool IgnoreTimeScale { get; set; }

    public float CurrentTime => IgnoreTimeScale ? Time.realtimeSinceStartup : MotionImpulseCore.CurrentTime;

    /// <summary>Drops all impulses.</summary>
    public static void InitializeModule() => s_instance?.Clear(-1);

    public ImpulseEvent NewImpulseEvent()
    {
        if (_expiredEvents.Count == 0) return new ImpulseEvent();
        ImpulseEvent recycled = _expiredEvents[^1];
        _expiredEvents.RemoveAt(_expiredEvents.Count - 1);
        recycled.IsOurs = false;
        return recycled;
    }

    /// <summary>The impulse starts now.</summary>
    public void AddImpulseEvent(ImpulseEvent e)
    {
        // Removes impulses that are over, in case there is no listener that does.
        for (int i = _activeEvents.Count - 1; i >= 0; i--) RemoveIfExpired(i);
        e.m_StartTime = CurrentTime;
        _activeEvents.Add(e);
    }

    /// <summary>False when no impulse of these channels is felt there now.</summary>
    public bool GetImpulseAt(Vector3 listenerLocation, bool distance2D, int channelMask, out Vector3 pos, out Quaternion rot)
    {
        (pos, rot) = (Vector3.zero, Quaternion.identity);
        bool isFelt = false;
        for (int i = _activeEvents.Count - 1; i >= 0; i--)
        {
            if (RemoveIfExpired(i)) continue;
            ImpulseEvent e = _activeEvents[i];
            if ((e.m_Channel & channelMask) == 0 || !e.GetDecayedSignal(listenerLocation, distance2D, out Vector3 offset, out Quaternion turn)) continue;
            isFelt = true;
            pos += offset;
            rot *= turn;
        }
        return isFelt;
    }

    bool RemoveIfExpired(int index)
    {
        ImpulseEvent e = _activeEvents[index];
        if (!e.Expired) return false;
        _activeEvents.RemoveAt(index);
        e.Clear();
        if (e.IsOurs) _expiredEvents.Add(e);
        return true;
    }

    /// <summary>Drops the impulses that share a channel with the mask.</summary>
    public void Clear(int channelMask)
    {
        for (int i = _activeEvents.Count - 1; i >= 0; i--)
        {
            ImpulseEvent e = _activeEvents[i];
            if (channelMask != -1 && (e.m_Channel & channelMask) == 0) continue;
            _activeEvents.RemoveAt(i);
            if (channelMask == -1) e.Clear();
        }
    }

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

        /// <summary>Nobody has got the event, and so nobody can cancel its next use.</summary>
        internal bool IsOurs;

        /// <summary>Whether the impulse is over everywhere: its end has passed the farthest place that it can reach.</summary>
        public bool Expired =>
            m_Envelope.Duration > 0
            && m_StartTime + m_Envelope.Duration <= Instance.CurrentTime - TravelTime(m_Radius + m_DissipationDistance);

        float TravelTime(float distance) => distance / Math.Max(1, m_PropagationSpeed);

        public void Cancel(float time, bool forceNoDecay)
        {
            m_Envelope.m_HoldForever = false;
            m_Envelope.ChangeStopTime(Math.Max(0, time - m_StartTime), forceNoDecay);
        }

        /// <summary>The strength that is left at this distance, 0 to 1.</summary>
        public float DistanceDecay(float distance)
        {
            float radius = Math.Max(m_Radius, 0), beyond = distance - radius;
            if (distance < radius) return 1;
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
            float distance = DistanceOf(way, use2D), time = Instance.CurrentTime - m_StartTime - TravelTime(distance);
            return GetSignalAt(way, distance, time, m_Envelope.GetValueAt(time), out pos, out rot);
        }

        public static float DistanceOf(Vector3 way, bool use2D) => use2D ? new Vector3(way.x, way.y).magnitude : way.magnitude;

        /// <summary>For callers with a time and a strength of their own. False when nothing is felt at this distance.</summary>
        /// <param name="way">From the impulse to the place.</param>
        public bool GetSignalAt(Vector3 way, float distance, float time, float strength, out Vector3 pos, out Quaternion rot)
        {
            (pos, rot) = (Vector3.zero, Quaternion.identity);
            strength *= DistanceDecay(distance);
            if (m_SignalSource == null || strength == 0) return false;
            m_SignalSource.GetSignal(time, out pos, out rot);
            pos *= strength;
            rot = Quaternion.SlerpUnclamped(Quaternion.identity, rot, strength);
            if (m_DirectionMode == DirectionMode.RotateTowardSource && distance > Damper.Epsilon) pos = Direction(way, distance) * pos;
            return true;
        }

        Quaternion Direction(Vector3 way, float distance)
        {
            Quaternion turn = Quaternion.FromToRotation(Vector3.up, way);
            if (!m_DirectionDecay || m_Radius <= Damper.Epsilon) return turn;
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
