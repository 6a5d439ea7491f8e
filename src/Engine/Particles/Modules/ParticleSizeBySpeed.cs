/*
 * Holds one size curve and three axis curves, all starting from 1, with a speed range of 0 to 1;
 * changing size or its multiplier leaves x, y and z as they were.
 */
namespace Engine;

/// <summary>Scales particles by their speed.</summary>
public sealed class ParticleSizeBySpeed
{
    public bool enabled;
    public ParticleCurve size = 1;
    public ParticleCurve x = 1;
    public ParticleCurve y = 1;
    public ParticleCurve z = 1;
    public bool separateAxes;
    public Vector2 range = new(0, 1);

    public float sizeMultiplier { get => size.multiplier; set => size.multiplier = value; }
    public float xMultiplier { get => x.multiplier; set => x.multiplier = value; }
    public float yMultiplier { get => y.multiplier; set => y.multiplier = value; }
    public float zMultiplier { get => z.multiplier; set => z.multiplier = value; }
}
