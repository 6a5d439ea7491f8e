using System;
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
        TakePoses(Animations, static animation => animation.TakePose());
        TakePoses(Animators, static animator => animator.TakePose());
    }

    /// <summary>A pose sets properties of any component: that may fail, and may switch animations off.</summary>
    static void TakePoses<T>(List<T> all, Action<T> take) where T : Behaviour
    {
        for (int i = 0; i < all.Count; i++)
        {
            T one = all[i];
            try
            {
                take(one);
            }
            catch (Exception failure)
            {
                Failures.Report(failure, one, "Sample");
            }
        }
    }
}
