using System;

namespace Engine;

/// <summary>The random numbers that the whole game shares. Main thread only.</summary>
public static class Random
{
    static RandomStream s_stream = new(Environment.TickCount);

    public static void Seed(int seed) => s_stream = new RandomStream(seed);

    /// <summary>0 to 1, both included.</summary>
    public static float value => s_stream.NextSingle();

    /// <summary>Both ends included.</summary>
    public static float Range(float min, float max) => s_stream.Range(min, max);

    /// <summary>The upper end is not included.</summary>
    public static int Range(int min, int max) => s_stream.Range(min, max);

    public static Vector3 unitVector => s_stream.UnitVector();
}
