/*
 * Applies a level from 1 to 3 and a particle density from 0 to 1 to the stored roots and particle
 * systems of a scene. SetLOD does the work: it switches roots and systems on or off and scales
 * their particle limits, and a changed density runs it again at the current level. Until one of
 * the two happens, nothing stored is touched.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Gfx;

namespace Morvek.Core;

/// <summary>On the root of a scene's own effects: how many of them are shown, and how dense they are.</summary>
public class SceneVFXRoot : Behaviour
{
    public const int VFXLOD_Min = 1, VFXLOD_Max = 3, VFXLOD_Default = 2;

    /// <summary>
    /// Each psIndex points into m_particleSystems, so reordering that array means updating these
    /// entries too.
    /// </summary>
    [Stored] OriPSInfo[]? m_particleSystemsInfo;
    [Stored] ParticleSystem[]? m_particleSystems;
    /// <summary>The first is always shown, the others come with the higher levels.</summary>
    [Stored] Transform[]? m_lodRoot;
    [Stored] int m_maxParticle, m_materialNum, m_curMaterialNum;
    [Stored] List<GameObject>? _leftOut;
    float _particleDensity = 1;

    /// <summary>A particle system as the scene has it.</summary>
    public struct OriPSInfo(int psIndex, int lod, int maxParticle)
    {
        public int psIndex = psIndex, lod = lod, maxParticle = maxParticle;
    }

    public int maxParticle => m_maxParticle;
    public int materialNum => m_materialNum;
    public int curMaterialNum => m_curMaterialNum;
    public int curMaxParticle { get; private set; }
    public int curLod { get; private set; } = VFXLOD_Default;

    public float particleDensity
    {
        get => _particleDensity;
        set
        {
            value = Math.Clamp(value, 0, 1);
            if (value == _particleDensity) return;
            _particleDensity = value;
            SetLOD(curLod);
        }
    }

    /// <inheritdoc cref="VFXInfo_Utils.ScaleLimit"/>
    /// <param name="trans">Not asked.</param>
    public int FixMaxParticle(float density, int maxParticles, Transform? trans) => VFXInfo_Utils.ScaleLimit(maxParticles, density);

    public void SetLOD(int lod)
    {
        curLod = Math.Clamp(lod, VFXLOD_Min, VFXLOD_Max);
        curMaxParticle = 0;
        for (int i = 0; i < m_lodRoot?.Length; i++)
        {
            // Level 2 shows roots 0 and 1 and hides root 2.
            if (m_lodRoot[i] != null) m_lodRoot[i].gameObject.SetActive(curLod > i);
        }
        foreach (OriPSInfo info in m_particleSystemsInfo ?? [])
        {
            // The cast turns a negative index into a huge one, so one comparison rejects both
            // ends; a missing array counts as length 0.
            if ((uint)info.psIndex >= (uint)(m_particleSystems?.Length ?? 0) || m_particleSystems![info.psIndex] is not { } system || system == null) continue;
            LeftOutParts.Show(system.gameObject, curLod >= info.lod, ref _leftOut);
            if (curLod < info.lod) continue;
            // Scaled from the stored limit, not from the current one, so repeated calls don't
            // shrink it further.
            system.main.maxParticles = FixMaxParticle(_particleDensity, info.maxParticle, system.transform);
            curMaxParticle += system.main.maxParticles;
        }
    }
}
