using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace Morvek.Gfx;

/// <summary>Knows the materials of a model, so that effects can change them and take that back.</summary>
public abstract class BaseMaterialsCache : CachedBehaviour
{
    public delegate BaseMaterialsCache? ImpCtorHookFunc(GameObject go, string? type, object? userData);

    /// <summary>Creates or finds the cache of an object. Installed by the library that changes materials.</summary>
    public static ImpCtorHookFunc? ImpCtorHook;

    int _subId;
    bool? _managed;

    public enum RendererType { Default = 0, MeshRenderer = 1, SkinnedMeshRenderer = 2, SpriteRenderer = 3 }

    /// <summary>What the caller is going to change on a renderer.</summary>
    [Flags]
    public enum RequirePropFromRenderer { Default = 0, RendererColor = 1, Texture = 2, Property = 4, Shader = 8, Keyword = 16 }

    /// <summary>A slot's shared material, and the renderer's own copy that effects change.</summary>
    public struct MaterialPair(Material? a, Material? b)
    {
        public Material? _1 = a, _2 = b;
    }

    public sealed class RendererInfo
    {
        public RendererType type;
        public Renderer? renderer;
        /// <summary>A pair for each material slot.</summary>
        public MaterialPair[]? materials;
        public SkinnedMeshInfo? skinnedMeshInfo;
        public Transform[]? bones;
        public Matrix4x4[]? bindposes;
        public Color rendererColor = Color.white;
    }

    /// <summary>The model's own cache has 0, that of a model in one of its slots the slot's id.</summary>
    public int subId
    {
        get => _subId;
        set => _subId = value;
    }

    public int subIdMask => 1 << (_subId & 31);

    /// <summary>Whether materials differ from the shared ones at present.</summary>
    public virtual bool dirty => false;

    /// <summary>Whether effects may change these materials. Decided at the first call.</summary>
    public virtual bool managed
    {
        get => _managed ?? true;
        set => _managed ??= value;
    }

    public virtual ModelInfoCache? modelInfo => null;
    public virtual List<RendererInfo>? allRenderers => null;
    public virtual List<RendererInfo>? allReadOnlyRenderers => null;
    public virtual List<RendererInfo>? GetAllRenderers(RequirePropFromRenderer props) => allRenderers;
    public virtual List<RendererInfo>? GetAllReadOnlyRenderers(RequirePropFromRenderer props) => allReadOnlyRenderers;

    /// <summary>Gives the renderers their shared materials back.</summary>
    public virtual void Revert() { }
    /// <summary>Gives the renderers materials of their own, where the caller needs them.</summary>
    public virtual void Preserve(RequirePropFromRenderer props) { }

    /// <summary>For a material that goes during an effect: when that ends, the renderer gets the other one back.</summary>
    public static void ReplaceShared(Renderer renderer, Material old, Material? material)
    {
        for (Transform? at = renderer.transform; at != null; at = at.parent)
        {
            if (!at.TryGetComponent(out BaseMaterialsCache? cache) || !cache.dirty) continue;
            foreach (RendererInfo info in cache.GetAllRenderers(RequirePropFromRenderer.Default) ?? [])
            {
                if (info.renderer != renderer) continue;
                foreach (ref MaterialPair slot in info.materials.AsSpan())
                {
                    if (ReferenceEquals(slot._1, old)) slot._1 = material;
                }
            }
        }
    }

    public virtual Gfx.RendererInfo[]? GetSourceRenderers() => null;
    public virtual SkinnedMeshInfo[]? GetSourceSkinnedMeshInfos() => null;

    public static BaseMaterialsCache? Require(GameObject go, string? type, object? userData) => ImpCtorHook?.Invoke(go, type, userData);
}
