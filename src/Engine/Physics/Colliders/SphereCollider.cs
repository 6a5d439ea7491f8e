/*
 * Supplies a ball to the shared convex tests but solves rays by itself, from the world centre and
 * radius that MakeShape leaves behind.
 */
using System;

namespace Engine;

public sealed class SphereCollider : ConvexCollider
{
    Vector3 _worldCenter;
    float _worldRadius;

    public float radius { get; set => Reshape(ref field, value.Or(field)); } = 0.5f;

    /// <summary>It stays a ball when its object is scaled unevenly: the largest scale counts.</summary>
    private protected override ConvexShape MakeShape(Matrix4x4 pose)
    {
        Vector3 scale = transform.lossyScale;
        _worldCenter = pose.MultiplyPoint3x4(center);
        _worldRadius = radius * Math.Max(MathF.Abs(scale.x), Math.Max(MathF.Abs(scale.y), MathF.Abs(scale.z)));
        return new ConvexShape(_worldCenter, default, default, default, _worldRadius);
    }

    internal override bool IsHit(Ray ray, out float distance, out Vector3 normal)
    {
        Vector3 way = ray.origin - _worldCenter;
        // Holds for a unit direction only. With the centre 5 ahead and radius 2, along is -5,
        // beyond 21, root 4, and distance 3.
        float along = Vector3.Dot(way, ray.direction), beyond = way.sqrMagnitude - _worldRadius * _worldRadius, root = along * along - beyond;
        distance = -along - MathF.Sqrt(Math.Max(root, 0));
        normal = _worldRadius > 0 ? (way + ray.direction * distance) / _worldRadius : default;
        // In order: starts outside, heads towards the centre, line meets the ball.
        return beyond > 0 && along < 0 && root >= 0;
    }
}
