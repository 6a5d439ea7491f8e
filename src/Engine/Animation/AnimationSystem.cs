using System.Collections.Generic;

namespace Engine;

/// <summary>Advances animators and clip animations once per frame, then calls their events, then takes the poses.</summary>
static class AnimationSystem
{
    internal static readonly List<Animation> Animations = [];
    internal static readonly List<Animator> Animators = [];

    internal static void Update()
    {
        foreach (Animation animation in Animations) animation.Advance(Time.deltaTime);
        foreach (Animator animator in Animators) animator.Advance(Time.deltaTime);
        ClipEvents.Call();
        foreach (Animation animation in Animations) animation.TakePose();
        foreach (Animator animator in Animators) animator.TakePose();
    }
}
