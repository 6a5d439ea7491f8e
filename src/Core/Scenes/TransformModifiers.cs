using System;
using Engine;

namespace Morvek.Core;

/// <summary>Moves one transform by another one; when that happens is up to the game.</summary>
public class TransformModifierBase : Behaviour
{
    /// <summary>Whether <paramref name="to"/> was changed.</summary>
    public virtual bool PerformTransformModify(object? ctx, Transform from, Transform to, float t) => false;
}

/// <summary>Follows its own source, whatever the caller passes.</summary>
public sealed class TransformModifier_Simple : TransformModifierBase
{
    public Transform? m_constantSource;

    public override bool PerformTransformModify(object? ctx, Transform from, Transform to, float t)
    {
        if (m_constantSource == null) return false;
        to.SetPositionAndRotation(m_constantSource.position, m_constantSource.rotation);
        return true;
    }
}

/// <summary>Moves a part of the way to the source.</summary>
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
