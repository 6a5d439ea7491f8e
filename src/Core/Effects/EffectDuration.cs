/*
 * Adds up the largest emission time, start delay and lifetime of each particle system and keeps
 * the longest sum; a single looping system makes the whole result a loop.
 */
using System;
using Engine;

namespace Morvek.Core;

public static class EffectDuration
{
    /// <summary>Until the last particle has gone, and whether there is a last one.</summary>
    public static (float duration, bool isLoop) Measure(ParticleSystem[]? systems)
    {
        (float duration, bool isLoop) = (0, false);
        foreach (ParticleSystem system in systems ?? [])
        {
            ParticleMain main = system.main;
            // A system of 2 s with a delay of 0.5 and a lifetime between 1 and 3 gives 5.5.
            duration = Math.Max(duration, main.duration + MostOf(main.startDelay) + MostOf(main.startLifetime));
            isLoop |= main.loop;
        }
        return (duration, isLoop);
    }

    static float MostOf(in ParticleCurve curve) => curve.mode switch
    {
        ParticleCurveMode.Constant => curve.constantMax,
        ParticleCurveMode.Curve => MostOf(curve.curveMax),
        ParticleCurveMode.TwoCurves => Math.Max(MostOf(curve.curveMin), MostOf(curve.curveMax)),
        _ => Math.Max(curve.constantMin, curve.constantMax),
    };

    /// <summary>
    /// Looks at the key values only; a missing curve, or one with no key above 0, gives 0.
    /// </summary>
    static float MostOf(AnimationCurve? curve)
    {
        float most = 0;
        foreach (Keyframe key in curve?.keys ?? []) most = Math.Max(most, key.value);
        return most;
    }
}
