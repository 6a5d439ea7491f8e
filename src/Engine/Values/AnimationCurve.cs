namespace Engine;

/// <summary>Cubic Hermite curve over time. Compared by identity, so that a shared default curve can be recognised.</summary>
public partial class AnimationCurve
{
}
