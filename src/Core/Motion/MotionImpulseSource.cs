using Engine;

namespace Morvek.Modules.MotionImpulse;

/// <summary>Sends out impulses.</summary>
public sealed class MotionImpulseSource : Behaviour
{
    [MotionImpulseDefinitionProperty] public MotionImpulseDefinition? m_ImpulseDefinition = new();

    public void OnValidate() => m_ImpulseDefinition?.OnValidate();

    public void GenerateImpulseAt(Vector3 position, Vector3 velocity) => m_ImpulseDefinition?.CreateEvent(position, velocity);

    public void GenerateImpulse(Vector3 velocity) => GenerateImpulseAt(transform.position, velocity);
    /// <summary>Downwards.</summary>
    public void GenerateImpulse(float force) => GenerateImpulse(new Vector3(0, -force, 0));
    public void GenerateImpulse() => GenerateImpulse(Vector3.down);

    /// <summary>Ends all impulses of its channels, those of other sources too.</summary>
    public void Clear()
    {
        if (m_ImpulseDefinition != null) MotionImpulseManager.Instance.Clear(m_ImpulseDefinition.m_ImpulseChannel);
    }
}
