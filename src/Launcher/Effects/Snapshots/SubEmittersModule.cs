/*
 * Stores a system's sub-emitter links as indices into the effect's list of systems, so that they
 * can be rebuilt between the systems of another copy. CopyFrom turns systems into indices, and
 * ApplyTo turns them back with a list in the same order.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Core.Gfx;

/// <summary>Which systems of the same effect emit where particles of this one are born or die.</summary>
public sealed class SubEmittersModule
{
    public List<SubEmitter>? subEmitters;

    public bool CopyFrom(ParticleSubEmitters source, ParticleSystem[]? psArray)
    {
        if (!source.enabled) return false;
        // A second copy reuses the list.
        subEmitters ??= new List<SubEmitter>(source.subEmittersCount);
        subEmitters.Clear();
        for (int i = 0; i < source.subEmittersCount; i++)
        {
            ParticleSubEmitter emitter = source.GetSubEmitter(i);
            // A missing system, a missing list and a system outside the list all give -1; the link
            // is still stored, so slots keep their numbers.
            int index = emitter.system == null || psArray == null ? -1 : Array.IndexOf(psArray, emitter.system);
            subEmitters.Add(
                new SubEmitter { subEmitter = index, type = emitter.type, properties = emitter.properties, emitProbability = emitter.emitProbability });
        }
        return true;
    }

    /// <summary>A system that is not there leaves its slot as it is.</summary>
    public bool ApplyTo(ParticleSystem system, ParticleSystem[]? psArray)
    {
        ParticleSubEmitters target = system.subEmitters;
        target.enabled = subEmitters is { Count: > 0 };
        if (!target.enabled) return false;
        try
        {
            int slots = target.subEmittersCount;
            // Drops surplus slots from the end. With 4 slots and 2 links it removes 3 and 2; with
            // 1 slot and 3 links, one is set and two are added.
            for (int i = slots - 1; i >= subEmitters!.Count; i--) target.RemoveSubEmitter(i);
            for (int i = 0; i < subEmitters.Count; i++)
            {
                SubEmitter emitter = subEmitters[i];
                // As uint, -1 becomes 4294967295, so one comparison rejects negative and too large
                // indices. A null list counts as length 0.
                if ((uint)emitter.subEmitter >= (uint)(psArray?.Length ?? 0) || psArray![emitter.subEmitter] is not { } emitted || emitted == null) continue;
                var link = new ParticleSubEmitter
                {
                    system = emitted, type = emitter.type, properties = emitter.properties, emitProbability = emitter.emitProbability,
                };
                if (i < slots) target.SetSubEmitter(i, link);
                else target.AddSubEmitter(link);
            }
        }
        catch (Exception failure)
        {
            // A failure is logged and the module goes off, so half-built links don't run.
            ULogFile.Shared.instance.LogException(failure);
            target.enabled = false;
        }
        return true;
    }
}

public struct SubEmitter
{
    /// <summary>Its place in the effect's list of systems; -1 for none.</summary>
    public int subEmitter;
    public ParticleSubEmitterType type;
    public int properties;
    public float emitProbability;
}
