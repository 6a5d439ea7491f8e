namespace Engine;

/// <summary>Kept for programs that read it back; has no effect.</summary>
public sealed class ParticleInheritedVelocity
{
    public bool enabled;
    public int mode;
    public ParticleCurve curve;

    public float curveMultiplier { get => curve.multiplier; set => curve.multiplier = value; }
}
