/*
 * Culls boxes against a view: Of derives the planes from the combined matrix, and Touches drops a
 * box only when it lies wholly behind one of them.
 */
using System;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>What a camera sees, as six planes that look inwards.</summary>
[InlineArray(6)]
struct Frustum
{
    /// <summary>
    /// The runtime repeats this field six times, which gives the indexer and the span their
    /// elements.
    /// </summary>
    Vector4 _first;

    internal static Frustum Of(in Matrix4x4 viewProjection)
    {
        // In clip space a visible point has x, y and z between -w and w, so each plane is w plus
        // or minus a row.
        Vector4 x = viewProjection.GetRow(0), y = viewProjection.GetRow(1), z = viewProjection.GetRow(2), w = viewProjection.GetRow(3);
        Frustum frustum = default;
        frustum[0] = w + x;
        frustum[1] = w - x;
        frustum[2] = w + y;
        frustum[3] = w - y;
        frustum[4] = w + z;
        frustum[5] = w - z;
        return frustum;
    }

    internal Vector4 Near { set => this[4] = value; }

    /// <summary>False only when the box is surely out of sight.</summary>
    internal readonly bool Touches(in Bounds box)
    {
        Vector3 center = box.center, extents = box.extents;
        foreach (ref readonly var plane in (ReadOnlySpan<Vector4>)this)
        {
            float distance = plane.x * center.x + plane.y * center.y + plane.z * center.z + plane.w;
            // How far the box reaches along the plane's normal. Planes need no unit length, as
            // distance and reach scale alike. For the plane (1, 0, 0, 0), a center at x = -3 with
            // extents 2 is out, since -3 < -2.
            float reach = MathF.Abs(plane.x) * extents.x + MathF.Abs(plane.y) * extents.y + MathF.Abs(plane.z) * extents.z;
            if (distance < -reach) return false;
        }
        return true;
    }
}
