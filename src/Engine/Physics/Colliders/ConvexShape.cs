using System;
using Jitter2.Collision;
using Jitter2.LinearMath;

namespace Engine;

/// <summary>
/// A box, ball or capsule in the world: a centre, half axes that may lean, and a skin around them. One form for all three, so that each
/// can be tested against each.
/// </summary>
readonly struct ConvexShape(Vector3 center, Vector3 x, Vector3 y, Vector3 z, float radius) : ISupportMappable
{
    public void SupportMap(in JVector direction, out JVector result)
    {
        Vector3 way = direction.ToEngine(), far = center + Along(x, way) + Along(y, way) + Along(z, way);
        float length = way.magnitude;
        result = (length > 0 ? far + way * (radius / length) : far).ToTree();
    }

    public void GetCenter(out JVector point) => point = center.ToTree();

    internal Bounds Bounds => new()
    {
        center = center,
        extents = new Vector3(
            MathF.Abs(x.x) + MathF.Abs(y.x) + MathF.Abs(z.x) + radius,
            MathF.Abs(x.y) + MathF.Abs(y.y) + MathF.Abs(z.y) + radius,
            MathF.Abs(x.z) + MathF.Abs(y.z) + MathF.Abs(z.z) + radius),
    };

    static Vector3 Along(Vector3 axis, Vector3 way) => Vector3.Dot(axis, way) < 0 ? -axis : axis;
}
