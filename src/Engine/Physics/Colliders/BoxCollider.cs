using System;

namespace Engine;

public sealed partial class BoxCollider : ConvexCollider
{
    [Stored] Vector3 _center;
    [Stored] Vector3 _size = Vector3.one;

    public Vector3 center
    {
        get => _center;
        set
        {
            _center = value;
            Reshape();
        }
    }

    public Vector3 size
    {
        get => _size;
        set
        {
            _size = value;
            Reshape();
        }
    }

    private protected override ConvexShape MakeShape(Matrix4x4 pose) => new(
        pose.MultiplyPoint3x4(_center), pose.MultiplyVector(Vector3.right * (_size.x / 2)),
        pose.MultiplyVector(Vector3.up * (_size.y / 2)), pose.MultiplyVector(Vector3.forward * (_size.z / 2)), 0);

    /// <summary>In the box's own space, where its sides lie along the axes. The ray keeps its length there, so distances agree.</summary>
    internal override bool IsHit(Ray ray, out float distance, out Vector3 normal)
    {
        normal = default;
        Matrix4x4 toLocal = transform.worldToLocalMatrix;
        var local = new Ray { origin = toLocal.MultiplyPoint3x4(ray.origin), direction = toLocal.MultiplyVector(ray.direction) };
        if (!new Bounds(_center, _size).IntersectRay(local, out distance) || distance < 0) return false;

        Vector3 from = local.origin + local.direction * distance - _center;
        int side = 0;
        for (int axis = 1; axis < 3; axis++)
        {
            if (Reach(from, axis) > Reach(from, side)) side = axis;
        }
        Vector3 face = default;
        face[side] = MathF.Sign(from[side]);
        // Sides lean with the scale: their directions go by the transposed way back.
        normal = toLocal.transpose.MultiplyVector(face).normalized;
        return true;
    }

    float Reach(Vector3 from, int axis) => _size[axis] == 0 ? float.PositiveInfinity : MathF.Abs(from[axis] / _size[axis]);
}
