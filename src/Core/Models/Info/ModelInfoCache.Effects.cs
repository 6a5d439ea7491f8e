using System;
using System.Collections.Generic;
using Engine;
using Morvek.Gfx;

namespace Morvek.Core;

// The particles and trails of models: fewer on slow devices.
partial class ModelInfoCache
{
    public const int VFXLOD_Min = VFXInfo_Utils.LowestLOD, VFXLOD_Max = VFXInfo_Utils.HighestLOD;

    /// <summary>Switch for the game's code.</summary>
    public static bool AnimationClipBankEnabled = true;

    static readonly List<ModelInfoCache> _allModelsWithVFX = [];
    static int _GlobalVFXLOD = VFXLOD_Max;
    static float m_particleDensity = 1;

    public int m_defaultVFXLOD = VFXLOD_Max;
    public ParticleSystem[]? m_particleSystems;
    public VFXInfo_PS[]? m_particleSystemsInfo;
    public TrailRenderer[]? m_trailRenderers;
    public VFXInfo_TR[]? m_trailRenderersInfo;
    public AnimVfxInfo[]? m_animVfxInfos;
    /// <summary>0 follows the global level.</summary>
    int m_selfVFXLOD;
    int m_realVFXLOD;

    /// <summary>How much of the effects is shown, from 1 to 3.</summary>
    public static int globalVFXLOD
    {
        get => _GlobalVFXLOD;
        set
        {
            value = Math.Clamp(value, VFXLOD_Min, VFXLOD_Max);
            if (value == _GlobalVFXLOD) return;
            _GlobalVFXLOD = value;
            ReflushLOD(false);
        }
    }

    /// <summary>The share of their particles that effects have.</summary>
    public static float particleDensity
    {
        get => m_particleDensity;
        set
        {
            value = Math.Clamp(value, 0, 1);
            if (value == m_particleDensity) return;
            m_particleDensity = value;
            ReflushLOD(true);
        }
    }

    public int selfVFXLOD
    {
        get => m_selfVFXLOD;
        set
        {
            value = FixLOD(value);
            if (value == m_selfVFXLOD) return;
            if ((value == 0) != (m_selfVFXLOD == 0)) EnableLODCheck(value == 0);
            m_selfVFXLOD = value;
            ReflushSelfLOD(false);
        }
    }

    public static void ReflushLOD(bool force)
    {
        for (int i = _allModelsWithVFX.Count - 1; i >= 0; i--)
        {
            // What one hides may hold others, which leave the list with it.
            if (i < _allModelsWithVFX.Count) _allModelsWithVFX[i].ReflushSelfLOD(force);
        }
    }

    public static int FixLOD(int value) => Math.Clamp(value, 0, VFXLOD_Max);

    /// <summary>A budget of one particle stays.</summary>
    public static int FixMaxParticle(float density, int maxParticles) => VFXInfo_Utils.ScaleLimit(maxParticles, density);

    /// <summary>Shows what the level allows. Gives the particles that can be there now, and 1 for a model with trails; 0 when nothing changes.</summary>
    public int ReflushSelfLOD(bool force)
    {
        int level = m_selfVFXLOD >= VFXLOD_Min ? m_selfVFXLOD : _GlobalVFXLOD, count = m_trailRenderers is { Length: > 0 } ? 1 : 0;
        if (!force && level == m_realVFXLOD) return count;
        m_realVFXLOD = level;
        foreach (VFXInfo_PS info in m_particleSystemsInfo ?? [])
        {
            if ((uint)info.index >= (uint)(m_particleSystems?.Length ?? 0) || m_particleSystems![info.index] == null) continue;
            ParticleSystem system = m_particleSystems[info.index];
            system.gameObject.SetActive(level >= info.lod);
            if (level < info.lod) continue;
            ParticleMain main = system.main;
            main.maxParticles = FixMaxParticle(m_particleDensity, info.maxParticle);
            count += main.maxParticles;
        }
        return count;
    }

    /// <summary>Whether the model follows the global level. One without particles has nothing to follow with.</summary>
    public void EnableLODCheck(bool enable)
    {
        if (m_particleSystems is { Length: > 0 }) FollowGlobalLOD(enable);
    }

    /// <summary>Shows or hides what belongs to an animation.</summary>
    public void SetAnimVfxActive(string name, bool active)
    {
        foreach (AnimVfxInfo info in m_animVfxInfos ?? [])
        {
            if (!string.Equals(info.groupName, name, StringComparison.OrdinalIgnoreCase)) continue;
            SetAnimVfxActive(info.animVfxs_Level0, active);
            SetAnimVfxActive(info.animVfxs_Level1, active);
            SetAnimVfxActive(info.animVfxs_Level2, active);
            return;
        }
    }

    public static void SetAnimVfxActive(GameObject[]? objects, bool active)
    {
        foreach (GameObject shown in objects ?? [])
        {
            if (shown != null) shown.SetActive(active);
        }
    }

    void FollowGlobalLOD(bool enable)
    {
        bool follows = _allModelsWithVFX.Contains(this);
        if (enable && !follows) _allModelsWithVFX.Add(this);
        else if (!enable && follows) _allModelsWithVFX.Remove(this);
    }
}
