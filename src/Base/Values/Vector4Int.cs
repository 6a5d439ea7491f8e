/*
 * Holds four ints as one value that can be compared, hashed, printed and reckoned with. The
 * constructor, Set, the properties and the indexer write the same four fields without a range
 * check. Both Equals methods go through ==, and the hash is made of the same fields, so equal
 * vectors hash alike. The struct can be changed in place, but a change to a copy, such as what
 * zero returns, does not reach its source.
 */
using System;
using Engine;

namespace Morvek.Base;

public struct Vector4Int : IEquatable<Vector4Int>, ISpanFormattable
{
    /// <summary>The fourth part is 0 in all of them, also in one: stored data relies on it.</summary>
    public static readonly Vector4Int s_Zero, s_One = new(1, 1, 1), s_Up = new(0, 1), s_Down = new(0, -1), s_Left = new(-1), s_Right = new(1);

    public static Vector4Int zero => s_Zero;
    /// <summary>
    /// Multiplying by this clears w, since its own w is 0: (2, 3, 4, 5) becomes (2, 3, 4, 0).
    /// </summary>
    public static Vector4Int one => s_One;
    public static Vector4Int up => s_Up;
    public static Vector4Int down => s_Down;
    public static Vector4Int left => s_Left;
    public static Vector4Int right => s_Right;

    [Stored] int m_X, m_Y, m_Z, m_W;

    /// <summary>
    /// Parts left out are 0, so new(0, -1) is (0, -1, 0, 0).
    /// </summary>
    public Vector4Int(int x, int y = 0, int z = 0, int w = 0) => Set(x, y, z, w);

    public int x { readonly get => m_X; set => m_X = value; }
    public int y { readonly get => m_Y; set => m_Y = value; }
    public int z { readonly get => m_Z; set => m_Z = value; }
    public int w { readonly get => m_W; set => m_W = value; }

    public void Set(int x, int y, int z, int w) => (m_X, m_Y, m_Z, m_W) = (x, y, z, w);

    /// <summary>
    /// 0 to 3 stand for x, y, z and w. Any other index throws, and a write that throws has changed
    /// nothing.
    /// </summary>
    public int this[int index]
    {
        readonly get => index switch { 0 => m_X, 1 => m_Y, 2 => m_Z, 3 => m_W, _ => throw BadIndex(index) };
        set
        {
            switch (index)
            {
                case 0: m_X = value; break;
                case 1: m_Y = value; break;
                case 2: m_Z = value; break;
                case 3: m_W = value; break;
                default: throw BadIndex(index);
            }
        }
    }

    /// <summary>
    /// Hands the exception back instead of throwing it, so that the getter can throw it from a
    /// switch arm and the setter from its default case.
    /// </summary>
    static IndexOutOfRangeException BadIndex(int index) => new($"Invalid Vector4Int index addressed: {index}!");

    public static bool operator ==(Vector4Int a, Vector4Int b) => a.m_X == b.m_X && a.m_Y == b.m_Y && a.m_Z == b.m_Z && a.m_W == b.m_W;
    public static bool operator !=(Vector4Int a, Vector4Int b) => !(a == b);

    public readonly bool Equals(Vector4Int other) => this == other;
    public override readonly bool Equals(object? other) => other is Vector4Int v && this == v;
    /// <summary>
    /// Shifts bind tighter than ^, so (1, 2, 3, 4) gives 1 ^ 8 ^ 0 ^ 64 = 73. The lowest two bits
    /// of z drop out: (0, 0, 1, 0) and zero both hash to 0, and == has to tell them apart.
    /// </summary>
    public override readonly int GetHashCode() => m_X ^ m_Y << 2 ^ m_Z >> 2 ^ m_W << 4;

