/*
 * Turns calls from the game into impulse events through its definition. Every way to generate one
 * ends in GenerateImpulseAt, which keeps the events that hold forever. Disabling or destroying the
 * component lets those fade, while the others run out by themselves.
 */
using System.Collections.Generic;
using Engine;

namespace Morvek.Modules.MotionImpulse;

/// <summary>Sends out impulses.</summary>
public sealed class MotionImpulseSource : Behaviour
{
    [MotionImpulseDefinitionProperty] public MotionImpulseDefinition? m_ImpulseDefinition = new();

    /// <summary>Those that end with their source.</summary>
    readonly List<MotionImpulseManager.ImpulseEvent> _endless = [];

    public void OnValidate() => m_ImpulseDefinition?.OnValidate();

    public void GenerateImpulseAt(Vector3 position, Vector3 velocity)
    {
        // A missing definition also takes this branch, and creates nothing.
        if (m_ImpulseDefinition is not { m_TimeEnvelope.m_HoldForever: true } endless) m_ImpulseDefinition?.CreateEvent(position, velocity);
        else if (endless.CreateAndReturnEvent(position, velocity) is { } impulse) _endless.Add(impulse);
    }

    public void GenerateImpulse(Vector3 velocity) => GenerateImpulseAt(transform.position, velocity);
    /// <summary>Downwards.</summary>
    public void GenerateImpulse(float force) => GenerateImpulse(new Vector3(0, -force, 0));
    public void GenerateImpulse() => GenerateImpulse(Vector3.down);

    /// <summary>Ends all impulses of its channels, those of other sources too.</summary>
    public void Clear()
    {
        if (m_ImpulseDefinition != null) MotionImpulseManager.Instance.Clear(m_ImpulseDefinition.m_ImpulseChannel);
    }

    void OnDisable() => FadeEndless();
    void OnDestroy() => FadeEndless();

    void FadeEndless()
    {
        foreach (MotionImpulseManager.ImpulseEvent impulse in _endless) impulse.Cancel(MotionImpulseManager.Instance.CurrentTime, false);
        // OnDestroy can follow OnDisable; with the list empty, it can't move the stop time of
        // impulses that are already fading.
        _endless.Clear();
    }
}
