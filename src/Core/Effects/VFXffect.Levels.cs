/*
 * Switches the level groups of an effect on or off and scales the particle limits with the
 * density. A level change runs each group through ApplyLevel, which adds up what is shown, sets
 * the group's object and then its density. A density change goes straight to ApplyDensity. Both
 * end in Thin, which writes the limit to the particle system.
 */
using System;
using Engine;
using Morvek.Gfx;

namespace Morvek.Core;

// How much of the effect is shown, and how dense it is.
partial class VFXffect
{
    /// <summary>What each level's systems have now, so that nothing is set twice.</summary>
    Vector3 m_curParticleDensityLOD = Vector3.one;

    protected override void OnLODChanged()
    {
        if (!m_lodGroups.valid)
        {
            // Without groups nothing can be hidden, so all particle systems and trails count as
            // active.
            CountActive((m_particleSystems?.Length ?? 0) + (m_trailRenderers?.Length ?? 0), m_complexRenderPassCount);
            return;
        }
        int emitters = 0, passes = 0;
        ApplyLevel(m_lodGroups._1, ref emitters, ref passes);
        ApplyLevel(m_lodGroups._2, ref emitters, ref passes);
        ApplyLevel(m_lodGroups._3, ref emitters, ref passes);
        CountActive(emitters, passes);
    }

    protected override void OnParticleDensityChanged()
    {
        if (m_lodGroups.valid)
        {
            ApplyDensity(m_lodGroups._1);
            ApplyDensity(m_lodGroups._2);
            ApplyDensity(m_lodGroups._3);
            return;
        }
        for (int i = 0; i < Math.Min(m_particleSystemsInfo?.Length ?? 0, m_particleSystems?.Length ?? 0); i++)
        {
            if (m_particleSystemsInfo![i].lod < (int)m_curLOD) Thin(ref m_particleSystemsInfo[i]);
        }
    }

    /// <summary>Systems that were made anew have their full limits.</summary>
    public void ForgetDensity() => (m_curParticleDensity, m_curParticleDensityLOD) = (1, Vector3.one);

    /// <summary>Another system takes the place of one that was taken out.</summary>
    public void ReplaceParticleSystem(int index, ParticleSystem system)
    {
        if (m_particleSystems == null) return;
        m_particleSystems[index] = system;
        if (index < m_particleSystemsInfo?.Length) m_particleSystemsInfo[index].index = (short)index;
    }

    void ApplyLevel(in VFXLOD_Groups.Group part, ref int emitters, ref int passes)
    {
        if (part.group == null) return;
        // Levels add up: at level 2 the groups with lod 1 and 2 are shown and the one with lod 3
        // is hidden.
        bool isShown = part.childCount > 0 && m_curLOD >= part.lod;
        if (isShown) (emitters, passes) = (emitters + part.childCount, passes + part.complexRenderPassCount);
        Show(part, isShown);
        if (isShown) ApplyDensity(part);
    }

    void ApplyDensity(in VFXLOD_Groups.Group part)
    {
        // A hidden group is left out without recording the density. ApplyLevel calls this again
        // once the group is shown, and it catches up then.
        if (part.particleCount == 0 || part.lod == 0 || part.lod > m_curLOD || part.group == null || !part.group.activeSelf) return;
        // Lod 1 to 3 becomes component 0 to 2 of the vector, which is why lod 0 has to be turned
        // away above.
        int level = (int)part.lod - 1;
        if (m_curParticleDensityLOD[level] == m_curParticleDensity) return;
        m_curParticleDensityLOD[level] = m_curParticleDensity;
        for (int i = part.particleOffset; i < part.particleOffset + part.particleCount && i < m_particleSystemsInfo?.Length; i++) Thin(ref m_particleSystemsInfo[i]);
    }

    void Thin(ref VFXInfo_PS info)
    {
        if (SystemOf(ref info) is { } system) system.main.maxParticles = VFXInfo_Utils.ScaleLimit(info.maxParticle, m_curParticleDensity);
    }

    static void Show(in VFXLOD_Groups.Group part, bool isShown)
    {
        if (part.childCount > 0 && part.group != null && part.group.activeSelf != isShown) part.group.SetActive(isShown);
    }
}
