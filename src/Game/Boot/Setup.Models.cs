using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Gfx;

namespace PlumeGame;

// Templates of models list their parts; what others ask for these is added when they wake.
partial class Setup
{
    /// <summary>Makes the renderer of a skinned mesh from what its template knows of it. Set by whoever has such a renderer.</summary>
    public static Func<GameObject, Dataset, Component?>? HWSkinnedMeshRenderer_InitFromTableFunc;

    static readonly Dictionary<string, Type> s_modelClasses = [];

    /// <summary>The binder whose model is being added.</summary>
    static ModelInfoData? s_curModelInfoData;
    static Dataset? _HWSkinnedMeshRendererDataTable;

    /// <summary>Gives the model that was bound before. One that is bound now, the caller reads from the binder.</summary>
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
        Dataset table = _HWSkinnedMeshRendererDataTable ??= new Dataset();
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

    /// <summary>Runs while the model wakes.</summary>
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
        (model.m_isPlaceholder, model.m_classOverride, model.m_defaultVFXLOD, model.m_modelHeight) = (data.m_isPlaceholder, data.m_classOverride, data.m_defaultVFXLOD, data.m_modelHeight);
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

    /// <summary>The component that a model names.</summary>
    static bool AddClass(ModelInfoCache model)
    {
        string name = model.m_classOverride;
        if (name.Length == 0) return true;
        if (!s_modelClasses.TryGetValue(name, out Type? type) && (type = Utils.FindType(name)) != null) s_modelClasses.Add(name, type);
        if (type == null || !typeof(Component).IsAssignableFrom(type)) ULogFile.Shared.instance.LogError("Unknown ClassOverride: {0}", name);
        else FixingDynamicComponentOnPrefab(false, model.gameObject, EngineUtils.RequireComponent(model.gameObject, type));
        return true;
    }
}
