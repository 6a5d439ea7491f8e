using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Core;
using Morvek.Core.Gfx;

/// <summary>Describes those particle systems of an effect's template that others can stand in for.</summary>
static class EffectSnapshot
{
    const int SpriteMode = 1;

    internal static List<ParticleSystemData> Take(VFXffectData data)
    {
        ParticleSystem[] systems = data.m_particleSystems ?? [];
        List<ParticleSystemData> records = [];
        HashSet<Transform> pooled = [];
        // The innermost first: whether a system can go depends on those below it.
        foreach (int index in Enumerable.Range(0, systems.Length).OrderByDescending(index => DepthOf(systems[index].transform)))
        {
            if (!CanGo(systems[index], data.transform, pooled)) continue;
            pooled.Add(systems[index].transform);
            records.Add(Describe(data, index, false));
        }
        for (int i = 0; i < systems.Length; i++)
        {
            if (EmitsOthers(systems[i])) records.Add(Describe(data, i, true));
        }
        return records;
    }

    static ParticleSystemData Describe(VFXffectData data, int index, bool linksOnly)
    {
        ParticleSystem system = data.m_particleSystems![index];
        var record = new ParticleSystemData { psArrayIndex = index };
        record.CopyFrom(system, linksOnly, data.m_particleSystems, data.m_particleSystemForceFields);
        record.psKeyframeIndex = Array.FindIndex(data.m_particleSystemTimeline ?? [], frame => frame.componentIndex == index);
        return record;
    }

    /// <summary>Whether a system can be taken out: only pooled systems lie below it, it uses no sprites, and its path is unique.</summary>
    static bool CanGo(ParticleSystem system, Transform root, HashSet<Transform> pooled)
    {
        Transform place = system.transform;
        if (place == root || EmitsOthers(system) || system.textureSheetAnimation is { enabled: true, mode: SpriteMode }) return false;
        if (system.GetComponents<Component>().Any(static part => part is not (Transform or ParticleSystem or ParticleSystemRenderer))) return false;
        for (int i = 0; i < place.childCount; i++)
        {
            if (!pooled.Contains(place.GetChild(i))) return false;
        }
        for (Transform above = place.childCount > 0 ? place : place.parent!; above != root; above = above.parent!)
        {
            if (!IsOnlyOfItsName(above)) return false;
        }
        return true;
    }

    static bool EmitsOthers(ParticleSystem system) => system.subEmitters is { enabled: true, subEmittersCount: > 0 };

    static bool IsOnlyOfItsName(Transform place)
    {
        for (int i = 0; i < place.parent!.childCount; i++)
        {
            Transform other = place.parent.GetChild(i);
            if (other != place && other.name == place.name) return false;
        }
        return !place.name.Contains('/');
    }

    static int DepthOf(Transform place)
    {
        int depth = 0;
        for (Transform? above = place.parent; above != null; above = above.parent) depth++;
        return depth;
    }
}
