using System;

namespace Engine;

/// <summary>
/// Things are scaled to nothing along an axis, as by a <see cref="Vector2"/>. They are drawn with a trace of thickness: only so does a flat thing have a
/// front, and a side that is lit.
/// </summary>
static class FlatPose
{
    /// <summary>Share of the other axes that the lost one gets, and the share below which it counts as lost: rounding leaves less.</summary>
    const float Trace = 1e-4f, Lost = 1e-5f;

    /// <param name="rotation">Tells which side was the front.</param>
    internal static void Thicken(ref Matrix4x4 m, Quaternion rotation)
    {
        Vector3 x = new(m.m00, m.m10, m.m20), y = new(m.m01, m.m11, m.m21), z = new(m.m02, m.m12, m.m22);
        // The areas that the axes span stand on the plane that is left.
        Vector3 yz = Vector3.Cross(y, z), zx = Vector3.Cross(z, x), xy = Vector3.Cross(x, y);
        float front = Vector3.Dot(yz, rotation * Vector3.right) + Vector3.Dot(zx, rotation * Vector3.up) + Vector3.Dot(xy, rotation * Vector3.forward);
        float area = SizeOf(yz, zx, xy);
        if (area == 0) return;
        float share = (front < 0 ? -Trace : Trace) / MathF.Sqrt(area);
        (x, y, z) = (x + yz * share, y + zx * share, z + xy * share);
        (m.m00, m.m10, m.m20, m.m01, m.m11, m.m21, m.m02, m.m12, m.m22) = (x.x, x.y, x.z, y.x, y.y, y.z, z.x, z.y, z.z);
    }

    internal static bool IsFlat(in Matrix4x4 m)
    {
        Vector3 x = new(m.m00, m.m10, m.m20), y = new(m.m01, m.m11, m.m21), z = new(m.m02, m.m12, m.m22);
        Vector3 yz = Vector3.Cross(y, z);
        float area = SizeOf(yz, Vector3.Cross(z, x), Vector3.Cross(x, y));
        return MathF.Abs(Vector3.Dot(x, yz)) <= Lost * area * MathF.Sqrt(area);
    }

    static float SizeOf(Vector3 yz, Vector3 zx, Vector3 xy) => MathF.Sqrt(yz.sqrMagnitude + zx.sqrMagnitude + xy.sqrMagnitude);
}
