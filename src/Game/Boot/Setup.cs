using System;
using System.Collections.Generic;
using Engine;
using Game;
using Launcher;
using Morvek.Base;
using Morvek.Core;
using Morvek.Gfx;
using PoolingType = VFXParticleSystemPool.PoolingType;

namespace PlumeGame;

/// <summary>Wires the framework together once the launcher has handed over. Main thread.</summary>
public class Setup : AOT.Setup
{
    const int FewInstances = 4, FewestFrames = 15;
    const float PeakSeconds = 5, PeakShare = 0.75f;

    public static bool DisableVFXffectSimplifier_ifContainsSubEmitters;
    /// <summary>Makes the renderer of a skinned mesh from the data in its template. Set by the module that has such a renderer.</summary>
    public static Func<GameObject, Dataset, Component?>? HWSkinnedMeshRenderer_InitFromTableFunc;

    static readonly Dictionary<string, Type> s_behaviourClasses = [], s_modelClasses = [];
    static readonly HashSet<Type> s_refusedClasses = [];
    /// <summary>The binder whose effect is being added, and the one whose model is.</summary>
    static VFXffectData? s_curVFXffectData;
    static ModelInfoData? s_curModelInfoData;
    static Dataset? s_skinnedMeshTable;

    public static new void ExportAPIs() => API_InitCoreLib = InitCoreLib;

    /// <summary>Once. What fails here ends the set-up: nothing that follows could work.</summary>
    public static new void InitCoreLib()
    {
        InitStringFormaters();
        GraphicsUtils.ShowSystemInfo();
        SystemReport.Write();
        BehaviourBinder.InitHook = BehaviourBinderInit;
        VFXffectData.InitHook = BindVFXffectClass;
        ModelInfoData.InitHook = ModelInfoCacheInit;
        SubscribeArgs.CheckSubscribePermissionHook = SubscribeArgs_CheckSubscribePermissionHook;
        ShaderCache.Setup();
        LayerUtils.Setup();
        ShaderCache.Imp_Find = ShaderCollection.Find;
        UpdateProxies.Install();
        Morvek.Pylonix.Setup.Initialize();
        Glue._PostSound = static (name, vital) => Utils.PCall(() => UniSoundSystem.sharedInstance?.PostSound(name, vital, 0, null, 1));
        Glue._ClearBundleCachedFiles = static () => Utils.PCall(() => ABMApi.ClearBundleCachedFiles());
        UserLayers.Setup();
        UserTags.Setup();
    }

    /// <summary>Ids are written as their numbers.</summary>
    public static void InitStringFormaters()
    {
        TextBuilder.RegisterFormatter(
            static (ID64 id, Span<char> text, out int written, ReadOnlySpan<char> format) => id.Value.TryFormat(text, out written, format));
        TextBuilder.RegisterFormatter(
            static (ID32 id, Span<char> text, out int written, ReadOnlySpan<char> format) => id.Value.TryFormat(text, out written, format));
        Utf8TextBuilder.RegisterFormatter(
            static (ID64 id, Span<byte> text, out int written, ReadOnlySpan<char> format) => id.Value.TryFormat(text, out written, format));
        Utf8TextBuilder.RegisterFormatter(
            static (ID32 id, Span<byte> text, out int written, ReadOnlySpan<char> format) => id.Value.TryFormat(text, out written, format));
    }

    [ConsoleMethod("device.info", "Show device info")]
    public static void ShowSystemInfo() => SystemReport.Write();

    /// <summary>For the game-logic module, which may want its regions in the profiler.</summary>
    public static void SetupProfilerHooks()
    {
        ProfilerAPI.Func_BeginSample = static _ => { };
        ProfilerAPI.Func_EndSample = static () => { };
    }

    // Templates name classes by text; here the text becomes a component.

    /// <summary>Gives the component that was bound before; null when it is bound now, as the caller then reads it from the binder.</summary>
    public static Component? BehaviourBinderInit(BaseBehaviourBinder binder)
    {
        if (binder.instance != null) return binder.instance;
        if (FindBehaviour(binder.m_classOverride) is not { } type || !MayName(binder, type)) return null;
        // The object stays active: its other components would appear a second time.
        Component? found = binder.GetComponent(type);
        binder.instance = found != null ? found : binder.gameObject.AddComponent(type);
        return null;
    }

