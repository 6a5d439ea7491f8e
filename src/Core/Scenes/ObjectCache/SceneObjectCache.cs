using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Gfx;

/// <summary>
/// On the root of each scene: which materials change with the picture quality, and what is hidden with the scene. A scene that was made by hand is looked
/// through once, when it wakes.
/// </summary>
public sealed partial class SceneObjectCache : Behaviour
{
    /// <summary>Of tables that are complete.</summary>
    public const int Version = 2;

    static List<SceneObjectCache>? s_sharedInstances;
    static BetterEvent<SceneObjectCache> s_onAwake, s_onEnable;

    public int m_version;
    public MaterialDynamicBinding[]? m_shadowReceivers, m_graphicOccluders, m_terrainRenderers, m_planarReflectionRenderers, m_variantMaterials;
    public LightmapSavedData? m_staticObjectsRoot;
    public GameObject? m_staticRenderersRoot;
    public ProfileData.Memory m_memory;
    /// <summary>Made for this scene alone.</summary>
    [NotStored] List<Material>? m_ownMaterials;

    /// <summary>A renderer's slot and the material that replaces another there.</summary>
    public struct MaterialDynamicBinding : System.IEquatable<MaterialDynamicBinding>
    {
        public Renderer? renderer;
        public int matIndex;
        public Material? srcMaterial, dstMaterial;
        /// <summary>Several qualities change this slot: its own copy gets other values instead.</summary>
        public bool overlapped;

        public readonly bool Equals(MaterialDynamicBinding other) => renderer == other.renderer && matIndex == other.matIndex
            && srcMaterial == other.srcMaterial && dstMaterial == other.dstMaterial && overlapped == other.overlapped;
        public override readonly bool Equals(object? other) => other is MaterialDynamicBinding binding && Equals(binding);
        public override readonly int GetHashCode() => matIndex;
    }

    public static event System.Action<SceneObjectCache> onAwake
    {
        add => s_onAwake += value;
        remove => s_onAwake -= value;
    }

    public static event System.Action<SceneObjectCache> onEnable
    {
        add => s_onEnable += value;
        remove => s_onEnable -= value;
    }

    /// <summary>Those of all scenes that are there; the list itself.</summary>
    public static List<SceneObjectCache> sharedInstances
    {
        get
        {
            s_sharedInstances ??= [];
            s_sharedInstances.RemoveAll(static cache => cache == null);
            return s_sharedInstances;
        }
    }

    public static SceneObjectCache? firstSharedInstance => sharedInstances is [var first, ..] ? first : null;

    public TArrayView<MaterialDynamicBinding> shadowReceivers => new(m_shadowReceivers, -1);
    public TArrayView<MaterialDynamicBinding> graphicOccluders => new(m_graphicOccluders, -1);
    public TArrayView<MaterialDynamicBinding> terrainRenderers => new(m_terrainRenderers, -1);
    public TArrayView<MaterialDynamicBinding> planarReflectionRenderers => new(m_planarReflectionRenderers, -1);
    public TArrayView<MaterialDynamicBinding> variantMaterials => new(m_variantMaterials, -1);
    public ProfileData.Memory memory => m_memory;

    /// <summary>Where a scene keeps what was baked for it.</summary>
    public static Transform? GetBakedDataRoot()
    {
        Transform? root = firstSharedInstance is { } cache ? cache.transform : FindSceneRoot();
        return root != null ? root.Find("[baked]") : null;
    }

    static Transform? FindSceneRoot()
    {
        Scene scene = SceneManager.GetActiveScene();
        if (!scene.isLoaded || scene.rootCount == 0) return null;
        return System.Array.Find(scene.GetRootGameObjects(), static root => root.name == "SceneRoot") is { } found ? found.transform : null;
    }

    void Awake()
    {
        sharedInstances.Add(this);
        if (m_version == 0) FindBindings();
        s_onAwake.Invoke(this);
    }

    void OnEnable() => s_onEnable.Invoke(this);

    void OnDestroy()
    {
        s_sharedInstances?.Remove(this);
        foreach (Material made in m_ownMaterials ?? []) DestroyImmediate(made);
    }
}
