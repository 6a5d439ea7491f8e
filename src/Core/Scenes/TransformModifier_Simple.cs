using Engine;

namespace Morvek.Core;

/// <summary>Goes to a source of its own, whatever the caller names.</summary>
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
