using System;
using Engine;

namespace Morvek.Core;

/// <summary>Goes a part of the way to the source.</summary>
public sealed class TransformModifier_Lerp : TransformModifierBase
{
    /// <summary>1 goes all the way.</summary>
    public float m_progress = 1;

    public override bool PerformTransformModify(object? ctx, Transform from, Transform to, float t)
    {
        float progress = Math.Clamp(m_progress, 0, 1);
        to.SetPositionAndRotation(
            Vector3.Lerp(to.position, from.position, progress), Quaternion.Slerp(to.rotation, from.rotation, progress));
        return true;
    }
}
