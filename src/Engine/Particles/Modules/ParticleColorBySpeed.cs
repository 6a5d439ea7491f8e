namespace Engine;

/// <summary>Colours particles by their speed.</summary>
public sealed class ParticleColorBySpeed
{
    public bool enabled;
    public ParticleColor color = Color.white;
    public Vector2 range = new(0, 1);
}
