namespace Engine;

/// <summary>Advances animators and clip animations once per frame.</summary>
static partial class AnimationSystem
{
    internal static void Update() { }
}
