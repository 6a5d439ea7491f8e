using System;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Gfx;

/// <summary>Objects that are shown while an animation of a model plays, for each level of effects.</summary>
public struct AnimVfxInfo
{
    public string? groupName;
    public GameObject[]? animVfxs_Level0, animVfxs_Level1, animVfxs_Level2;
}

/// <summary>On the root of each model's template: its parts, from which every instance gets its own list.</summary>
[ExcludeComponents(typeof(ModelInfoCache), typeof(VFXffect))]
public sealed class ModelInfoData : BehaviourBinder
{
    public static new Func<BaseBehaviourBinder, Component?>? InitHook;

    public bool m_isPlaceholder;
    public int m_defaultVFXLOD = VFXInfo_Utils.HighestLOD;
    public float m_modelHeight = 1;
    public Transform? m_transform;
    public Engine.Animation? m_animation;
    public Animator? m_animator;
    public Renderer[]? m_mainRenderers, m_otherRenderers;
    public SkinnedMeshInfo[]? m_skinnedMeshInfos;
    public ParticleSystem[]? m_particleSystems;
    public TrailRenderer[]? m_trailRenderers;
    public VFXInfo_PS[]? m_particleSystemsInfo;
    public VFXInfo_TR[]? m_trailRenderersInfo;
    /// <summary>By name.</summary>
    public Transform[]? m_subSlots;
    public Collider[]? m_allColliders;
    public AxisMask m_rotateMask;
    public AnimVfxInfo[]? m_animVfxInfos;
    public LocalClock? m_clock;
    public Timeline? m_timeline;
    public TimelineChild[]? m_timelineChildren;
    public int m_complexRenderPassCount, m_outlineRenderPassCount;

    public override Func<BaseBehaviourBinder, Component?>? GetInitHook() => InitHook;
    public override bool IsPrefabRootScript() => true;
}
