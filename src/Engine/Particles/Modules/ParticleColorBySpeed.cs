namespace Engine;

/// <summary>Kept for programs that read it back; has no effect.</summary>
public sealed class ParticleColorBySpeed
{
    public bool enabled;
    public ParticleColor color = Color.white;
    public Vector2 range = new(0, 1);
}
