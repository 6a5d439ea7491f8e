using System;
using System.Runtime.CompilerServices;
using Numerics = System.Numerics;

namespace Engine;

/// <summary>
/// Rotation with the same bits as <see cref="System.Numerics.Quaternion"/>. The default value is all zero and rotates nothing sensibly:
/// start from <see cref="identity"/>.
/// </summary>
public struct Quaternion : IEquatable<Quaternion>, ISpanFormattable
{
    public float x, y, z, w;

    public Quaternion(float x, float y, float z, float w) => (this.x, this.y, this.z, this.w) = (x, y, z, w);

    public static Quaternion identity => new(0, 0, 0, 1);

    public readonly Quaternion normalized
    {
        get
        {
            float length = MathF.Sqrt(Dot(this, this));
            return length > float.Epsilon ? new(x / length, y / length, z / length, w / length) : identity;
        }
    }

    /// <summary>Applies <paramref name="b"/> first, then <paramref name="a"/>.</summary>
    public static Quaternion operator *(Quaternion a, Quaternion b) => Numerics.Quaternion.Multiply(a, b);

    public static Vector3 operator *(Quaternion rotation, Vector3 v)
    {
        var axis = new Vector3(rotation.x, rotation.y, rotation.z);
        Vector3 twice = Vector3.Cross(axis, v) * 2;
        return v + twice * rotation.w + Vector3.Cross(axis, twice);
    }

    public static bool operator ==(Quaternion a, Quaternion b) => a.x == b.x && a.y == b.y && a.z == b.z && a.w == b.w;
    public static bool operator !=(Quaternion a, Quaternion b) => !(a == b);

    public static implicit operator Numerics.Quaternion(Quaternion q) => Unsafe.BitCast<Quaternion, Numerics.Quaternion>(q);
    public static implicit operator Quaternion(Numerics.Quaternion q) => Unsafe.BitCast<Numerics.Quaternion, Quaternion>(q);

    public readonly bool Equals(Quaternion other) => x.Equals(other.x) && y.Equals(other.y) && z.Equals(other.z) && w.Equals(other.w);
    public override readonly bool Equals(object? other) => other is Quaternion q && Equals(q);
    public override readonly int GetHashCode() => HashCode.Combine(x, y, z, w);

    public override readonly string ToString() => ToString("F5");
    public readonly string ToString(string? format, IFormatProvider? provider = null) => ValueText.Of("", [x, y, z, w], format ?? "F5");
    public readonly bool TryFormat(Span<char> destination, out int written, ReadOnlySpan<char> format = default, IFormatProvider? provider = null) =>
        ValueText.TryFormat("", [x, y, z, w], format, "F5", destination, out written);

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

    public static float Dot(Quaternion a, Quaternion b) => a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;

    /// <summary>The opposite rotation of a unit quaternion.</summary>
    public static Quaternion Inverse(Quaternion q) => new(-q.x, -q.y, -q.z, q.w);

    /// <summary>Degrees between two rotations, 0 to 180.</summary>
    public static float Angle(Quaternion a, Quaternion b)
    {
        Quaternion between = Inverse(a) * b;
        float sine = new Vector3(between.x, between.y, between.z).magnitude;
        return float.RadiansToDegrees(2 * MathF.Atan2(sine, MathF.Abs(between.w)));
    }

    public static Quaternion AngleAxis(float degrees, Vector3 axis)
    {
        axis = axis.normalized;
        if (axis == Vector3.zero) return identity;
        (float sine, float cosine) = MathF.SinCos(float.DegreesToRadians(degrees) / 2);
        return new Quaternion(axis.x * sine, axis.y * sine, axis.z * sine, cosine);
    }

    /// <summary>Turns +z to <paramref name="forward"/> and +y as near to <paramref name="up"/> as that allows.</summary>
    public static Quaternion LookRotation(Vector3 forward, Vector3 up)
    {
        forward = forward.normalized;
        if (forward == Vector3.zero) return identity;
        Vector3 right = Vector3.Cross(up, forward).normalized;
        if (right == Vector3.zero) return FromToRotation(Vector3.forward, forward);
        return FromAxes(right, Vector3.Cross(forward, right), forward);
    }

    public static Quaternion LookRotation(Vector3 forward) => LookRotation(forward, Vector3.up);

    /// <summary>The shortest turn from one direction to the other.</summary>
    public static Quaternion FromToRotation(Vector3 from, Vector3 to)
    {
        (from, to) = (from.normalized, to.normalized);
        if (from == Vector3.zero || to == Vector3.zero) return identity;
        // Half-way vector: well conditioned everywhere but for opposite directions, where any perpendicular axis will do.
        Vector3 half = from + to;
        if (half.sqrMagnitude < 1e-10f)
            return AngleAxis(180, Vector3.Cross(from, MathF.Abs(from.x) < 0.9f ? Vector3.right : Vector3.up));
        half.Normalize();
        Vector3 axis = Vector3.Cross(from, half);
        return new Quaternion(axis.x, axis.y, axis.z, Vector3.Dot(from, half));
    }

    public static Quaternion Slerp(Quaternion a, Quaternion b, float t) => SlerpUnclamped(a, b, Math.Clamp(t, 0, 1));

    /// <summary>Turns on below 0 and above 1 with the same speed, always the shorter way round.</summary>
    public static Quaternion SlerpUnclamped(Quaternion a, Quaternion b, float t)
    {
        float cosine = Dot(a, b);
        if (cosine < 0) (b, cosine) = (new Quaternion(-b.x, -b.y, -b.z, -b.w), -cosine);
        float partA = 1 - t, partB = t;
        if (cosine < 0.9995f)
        {
            float angle = MathF.Acos(cosine), sine = MathF.Sin(angle);
            partA = MathF.Sin((1 - t) * angle) / sine;
            partB = MathF.Sin(t * angle) / sine;
        }
        return new Quaternion(a.x * partA + b.x * partB, a.y * partA + b.y * partB, a.z * partA + b.z * partB, a.w * partA + b.w * partB).normalized;
    }

    /// <summary>Straight mix of both, then normalised: cheaper than <see cref="Slerp"/>, and close to it for small angles.</summary>
    public static Quaternion Lerp(Quaternion a, Quaternion b, float t)
    {
        t = Math.Clamp(t, 0, 1);
        float partA = 1 - t, partB = Dot(a, b) < 0 ? -t : t;
        return new Quaternion(a.x * partA + b.x * partB, a.y * partA + b.y * partB, a.z * partA + b.z * partB, a.w * partA + b.w * partB).normalized;
    }

    public static Quaternion RotateTowards(Quaternion from, Quaternion to, float maxDegrees)
    {
        float angle = Angle(from, to);
        return angle <= maxDegrees || angle == 0 ? to : SlerpUnclamped(from, to, maxDegrees / angle);
    }
}
