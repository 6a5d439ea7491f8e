namespace Engine;

/// <summary>Turns living particles, in radians per second: in the plane of the picture, or around each axis.</summary>
public abstract class ParticleRotations
{
    public bool enabled;
    public ParticleCurve x;
    public ParticleCurve y;
    public ParticleCurve z;
    public bool separateAxes;

    public float xMultiplier { get => x.multiplier; set => x.multiplier = value; }
    public float yMultiplier { get => y.multiplier; set => y.multiplier = value; }
    public float zMultiplier { get => z.multiplier; set => z.multiplier = value; }

    internal Vector3 Evaluate(float share, float random) =>
        separateAxes ? ParticleCurve.Evaluate(x, y, z, share, random) : new Vector3(0, 0, z.Evaluate(share, random));
}

public sealed class ParticleRotationOverLifetime : ParticleRotations;

public sealed class ParticleRotationBySpeed : ParticleRotations
{
    public Vector2 range = new(0, 1);
}
