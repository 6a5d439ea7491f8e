/*
 * Answers the usual questions about a box: does it hold a point, meet another box or get hit by a
 * ray. Only the centre and the half size are stored; size, min and max are worked out from them at
 * each read, and their setters turn the new value back into the stored pair. Growing a box goes
 * through SetMinMax, while the point queries all rest on ClosestPoint. The tests count on extents
 * that are not negative.
 */
using System;

namespace Engine;

/// <summary>Box along the axes, kept as its centre and half its size.</summary>
public struct Bounds : IEquatable<Bounds>
{
    public Vector3 center, extents;

    /// <summary>
    /// Takes the full size, not the extents: a size of 4 is stored as 2.
    /// </summary>
    public Bounds(Vector3 center, Vector3 size) => (this.center, extents) = (center, size / 2);

    public Vector3 size { readonly get => extents * 2; set => extents = value / 2; }
    /// <summary>
    /// The opposite corner is read before anything is written, so it stays where it is while both
    /// centre and extents change.
    /// </summary>
    public Vector3 min { readonly get => center - extents; set => SetMinMax(value, max); }
    public Vector3 max { readonly get => center + extents; set => SetMinMax(min, value); }

    /// <summary>
    /// From 2 to 6 gives extents 2 and centre 4. The centre is built from the new extents, so these
    /// must be set first.
    /// </summary>
    public void SetMinMax(Vector3 min, Vector3 max)
    {
        extents = (max - min) / 2;
        center = min + extents;
    }

    /// <summary>
    /// The box as it stands always counts: a default one is a point at the origin, so the origin
    /// stays inside whatever is added. Start from the first point instead.
    /// </summary>
    public void Encapsulate(Vector3 point) => SetMinMax(Vector3.Min(min, point), Vector3.Max(max, point));
    public void Encapsulate(Bounds other) => SetMinMax(Vector3.Min(min, other.min), Vector3.Max(max, other.max));
    /// <summary>
    /// The amount is added to the full size, so each face moves by half of it.
    /// </summary>
    public void Expand(float amount) => extents += Vector3.one * (amount / 2);

    /// <summary>
    /// Clamping leaves a point alone only if it is inside or on a face, so the faces belong to the
    /// box.
    /// </summary>
    public readonly bool Contains(Vector3 point) => ClosestPoint(point) == point;
    public readonly Vector3 ClosestPoint(Vector3 point) => Vector3.Max(min, Vector3.Min(max, point));
    public readonly float SqrDistance(Vector3 point) => (ClosestPoint(point) - point).sqrMagnitude;

    public readonly bool Intersects(Bounds other)
    {
        // Boxes overlap when their centres are no further apart than both half sizes together, on
        // all three axes. Touching is enough.
        Vector3 apart = center - other.center, reach = extents + other.extents;
        return MathF.Abs(apart.x) <= reach.x && MathF.Abs(apart.y) <= reach.y && MathF.Abs(apart.z) <= reach.z;
    }

    /// <summary>The distance at which the ray enters the box; negative when it starts inside.</summary>
    public readonly bool IntersectRay(Ray ray, out float distance)
    {
        (float enter, float leave) = (float.NegativeInfinity, float.PositiveInfinity);
        // Each axis cuts the ray down to the stretch between two parallel planes; what is left
        // after three cuts lies in the box.
        for (int axis = 0; axis < 3; axis++)
        {
            float low = min[axis] - ray.origin[axis], high = max[axis] - ray.origin[axis], along = ray.direction[axis];
            // A ray parallel to the planes never crosses them, and 0 / 0 would give NaN. It is
            // either between them all the way or misses the box.
            if (along == 0)
            {
                if (low > 0 || high < 0) leave = float.NegativeInfinity;
                continue;
            }
            (float a, float b) = (low / along, high / along);
            // With a negative direction the far plane comes first, hence the Min and Max. Origin
            // -3, direction 1 and a box from -1 to 1 give 2 and 4.
            enter = MathF.Max(enter, MathF.Min(a, b));
            leave = MathF.Min(leave, MathF.Max(a, b));
        }
        // A box wholly behind the origin has a negative leave and is no hit. Distances count in
        // lengths of ray.direction.
        bool hit = leave >= enter && leave >= 0;
        distance = hit ? enter : 0;
        return hit;
    }

    /// <summary>The smallest box along the axes around this one after the change.</summary>
    public readonly Bounds Transformed(Matrix4x4 matrix) => new()
    {
        center = matrix.MultiplyPoint3x4(center),
        extents = new Vector3(
            MathF.Abs(matrix.m00) * extents.x + MathF.Abs(matrix.m01) * extents.y + MathF.Abs(matrix.m02) * extents.z,
            MathF.Abs(matrix.m10) * extents.x + MathF.Abs(matrix.m11) * extents.y + MathF.Abs(matrix.m12) * extents.z,
            MathF.Abs(matrix.m20) * extents.x + MathF.Abs(matrix.m21) * extents.y + MathF.Abs(matrix.m22) * extents.z),
    };

    public static bool operator ==(Bounds a, Bounds b) => a.center == b.center && a.extents == b.extents;
    public static bool operator !=(Bounds a, Bounds b) => !(a == b);

    public readonly bool Equals(Bounds other) => center.Equals(other.center) && extents.Equals(other.extents);
    public override readonly bool Equals(object? other) => other is Bounds b && Equals(b);
    public override readonly int GetHashCode() => HashCode.Combine(center, extents);
    public override readonly string ToString() => $"Center: {center}, Extents: {extents}";
}
