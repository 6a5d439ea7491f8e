/*
 * Holds a force curve for each axis, their space and a random flag; the multiplier properties read
 * and write the curves themselves and keep no value of their own.
 */
namespace Engine;

/// <summary>Pushes living particles.</summary>
public sealed class ParticleForce
{
    public bool enabled;
    public ParticleCurve x;
    public ParticleCurve y;
    public ParticleCurve z;
    public ParticleSpace space;
    public bool randomized;

    public float xMultiplier { get => x.multiplier; set => x.multiplier = value; }
    public float yMultiplier { get => y.multiplier; set => y.multiplier = value; }
    public float zMultiplier { get => z.multiplier; set => z.multiplier = value; }
}
