/*
 * Carries the external forces settings of a particle system to another one, including which force
 * fields act on it. The fields are stored as indexes into an array that the caller passes, not as
 * references, so that a record can be applied to another copy of the effect with that copy's own
 * fields. This works only if the array given to ApplyTo has the same order as the one given to
 * CopyFrom.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Core.Gfx;

public sealed class ExternalForcesModule
{
    public float multiplier;
    public MinMaxCurve multiplierCurve;
    public int influenceFilter;
    public LayerMask influenceMask;
    /// <summary>Places in the effect's list of force fields.</summary>
    public List<int>? influences;

    public int influenceCount => influences?.Count ?? 0;

    public bool CopyFrom(ParticleExternalForces source, ParticleSystemForceField[]? psffArray)
    {
        if (!source.enabled) return false;
        (multiplier, multiplierCurve, influenceFilter, influenceMask) =
            (source.multiplier, source.multiplierCurve, source.influenceFilter, source.influenceMask);
        influences = source.influenceCount == 0 ? null : new List<int>(source.influenceCount);
        for (int i = 0; i < source.influenceCount; i++)
        {
            // A field that isn't in the array gives -1 and is left out, so the list can be shorter
            // than the source's, or even empty.
            if (source.GetInfluence(i) is { } field && field != null && psffArray != null && Array.IndexOf(psffArray, field) is >= 0 and int index)
                influences!.Add(index);
        }
        return true;
    }

    public bool ApplyTo(ParticleSystem system, ParticleSystemForceField[]? psffArray)
    {
        ParticleExternalForces target = system.externalForces;
        target.enabled = true;
        (target.multiplier, target.multiplierCurve, target.influenceFilter, target.influenceMask) =
            (multiplier, multiplierCurve, influenceFilter, influenceMask);
        // Cleared first, as the loop writes from slot 0 and would leave older influences behind
        // it.
        target.RemoveAllInfluences();
        int next = 0;
        for (int i = 0; i < influenceCount && psffArray != null; i++)
        {
            // The cast covers both ends with one test, since -1 becomes 4294967295, which is above
            // any array length.
            if ((uint)influences![i] >= (uint)psffArray.Length) continue;
            ParticleSystemForceField field = psffArray[influences[i]];
            // next moves on only when a field is set, so skipped entries leave no gaps between the
            // slots.
            if (UDebug.Ensure(field != null, "ParticleSystemForceField is missing.")) target.SetInfluence(next++, field);
        }
        return true;
    }
}
