namespace Engine;

/// <summary>Gives particles in the world a share of their emitter's speed.</summary>
public sealed class ParticleInheritedVelocity
{
    public bool enabled;
    /// <summary>0: of the speed at their birth; 1: of the present one.</summary>
    public int mode;
    public ParticleCurve curve;

    public float curveMultiplier { get => curve.multiplier; set => curve.multiplier = value; }
}
