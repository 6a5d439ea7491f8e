/*
 * Holds the settings of the noise that moves particles and computes nothing itself. Strength and
 * remap each come as one curve and as three more for the axes, and all of these start from 1. The
 * multiplier properties keep no value: each reads and writes the curve it is named after.
 */
namespace Engine;

/// <summary>Leads particles astray in soft curves. What it could do to their size and rotation is kept without effect.</summary>
public sealed class ParticleNoise
{
    public bool enabled;
    /// <summary>
    /// Switching this copies nothing between the curves: after strength is set to 3, strengthX
    /// still holds the curve made from 1 until it is set itself.
    /// </summary>
    public bool separateAxes;
    public ParticleCurve strength = 1;
    public ParticleCurve strengthX = 1;
    public ParticleCurve strengthY = 1;
    public ParticleCurve strengthZ = 1;
    public float frequency = 0.5f;
    public bool damping = true;
    public int octaveCount = 1;
    public float octaveMultiplier = 0.5f, octaveScale = 2;
    public int quality = 2;
    public ParticleCurve scrollSpeed;
    public bool remapEnabled;
    public ParticleCurve remap = 1;
    public ParticleCurve remapX = 1;
    public ParticleCurve remapY = 1;
    public ParticleCurve remapZ = 1;
    /// <summary>
    /// The initialiser covers positionAmount alone; rotationAmount and sizeAmount start at their
    /// type's default. None of the three has a multiplier property, so callers go to the curve
    /// directly.
    /// </summary>
    public ParticleCurve positionAmount = 1, rotationAmount, sizeAmount;

    public float strengthMultiplier { get => strength.multiplier; set => strength.multiplier = value; }
    public float strengthXMultiplier { get => strengthX.multiplier; set => strengthX.multiplier = value; }
    public float strengthYMultiplier { get => strengthY.multiplier; set => strengthY.multiplier = value; }
    public float strengthZMultiplier { get => strengthZ.multiplier; set => strengthZ.multiplier = value; }
    public float scrollSpeedMultiplier { get => scrollSpeed.multiplier; set => scrollSpeed.multiplier = value; }
    public float remapMultiplier { get => remap.multiplier; set => remap.multiplier = value; }
    public float remapXMultiplier { get => remapX.multiplier; set => remapX.multiplier = value; }
    public float remapYMultiplier { get => remapY.multiplier; set => remapY.multiplier = value; }
    public float remapZMultiplier { get => remapZ.multiplier; set => remapZ.multiplier = value; }
}
