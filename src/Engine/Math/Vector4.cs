/*
 * Holds four floats as a value, with component-wise arithmetic, length and interpolation built on
 * Dot and the operators. Conversions fill missing components with zero or drop surplus ones, and
 * those to and from the System.Numerics type reinterpret the bits. Equality comes in two forms
 * that differ for NaN: the operators and the Equals methods. Text output uses F2 unless the caller
 * names a format.
 */
using System;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>Four floats with the same bits as <see cref="System.Numerics.Vector4"/>.</summary>
public struct Vector4 : IEquatable<Vector4>, ISpanFormattable
{
    /// <summary>
    /// The order and type of these fields must stay as they are, since the System.Numerics
    /// conversions copy the raw bits.
    /// </summary>
    public float x, y, z, w;

    public Vector4(float x, float y, float z, float w) => (this.x, this.y, this.z, this.w) = (x, y, z, w);

    public static Vector4 zero => default;
    public static Vector4 one => new(1, 1, 1, 1);

    public float this[int index]
    {
        readonly get => index switch { 0 => x, 1 => y, 2 => z, 3 => w, _ => throw new IndexOutOfRangeException($"Vector4 has no element {index}") };
        set
        {
            switch (index)
            {
                case 0: x = value; break;
                case 1: y = value; break;
                case 2: z = value; break;
                case 3: w = value; break;
                default: throw new IndexOutOfRangeException($"Vector4 has no element {index}");
            }
        }
    }

    /// <summary>
    /// Needs no square root, so it is the cheaper choice for comparing lengths. For (1, 2, 2, 4) it
    /// is 1 + 4 + 4 + 16 = 25, and magnitude is 5.
    /// </summary>
    public readonly float sqrMagnitude => Dot(this, this);
    public readonly float magnitude => MathF.Sqrt(sqrMagnitude);

    /// <summary>The same direction with length 1; zero when the vector is too short to have a direction.</summary>
    public readonly Vector4 normalized
    {
        get
        {
            float length = magnitude;
            // The test keeps a zero length from becoming a divisor. A NaN length fails the
            // comparison as well and also yields zero.
            return length > Vector3.ShortestDirection ? this / length : zero;
        }
    }

    public static float Dot(Vector4 a, Vector4 b) => a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w;
    public static Vector4 Scale(Vector4 a, Vector4 b) => new(a.x * b.x, a.y * b.y, a.z * b.z, a.w * b.w);
    /// <summary>
    /// Clamping t keeps the result between the ends: from 2 to 6, t = 0.25 gives 3, and t = 1.5
    /// gives 6 rather than 8.
    /// </summary>
    public static Vector4 Lerp(Vector4 a, Vector4 b, float t) => a + (b - a) * Math.Clamp(t, 0, 1);

    public static Vector4 operator +(Vector4 a, Vector4 b) => new(a.x + b.x, a.y + b.y, a.z + b.z, a.w + b.w);
    public static Vector4 operator -(Vector4 a, Vector4 b) => new(a.x - b.x, a.y - b.y, a.z - b.z, a.w - b.w);
    public static Vector4 operator -(Vector4 a) => new(-a.x, -a.y, -a.z, -a.w);
    public static Vector4 operator *(Vector4 a, float b) => new(a.x * b, a.y * b, a.z * b, a.w * b);
    public static Vector4 operator *(float a, Vector4 b) => b * a;
    public static Vector4 operator /(Vector4 a, float b) => new(a.x / b, a.y / b, a.z / b, a.w / b);
    /// <summary>
    /// Follows float comparison, so a vector with a NaN component is not equal even to itself.
    /// Equals differs here.
    /// </summary>
    public static bool operator ==(Vector4 a, Vector4 b) => a.x == b.x && a.y == b.y && a.z == b.z && a.w == b.w;
    public static bool operator !=(Vector4 a, Vector4 b) => !(a == b);

    public static implicit operator Vector4(Vector3 v) => new(v.x, v.y, v.z, 0);
    /// <summary>
    /// Drops w without dividing by it.
    /// </summary>
    public static implicit operator Vector3(Vector4 v) => new(v.x, v.y, v.z);
    public static implicit operator Vector4(Vector2 v) => new(v.x, v.y, 0, 0);
    public static implicit operator Vector2(Vector4 v) => new(v.x, v.y);
    /// <summary>
    /// BitCast throws NotSupportedException when the two sizes differ, so adding a field here would
    /// break both conversions.
    /// </summary>
    public static implicit operator System.Numerics.Vector4(Vector4 v) => Unsafe.BitCast<Vector4, System.Numerics.Vector4>(v);
    public static implicit operator Vector4(System.Numerics.Vector4 v) => Unsafe.BitCast<System.Numerics.Vector4, Vector4>(v);

    /// <summary>
    /// Uses float.Equals, which treats NaN as equal to NaN, so a vector holding NaN can still be
    /// found again as a dictionary key.
    /// </summary>
    public readonly bool Equals(Vector4 other) => x.Equals(other.x) && y.Equals(other.y) && z.Equals(other.z) && w.Equals(other.w);
    public override readonly bool Equals(object? other) => other is Vector4 v && Equals(v);
    public override readonly int GetHashCode() => HashCode.Combine(x, y, z, w);

    public override readonly string ToString() => ToString("F2");
    public readonly string ToString(string? format, IFormatProvider? provider = null) => ValueText.Of("", [x, y, z, w], format ?? "F2");
    public readonly bool TryFormat(Span<char> destination, out int written, ReadOnlySpan<char> format = default, IFormatProvider? provider = null) =>
        ValueText.TryFormat("", [x, y, z, w], format, "F2", destination, out written);
}
