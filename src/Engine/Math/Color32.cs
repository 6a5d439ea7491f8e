/*
 * Stores a colour in four bytes and converts to and from the float Color without a cast. Going to
 * bytes clamps and rounds, so values above 1 and fine steps are lost on the way; going to floats
 * divides by 255. Mixing is done in floats and rounded once at the end.
 */
using System;

namespace Engine;

/// <summary>Four bytes, red first: red is the lowest byte of the colour read as a number.</summary>
public struct Color32 : IEquatable<Color32>, ISpanFormattable
{
    /// <summary>
    /// The order of the fields is the order in memory.
    /// </summary>
    public byte r, g, b, a;

    public Color32(byte r, byte g, byte b, byte a) => (this.r, this.g, this.b, this.a) = (r, g, b, a);

    public static implicit operator Color(Color32 c) => new(c.r / 255f, c.g / 255f, c.b / 255f, c.a / 255f);
    public static implicit operator Color32(Color c) => new(ToByte(c.r), ToByte(c.g), ToByte(c.b), ToByte(c.a));

    // A half rounds to the even neighbour; the comparison also turns NaN into 0.
    static byte ToByte(float part) => part > 0 ? (byte)MathF.Round(MathF.Min(part, 1) * 255) : (byte)0;

    /// <summary>
    /// Both colours become floats and the result is turned back into bytes: 0 and 255 at 0.5 give
    /// 127.5, stored as 128.
    /// </summary>
    public static Color32 Lerp(Color32 a, Color32 b, float t) => Color.Lerp(a, b, t);

    public static bool operator ==(Color32 a, Color32 b) => a.Equals(b);
    public static bool operator !=(Color32 a, Color32 b) => !a.Equals(b);

    public readonly bool Equals(Color32 other) => r == other.r && g == other.g && b == other.b && a == other.a;
    public override readonly bool Equals(object? other) => other is Color32 c && Equals(c);
    /// <summary>
    /// The four bytes side by side in one int, so different colours have different hashes. Red 1
    /// and green 2 alone give 1 + 512 = 513.
    /// </summary>
    public override readonly int GetHashCode() => r | g << 8 | b << 16 | a << 24;

    public override readonly string ToString() => ToString(null);
    public readonly string ToString(string? format, IFormatProvider? provider = null) => ValueText.Of("RGBA", [r, g, b, a], format);
    public readonly bool TryFormat(Span<char> destination, out int written, ReadOnlySpan<char> format = default, IFormatProvider? provider = null) =>
        ValueText.TryFormat("RGBA", [r, g, b, a], format, "", destination, out written);
}
