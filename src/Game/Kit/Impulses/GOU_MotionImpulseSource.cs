/*
 * Holds an impulse's settings on an object and turns them into an ImpulseDefine, with the signal
 * loaded by the base class. Impulse looks up objects by custom tag and hands itself to a listener
 * there, which calls ToDefine in turn.
 */
using Engine;
using Morvek.Base;
using static Morvek.Modules.MotionImpulse.MotionImpulseDefinition;
using static Morvek.Modules.MotionImpulse.MotionImpulseManager;

namespace ZUVovadar;

/// <summary>Gives impulses to the listener that a custom tag finds.</summary>
[PlayModeSave]
public sealed class GOU_MotionImpulseSource : ImpulseSourceBase
{
    public string m_targetTag = "";
    public int m_impulseChannel = 1;
    public RepeatMode m_repeatMode;
    public EnvelopeDefinition m_timeEnvelope = EnvelopeDefinition.Default();

    /// <summary>
    /// Tag 0 lets a new impulse replace older ones with that tag close by that are no stronger. The
    /// cutout time stays 0, so even one that would last longer is stopped once it plays.
    /// </summary>
    public GOU_MotionImpulseListener.ImpulseDefine ToDefine() => new()
    {
        rawSignal = Prewarm(), tag = 0, impulseChannel = m_impulseChannel,
        amplitudeGain = m_amplitudeGain, frequencyGain = m_frequencyGain, repeatMode = m_repeatMode, randomize = m_randomize,
        timeEnvelope = m_timeEnvelope, directionMode = m_directionMode, directionDecay = m_directionDecay,
        impactRadius = m_impactRadius, dissipationMode = m_dissipationMode, dissipationDistance = m_dissipationDistance, propagationSpeed = m_propagationSpeed,
    };

    public void Impulse()
    {
        if (string.IsNullOrEmpty(m_targetTag)) return;
        using var found = GlobalBuffer<GameObject>.Get();
        GOU_CustomTag.FindGameObjectsWithCustomTag(m_targetTag, found, false, false);
        foreach (GameObject item in found)
        {
            if (!item.TryGetComponent(out GOU_MotionImpulseListener? listener)) continue;
            // Only the first object found that has a listener gets the impulse, even if that
            // listener refuses it.
            listener.Impulse(this, false, 1, false, 0);
            return;
        }
    }
}
