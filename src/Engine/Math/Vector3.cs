/*
 * Provides three-component float vectors with the geometry that Quaternion and Ray build on and
 * that Vector2 borrows for its angles and steps. Static methods and operators return new values;
 * the fields, the indexer and Normalize change the vector in place. Length runs from sqrMagnitude
 * through magnitude to normalized, which gives zero for very short vectors, so callers such as
 * Quaternion.LookRotation compare the result with zero to find a missing direction.
 */
using System;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>Three floats with the same bits as <see cref="System.Numerics.Vector3"/>. The world is left-handed: x right, y up, z forward.</summary>
public struct Vector3 : IEquatable<Vector3>, ISpanFormattable
{
    /// <summary>A vector up to this length has no direction: normalising it gives zero.</summary>
    internal const float ShortestDirection = 1e-5f;

    /// <summary>
    /// These must stay in this order and without company: BitCast copies the raw bytes to
    /// System.Numerics.Vector3 and throws when the sizes differ.
    /// </summary>
    public float x, y, z;

    public Vector3(float x, float y) => (this.x, this.y, z) = (x, y, 0);
    public Vector3(float x, float y, float z) => (this.x, this.y, this.z) = (x, y, z);

    public static Vector3 zero => default;
    public static Vector3 one => new(1, 1, 1);
    public static Vector3 up => new(0, 1, 0);
    public static Vector3 down => new(0, -1, 0);
    public static Vector3 left => new(-1, 0, 0);
    public static Vector3 right => new(1, 0, 0);
    public static Vector3 forward => new(0, 0, 1);
    public static Vector3 back => new(0, 0, -1);

    public float this[int index]
    {
        readonly get => index switch { 0 => x, 1 => y, 2 => z, _ => throw new IndexOutOfRangeException($"Vector3 has no element {index}") };
        set
        {
            switch (index)
            {
                case 0: x = value; break;
                case 1: y = value; break;
                case 2: z = value; break;
                default: throw new IndexOutOfRangeException($"Vector3 has no element {index}");
            }
        }
    }

    public readonly float sqrMagnitude => x * x + y * y + z * z;
    public readonly float magnitude => MathF.Sqrt(sqrMagnitude);

    /// <summary>The same direction with length 1; zero when the vector is too short to have a direction.</summary>
    public readonly Vector3 normalized
    {
        get
        {
            float length = magnitude;
            return length > ShortestDirection ? this / length : zero;
        }
    }

    public void Normalize() => this = normalized;

    public static Vector3 operator +(Vector3 a, Vector3 b) => new(a.x + b.x, a.y + b.y, a.z + b.z);
    public static Vector3 operator -(Vector3 a, Vector3 b) => new(a.x - b.x, a.y - b.y, a.z - b.z);
    public static Vector3 operator -(Vector3 a) => new(-a.x, -a.y, -a.z);
    public static Vector3 operator *(Vector3 a, float b) => new(a.x * b, a.y * b, a.z * b);
    public static Vector3 operator *(float a, Vector3 b) => b * a;
    public static Vector3 operator /(Vector3 a, float b) => new(a.x / b, a.y / b, a.z / b);
    /// <summary>
    /// Compares exactly, with no tolerance: results that differ by rounding are unequal, and NaN
    /// equals nothing, though Equals takes NaN as equal to NaN.
    /// </summary>
    public static bool operator ==(Vector3 a, Vector3 b) => a.x == b.x && a.y == b.y && a.z == b.z;
    public static bool operator !=(Vector3 a, Vector3 b) => !(a == b);

    public static implicit operator System.Numerics.Vector3(Vector3 v) => Unsafe.BitCast<Vector3, System.Numerics.Vector3>(v);
    public static implicit operator Vector3(System.Numerics.Vector3 v) => Unsafe.BitCast<System.Numerics.Vector3, Vector3>(v);

    public readonly bool Equals(Vector3 other) => x.Equals(other.x) && y.Equals(other.y) && z.Equals(other.z);
    public override readonly bool Equals(object? other) => other is Vector3 v && Equals(v);
    public override readonly int GetHashCode() => HashCode.Combine(x, y, z);

