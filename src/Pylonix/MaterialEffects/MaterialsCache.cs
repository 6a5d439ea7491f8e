using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Gfx;

namespace Morvek.Pylonix.Gfx;

/// <summary>Gives the renderers of a model materials of their own while an effect needs them, and the shared ones back afterwards.</summary>
public sealed class MaterialsCache : BaseMaterialsCache
{
    /// <summary>Types of material caches by name.</summary>
    static readonly Dictionary<string, Type> s_typeCache = [];

    ModelInfoCache? _modelInfo;
    /// <summary>Stored for copies of the model: they show the materials of this one, which go with it.</summary>
    [Stored] List<RendererInfo>? _rendererInfos;
    Copies _copies;
    bool _awaked;

    /// <summary>Which renderers have copies of their materials. Sprites have a colour of their own, which can be changed without a copy.</summary>
    enum Copies { None, AllButSprites, All }

    public override bool dirty => _copies != Copies.None;
    public override ModelInfoCache? modelInfo => _modelInfo;
    public override List<RendererInfo>? allRenderers => GetAllRenderers((RequirePropFromRenderer)(-1));

    /// <summary>From now on models get caches of this class, unless they name another.</summary>
    public static void InstallHook() => ImpCtorHook = static (owner, type, _) => Require(owner, type);

    public override List<RendererInfo>? GetAllRenderers(RequirePropFromRenderer props)
    {
        Preserve(props);
        return _rendererInfos;
    }

    public override void Preserve(RequirePropFromRenderer props)
    {
        if (_copies == Copies.All) return;
        Check();
        if (_copies == Copies.None) RestoreSprites();
        Copies needed = props switch
        {
            RequirePropFromRenderer.Default => Copies.None,
            RequirePropFromRenderer.RendererColor => Copies.AllButSprites,
            _ => Copies.All,
        };
        if (needed <= _copies) return;
        foreach (RendererInfo info in _rendererInfos ?? [])
        {
            bool isSprite = info.type == RendererType.SpriteRenderer;
            if (info.renderer != null && (isSprite ? needed == Copies.All : _copies == Copies.None)) MakeCopies(info, info.renderer);
        }
        _copies = needed;
    }

    public override void Revert()
    {
        Check();
        RestoreSprites();
        if (_copies == Copies.None) return;
        foreach (RendererInfo info in _rendererInfos ?? []) DropCopies(info);
        _copies = Copies.None;
    }

    public override Morvek.Gfx.RendererInfo[]? GetSourceRenderers()
    {
        if (_modelInfo != null) return _modelInfo.m_mainRenderers;
        using var renderers = GlobalBuffer<Renderer>.Get();
        GetComponentsInChildren(false, renderers);
        if (renderers.Count == 0) return null;
        var infos = new Morvek.Gfx.RendererInfo[renderers.Count];
        for (int i = 0; i < infos.Length; i++) (infos[i] = new Morvek.Gfx.RendererInfo()).Init(renderers[i]);
        return infos;
    }

    public override SkinnedMeshInfo[]? GetSourceSkinnedMeshInfos() => _modelInfo != null ? _modelInfo.m_skinnedMeshInfos : null;

    protected override void OnAwake()
    {
        _awaked = true;
        Check();
    }

    protected override void OnFinish()
    {
        if (_copies != Copies.None) Revert();
        _rendererInfos = null;
        _awaked = false;
    }

    void OnApplicationQuit() => Revert();

    /// <summary>A copy begins without the effects of its model, and looks its own renderers up.</summary>
    void OnAfterDeserialize()
    {
        foreach (RendererInfo info in _rendererInfos ?? []) ShowShared(info);
        RestoreSprites();
        _rendererInfos = null;
    }

    /// <summary>Looks the renderers up, once.</summary>
    void Check()
    {
        if (!_awaked || _rendererInfos != null) return;
        if (_modelInfo == null) TryGetComponent(out _modelInfo);
        _rendererInfos = [];
        SkinnedMeshInfo[] skinned = GetSourceSkinnedMeshInfos() ?? [];
        foreach (Morvek.Gfx.RendererInfo source in GetSourceRenderers() ?? [])
        {
            if (source?.renderer is { } renderer && renderer != null) _rendererInfos.Add(Describe(renderer, skinned));
        }
        _rendererInfos.TrimExcess();
    }

    static RendererInfo Describe(Renderer renderer, SkinnedMeshInfo[] skinned)
    {
        var info = new RendererInfo
        {
            renderer = renderer,
            materials = Array.ConvertAll(renderer.sharedMaterials, static material => new MaterialPair(material, null)),
            skinnedMeshInfo = Array.Find(skinned, known => known.skinnedMeshRenderer == renderer),
            type = renderer switch
            {
                SpriteRenderer => RendererType.SpriteRenderer,
                MeshRenderer => RendererType.MeshRenderer,
                SkinnedMeshRenderer => RendererType.SkinnedMeshRenderer,
                _ => RendererType.Default,
            },
        };
        if (renderer is SpriteRenderer sprite) info.rendererColor = sprite.color;
        return info;
    }

    static void MakeCopies(RendererInfo info, Renderer renderer)
    {
        Material?[] shared = renderer.sharedMaterials, copies = renderer.materials;
        if (info.materials?.Length != shared.Length) info.materials = new MaterialPair[shared.Length];
        for (int i = 0; i < shared.Length; i++) info.materials[i] = shared[i] != null ? new MaterialPair(shared[i], copies[i]) : default;
    }

    static void DropCopies(RendererInfo info)
    {
        ShowShared(info);
        foreach (ref MaterialPair slot in info.materials.AsSpan())
        {
            Material? copy = slot._2;
            slot._2 = null;
            if (copy is null || ReferenceEquals(copy, slot._1)) continue;
            MaterialInfoCache.Forget(copy);
            DestroyImmediate(copy);
        }
    }

    static void ShowShared(RendererInfo info)
    {
        MaterialPair[] slots = info.materials ?? [];
        if (info.renderer == null || !Array.Exists(slots, static slot => slot._2 is not null)) return;
        Material?[] shared = MaterialInfoCache.GetStackMaterialArray(slots.Length);
        for (int i = 0; i < slots.Length; i++) shared[i] = slots[i]._1;
        info.renderer.sharedMaterials = shared;
        MaterialInfoCache.ClearStackMaterialArray(slots.Length);
    }

    void RestoreSprites()
    {
        foreach (RendererInfo info in _rendererInfos ?? [])
        {
            if (info.type == RendererType.SpriteRenderer && info.renderer is SpriteRenderer sprite && sprite != null) sprite.color = info.rendererColor;
        }
    }

    /// <summary>Null when the name is no type of cache.</summary>
    static BaseMaterialsCache? Require(GameObject owner, string? typeName)
    {
        BaseMaterialsCache? cache = string.IsNullOrEmpty(typeName) ? EngineUtils.RequireComponent<MaterialsCache>(owner)
            : FindCacheType(typeName) is { } type ? EngineUtils.RequireComponent(owner, type) as BaseMaterialsCache : null;
        if (cache != null && !cache.enabled) cache.enabled = true;
        return cache;
    }

    static Type? FindCacheType(string name)
    {
        if (!s_typeCache.TryGetValue(name, out Type? type) && (type = Utils.FindType(name)) != null) s_typeCache[name] = type;
        return typeof(BaseMaterialsCache).IsAssignableFrom(type) ? type : null;
    }
}
