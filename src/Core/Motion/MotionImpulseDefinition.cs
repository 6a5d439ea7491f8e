using System;
using Engine;
using static Morvek.Modules.MotionImpulse.MotionImpulseManager;

namespace Morvek.Modules.MotionImpulse;

/// <summary>What an impulse is like, before it gets a place and a force.</summary>
public sealed class MotionImpulseDefinition
{
    /// <summary>How a signal with an end fills the time of the envelope: stretched or repeated.</summary>
    public enum RepeatMode { Stretch = 0, Loop = 1 }

    [MotionImpulseChannelProperty] public int m_ImpulseChannel = 1;
    [EmbeddedAssetProperty(true)] public SignalSourceAsset? m_RawSignal;
    public float m_AmplitudeGain = 1;
    public float m_FrequencyGain = 1;
    public RepeatMode m_RepeatMode;
    /// <summary>A signal without end starts anywhere in it.</summary>
    public bool m_Randomize = true;
    [MotionImpulseEnvelopeProperty] public EnvelopeDefinition m_TimeEnvelope = EnvelopeDefinition.Default();
    /// <summary>The radius in which the impulse has its full strength.</summary>
    public float m_ImpactRadius = 100;
    public ImpulseEvent.DirectionMode m_DirectionMode;
    public bool m_DirectionDecay;
    public ImpulseEvent.DissipationMode m_DissipationMode = ImpulseEvent.DissipationMode.ExponentialDecay;
    /// <summary>From the radius on, it fades over this distance.</summary>
    public float m_DissipationDistance = 50;
    /// <summary>Units per second.</summary>
    public float m_PropagationSpeed = 343;

    public void OnValidate()
    {
        m_ImpactRadius = Math.Max(0, m_ImpactRadius);
        m_DissipationDistance = Math.Max(0, m_DissipationDistance);
        m_PropagationSpeed = Math.Max(1, m_PropagationSpeed);
        m_TimeEnvelope.Validate();
    }

    public void CreateEvent(Vector3 position, Vector3 velocity) => CreateAndReturnEvent(position, velocity)?.IsOurs = true;

    /// <summary>Null when there is no signal, or no time for one.</summary>
    /// <param name="velocity">Direction and force of the hit.</param>
    public ImpulseEvent? CreateAndReturnEvent(Vector3 position, Vector3 velocity)
    {
        if (m_RawSignal == null || MathF.Abs(m_TimeEnvelope.Duration) < Damper.Epsilon) return null;
        ImpulseEvent e = Instance.NewImpulseEvent();
        e.m_Envelope = m_TimeEnvelope;
        if (m_TimeEnvelope.m_ScaleWithImpact) e.m_Envelope.m_DecayTime *= MathF.Sqrt(velocity.magnitude);
        var signal = new ImpulseSignal();
        signal.Set(m_RawSignal, velocity, m_AmplitudeGain, m_FrequencyGain, m_RepeatMode, m_Randomize, m_TimeEnvelope.Duration);
        e.m_SignalSource = signal;
        e.m_Position = position;
        e.m_Channel = m_ImpulseChannel;
        e.m_Radius = m_ImpactRadius;
        e.m_DirectionMode = m_DirectionMode;
        e.m_DirectionDecay = m_DirectionDecay;
        e.m_DissipationMode = m_DissipationMode;
        e.m_DissipationDistance = m_DissipationDistance;
        e.m_PropagationSpeed = m_PropagationSpeed;
        Instance.AddImpulseEvent(e);
        return e;
    }
}