    public override readonly string ToString() => ToString("F2");
    public readonly string ToString(string? format, IFormatProvider? provider = null) => ValueText.Of("", [x, y, z], format ?? "F2");
    public readonly bool TryFormat(Span<char> destination, out int written, ReadOnlySpan<char> format = default, IFormatProvider? provider = null) =>
        ValueText.TryFormat("", [x, y, z], format, "F2", destination, out written);

    public static float Dot(Vector3 a, Vector3 b) => a.x * b.x + a.y * b.y + a.z * b.z;
    /// <summary>
    /// Perpendicular to both inputs: right cross up gives forward, (0, 0, 1). Swapping the
    /// arguments flips the sign, and a zero vector or exactly parallel axes give zero.
    /// </summary>
    public static Vector3 Cross(Vector3 a, Vector3 b) => new(a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x);
    public static float Distance(Vector3 a, Vector3 b) => (a - b).magnitude;
    public static Vector3 Normalize(Vector3 v) => v.normalized;
    public static Vector3 Scale(Vector3 a, Vector3 b) => new(a.x * b.x, a.y * b.y, a.z * b.z);
    public static Vector3 Min(Vector3 a, Vector3 b) => new(MathF.Min(a.x, b.x), MathF.Min(a.y, b.y), MathF.Min(a.z, b.z));
    public static Vector3 Max(Vector3 a, Vector3 b) => new(MathF.Max(a.x, b.x), MathF.Max(a.y, b.y), MathF.Max(a.z, b.z));
    public static Vector3 Lerp(Vector3 a, Vector3 b, float t) => LerpUnclamped(a, b, Math.Clamp(t, 0, 1));
    public static Vector3 LerpUnclamped(Vector3 a, Vector3 b, float t) => a + (b - a) * t;

    /// <summary>Goes straight towards the target, at most <paramref name="maxStep"/>, and never past it.</summary>
    public static Vector3 MoveTowards(Vector3 current, Vector3 target, float maxStep)
    {
        Vector3 way = target - current;
        float length = way.magnitude;
        // From (0, 0, 0) to (10, 0, 0) with step 4 the factor is 0.4 and the result (4, 0, 0). The
        // test for length 0 matters when maxStep is negative, where the first test fails and the
        // division would be by 0.
        return length <= maxStep || length == 0 ? target : current + way * (maxStep / length);
    }

    public static Vector3 Project(Vector3 v, Vector3 onto)
    {
        float square = Dot(onto, onto);
        // The length of onto is divided out, so it need not be 1: (3, 4, 0) onto (2, 0, 0) has
        // factor 6 / 4 = 1.5 and gives (3, 0, 0). float.Epsilon is the smallest positive float, so
        // the guard catches a square of 0, which would lead to NaN.
        return square < float.Epsilon ? zero : onto * (Dot(v, onto) / square);
    }

    /// <summary>
    /// Takes away the part along the normal, which may have any length that Project can square; a
    /// zero normal leaves v as it is.
    /// </summary>
    public static Vector3 ProjectOnPlane(Vector3 v, Vector3 normal) => v - Project(v, normal);
    /// <summary>
    /// The normal must have length 1, as nothing here divides its length out. (1, -1, 0) against
    /// (0, 1, 0) has dot -1 and becomes (1, 1, 0).
    /// </summary>
    public static Vector3 Reflect(Vector3 v, Vector3 normal) => v - normal * (2 * Dot(v, normal));
    /// <summary>
    /// Comparing squares spares the root for a vector within the limit, which comes back unchanged.
    /// (3, 4, 0) held to 2 gives (1.2, 1.6, 0).
    /// </summary>
    public static Vector3 ClampMagnitude(Vector3 v, float longest) => v.sqrMagnitude > longest * longest ? v.normalized * longest : v;

    /// <summary>Degrees between two directions, 0 to 180; 0 when one of them has no direction.</summary>
    public static float Angle(Vector3 from, Vector3 to) =>
        // The arc tangent stays exact where the arc cosine loses all digits: near 0 and 180 degrees.
        float.RadiansToDegrees(MathF.Atan2(Cross(from, to).magnitude, Dot(from, to)));

    /// <summary>As <see cref="Angle"/>, negative when the turn about the axis goes the other way.</summary>
    public static float SignedAngle(Vector3 from, Vector3 to, Vector3 axis) => Angle(from, to) * (Dot(axis, Cross(from, to)) < 0 ? -1 : 1);
}
