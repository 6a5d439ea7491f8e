namespace Engine;

/// <summary>Colours particles by their age.</summary>
public sealed class ParticleColorOverLifetime
{
    public bool enabled;
    public ParticleColor color = Color.white;
}
