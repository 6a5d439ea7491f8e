using System;

namespace Engine;

public partial struct Quaternion
{
    /// <summary>Degrees about z first, then x, then y. Read back, each lies in [0, 360).</summary>
    public Vector3 eulerAngles
    {
        readonly get => ToEuler(normalized);
        set => this = Euler(value.x, value.y, value.z);
    }

    public static Quaternion Euler(Vector3 degrees) => Euler(degrees.x, degrees.y, degrees.z);

    public static Quaternion Euler(float x, float y, float z)
    {
        (float sx, float cx) = MathF.SinCos(float.DegreesToRadians(x) / 2);
        (float sy, float cy) = MathF.SinCos(float.DegreesToRadians(y) / 2);
        (float sz, float cz) = MathF.SinCos(float.DegreesToRadians(z) / 2);
        return new Quaternion(
            cy * sx * cz + sy * cx * sz,
            sy * cx * cz - cy * sx * sz,
            cy * cx * sz - sy * sx * cz,
            cy * cx * cz + sy * sx * sz);
    }

    static Vector3 ToEuler(Quaternion q)
    {
        Vector3 right = q * Vector3.right, up = q * Vector3.up, forward = q * Vector3.forward;
        float level = MathF.Sqrt(right.y * right.y + up.y * up.y);
        float x = MathF.Atan2(-forward.y, level);
        // Looking straight up or down, y and z turn about the same axis: all of it is given to y.
        return level > 1e-4f
            ? new Vector3(Positive(x), Positive(MathF.Atan2(forward.x, forward.z)), Positive(MathF.Atan2(right.y, up.y)))
            : new Vector3(Positive(x), Positive(MathF.Atan2(-right.z, right.x)), 0);
    }

    static float Positive(float radians)
    {
        float degrees = float.RadiansToDegrees(radians);
        // Rounding leaves angles just below 0, which must read 0, not nearly 360.
        return degrees >= 0 ? degrees : degrees > -1e-4f ? 0 : degrees + 360;
    }

    /// <summary>The rotation whose axes are these three perpendicular unit vectors.</summary>
    internal static Quaternion FromAxes(Vector3 right, Vector3 up, Vector3 forward)
    {
        float trace = right.x + up.y + forward.z;
        if (trace > 0)
        {
            float s = MathF.Sqrt(trace + 1) * 2;
            return new Quaternion((up.z - forward.y) / s, (forward.x - right.z) / s, (right.y - up.x) / s, s / 4);
        }
        if (right.x >= up.y && right.x >= forward.z)
        {
            float s = MathF.Sqrt(1 + right.x - up.y - forward.z) * 2;
            return new Quaternion(s / 4, (up.x + right.y) / s, (forward.x + right.z) / s, (up.z - forward.y) / s);
        }
        if (up.y >= forward.z)
        {
            float s = MathF.Sqrt(1 + up.y - right.x - forward.z) * 2;
            return new Quaternion((up.x + right.y) / s, s / 4, (forward.y + up.z) / s, (forward.x - right.z) / s);
        }
        else
        {
            float s = MathF.Sqrt(1 + forward.z - right.x - up.y) * 2;
            return new Quaternion((forward.x + right.z) / s, (forward.y + up.z) / s, s / 4, (right.y - up.x) / s);
        }
    }
}
