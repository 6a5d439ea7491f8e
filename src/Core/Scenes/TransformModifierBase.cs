using Engine;

namespace Morvek.Core;

/// <summary>Moves one transform by another one; when that happens is up to the game.</summary>
public class TransformModifierBase : Behaviour
{
    /// <summary>Whether <paramref name="to"/> was changed.</summary>
    public virtual bool PerformTransformModify(object? ctx, Transform from, Transform to, float t) => false;
}
