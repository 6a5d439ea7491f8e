/*
 * Provides a pair of floats for positions, directions and sizes in the plane. Operators and static
 * methods return new values; the fields, the indexer and Normalize change the vector itself.
 * Implicit conversion to Vector3 sets z to 0 and the way back drops z, and MoveTowards and Angle
 * rely on this to run the Vector3 versions. Normalising shares Vector3.ShortestDirection, so both
 * types agree on which vectors have no direction.
 */
using System;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>Two floats with the same bits as <see cref="System.Numerics.Vector2"/>.</summary>
public struct Vector2 : IEquatable<Vector2>, ISpanFormattable
{
    /// <summary>
    /// The order matters: BitCast copies the raw bytes to and from System.Numerics.Vector2, which
    /// holds X and then Y. It throws when the sizes differ, so a third field would break the
    /// conversions.
    /// </summary>
    public float x, y;

    public Vector2(float x, float y) => (this.x, this.y) = (x, y);

    public static Vector2 zero => default;
    public static Vector2 one => new(1, 1);
    public static Vector2 up => new(0, 1);
    public static Vector2 down => new(0, -1);
    public static Vector2 left => new(-1, 0);
    public static Vector2 right => new(1, 0);

    public float this[int index]
    {
        readonly get => index switch { 0 => x, 1 => y, _ => throw new IndexOutOfRangeException($"Vector2 has no element {index}") };
        set
        {
            switch (index)
            {
                case 0: x = value; break;
                case 1: y = value; break;
                default: throw new IndexOutOfRangeException($"Vector2 has no element {index}");
            }
        }
    }

    public readonly float sqrMagnitude => x * x + y * y;
    public readonly float magnitude => MathF.Sqrt(sqrMagnitude);

    /// <summary>The same direction with length 1; zero when the vector is too short to have a direction.</summary>
    public readonly Vector2 normalized
    {
        get
        {
            float length = magnitude;
            // (3, 4) has length 5 and gives (0.6, 0.8). The test also keeps a zero vector from
            // being divided by 0, and a NaN length fails it and gives zero.
            return length > Vector3.ShortestDirection ? this / length : zero;
        }
    }

    public void Normalize() => this = normalized;

    public static float Dot(Vector2 a, Vector2 b) => a.x * b.x + a.y * b.y;
    public static float Distance(Vector2 a, Vector2 b) => (a - b).magnitude;
    public static Vector2 Scale(Vector2 a, Vector2 b) => new(a.x * b.x, a.y * b.y);
    public static Vector2 Min(Vector2 a, Vector2 b) => new(MathF.Min(a.x, b.x), MathF.Min(a.y, b.y));
    public static Vector2 Max(Vector2 a, Vector2 b) => new(MathF.Max(a.x, b.x), MathF.Max(a.y, b.y));
    /// <summary>
    /// t is held to 0 to 1, so the result does not run on past either end.
    /// </summary>
    public static Vector2 Lerp(Vector2 a, Vector2 b, float t) => LerpUnclamped(a, b, Math.Clamp(t, 0, 1));
    public static Vector2 LerpUnclamped(Vector2 a, Vector2 b, float t) => a + (b - a) * t;
    /// <summary>
    /// Both points get z 0, so the distance is the one in the plane, and the z of the result is
    /// dropped.
    /// </summary>
    public static Vector2 MoveTowards(Vector2 current, Vector2 target, float maxStep) => Vector3.MoveTowards(current, target, maxStep);

    /// <summary>Degrees between two directions, 0 to 180.</summary>
    public static float Angle(Vector2 from, Vector2 to) => Vector3.Angle(from, to);

    /// <summary>Degrees from one direction to the other, counter-clockwise positive, -180 to 180.</summary>
    public static float SignedAngle(Vector2 from, Vector2 to) => Angle(from, to) * (from.x * to.y - from.y * to.x < 0 ? -1 : 1);

    public static Vector2 operator +(Vector2 a, Vector2 b) => new(a.x + b.x, a.y + b.y);
    public static Vector2 operator -(Vector2 a, Vector2 b) => new(a.x - b.x, a.y - b.y);
    public static Vector2 operator -(Vector2 a) => new(-a.x, -a.y);
    public static Vector2 operator *(Vector2 a, Vector2 b) => new(a.x * b.x, a.y * b.y);
    public static Vector2 operator *(Vector2 a, float b) => new(a.x * b, a.y * b);
    public static Vector2 operator *(float a, Vector2 b) => b * a;
    /// <summary>
    /// Works component by component; a zero in b gives infinity or NaN, not an exception.
    /// </summary>
    public static Vector2 operator /(Vector2 a, Vector2 b) => new(a.x / b.x, a.y / b.y);
    public static Vector2 operator /(Vector2 a, float b) => new(a.x / b, a.y / b);
    public static bool operator ==(Vector2 a, Vector2 b) => a.x == b.x && a.y == b.y;
    public static bool operator !=(Vector2 a, Vector2 b) => !(a == b);

    public static implicit operator Vector3(Vector2 v) => new(v.x, v.y, 0);
    /// <summary>
    /// Drops z without a cast at the call, so a Vector3 can be passed wherever a Vector2 is
    /// expected.
    /// </summary>
    public static implicit operator Vector2(Vector3 v) => new(v.x, v.y);
    public static implicit operator System.Numerics.Vector2(Vector2 v) => Unsafe.BitCast<Vector2, System.Numerics.Vector2>(v);
    public static implicit operator Vector2(System.Numerics.Vector2 v) => Unsafe.BitCast<System.Numerics.Vector2, Vector2>(v);

    /// <summary>
    /// NaN equals NaN here but not under ==, so a vector with NaN in it can still be found as a key
    /// in a hashed collection.
    /// </summary>
    public readonly bool Equals(Vector2 other) => x.Equals(other.x) && y.Equals(other.y);
    public override readonly bool Equals(object? other) => other is Vector2 v && Equals(v);
    public override readonly int GetHashCode() => HashCode.Combine(x, y);

    public override readonly string ToString() => ToString("F2");
    public readonly string ToString(string? format, IFormatProvider? provider = null) => ValueText.Of("", [x, y], format ?? "F2");
    public readonly bool TryFormat(Span<char> destination, out int written, ReadOnlySpan<char> format = default, IFormatProvider? provider = null) =>
        ValueText.TryFormat("", [x, y], format, "F2", destination, out written);
}
