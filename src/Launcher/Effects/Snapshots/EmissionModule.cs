/*
 * Carries the emission settings of a particle system, both the steady rates and the bursts, to
 * another system. CopyFrom turns each burst of the engine into a Burst of its own, and ApplyTo
 * turns them back through one static buffer that all calls share. That buffer is filled and handed
 * over within the same call, so two calls must not run at the same time.
 */
using System;
using System.Collections.Generic;
using Engine;

namespace Morvek.Core.Gfx;

public sealed class EmissionModule
{
    public MinMaxCurve rateOverTime, rateOverDistance;
    public float rateOverTimeMultiplier, rateOverDistanceMultiplier;
    public List<Burst>? bursts;

    public bool CopyFrom(ParticleEmission source)
    {
        if (!source.enabled) return false;
        (rateOverTime, rateOverTimeMultiplier) = (source.rateOverTime, source.rateOverTimeMultiplier);
        (rateOverDistance, rateOverDistanceMultiplier) = (source.rateOverDistance, source.rateOverDistanceMultiplier);
        // A new list for each reading, so bursts from an earlier one are dropped; null stands for
        // none.
        bursts = source.burstCount == 0 ? null : new List<Burst>(source.burstCount);
        for (int i = 0; i < source.burstCount; i++)
        {
            // Burst is a class, so each entry needs its own object: a shared one would leave the
            // list full of the last burst.
            var burst = new Burst();
            burst.CopyFrom(source.GetBurst(i));
            bursts!.Add(burst);
        }
        return true;
    }

    public bool ApplyTo(ParticleSystem system)
    {
        ParticleEmission target = system.emission;
        target.enabled = true;
        (target.rateOverTime, target.rateOverTimeMultiplier) = (rateOverTime, rateOverTimeMultiplier);
        (target.rateOverDistance, target.rateOverDistanceMultiplier) = (rateOverDistance, rateOverDistanceMultiplier);
        int count = bursts?.Count ?? 0;
        // The old contents needn't be moved, as the loop below fills the buffer from the start. It
        // grows but doesn't shrink: 20 bursts replace the 16 places with 20, which then serve
        // smaller counts too.
        if (count > Burst._DataBuff.Length) Burst._DataBuff = new ParticleBurst[count];
        for (int i = 0; i < count; i++) Burst._DataBuff[i] = bursts![i].ToEngine();
        // The span ends at count, which keeps out entries left by an earlier system with more
        // bursts.
        target.SetBursts(Burst._DataBuff.AsSpan(0, count));
        return true;
    }
}

/// <summary>Particles that come all at once.</summary>
public sealed class Burst
{
    internal static ParticleBurst[] _DataBuff = new ParticleBurst[16];

    public float time;
    public MinMaxCurve count;
    public short minCount, maxCount;
    public int cycleCount;
    public float repeatInterval, probability;

    public void CopyFrom(in ParticleBurst source)
    {
        (time, count, minCount, maxCount) = (source.time, source.count, source.minCount, source.maxCount);
        (cycleCount, repeatInterval, probability) = (source.cycleCount, source.repeatInterval, source.probability);
    }

    /// <summary>
    /// The initializer runs after the constructor, so minCount and maxCount have the last word over
    /// whatever it derives from count.
    /// </summary>
    public ParticleBurst ToEngine() =>
        new(time, count) { minCount = minCount, maxCount = maxCount, cycleCount = cycleCount, repeatInterval = repeatInterval, probability = probability };
}
