/*
 * Describes a box of whole cells by a corner and a size. The size may be negative, so min and max
 * sort the two corners at each read, and Contains works on the sorted ones. Equality compares the
 * stored values, so two boxes that cover the same cells from different corners are not equal.
 */
using System;

namespace Engine;

public struct BoundsInt : IEquatable<BoundsInt>
{
    public Vector3Int position, size;

    public BoundsInt(Vector3Int position, Vector3Int size) => (this.position, this.size) = (position, size);

    /// <summary>
    /// Position 5 with size -2 gives min 3 and max 5.
    /// </summary>
    public readonly Vector3Int min => Vector3Int.Min(position, position + size);
    public readonly Vector3Int max => Vector3Int.Max(position, position + size);
    /// <summary>
    /// Halved as floats: size 3 at 0 has its centre at 1.5.
    /// </summary>
    public readonly Vector3 center => position + (Vector3)size / 2;

    /// <summary>
    /// The upper side is left out: size 2 at 0 holds 0 and 1, and a size of 0 on any axis holds
    /// nothing.
    /// </summary>
    public readonly bool Contains(Vector3Int p) =>
        p.x >= min.x && p.y >= min.y && p.z >= min.z && p.x < max.x && p.y < max.y && p.z < max.z;

    public static bool operator ==(BoundsInt a, BoundsInt b) => a.Equals(b);
    public static bool operator !=(BoundsInt a, BoundsInt b) => !a.Equals(b);

    public readonly bool Equals(BoundsInt other) => position == other.position && size == other.size;
    public override readonly bool Equals(object? other) => other is BoundsInt b && Equals(b);
    public override readonly int GetHashCode() => HashCode.Combine(position, size);
    public override readonly string ToString() => $"Position: {position}, Size: {size}";
}