    /// <summary>The name may begin with that of the assembly, as in "Module.Class".</summary>
    static Type? FindBehaviour(string name)
    {
        if (name.Length == 0) return null;
        if (s_behaviourClasses.TryGetValue(name, out Type? known)) return known;
        Type? type = Utils.FindType(name);
        if (type == null && name.IndexOf('.') is > 0 and int dot) type = Utils.FindType(name[(dot + 1)..], name[..dot]);
        if (type == null || !typeof(Behaviour).IsAssignableFrom(type)) return null;
        return s_behaviourClasses[name] = type;
    }

    /// <summary>
    /// Templates come over lines that others can write to, and a binder does not know where its own has come from: so none names a class that is kept for what
    /// is installed with the program. That is told once for each class.
    /// </summary>
    static bool MayName(Component binder, Type type)
    {
        if (!InstalledOnlyAttribute.Marks(type)) return true;
        if (s_refusedClasses.Add(type))
            ULogFile.Shared.instance.LogWarning("'{0}' goes without its '{1}': no template may name that class.", binder.name, type.FullName);
        return false;
    }

    /// <summary>Switches a component on that the template holds switched off: it is meant to work on the instances.</summary>
    public static void FixingDynamicComponentOnPrefab(bool isNew, GameObject owner, Component? component)
    {
        if (component is Behaviour { enabled: false } behaviour) behaviour.enabled = true;
    }

    /// <summary>
    /// Whether a template's pool keeps more instances ready for somebody. The longer its peak is over, the more of it counts: then the instances of that
    /// time will soon be wanted again.
    /// </summary>
    public static bool? SubscribeArgs_CheckSubscribePermissionHook(SubscribeArgs args, PrefabPool pool, int? countOverwrite)
    {
        int count = countOverwrite is >= 1 and int given ? given : args.count;
        int ready = pool.subscriptionCount + pool.freeCount;
        return count < 2 || ready < FewInstances || LimitOf(count, pool.spawnedCountPeak, Time.frameCount, GamePlayerLoop.longTermFPS) > ready;
    }

    internal static float LimitOf(int count, (int Count, int Frame) peak, int frame, float framesPerSecond)
    {
        float frames = framesPerSecond * PeakSeconds, share = 0;
        int window = Math.Max(float.IsFinite(frames) ? (int)frames : int.MinValue, FewestFrames);
        if (peak.Frame >= 1 && (frame - peak.Frame) / window is >= 0 and int elapsed) share = Math.Min(elapsed, 1) * PeakShare;
        return share * (peak.Count - count) + count + FewInstances;
    }

    // Templates of effects carry data only; the effect itself is added when they wake.

    /// <summary>Gives the component that was bound before; null when it is bound now, as the caller then reads it from the binder.</summary>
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

