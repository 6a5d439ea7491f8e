using System;
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.Gfx;

namespace Morvek.Core;

/// <summary>Sorts the parts of an effect by the level that they are shown from, so that those of a level follow one another.</summary>
static class EffectLevels
{
    /// <summary>The largest systems of a level come first.</summary>
    internal static (ParticleSystem[]?, VFXInfo_PS[]?) Sort(ParticleSystem[]? systems, Transform root)
    {
        if (systems == null) return default;
        var infos = new VFXInfo_PS[systems.Length];
        for (int i = 0; i < infos.Length; i++) infos[i].Init(i, systems[i], root);
        InheritLevels(systems, infos, root);
        infos = [.. infos.OrderBy(static info => info.lod).ThenByDescending(static info => info.maxParticle)];
        systems = Array.ConvertAll(infos, info => systems[info.index]);
        for (int i = 0; i < infos.Length; i++) infos[i].index = (short)i;
        return (systems, infos);
    }

    internal static (TrailRenderer[]?, VFXInfo_TR[]?) Sort(TrailRenderer[]? trails, Transform root)
    {
        if (trails == null) return default;
        var infos = new VFXInfo_TR[trails.Length];
        for (int i = 0; i < infos.Length; i++)
        {
            infos[i].Init(i, trails[i], root);
            if (!trails[i].autodestruct) continue;
            trails[i].autodestruct = false;
            ULogFile.Shared.instance.LogWarning(
                "TrailRenderer.autodestruct is disabled for VFXffect: '{0}'", EngineUtils.GetHierarchyPath(trails[i].transform));
        }
        InheritLevels(trails, infos, root);
        infos = [.. infos.OrderBy(static info => info.lod)];
        trails = Array.ConvertAll(infos, info => trails[info.index]);
        for (int i = 0; i < infos.Length; i++) infos[i].index = (short)i;
        return (trails, infos);
    }

    /// <summary>Gives parts below another part at least the level of that part, as they are never shown without it.</summary>
    static void InheritLevels<TPart, TInfo>(TPart[] parts, TInfo[] infos, Transform root) where TPart : Component where TInfo : struct, VFXInfo
    {
        for (int i = 0; i < parts.Length; i++)
        {
            int above = -1;
            for (Transform? place = parts[i].transform; above < 0 && place != null && place != root; place = place.parent)
            {
                above = Array.FindIndex(parts, part => part != parts[i] && part.transform == place);
            }
            if (above >= 0 && infos[above].GetLOD() > infos[i].GetLOD()) infos[i].SetLOD(infos[above].GetLOD());
        }
    }
}
