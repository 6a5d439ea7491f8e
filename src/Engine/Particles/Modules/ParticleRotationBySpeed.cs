/*
 * Holds turning curves for three axes and a speed range that starts as 0 to 1; nothing here orders
 * or clamps the two ends of that range.
 */
namespace Engine;

/// <summary>Turns living particles, by their speed; in radians per second.</summary>
public sealed class ParticleRotationBySpeed
{
    public bool enabled;
    public ParticleCurve x;
    public ParticleCurve y;
    public ParticleCurve z;
    public bool separateAxes;
    public Vector2 range = new(0, 1);

    public float xMultiplier { get => x.multiplier; set => x.multiplier = value; }
    public float yMultiplier { get => y.multiplier; set => y.multiplier = value; }
    public float zMultiplier { get => z.multiplier; set => z.multiplier = value; }
}
