/*
 * Stores settings for lights on particles: ratio starts at 0 and light at null, while range and
 * intensity start as curves made from 1, whose multipliers the two properties pass through.
 */
namespace Engine;

/// <summary>Kept for programs that read it back; has no effect.</summary>
public sealed class ParticleLights
{
    public bool enabled;
    public float ratio;
    public bool useRandomDistribution = true;
    public Light? light;
    public bool useParticleColor = true, sizeAffectsRange = true, alphaAffectsIntensity = true;
    public ParticleCurve range = 1;
    public ParticleCurve intensity = 1;
    public int maxLights = 20;

    public float rangeMultiplier { get => range.multiplier; set => range.multiplier = value; }
    public float intensityMultiplier { get => intensity.multiplier; set => intensity.multiplier = value; }
}
