using System;

namespace Engine;

public sealed partial class CapsuleCollider : ConvexCollider
{
    [Stored] Vector3 _center;
    [Stored] float _radius = 0.5f;
    [Stored] float _height = 2;
    [Stored] int _direction = 1;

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

    /// <summary>With both caps.</summary>
    public float height
    {
        get => _height;
        set
        {
            _height = value;
            Reshape();
        }
    }

    /// <summary>The axis it stands along: 0 x, 1 y, 2 z.</summary>
    public int direction
    {
        get => _direction;
        set
        {
            _direction = Math.Clamp(value, 0, 2);
            Reshape();
        }
    }

    private protected override ConvexShape MakeShape(Matrix4x4 pose)
    {
        Vector3 scale = transform.lossyScale, axis = default;
        axis[_direction] = 1;
        float along = MathF.Abs(scale[_direction]);
        float radius = _radius * Math.Max(MathF.Abs(scale[(_direction + 1) % 3]), MathF.Abs(scale[(_direction + 2) % 3]));
        float half = Math.Max(0, _height / 2 * along - radius);
        return new ConvexShape(pose.MultiplyPoint3x4(_center), transform.rotation * axis * half, default, default, radius);
    }
}
