/*
 * Holds a colour as four floats and does arithmetic on them part by part, alpha included. Parts
 * are not clamped, so sums and products may leave the range from 0 to 1. The conversions to and
 * from Vector4 keep the order r, g, b, a, and the two curve functions at the end carry the linear
 * and gamma properties.
 */
using System;

namespace Engine;

public struct Color : IEquatable<Color>, ISpanFormattable
{
    public float r, g, b, a;

    public Color(float r, float g, float b) : this(r, g, b, 1) { }
    public Color(float r, float g, float b, float a) => (this.r, this.g, this.b, this.a) = (r, g, b, a);

    public static Color white => new(1, 1, 1, 1);
    public static Color black => new(0, 0, 0, 1);
    /// <summary>
    /// All four parts are 0, so it is a transparent black; mixing towards it darkens as well as
    /// fades.
    /// </summary>
    public static Color clear => default;
    public static Color gray => new(0.5f, 0.5f, 0.5f, 1);
    public static Color red => new(1, 0, 0, 1);
    public static Color green => new(0, 1, 0, 1);
    public static Color blue => new(0, 0, 1, 1);
    public static Color cyan => new(0, 1, 1, 1);
    public static Color magenta => new(1, 0, 1, 1);
    public static Color yellow => new(1, 1, 0, 1);

    /// <summary>
    /// Only t is held between 0 and 1, not the parts of the colours.
    /// </summary>
    public static Color Lerp(Color a, Color b, float t) => LerpUnclamped(a, b, Math.Clamp(t, 0, 1));
    /// <summary>
    /// A t outside 0 to 1 goes on along the same line: from 0 to 1 with t = 2 gives 2.
    /// </summary>
    public static Color LerpUnclamped(Color a, Color b, float t) => a + (b - a) * t;

    public static Color operator +(Color a, Color b) => new(a.r + b.r, a.g + b.g, a.b + b.b, a.a + b.a);
    public static Color operator -(Color a, Color b) => new(a.r - b.r, a.g - b.g, a.b - b.b, a.a - b.a);
    public static Color operator *(Color a, Color b) => new(a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a);
    public static Color operator *(Color a, float b) => new(a.r * b, a.g * b, a.b * b, a.a * b);
    public static Color operator *(float a, Color b) => b * a;
    public static Color operator /(Color a, float b) => new(a.r / b, a.g / b, a.b / b, a.a / b);
    /// <summary>
    /// Follows the float operators, so a colour with a NaN part is not even equal to itself.
    /// </summary>
    public static bool operator ==(Color a, Color b) => a.r == b.r && a.g == b.g && a.b == b.b && a.a == b.a;
    public static bool operator !=(Color a, Color b) => !(a == b);

    public static implicit operator Vector4(Color c) => new(c.r, c.g, c.b, c.a);
    public static implicit operator Color(Vector4 v) => new(v.x, v.y, v.z, v.w);

    /// <summary>
    /// Unlike ==, float.Equals takes NaN as equal to NaN, which lets such a colour be found again
    /// as a key in a hash table.
    /// </summary>
    public readonly bool Equals(Color other) => r.Equals(other.r) && g.Equals(other.g) && b.Equals(other.b) && a.Equals(other.a);
    public override readonly bool Equals(object? other) => other is Color c && Equals(c);
    public override readonly int GetHashCode() => HashCode.Combine(r, g, b, a);

    public override readonly string ToString() => ToString("F3");
    /// <summary>
    /// The provider is not used here; without a format each part gets three decimals.
    /// </summary>
    public readonly string ToString(string? format, IFormatProvider? provider = null) => ValueText.Of("RGBA", [r, g, b, a], format ?? "F3");
    public readonly bool TryFormat(Span<char> destination, out int written, ReadOnlySpan<char> format = default, IFormatProvider? provider = null) =>
        ValueText.TryFormat("RGBA", [r, g, b, a], format, "F3", destination, out written);

    /// <summary>This colour, written for the eye, as amounts of light (sRGB curve). Alpha stays.</summary>
    public readonly Color linear => new(GammaToLinear(r), GammaToLinear(g), GammaToLinear(b), a);

    /// <summary>This colour, given as amounts of light, as written for the eye (sRGB curve). Alpha stays.</summary>
    public readonly Color gamma => new(LinearToGamma(r), LinearToGamma(g), LinearToGamma(b), a);

    /// <summary>
    /// Near black the curve is a straight line, which also takes negative values, for which the
    /// power could yield NaN. 0.5 becomes about 0.214.
    /// </summary>
    public static float GammaToLinear(float value) => value <= 0.04045f ? value / 12.92f : MathF.Pow((value + 0.055f) / 1.055f, 2.4f);
    /// <summary>
    /// The inverse of GammaToLinear: the limit here is the other one divided by 12.92, so the two
    /// pieces meet at the same point. 0.214 becomes about 0.5.
    /// </summary>
    public static float LinearToGamma(float value) => value <= 0.0031308f ? value * 12.92f : 1.055f * MathF.Pow(value, 1 / 2.4f) - 0.055f;
}
