/*
 * Shares the size curves and their evaluation between scaling over the lifetime and scaling by
 * speed; the two sealed classes differ only in the range that the second one adds.
 */
namespace Engine;

/// <summary>Scales particles: by one curve, or each axis by its own.</summary>
public abstract class ParticleSizes
{
    public bool enabled;
    public ParticleCurve size = 1;
    public ParticleCurve x = 1;
    public ParticleCurve y = 1;
    public ParticleCurve z = 1;
    public bool separateAxes;

    public float sizeMultiplier { get => size.multiplier; set => size.multiplier = value; }
    public float xMultiplier { get => x.multiplier; set => x.multiplier = value; }
    public float yMultiplier { get => y.multiplier; set => y.multiplier = value; }
    public float zMultiplier { get => z.multiplier; set => z.multiplier = value; }

    /// <summary>
    /// With separateAxes off, size is evaluated once and fills all three axes, so 0.5 gives (0.5,
    /// 0.5, 0.5) and x, y and z are ignored; with it on, size is ignored.
    /// </summary>
    internal Vector3 Evaluate(float share, float random) =>
        separateAxes ? ParticleCurve.Evaluate(x, y, z, share, random) : Vector3.one * size.Evaluate(share, random);
}

public sealed class ParticleSizeOverLifetime : ParticleSizes;

public sealed class ParticleSizeBySpeed : ParticleSizes
{
    /// <summary>
    /// Evaluate takes a ready share and does not read this range.
    /// </summary>
    public Vector2 range = new(0, 1);
}
