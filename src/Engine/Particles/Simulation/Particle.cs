namespace Engine;

/// <summary>One living particle, as it is simulated.</summary>
struct Particle
{
    internal Vector3 Position, Velocity;
    /// <summary>Speed that modules add to the velocity for the present step only.</summary>
    internal Vector3 Drift;
    /// <summary>In radians.</summary>
    internal Vector3 Rotation;
    internal Vector3 Size;
    internal Color Color;
    internal float Age, Lifetime;
    internal uint Seed;

    /// <summary>How the particle really moves, with the speed that modules add.</summary>
    internal readonly Vector3 Speed => Velocity + Drift;

    internal readonly float Share => Age / Lifetime;

    /// <summary>0 at the lower end of the range of speeds, 1 at the upper one.</summary>
    internal readonly float SpeedShare(Vector2 range) => System.Math.Clamp((Speed.magnitude - range.x) / System.Math.Max(range.y - range.x, 1e-5f), 0, 1);

    /// <summary>0 to 1, the same for the particle's whole life, and another for every use.</summary>
    internal readonly float Random(uint use) => Mix(Seed ^ use * 0x9E3779B9);

    /// <summary>0 to 1, the same for the same number, without likeness between neighbours.</summary>
    internal static float Mix(uint x)
    {
        x = (x ^ x >> 16) * 0x7FEB352D;
        x = (x ^ x >> 15) * 0x846CA68B;
        return ((x ^ x >> 16) >> 8) / (float)0xFFFFFF;
    }
}

/// <summary>Names for the uses of <see cref="Particle.Random"/>.</summary>
static class ParticleRandom
{
    internal const uint Size = 1, Color = 2, Velocity = 3, Force = 4, Rotation = 5, Sheet = 6, Row = 7, Limit = 8, FlipX = 9, FlipY = 10, Noise = 11;
}
