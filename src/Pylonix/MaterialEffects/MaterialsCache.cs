using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Gfx;
using Morvek.Pylonix.Gfx.MatFX;

namespace Morvek.Pylonix.Gfx;

/// <summary>Gives the renderers of a model materials of their own while an effect needs them, and the shared ones back afterwards.</summary>
public sealed class MaterialsCache : BaseMaterialsCache, ISpawnable
{
    /// <summary>Types of material caches by name.</summary>
    static readonly Dictionary<string, Type> s_typeCache = [];

    ModelInfoCache? _modelInfo;
    /// <summary>Stored for copies of the model: they show the materials of this one, which go with it.</summary>
    [Stored] List<RendererInfo>? _rendererInfos;
    [Stored] Copies _copies;
    bool _awaked;

    /// <summary>Which renderers have copies of their materials. Sprites have a colour of their own, which can be changed without a copy.</summary>
    enum Copies { None, AllButSprites, All }

    /// <summary>Of the model itself, not of one on which it hangs.</summary>
    internal BaseMaterialFSM? machine { get; set; }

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
        Copies needed = props switch
        {
            RequirePropFromRenderer.Default => Copies.None,
            RequirePropFromRenderer.RendererColor => Copies.AllButSprites,
            _ => Copies.All,
        };
        if (needed <= _copies) return;
        if (_copies == Copies.None) RememberSprites();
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
        if (_copies == Copies.None) return;
        RestoreSprites();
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

    /// <summary>Called by the pool. A weapon may come back with the effects of its last owner.</summary>
    public void OnDespawned() => GiveUp(this);

    /// <summary>Gives a part that has left its model the mesh and the materials that it had before.</summary>
    internal static void GiveUp(BaseMaterialsCache part)
    {
        foreach (RendererInfo info in part.GetAllRenderers(RequirePropFromRenderer.Default) ?? [])
        {
            if (info.skinnedMeshInfo is { enabled: true } plain) plain.EnableSMesh(false);
        }
        Utils.PCall(static part => part.Revert(), part);
    }

    /// <summary>The one of the part, or else of the model on which it hangs.</summary>
    internal static BaseMaterialFSM? FindMachine(BaseMaterialsCache part)
    {
        for (Transform? at = part.transform; at != null; at = at.parent)
        {
            if (at.TryGetComponent(out MaterialsCache? cache) && cache.machine != null) return cache.machine;
        }
        return null;
    }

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
        if (_copies != Copies.None) RestoreSprites();
        (_rendererInfos, _copies) = (null, Copies.None);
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
            materials = FindShared(renderer),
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

    static MaterialPair[] FindShared(Renderer renderer) => Array.ConvertAll(renderer.sharedMaterials, static material => new MaterialPair(material, null));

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
        if (info.renderer != null) info.materials = FindShared(info.renderer);
    }

    /// <summary>A slot that others gave another material meanwhile, such as golden armour, keeps it.</summary>
    static void ShowShared(RendererInfo info)
    {
        MaterialPair[] slots = info.materials ?? [];
        if (info.renderer == null || !Array.Exists(slots, static slot => slot._2 is not null)) return;
        using GlobalBuffer<Material?> shown = GlobalBuffer<Material?>.Get();
        info.renderer.GetSharedMaterials(shown);
        Material?[] shared = MaterialInfoCache.GetStackMaterialArray(shown.Count);
        for (int i = 0; i < shown.Count; i++)
        {
            bool isCopy = i < slots.Length && slots[i]._2 is not null && ReferenceEquals(shown[i], slots[i]._2);
            shared[i] = isCopy ? slots[i]._1 : shown[i];
        }
        info.renderer.sharedMaterials = shared;
        MaterialInfoCache.ClearStackMaterialArray(shown.Count);
    }

    /// <summary>The game may have changed their colours since the last effect.</summary>
    void RememberSprites()
    {
        foreach (RendererInfo info in _rendererInfos ?? [])
        {
            if (info.renderer is SpriteRenderer sprite && sprite != null) info.rendererColor = sprite.color;
        }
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
