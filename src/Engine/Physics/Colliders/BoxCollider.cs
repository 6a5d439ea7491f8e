using System;

namespace Engine;

public sealed class BoxCollider : ConvexCollider
{
    Matrix4x4 _toLocal;

    public Vector3 size { get; set => Reshape(ref field, value.Or(field)); } = Vector3.one;

    private protected override ConvexShape MakeShape(Matrix4x4 pose)
    {
        _toLocal = pose.inverse;
        return new ConvexShape(
            pose.MultiplyPoint3x4(center), pose.MultiplyVector(Vector3.right * (size.x / 2)),
            pose.MultiplyVector(Vector3.up * (size.y / 2)), pose.MultiplyVector(Vector3.forward * (size.z / 2)), 0);
    }

    /// <summary>In the box's own space, where its sides lie along the axes. The ray keeps its length there, so distances agree.</summary>
    internal override bool IsHit(Ray ray, out float distance, out Vector3 normal)
    {
        Vector3 from = _toLocal.MultiplyPoint3x4(ray.origin) - center, way = _toLocal.MultiplyVector(ray.direction);
        (distance, normal) = (float.NegativeInfinity, default);
        float leave = float.PositiveInfinity;
        // Uneven scale of a parent makes the box oblique: the normals of its sides are then the rows of the inverse matrix.
        if (Cross(from.x, way.x, size.x, ref distance, ref leave)) normal = new Vector3(_toLocal.m00, _toLocal.m01, _toLocal.m02) * -MathF.CopySign(1, way.x);
        if (Cross(from.y, way.y, size.y, ref distance, ref leave)) normal = new Vector3(_toLocal.m10, _toLocal.m11, _toLocal.m12) * -MathF.CopySign(1, way.y);
        if (Cross(from.z, way.z, size.z, ref distance, ref leave)) normal = new Vector3(_toLocal.m20, _toLocal.m21, _toLocal.m22) * -MathF.CopySign(1, way.z);
        return distance >= 0 && distance <= leave;
    }

    /// <summary>Cuts the ray to the part between two opposite sides; true when it enters the box through one of these.</summary>
    static bool Cross(float from, float way, float size, ref float enter, ref float leave)
    {
        float half = MathF.Abs(size) / 2;
        if (way == 0)
        {
            if (MathF.Abs(from) > half) leave = float.NegativeInfinity;
            return false;
        }
        float middle = -from / way, reach = half / MathF.Abs(way);
        leave = MathF.Min(leave, middle + reach);
        if (middle - reach <= enter) return false;
        enter = middle - reach;
        return true;
    }
}
