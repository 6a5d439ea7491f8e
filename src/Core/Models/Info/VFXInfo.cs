using System;
using System.Text.RegularExpressions;
using Engine;
using Morvek.Base;

namespace Morvek.Gfx;

/// <summary>From which level on a part of an effect is shown.</summary>
public interface VFXInfo
{
    int GetLOD();
    void SetLOD(int lod);
}

/// <summary>A particle system as its template had it.</summary>
public struct VFXInfo_PS : VFXInfo
{
    /// <summary>Its place in the list of its effect; -1 once it has gone.</summary>
    public short index, lod;
    public int maxParticle;

    public void Init(int index, ParticleSystem system, Transform root) =>
        (this.index, lod, maxParticle) = ((short)index, (byte)VFXInfo_Utils.ParseLOD(system.transform, root), system.main.maxParticles);

    public readonly int GetLOD() => lod;
    public void SetLOD(int lod) => this.lod = (byte)lod;
    public readonly int GetIndex() => index;
    public void SetIndex(int index) => this.index = (short)index;
}

/// <summary>A trail as its template had it.</summary>
public struct VFXInfo_TR : VFXInfo
{
    public short index, lod;
    public float time, startWidth, endWidth;

    public void Init(int index, TrailRenderer trail, Transform root) =>
        (this.index, lod, time, startWidth, endWidth) =
            ((short)index, (short)VFXInfo_Utils.ParseLOD(trail.transform, root), trail.time, trail.startWidth, trail.endWidth);

    public readonly int GetLOD() => lod;
    public void SetLOD(int lod) => this.lod = (short)lod;
}

public static partial class VFXInfo_Utils
{
    public const int LowestLOD = 1, HighestLOD = 3;

    /// <summary>The level in the first name on the way down from the root that has one, or else 1.</summary>
    public static int ParseLOD(Transform cur, Transform root)
    {
        ParseLOD(cur, root, out int lod);
        return lod;
    }

    public static bool ParseLOD(Transform cur, Transform root, out int lod)
    {
        lod = LowestLOD;
        foreach (string name in EngineUtils.GetHierarchyPathFrom(cur, root).Split('/'))
        {
            if (LODTag().Match(name) is not { Success: true } match || !int.TryParse(match.Groups[1].ValueSpan, out int level)) continue;
            lod = Math.Clamp(level, LowestLOD, HighestLOD);
            return true;
        }
        return false;
    }

    /// <summary>Scales a particle limit by the density. At least one particle stays.</summary>
    public static int ScaleLimit(int maxParticles, float density) =>
        maxParticles < 2 ? maxParticles : Math.Clamp((int)(maxParticles * density), 1, maxParticles);

    [GeneratedRegex(@"level_(\d+)")]
    private static partial Regex LODTag();
}
