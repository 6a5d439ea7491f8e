/*
 * Holds the settings that ParticleSystem.Speed reads for a particle in each step while the module
 * is enabled: a straight velocity, an orbit, an outward speed and a final factor. The curves are
 * evaluated at the particle's share of life, with one random number for all of them. The result
 * moves the particle but isn't written back to its Velocity.
 */
namespace Engine;

/// <summary>Adds to the velocity of living particles.</summary>
public sealed class ParticleVelocity
{
    public bool enabled;
    public ParticleCurve x;
    public ParticleCurve y;
    public ParticleCurve z;
    public ParticleCurve orbitalX;
    public ParticleCurve orbitalY;
    public ParticleCurve orbitalZ;
    public ParticleCurve orbitalOffsetX;
    public ParticleCurve orbitalOffsetY;
    public ParticleCurve orbitalOffsetZ;
    public ParticleCurve radial;
    /// <summary>
    /// Starts at 1 because Speed multiplies the whole velocity by it; a default curve gives 0 and
    /// would halt the particles.
    /// </summary>
    public ParticleCurve speedModifier = 1;
    /// <summary>
    /// Applies to x, y and z only.
    /// </summary>
    public ParticleSpace space;

    public float xMultiplier { get => x.multiplier; set => x.multiplier = value; }
    public float yMultiplier { get => y.multiplier; set => y.multiplier = value; }
    public float zMultiplier { get => z.multiplier; set => z.multiplier = value; }
    public float orbitalXMultiplier { get => orbitalX.multiplier; set => orbitalX.multiplier = value; }
    public float orbitalYMultiplier { get => orbitalY.multiplier; set => orbitalY.multiplier = value; }
    public float orbitalZMultiplier { get => orbitalZ.multiplier; set => orbitalZ.multiplier = value; }
    public float orbitalOffsetXMultiplier { get => orbitalOffsetX.multiplier; set => orbitalOffsetX.multiplier = value; }
    public float orbitalOffsetYMultiplier { get => orbitalOffsetY.multiplier; set => orbitalOffsetY.multiplier = value; }
    public float orbitalOffsetZMultiplier { get => orbitalOffsetZ.multiplier; set => orbitalOffsetZ.multiplier = value; }
    public float radialMultiplier { get => radial.multiplier; set => radial.multiplier = value; }
    public float speedModifierMultiplier { get => speedModifier.multiplier; set => speedModifier.multiplier = value; }
}
