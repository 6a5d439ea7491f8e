/*
 * Stores a rotation as four floats and composes, applies, normalises, compares and prints it.
 * Composition goes to System.Numerics through the bit casts, while turning a vector is worked out
 * here and expects unit length. Texts come from ValueText, with five decimals unless a format is
 * given.
 */
using System;
using System.Runtime.CompilerServices;
using Numerics = System.Numerics;

namespace Engine;

/// <summary>
/// Rotation with the same bits as <see cref="System.Numerics.Quaternion"/>. The default value is all zero and rotates nothing sensibly:
/// start from <see cref="identity"/>.
/// </summary>
public partial struct Quaternion : IEquatable<Quaternion>, ISpanFormattable
{
    /// <summary>
    /// The bit casts rely on this order, w last.
    /// </summary>
    public float x, y, z, w;

    public Quaternion(float x, float y, float z, float w) => (this.x, this.y, this.z, this.w) = (x, y, z, w);

    public static Quaternion identity => new(0, 0, 0, 1);

    public readonly Quaternion normalized
    {
        get
        {
            float length = MathF.Sqrt(Dot(this, this));
            // Length 0 or NaN fails the test and gives identity, so the default value becomes no
            // rotation.
            return length > float.Epsilon ? new(x / length, y / length, z / length, w / length) : identity;
        }
    }

    /// <summary>Applies <paramref name="b"/> first, then <paramref name="a"/>.</summary>
    public static Quaternion operator *(Quaternion a, Quaternion b) => Numerics.Quaternion.Multiply(a, b);

    public static Vector3 operator *(Quaternion rotation, Vector3 v)
    {
        var axis = new Vector3(rotation.x, rotation.y, rotation.z);
        // Short form of q * v * inverse(q), valid for unit length only. A quarter turn about y,
        // (0, 0.707, 0, 0.707), on (0, 0, 1): twice is (1.414, 0, 0), the w term adds (1, 0, 0),
        // the last cross (0, 0, -1), giving (1, 0, 0).
        Vector3 twice = Vector3.Cross(axis, v) * 2;
        return v + twice * rotation.w + Vector3.Cross(axis, twice);
    }

    /// <summary>
    /// Compares components exactly: q and -q differ here, although they rotate alike.
    /// </summary>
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
}