    /// <summary>Called while the effect's component wakes up.</summary>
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
            && !(DisableVFXffectSimplifier_ifContainsSubEmitters
                && Array.Exists(data.m_particleSystems ?? [], static system => system != null && system.subEmitters.enabled));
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
        else if (simplifier.status == VFXffectSimplifier.Status.Reconstructed && VFXParticleSystemPool.valid
            && VFXParticleSystemPool.sharedInstance!.IsRecycleAble())
        {
            simplifier.RemoveAllPurePS(PoolingType.Recycled);
        }
    }

    /// <summary>Returns particle systems that the pool had lent before the effect is destroyed. The result is passed on when that is done.</summary>
    internal static SValue OnInstanceDestroyed(SpawnPool? pool, PrefabPool prefabPool, GameObject instance)
    {
        SValue told = MaterialWarmupHelper.OnSpawnPoolInstanceDestroy(pool, prefabPool, instance);
        if (instance != null && FindSimplifier(pool, instance.transform) is { status: VFXffectSimplifier.Status.Reconstructed } simplifier)
            simplifier.RemoveAllPurePS(PoolingType.Recycled);
        return told;
    }

    static VFXffectSimplifier? FindSimplifier(SpawnPool? pool, Transform instance) =>
        pool != null && pool.poolType == (int)PoolName.VFX && instance != null && VFXffectSimplifier.cfgEnabled
            && instance.TryGetComponent(out VFXffectSimplifier? found) ? found : null;

    // Templates of models list their parts; the component that others ask for these is added when they wake.

    /// <summary>Gives the component that was bound before; null when it is bound now, as the caller then reads it from the binder.</summary>
    public static Component? ModelInfoCacheInit(BaseBehaviourBinder binder)
    {
        if (binder is not ModelInfoData data) return null;
        if (data.instance is { } bound && bound != null) return bound;
        if (!data.TryGetComponent(out ModelInfoCache? model))
        {
            (s_curModelInfoData, ModelInfoCache.awakeHook) = (data, TakeData);
            try
            {
                model = data.gameObject.AddComponent<ModelInfoCache>();
            }
            finally
            {
                (s_curModelInfoData, ModelInfoCache.awakeHook) = (null, null);
            }
        }
        FixingDynamicComponentOnPrefab(true, data.gameObject, model);
        return null;
    }

    /// <summary>For binders of skinned meshes; the game installs it together with the function that it calls.</summary>
    public static Component? HWSkinnedMeshRendererInit(BaseBehaviourBinder binder)
    {
        if (binder is not SkinnedMeshInfoData || HWSkinnedMeshRenderer_InitFromTableFunc is not { } make) return null;
        Dataset table = s_skinnedMeshTable ??= new Dataset();
        try
        {
            binder.SerializeToTable(ref table);
            return make(binder.gameObject, table);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            return null;
        }
        finally
        {
            table.Clear();
        }
    }

    /// <summary>Called while the model's component wakes up.</summary>
    static void TakeData(ModelInfoCache model)
    {
        if (s_curModelInfoData is not { } data) return;
        model.enabled = true;
        data.instance = model;
        (model.m_mainRenderers, model.m_otherRenderers) = (Describe(data.m_mainRenderers), Describe(data.m_otherRenderers));
        model.m_allColliders = data.m_allColliders is { Length: > 0 } colliders ? Array.ConvertAll(colliders, static collider =>
        {
            var info = new ColliderInfo();
            info.Init(collider);
            return info;
        }) : null;
        (model.m_isPlaceholder, model.m_classOverride, model.m_defaultVFXLOD, model.m_modelHeight) =
            (data.m_isPlaceholder, data.m_classOverride, data.m_defaultVFXLOD, data.m_modelHeight);
        (model.m_skinnedMeshInfos, model.m_subSlots, model.m_animVfxInfos) = (data.m_skinnedMeshInfos, data.m_subSlots, data.m_animVfxInfos);
        (model.m_animator, model.m_animation) = (data.m_animator, data.m_animation);
        (model.m_particleSystems, model.m_particleSystemsInfo) = (data.m_particleSystems, data.m_particleSystemsInfo);
        (model.m_trailRenderers, model.m_trailRenderersInfo) = (data.m_trailRenderers, data.m_trailRenderersInfo);
        (model.m_timeline, model.m_clock, model.m_timelineChildren) = (data.m_timeline, data.m_clock, data.m_timelineChildren);
        (model.m_complexRenderPassCount, model.m_outlineRenderPassCount) = (data.m_complexRenderPassCount, data.m_outlineRenderPassCount);
        model.InitSerializeFields(data.m_transform, data.m_rotateMask);
        ModelInfoCache.classOverrideHandler ??= AddClass;
    }

    static RendererInfo[]? Describe(Renderer[]? renderers) => renderers is not { Length: > 0 } ? null : Array.ConvertAll(renderers, static renderer =>
    {
        var info = new RendererInfo();
        info.Init(renderer);
        return info;
    });

    /// <summary>Adds the component whose class the model names.</summary>
    static bool AddClass(ModelInfoCache model)
    {
        string name = model.m_classOverride;
        if (name.Length == 0) return true;
        if (!s_modelClasses.TryGetValue(name, out Type? type) && (type = Utils.FindType(name)) != null) s_modelClasses.Add(name, type);
        if (type == null || !typeof(Component).IsAssignableFrom(type)) ULogFile.Shared.instance.LogError("Unknown ClassOverride: {0}", name);
        else if (MayName(model, type)) FixingDynamicComponentOnPrefab(false, model.gameObject, EngineUtils.RequireComponent(model.gameObject, type));
        return true;
    }
}