    public override readonly string ToString() => ToString(null);
    /// <summary>
    /// The format applies to each part: D2 turns (1, 2, 3, 4) into (01, 02, 03, 04).
    /// </summary>
    public readonly string ToString(string? format, IFormatProvider? provider = null) =>
        $"({m_X.ToString(format, provider)}, {m_Y.ToString(format, provider)}, {m_Z.ToString(format, provider)}, {m_W.ToString(format, provider)})";
    /// <summary>
    /// Without a format the parts are written straight into the buffer; with one, a string is built
    /// first. A buffer that is too short gives false.
    /// </summary>
    public readonly bool TryFormat(Span<char> destination, out int written, ReadOnlySpan<char> format = default, IFormatProvider? provider = null) =>
        format.IsEmpty ? destination.TryWrite(provider, $"({m_X}, {m_Y}, {m_Z}, {m_W})", out written)
        : destination.TryWrite(provider, $"{ToString(format.ToString(), provider)}", out written);

    /// <summary>
    /// Signs vanish in the squares: (1, -2, 2, 4) gives 1 + 4 + 4 + 16 = 25, and so a magnitude of
    /// 5.
    /// </summary>
    public readonly int sqrMagnitude => m_X * m_X + m_Y * m_Y + m_Z * m_Z + m_W * m_W;
    public readonly float magnitude => MathF.Sqrt(sqrMagnitude);

    public static float Distance(Vector4Int a, Vector4Int b) => (a - b).magnitude;

    public static Vector4Int Min(Vector4Int a, Vector4Int b) =>
        new(Math.Min(a.m_X, b.m_X), Math.Min(a.m_Y, b.m_Y), Math.Min(a.m_Z, b.m_Z), Math.Min(a.m_W, b.m_W));
    public static Vector4Int Max(Vector4Int a, Vector4Int b) =>
        new(Math.Max(a.m_X, b.m_X), Math.Max(a.m_Y, b.m_Y), Math.Max(a.m_Z, b.m_Z), Math.Max(a.m_W, b.m_W));

    public static Vector4Int Scale(Vector4Int a, Vector4Int b) => a * b;
    public void Scale(Vector4Int scale) => this *= scale;

    /// <summary>The upper bound wins where the bounds cross.</summary>
    public void Clamp(Vector4Int min, Vector4Int max) => this = Min(max, Max(min, this));

    /// <summary>
    /// A float holds each whole number exactly only up to 16,777,216; a part of 16,777,217 comes
    /// out as 16,777,216.
    /// </summary>
    public static implicit operator Vector4(Vector4Int v) => new(v.m_X, v.m_Y, v.m_Z, v.m_W);

    public static Vector4Int FloorToInt(Vector4 v) => Cut(MathF.Floor(v.x), MathF.Floor(v.y), MathF.Floor(v.z), MathF.Floor(v.w));
    public static Vector4Int CeilToInt(Vector4 v) => Cut(MathF.Ceiling(v.x), MathF.Ceiling(v.y), MathF.Ceiling(v.z), MathF.Ceiling(v.w));
    /// <summary>A half goes to the even neighbour.</summary>
    public static Vector4Int RoundToInt(Vector4 v) => Cut(MathF.Round(v.x), MathF.Round(v.y), MathF.Round(v.z), MathF.Round(v.w));

    /// <summary>
    /// The cast drops any fraction, so callers round beforehand; the parts must lie within the
    /// range of int.
    /// </summary>
    static Vector4Int Cut(float x, float y, float z, float w) => new((int)x, (int)y, (int)z, (int)w);

    public static Vector4Int operator +(Vector4Int a, Vector4Int b) => new(a.m_X + b.m_X, a.m_Y + b.m_Y, a.m_Z + b.m_Z, a.m_W + b.m_W);
    public static Vector4Int operator -(Vector4Int a, Vector4Int b) => new(a.m_X - b.m_X, a.m_Y - b.m_Y, a.m_Z - b.m_Z, a.m_W - b.m_W);
    public static Vector4Int operator *(Vector4Int a, Vector4Int b) => new(a.m_X * b.m_X, a.m_Y * b.m_Y, a.m_Z * b.m_Z, a.m_W * b.m_W);
    public static Vector4Int operator *(Vector4Int a, int b) => new(a.m_X * b, a.m_Y * b, a.m_Z * b, a.m_W * b);
}
