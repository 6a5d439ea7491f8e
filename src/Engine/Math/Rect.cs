/*
 * Describes an axis-aligned rectangle by its lower corner and size; edges, corners and centre are
 * worked out from those four numbers when read. Setters write back to the same four: position and
 * center move the rectangle, xMin and yMin resize it from the lower side, xMax and yMax from the
 * upper. Width and height may go negative and are not put right, and Contains is then false for
 * every point.
 */
using System;
using System.Globalization;

namespace Engine;

public struct Rect : IEquatable<Rect>
{
    public float x, y, width, height;

    public Rect(float x, float y, float width, float height) => (this.x, this.y, this.width, this.height) = (x, y, width, height);
    public Rect(Vector2 position, Vector2 size) : this(position.x, position.y, size.x, size.y) { }

    public static Rect zero => default;
    /// <summary>
    /// Takes edges but stores a size: xMin 2 and xMax 5 give x 2 and width 3.
    /// </summary>
    public static Rect MinMaxRect(float xMin, float yMin, float xMax, float yMax) => new(xMin, yMin, xMax - xMin, yMax - yMin);

    public Vector2 position { readonly get => new(x, y); set => (x, y) = (value.x, value.y); }
    public Vector2 size { readonly get => new(width, height); set => (width, height) = (value.x, value.y); }
    public Vector2 center { readonly get => new(x + width / 2, y + height / 2); set => (x, y) = (value.x - width / 2, value.y - height / 2); }

    // Setting one edge leaves the opposite edge where it is.
    public float xMin { readonly get => x; set => (x, width) = (value, xMax - value); }
    /// <summary>
    /// Both values are worked out before either is stored, so yMax is still the old one: y 2 and
    /// height 3, set to 4, leave height 1.
    /// </summary>
    public float yMin { readonly get => y; set => (y, height) = (value, yMax - value); }
    public float xMax { readonly get => x + width; set => width = value - x; }
    public float yMax { readonly get => y + height; set => height = value - y; }
    public Vector2 min { readonly get => new(xMin, yMin); set => (xMin, yMin) = (value.x, value.y); }
    public Vector2 max { readonly get => new(xMax, yMax); set => (xMax, yMax) = (value.x, value.y); }

    /// <summary>The lower edges belong to the rectangle, the upper ones to its neighbour.</summary>
    public readonly bool Contains(Vector2 point) => point.x >= xMin && point.x < xMax && point.y >= yMin && point.y < yMax;
    /// <summary>
    /// The comparisons are strict, so rectangles that only share an edge do not overlap.
    /// </summary>
    public readonly bool Overlaps(Rect other) => other.xMax > xMin && other.xMin < xMax && other.yMax > yMin && other.yMin < yMax;

    public static bool operator ==(Rect a, Rect b) => a.x == b.x && a.y == b.y && a.width == b.width && a.height == b.height;
    public static bool operator !=(Rect a, Rect b) => !(a == b);

    /// <summary>
    /// Unlike ==, this takes NaN as equal to NaN, because float.Equals does.
    /// </summary>
    public readonly bool Equals(Rect other) => position.Equals(other.position) && size.Equals(other.size);
    public override readonly bool Equals(object? other) => other is Rect r && Equals(r);
    public override readonly int GetHashCode() => HashCode.Combine(x, y, width, height);
    public override readonly string ToString() => string.Create(CultureInfo.InvariantCulture, $"(x:{x:F2}, y:{y:F2}, width:{width:F2}, height:{height:F2})");
}
