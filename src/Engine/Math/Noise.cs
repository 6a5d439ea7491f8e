using System;

namespace Engine;

/// <summary>Gradient noise: smooth, without direction, the same for the same place. Any thread.</summary>
public static class Noise
{
    /// <summary>0 to 1, seldom near the ends, 0.5 at whole coordinates; repeats after 256.</summary>
    public static float Gradient(float x, float y)
    {
        float left = MathF.Floor(x), bottom = MathF.Floor(y), u = x - left, v = y - bottom;
        int i = (int)(long)left, j = (int)(long)bottom;
        float low = float.Lerp(Corner(i, j, u, v), Corner(i + 1, j, u - 1, v), Fade(u));
        float high = float.Lerp(Corner(i, j + 1, u, v - 1), Corner(i + 1, j + 1, u - 1, v - 1), Fade(u));
        return 0.5f + float.Lerp(low, high, Fade(v)) * 0.5f;
    }

    static float Fade(float t) => t * t * t * (t * (t * 6 - 15) + 10);

    static float Corner(int i, int j, float x, float y)
    {
        uint hash = (uint)(i & 255) * 0x9E3779B1 ^ (uint)(j & 255) * 0x85EBCA77;
        hash = (hash ^ hash >> 15) * 0x2C1B3C6D;
        // Eight directions of the same length.
        return (hash >> 29) switch
        {
            0 => x + y, 1 => x - y, 2 => y - x, 3 => -x - y,
            4 => x * 1.41421356f, 5 => -x * 1.41421356f, 6 => y * 1.41421356f, _ => -y * 1.41421356f,
        };
    }
}
