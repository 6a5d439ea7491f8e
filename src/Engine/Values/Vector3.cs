/*
 * Holds three floats with their constants, arithmetic, length, comparison and text. Length runs
 * from sqrMagnitude through magnitude to normalized, where ShortestDirection decides what has no
 * direction. Operators return new vectors, while the indexer's setter and Normalize change the
 * instance itself. Conversions to and from System.Numerics copy the bits, and ValueText writes the
 * text, with two decimals unless a format is given.
 */
using System;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>Three floats with the same bits as <see cref="System.Numerics.Vector3"/>. The world is left-handed: x right, y up, z forward.</summary>
public partial struct Vector3 : IEquatable<Vector3>, ISpanFormattable
{
    /// <summary>A vector up to this length has no direction: normalising it gives zero.</summary>
    internal const float ShortestDirection = 1e-5f;

    /// <summary>
    /// The bit casts rely on this order and on there being no further instance field.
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

    /// <summary>
    /// Saves the square root when lengths are only compared, but the limit must be squared too: (3,
    /// 4, 0) gives 25 for length 5. Components near 1e20 overflow to infinity.
    /// </summary>
    public readonly float sqrMagnitude => x * x + y * y + z * z;
    public readonly float magnitude => MathF.Sqrt(sqrMagnitude);

    /// <summary>The same direction with length 1; zero when the vector is too short to have a direction.</summary>
    public readonly Vector3 normalized
    {
        get
        {
            float length = magnitude;
            // (0, 3, 4) gives (0, 0.6, 0.8), while (0, 1e-6, 0) gives exactly zero, so callers can
            // test the result against zero. A NaN length also fails the test and gives zero.
            return length > ShortestDirection ? this / length : zero;
        }
    }

    public void Normalize() => this = normalized;

    public static Vector3 operator +(Vector3 a, Vector3 b) => new(a.x + b.x, a.y + b.y, a.z + b.z);
    public static Vector3 operator -(Vector3 a, Vector3 b) => new(a.x - b.x, a.y - b.y, a.z - b.z);
    public static Vector3 operator -(Vector3 a) => new(-a.x, -a.y, -a.z);
    public static Vector3 operator *(Vector3 a, float b) => new(a.x * b, a.y * b, a.z * b);
    public static Vector3 operator *(float a, Vector3 b) => b * a;
    /// <summary>
    /// Dividing by 0 does not throw: it gives infinities, or NaN for components that are 0.
    /// </summary>
    public static Vector3 operator /(Vector3 a, float b) => new(a.x / b, a.y / b, a.z / b);
    /// <summary>
    /// Exact, without tolerance: values that differ by a rounding error are unequal, and NaN equals
    /// nothing, not even itself.
    /// </summary>
    public static bool operator ==(Vector3 a, Vector3 b) => a.x == b.x && a.y == b.y && a.z == b.z;
    public static bool operator !=(Vector3 a, Vector3 b) => !(a == b);

    public static implicit operator System.Numerics.Vector3(Vector3 v) => Unsafe.BitCast<Vector3, System.Numerics.Vector3>(v);
    public static implicit operator Vector3(System.Numerics.Vector3 v) => Unsafe.BitCast<System.Numerics.Vector3, Vector3>(v);

    /// <summary>
    /// Unlike ==, this takes NaN as equal to NaN, so that a hashed collection can find such a key
    /// again.
    /// </summary>
    public readonly bool Equals(Vector3 other) => x.Equals(other.x) && y.Equals(other.y) && z.Equals(other.z);
    public override readonly bool Equals(object? other) => other is Vector3 v && Equals(v);
    public override readonly int GetHashCode() => HashCode.Combine(x, y, z);

    public override readonly string ToString() => ToString("F2");
    public readonly string ToString(string? format, IFormatProvider? provider = null) => ValueText.Of("", [x, y, z], format ?? "F2");
    /// <summary>
    /// String interpolation calls this to write straight into its buffer; an empty format means F2.
    /// </summary>
    public readonly bool TryFormat(Span<char> destination, out int written, ReadOnlySpan<char> format = default, IFormatProvider? provider = null) =>
        ValueText.TryFormat("", [x, y, z], format, "F2", destination, out written);
}
