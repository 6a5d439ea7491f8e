using System.Numerics;

namespace Engine;

/// <summary>Repeatable random numbers: the same seed gives the same row of them on every machine.</summary>
public struct RandomStream
{
    ulong _state;

    public RandomStream(int seed)
    {
        _state = (uint)seed + 0x9E3779B97F4A7C15;
        NextUInt32();
    }

    /// <summary>Permuted congruential generator with 64 bits of state.</summary>
    public uint NextUInt32()
    {
        ulong old = _state;
        _state = old * 6364136223846793005 + 1442695040888963407;
        return BitOperations.RotateRight((uint)((old >> 18 ^ old) >> 27), (int)(old >> 59));
    }

    /// <summary>0 to 1, both included.</summary>
    public float NextSingle() => (NextUInt32() >> 8) / (float)0xFFFFFF;

    public float Range(float min, float max) => min + (max - min) * NextSingle();

    /// <summary>From <paramref name="min"/> up to, not including, <paramref name="max"/>; <paramref name="min"/> when nothing lies between.</summary>
    public int Range(int min, int max) => max <= min ? min : (int)(min + (long)((ulong)((long)max - min) * NextUInt32() >> 32));

    /// <summary>A direction, all alike likely.</summary>
    public Vector3 UnitVector()
    {
        float z = Range(-1f, 1f), around = Range(0, System.MathF.Tau), radius = System.MathF.Sqrt(1 - z * z);
        return new Vector3(radius * System.MathF.Cos(around), radius * System.MathF.Sin(around), z);
    }
}
