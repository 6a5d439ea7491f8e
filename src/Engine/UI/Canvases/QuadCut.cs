/*
 * Moves corners in place onto the box and recomputes their uv by linear share, so the vertex count
 * stays and quads wholly outside shrink to no area.
 */
using System;

namespace Engine;

/// <summary>Cuts upright quads to a rectangle; their texture is cut with them.</summary>
static class QuadCut
{
    internal static void Apply(Span<GeometryVertex> vertices, Rect box)
    {
        for (int i = 0; i < vertices.Length; i += 4) Cut(vertices.Slice(i, 4), box);
    }

    static void Cut(Span<GeometryVertex> quad, Rect box)
    {
        // Bottom left and top right.
        (GeometryVertex low, GeometryVertex high) = (quad[0], quad[2]);
        if (low.position.x >= box.xMin && low.position.y >= box.yMin && high.position.x <= box.xMax && high.position.y <= box.yMax) return;
        foreach (ref GeometryVertex vertex in quad)
        {
            // Math.Clamp throws when its minimum exceeds its maximum, so a box of negative width
            // counts as a line at xMin.
            vertex.position.x = Math.Clamp(vertex.position.x, box.xMin, Math.Max(box.xMin, box.xMax));
            vertex.position.y = Math.Clamp(vertex.position.y, box.yMin, Math.Max(box.yMin, box.yMax));
            vertex.uv = new Vector2(
                At(low.uv.x, high.uv.x, low.position.x, high.position.x, vertex.position.x),
                At(low.uv.y, high.uv.y, low.position.y, high.position.y, vertex.position.y));
        }
    }

    /// <summary>
    /// With uv 0 to 1 over x 0 to 10, place 4 gives 0.4; a quad without extent would divide by
    /// zero.
    /// </summary>
    static float At(float fromValue, float toValue, float from, float to, float place) =>
        to == from ? fromValue : fromValue + (toValue - fromValue) * (place - from) / (to - from);
}
