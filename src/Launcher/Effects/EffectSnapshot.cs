using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Core;
using Morvek.Core.Gfx;
using Morvek.Gfx;

/// <summary>Describes those particle systems of an effect's template that others can stand in for.</summary>
static class EffectSnapshot
{
    const int SpriteMode = 1;

    internal static List<ParticleSystemData> Take(VFXffectData data)
    {
        ParticleSystem[] systems = data.m_particleSystems ?? [];
        List<ParticleSystemData> records = [];
        HashSet<Transform> pooled = [], bound = FindBound(data);
        // The innermost first: whether a system can go depends on those below it.
        foreach (int index in Enumerable.Range(0, systems.Length).OrderByDescending(index => DepthOf(systems[index].transform)))
        {
            if (bound.Contains(systems[index].transform) || !CanGo(systems[index], data.transform, pooled)) continue;
            pooled.Add(systems[index].transform);
            records.Add(Describe(data, index, false));
        }
        for (int i = 0; i < systems.Length; i++)
        {
            if (EmitsOthers(systems[i])) records.Add(Describe(data, i, true));
        }
        return records;
    }

    /// <summary>
    /// The parts that others refer to, and those that refer to others: such a reference leads to the same effect only where both of its ends are copied.
    /// </summary>
    static HashSet<Transform> FindBound(VFXffectData data)
    {
        HashSet<Transform> bound = [];
        List<EngineObject> referred = [];
        foreach (Component part in data.GetComponentsInChildren<Component>(true))
        {
            // The effect itself finds its systems again by their places in its list, and so do those that emit others.
            if (part == data) continue;
            bool findsSystems = part is ParticleSystem system && EmitsOthers(system) && Array.IndexOf(data.m_particleSystems!, system) >= 0;
            referred.Clear();
            StoredReferences.AddTo(referred, part);
            foreach (EngineObject other in referred)
            {
                if (findsSystems && other is ParticleSystem || PlaceOf(other) is not { } place || !place.IsChildOf(data.transform)) continue;
                bound.Add(place);
                bound.Add(part.transform);
            }
        }
        foreach (VFXLOD_Groups.Group level in (ReadOnlySpan<VFXLOD_Groups.Group>)[data.m_lodGroups._1, data.m_lodGroups._2, data.m_lodGroups._3])
        {
            if (level.group != null) bound.Add(level.group.transform);
        }
        return bound;
    }

    /// <summary>Null for an asset.</summary>
    static Transform? PlaceOf(EngineObject target) => target == null ? null : target switch
    {
        GameObject owner => owner.transform,
        Component part => part.transform,
        _ => null,
    };

    static ParticleSystemData Describe(VFXffectData data, int index, bool linksOnly)
    {
        ParticleSystem system = data.m_particleSystems![index];
        var record = new ParticleSystemData { psArrayIndex = index };
        record.CopyFrom(system, linksOnly, data.m_particleSystems, data.m_particleSystemForceFields);
        record.psKeyframeIndex = Array.FindIndex(data.m_particleSystemTimeline ?? [], frame => frame.componentIndex == index);
        return record;
    }

    /// <summary>Whether a system can be found and made again: only pooled systems lie below it, it uses no sprites, and its path is unique.</summary>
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
