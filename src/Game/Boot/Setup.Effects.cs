using System;
using Engine;
using Game;
using Morvek.Base;
using Morvek.Core;
using PoolingType = VFXParticleSystemPool.PoolingType;

namespace PlumeGame;

// Templates of effects carry data only; the effect itself is added when they wake.
partial class Setup
{
    public static bool DisableVFXffectSimplifier_ifContainsSubEmitters;

    /// <summary>The binder whose effect is being added.</summary>
    static VFXffectData? s_curVFXffectData;

    /// <summary>Gives the effect that was bound before. One that is bound now, the caller reads from the binder.</summary>
    public static Component? BindVFXffectClass(BaseBehaviourBinder binder)
    {
        if (binder is not VFXffectData data) return null;
        if (data.m_version < 2) data.SetupLODGroups();
        string className = data.m_classOverride.Length > 0 ? data.m_classOverride : nameof(VFXffect);
        if (data.instance is { } bound && bound != null && bound.GetType().Name == className) return bound;
        if (!data.TryGetComponent(out VFXffect? effect))
        {
            (s_curVFXffectData, VFXBase.awakeHook, VFXBase.applyOwnerMask) = (data, TakeData, ZUVovadar.GOU_BehaviourGroupMask.ApplyMask);
            try
            {
                effect = data.gameObject.AddComponent<VFXffect>();
            }
            finally
            {
                (s_curVFXffectData, VFXBase.awakeHook) = (null, null);
            }
        }
        FixingDynamicComponentOnPrefab(true, data.gameObject, effect);
        return null;
    }

    /// <summary>Runs while the effect wakes.</summary>
    static void TakeData(VFXBase woken)
    {
        if (woken is not VFXffect effect || s_curVFXffectData is not { } data) return;
        if (data.instance is { } old && old != null)
        {
            ULogFile.Shared.instance.LogWarning("Overwrite component: {0} at runtime! This will cause performace issue.", old.GetType().Name);
        }
        data.instance = effect;
        if (data.TryGetComponent(out VFXffectSimplifier? simplifier)) Simplify(simplifier, data);
        effect.m_animators = data.m_animators;
        effect.m_animations = data.m_animations;
        effect.m_particleSystems = data.m_particleSystems;
        effect.m_particleSystemTimeline = data.m_particleSystemTimeline;
        effect.m_trailRenderers = data.m_trailRenderers;
        effect.m_particleSystemsInfo = data.m_particleSystemsInfo;
        effect.m_trailRenderersInfo = data.m_trailRenderersInfo;
        effect.m_animatorStatesInfo = data.m_animatorStatesInfo;
        effect.InitSerializeFields(
            data.m_transform != null ? data.m_transform : data.transform, data.m_duration, data.m_isLoop, data.m_isPlaceholder, data.m_rotateMask, null,
            data.m_complexRenderPassCount, data.m_lodGroups.valid ? data.m_lodGroups : null);
        effect.enabled = true;
    }

    /// <summary>The first copy of a template gives its particle systems away, before any other is made from it.</summary>
    static void Simplify(VFXffectSimplifier simplifier, VFXffectData data)
    {
        bool isWanted = (data.m_usageFlags & VFXUsageFlags.UI) == 0 && VFXffectSimplifier.cfgEnabled
            && !(DisableVFXffectSimplifier_ifContainsSubEmitters && Array.Exists(data.m_particleSystems ?? [], static system => system != null && system.subEmitters.enabled));
        if (!isWanted) simplifier.status = VFXffectSimplifier.Status.Obsoleted;
        else if (simplifier.enabled)
        {
            simplifier.AsDataOwner();
            simplifier.RemoveAllPurePS(PoolingType.New);
        }
        simplifier.Expire();
    }

    /// <summary>Effects get their particles when they leave their pool, and give them back when others need them.</summary>
    internal static void OnEffectSpawned(PrefabPool pool, Transform instance, bool isSpawned)
    {
        if (FindSimplifier(pool.spawnPool, instance) is not { } simplifier) return;
        if (isSpawned) simplifier.Build();
        else if (simplifier.status == VFXffectSimplifier.Status.Reconstructed && VFXParticleSystemPool.valid && VFXParticleSystemPool.sharedInstance!.IsRecycleAble())
        {
            simplifier.RemoveAllPurePS(PoolingType.Recycled);
        }
    }

    /// <summary>What the pool lent does not go with the effect. The answer is for whoever accounts for materials.</summary>
    internal static SValue OnInstanceDestroyed(SpawnPool? pool, PrefabPool prefabPool, GameObject instance)
    {
        SValue told = MaterialWarmupHelper.OnSpawnPoolInstanceDestroy(pool, prefabPool, instance);
        if (instance != null && FindSimplifier(pool, instance.transform) is { status: VFXffectSimplifier.Status.Reconstructed } simplifier) simplifier.RemoveAllPurePS(PoolingType.Recycled);
        return told;
    }

    static VFXffectSimplifier? FindSimplifier(SpawnPool? pool, Transform instance) =>
        pool != null && pool.poolType == (int)PoolName.VFX && instance != null && VFXffectSimplifier.cfgEnabled && instance.TryGetComponent(out VFXffectSimplifier? found) ? found : null;
}
