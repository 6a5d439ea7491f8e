/*
 * Describes an upright or lying capsule to the physics as a middle line with a radius around it,
 * rebuilt from the transform's scale and rotation.
 */
using System;

namespace Engine;

public sealed class CapsuleCollider : ConvexCollider
{
    public float radius { get; set => Reshape(ref field, value.Or(field)); } = 0.5f;

    /// <summary>With both caps.</summary>
    public float height { get; set => Reshape(ref field, value.Or(field)); } = 2;

    /// <summary>The axis it stands along: 0 x, 1 y, 2 z.</summary>
    public int direction { get; set => Reshape(ref field, Math.Clamp(value, 0, 2)); } = 1;

    private protected override ConvexShape MakeShape(Matrix4x4 pose)
    {
        Vector3 scale = transform.lossyScale, axis = default;
        axis[direction] = 1;
        float along = MathF.Abs(scale[direction]);
        float skin = radius * Math.Max(MathF.Abs(scale[(direction + 1) % 3]), MathF.Abs(scale[(direction + 2) % 3]));
        // Height 2 and radius 0.5 along y at scale (1, 2, 3) give skin 1.5 and half 0.5; a capsule
        // too short for its caps becomes a ball.
        float half = Math.Max(0, height / 2 * along - skin);
        return new ConvexShape(pose.MultiplyPoint3x4(center), transform.rotation * axis * half, default, default, skin);
    }
}
