/*
 * Provides a pair of ints for grid positions and sizes, with arithmetic that returns new values
 * and stays in whole numbers. Equals and == agree, since ints have no NaN. Conversion to Vector2
 * is implicit, while Vector3Int needs a cast.
 */
using System;

namespace Engine;

public struct Vector2Int : IEquatable<Vector2Int>, ISpanFormattable
{
    public int x, y;

    public Vector2Int(int x, int y) => (this.x, this.y) = (x, y);

    public static Vector2Int zero => default;
    public static Vector2Int one => new(1, 1);
    public static Vector2Int up => new(0, 1);
    public static Vector2Int down => new(0, -1);
    public static Vector2Int left => new(-1, 0);
    public static Vector2Int right => new(1, 0);

    public static Vector2Int Min(Vector2Int a, Vector2Int b) => new(Math.Min(a.x, b.x), Math.Min(a.y, b.y));
    public static Vector2Int Max(Vector2Int a, Vector2Int b) => new(Math.Max(a.x, b.x), Math.Max(a.y, b.y));

    public static Vector2Int operator +(Vector2Int a, Vector2Int b) => new(a.x + b.x, a.y + b.y);
    public static Vector2Int operator -(Vector2Int a, Vector2Int b) => new(a.x - b.x, a.y - b.y);
    public static Vector2Int operator -(Vector2Int a) => new(-a.x, -a.y);
    public static Vector2Int operator *(Vector2Int a, int b) => new(a.x * b, a.y * b);
    /// <summary>
    /// Integer division drops the fraction towards zero, so (-3, 3) / 2 gives (-1, 1), and a b of 0
    /// throws DivideByZeroException.
    /// </summary>
    public static Vector2Int operator /(Vector2Int a, int b) => new(a.x / b, a.y / b);
    public static bool operator ==(Vector2Int a, Vector2Int b) => a.x == b.x && a.y == b.y;
    public static bool operator !=(Vector2Int a, Vector2Int b) => !(a == b);

    /// <summary>
    /// A float holds whole numbers exactly up to 16,777,216; larger coordinates may be rounded.
    /// </summary>
    public static implicit operator Vector2(Vector2Int v) => new(v.x, v.y);
    public static explicit operator Vector3Int(Vector2Int v) => new(v.x, v.y, 0);

    public readonly bool Equals(Vector2Int other) => this == other;
    public override readonly bool Equals(object? other) => other is Vector2Int v && this == v;
    public override readonly int GetHashCode() => HashCode.Combine(x, y);

    public override readonly string ToString() => ToString(null);
    /// <summary>
    /// The format is handed on as it is, null included, where the float vectors put F2 in place of
    /// null.
    /// </summary>
    public readonly string ToString(string? format, IFormatProvider? provider = null) => ValueText.Of("", [x, y], format);
    public readonly bool TryFormat(Span<char> destination, out int written, ReadOnlySpan<char> format = default, IFormatProvider? provider = null) =>
        ValueText.TryFormat("", [x, y], format, "", destination, out written);
}
