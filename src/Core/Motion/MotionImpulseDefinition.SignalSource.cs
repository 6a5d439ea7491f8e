using Engine;

namespace Morvek.Modules.MotionImpulse;

partial class MotionImpulseDefinition
{
    /// <summary>The definition's signal, turned to the direction of one hit and as strong as it.</summary>
    sealed class SignalSource : ISignalSource6D
    {
        readonly MotionImpulseDefinition m_Def;
        readonly Vector3 m_Velocity;
        readonly float m_StartTimeOffset;

        internal SignalSource(MotionImpulseDefinition def, Vector3 velocity)
        {
            (m_Def, m_Velocity) = (def, velocity);
            if (def.m_Randomize && def.m_RawSignal!.SignalDuration <= 0) m_StartTimeOffset = Engine.Random.Range(-1000f, 1000f);
        }

        public float SignalDuration => m_Def.m_RawSignal!.SignalDuration;

        public void GetSignal(float timeSinceSignalStart, out Vector3 pos, out Quaternion rot)
        {
            (pos, rot) = (Vector3.zero, Quaternion.identity);
            if (m_Def.m_RawSignal == null) return;
            m_Def.m_RawSignal.GetSignal(PlaceInSignal(timeSinceSignalStart), out pos, out rot);
            float gain = m_Velocity.magnitude * m_Def.m_AmplitudeGain;
            // Signals are made for a hit from above.
            pos = Quaternion.FromToRotation(Vector3.down, m_Velocity) * (pos * gain);
            rot = Quaternion.SlerpUnclamped(Quaternion.identity, rot, gain);
        }

        float PlaceInSignal(float timeSinceStart)
        {
            float time = m_StartTimeOffset + m_Def.m_FrequencyGain * timeSinceStart, length = SignalDuration;
            if (length <= 0) return time;
            if (m_Def.m_RepeatMode == RepeatMode.Loop) return time % length;
            // Shakes are tuned to this: the longer the envelope, the faster the signal runs through.
            float duration = m_Def.m_TimeEnvelope.Duration;
            return duration > Damper.Epsilon ? time * duration / length : time;
        }
    }
}
