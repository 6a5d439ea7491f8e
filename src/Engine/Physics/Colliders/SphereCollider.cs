using System;

namespace Engine;

public sealed partial class SphereCollider : ConvexCollider
{
    [Stored] Vector3 _center;
    [Stored] float _radius = 0.5f;

    Vector3 _worldCenter;
    float _worldRadius;

    public Vector3 center
    {
        get => _center;
        set
        {
            _center = value;
            Reshape();
        }
    }

    public float radius
    {
        get => _radius;
        set
        {
            _radius = value;
            Reshape();
        }
    }

    /// <summary>It stays a ball when its object is scaled unevenly: the largest scale counts.</summary>
    private protected override ConvexShape MakeShape(Matrix4x4 pose)
    {
        Vector3 scale = transform.lossyScale;
        _worldCenter = pose.MultiplyPoint3x4(_center);
        _worldRadius = _radius * Math.Max(MathF.Abs(scale.x), Math.Max(MathF.Abs(scale.y), MathF.Abs(scale.z)));
        return new ConvexShape(_worldCenter, default, default, default, _worldRadius);
    }

    internal override bool IsHit(Ray ray, out float distance, out Vector3 normal)
    {
        Vector3 way = ray.origin - _worldCenter;
        float along = Vector3.Dot(way, ray.direction), beyond = way.sqrMagnitude - _worldRadius * _worldRadius, root = along * along - beyond;
        distance = -along - MathF.Sqrt(Math.Max(root, 0));
        normal = _worldRadius > 0 ? (way + ray.direction * distance) / _worldRadius : default;
        return beyond > 0 && along < 0 && root >= 0;
    }
}
