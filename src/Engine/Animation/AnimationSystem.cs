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
        ForEach(Animations, "Advance", static animation => animation.Advance(Time.deltaTime));
        ForEach(Animators, "Advance", static animator => animator.Advance(Time.deltaTime));
        ClipEvents.Call();
        ForEach(Animations, "Sample", static animation => animation.TakePose());
        ForEach(Animators, "Sample", static animator => animator.TakePose());
    }

    /// <summary>One that fails stops no other. A pose sets properties of any component, which may also switch animations off.</summary>
    static void ForEach<T>(List<T> all, string step, Action<T> take) where T : Behaviour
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
                Failures.ReportOnce(failure, one, step);
            }
        }
    }
}
