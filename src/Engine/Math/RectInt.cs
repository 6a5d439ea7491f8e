/*
 * Describes a rectangle on a whole-number grid by one corner and a size that may be negative. The
 * edges sort the two corners on each read, so Contains works whichever corner is stored; position
 * and size can be set, the edges cannot.
 */
using System;

namespace Engine;

public struct RectInt : IEquatable<RectInt>
{
    public int x, y, width, height;

    public RectInt(int x, int y, int width, int height) => (this.x, this.y, this.width, this.height) = (x, y, width, height);
    public RectInt(Vector2Int position, Vector2Int size) : this(position.x, position.y, size.x, size.y) { }

    public Vector2Int position { readonly get => new(x, y); set => (x, y) = (value.x, value.y); }
    public Vector2Int size { readonly get => new(width, height); set => (width, height) = (value.x, value.y); }
    /// <summary>
    /// With x 5 and width -3 the edges are 2 and 5.
    /// </summary>
    public readonly int xMin => Math.Min(x, x + width);
    public readonly int yMin => Math.Min(y, y + height);
    public readonly int xMax => Math.Max(x, x + width);
    public readonly int yMax => Math.Max(y, y + height);

    /// <summary>
    /// The upper edges are left out: edges 2 and 5 hold 2, 3 and 4, and a width of 0 holds nothing.
    /// </summary>
    public readonly bool Contains(Vector2Int point) => point.x >= xMin && point.x < xMax && point.y >= yMin && point.y < yMax;

    public static bool operator ==(RectInt a, RectInt b) => a.Equals(b);
    public static bool operator !=(RectInt a, RectInt b) => !a.Equals(b);

    public readonly bool Equals(RectInt other) => position == other.position && size == other.size;
    public override readonly bool Equals(object? other) => other is RectInt r && Equals(r);
    public override readonly int GetHashCode() => HashCode.Combine(x, y, width, height);
    public override readonly string ToString() => $"(x:{x}, y:{y}, width:{width}, height:{height})";
}
