/*
 * Keeps, for one scene, tables of material slots that change with picture quality, and hides or
 * shows the scene's renderers for several callers. Awake adds the cache to the shared list, builds
 * the tables if the version is zero, and only then tells its listeners. Quality switches run a
 * table through SceneMaterials.Switch slot by slot; those for shadows also update the occluder
 * table, as both can name the same slot. Hiding is counted: the first hide records the renderers'
 * state and the last release restores it. Materials made by FindBindings belong to the cache and
 * are destroyed with it.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Base;
using ZUVovadar;

namespace Morvek.Gfx;

/// <summary>
/// On the root of each scene: lists which materials change with the picture quality, and hides the scene. The lists of a scene without prepared data
/// are built when it wakes.
/// </summary>
public sealed partial class SceneObjectCache : Behaviour
{
    /// <summary>The version of complete tables.</summary>
    public const int Version = 2;
    const string HideCounter = "HideSceneRoot", StaticPart = "[static]";
    const string OccluderTag = "GraphicOccluder";

    static List<SceneObjectCache>? s_sharedInstances;
    static BetterEvent<SceneObjectCache> s_onAwake, s_onEnable;
    /// <summary>
    /// Each transfer writes a fixed result and does not look at its flag, so flag and transfer must
    /// be chosen together. The first two set the shadow type to 0 or 2; the last two take the
    /// mirror away or copy it back from the source.
    /// </summary>
    static readonly MaterialTransfer s_noShadows = static (_, current, _, _) => SetShadowType(current, 0),
        s_modelShadows = static (_, current, _, _) => SetShadowType(current, 2),
        s_noMirror = static (_, current, _, _) => SetPlanarReflectionType(current, 0),
        s_mirror = static (_, current, source, _) => SceneMaterials.CopyMirror(source, current);

    /// <summary>
    /// Zero means that no tables exist yet, and is the only value for which Awake builds them.
    /// </summary>
    public int m_version;
    /// <summary>
    /// FindBindings fills the receivers, occluders and mirrors only; the terrain and variant tables
    /// stay as they were stored. The occluders' srcMaterial is rewritten at each switch of the
    /// shadows.
    /// </summary>
    public MaterialDynamicBinding[]? m_shadowReceivers, m_graphicOccluders, m_terrainRenderers, m_planarReflectionRenderers, m_variantMaterials;
    public LightmapSavedData? m_staticObjectsRoot;
    /// <summary>
    /// Set when the static part has a root of its own. It is then switched as one object and the
    /// list of static renderers stays empty.
    /// </summary>
    public GameObject? m_staticRenderersRoot;
    public ProfileData.Memory m_memory;
    /// <summary>Materials that were created for this scene.</summary>
    List<Material>? _ownMaterials;

    /// <summary>The renderers of a scene that is hidden, as they were before.</summary>
    public List<RendererInfo>? m_allDynamicRendererInfos, m_allStaticRendererInfos;
    /// <summary>
    /// Hide writes this and Show reads it, so that a static part that was off before the hiding is
    /// not turned on by the return.
    /// </summary>
    [Stored] bool m_wasStaticPartShown;

    /// <summary>A renderer's slot and the material that replaces another there.</summary>
    public struct MaterialDynamicBinding : System.IEquatable<MaterialDynamicBinding>
    {
        public Renderer? renderer;
        public int matIndex;
        /// <summary>
        /// The flag of a switch chooses between them: false stands for srcMaterial, true for
        /// dstMaterial. Overlapped slots found by FindBindings have the same material in both.
        /// </summary>
        public Material? srcMaterial, dstMaterial;
        /// <summary>Several quality settings change this slot, so its material's values are changed in place of the material.</summary>
        public bool overlapped;

        public readonly bool Equals(MaterialDynamicBinding other) => renderer == other.renderer && matIndex == other.matIndex
            && srcMaterial == other.srcMaterial && dstMaterial == other.dstMaterial && overlapped == other.overlapped;
        public override readonly bool Equals(object? other) => other is MaterialDynamicBinding binding && Equals(binding);
        /// <summary>
        /// Equal bindings have equal slot numbers, so this agrees with Equals. Bindings for the
        /// first slot of different renderers all give 0, so a large hash table of them would be
        /// slow.
        /// </summary>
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

    /// <summary>The caches of all open scenes. This is the list itself, not a copy.</summary>
    public static List<SceneObjectCache> sharedInstances
    {
        get
        {
            s_sharedInstances ??= [];
            // Reading the property can shorten the list, so a loop over it that reads the property
            // again may fail with a changed collection.
            s_sharedInstances.RemoveAll(static cache => cache == null);
            return s_sharedInstances;
        }
    }

    /// <summary>
    /// The cache that woke first among those still alive, or null when the list is empty.
    /// </summary>
    public static SceneObjectCache? firstSharedInstance => sharedInstances is [var first, ..] ? first : null;

    public TArrayView<MaterialDynamicBinding> shadowReceivers => new(m_shadowReceivers, -1);
    public TArrayView<MaterialDynamicBinding> graphicOccluders => new(m_graphicOccluders, -1);
    public TArrayView<MaterialDynamicBinding> terrainRenderers => new(m_terrainRenderers, -1);
    public TArrayView<MaterialDynamicBinding> planarReflectionRenderers => new(m_planarReflectionRenderers, -1);
    public TArrayView<MaterialDynamicBinding> variantMaterials => new(m_variantMaterials, -1);
    public ProfileData.Memory memory => m_memory;

    /// <summary>The object that holds the scene's baked data.</summary>
    public static Transform? GetBakedDataRoot()
    {
        // Any listed cache wins, even if it does not lie in the active scene; only without one is
        // the active scene searched by name.
        Transform? root = firstSharedInstance is { } cache ? cache.transform : FindSceneRoot();
        return root != null ? root.Find("[baked]") : null;
    }

    static Transform? FindSceneRoot()
    {
        Scene scene = SceneManager.GetActiveScene();
        // Without a loaded scene that has roots there is nothing to search, and GetBakedDataRoot
        // then gives null as well.
        if (!scene.isLoaded || scene.rootCount == 0) return null;
        return System.Array.Find(scene.GetRootGameObjects(), static root => root.name == "SceneRoot") is { } found ? found.transform : null;
    }

    void Awake()
    {
        // Adding, filling and telling must keep this order: a listener finds the cache in
        // sharedInstances and its tables already built.
        sharedInstances.Add(this);
        if (m_version == 0) FindBindings();
        s_onAwake.Invoke(this);
    }

    void OnEnable() => s_onEnable.Invoke(this);

    void OnDestroy()
    {
        // Uses the field and not the property, so no list is created just to remove something from
        // it.
        s_sharedInstances?.Remove(this);
        // Materials made in code do not go away with the renderers that use them. The list is null
        // if the tables came prepared, and then nothing is destroyed.
        foreach (Material made in _ownMaterials ?? []) DestroyImmediate(made);
    }

    // Each switch gives the number of slots that now have the wanted material.

    /// <summary>Changes a slot's own material in place of replacing it.</summary>
    public delegate void MaterialTransfer(bool on, Material current, Material? source, Material? destination);

    public int ActiveShadowReceivers(bool enable) => SwitchReceivers(enable, isBack: false);
    /// <summary>
    /// Does the same switch as ActiveShadowReceivers(false); isBack only chooses the logged text.
    /// </summary>
    public int DeactiveShadowReceivers() => SwitchReceivers(false, isBack: true);
    public int ActiveGraphicOccluders(bool enable) => Switch("ActiveGraphicOccluders", m_graphicOccluders, enable, null);
    public int DeactiveGraphicOccluders() => SwitchBack("DeactiveGraphicOccluders", m_graphicOccluders, false, null);
    public int ActiveLowQualityTerrains(bool enable) => Switch("ActiveLowQualityTerrains", m_terrainRenderers, enable, null);
    public int DeactiveLowQualityTerrains() => SwitchBack("DeactiveLowQualityTerrains", m_terrainRenderers, false, null);

    /// <summary>For mirrors, the original material of a slot is the one that reflects.</summary>
    public int ActivePlanarReflectors(bool enable) => Switch("ActivePlanarReflectors", m_planarReflectionRenderers, !enable, enable ? s_mirror : s_noMirror);
    /// <summary>
    /// The flag is true because a mirror's first material is the reflecting one, so true is the
    /// side without reflection.
    /// </summary>
    public int DeactivePlanarReflectors() => SwitchBack("DeactivePlanarReflectors", m_planarReflectionRenderers, true, s_noMirror);

    public static bool ActiveMaterialDynamicBinding(
        in MaterialDynamicBinding binding, bool enable, MaterialTransfer? matPropsTransfer, List<Material?>? buff) =>
        SceneMaterials.Switch(binding, enable, matPropsTransfer, buff);

    /// <summary>A slot that fails is logged, and does not count.</summary>
    public static int ActiveMaterialDynamicBindings(MaterialDynamicBinding[]? bindings, bool enable, MaterialTransfer? matPropsTransfer)
    {
        // Of five slots, one that throws and two for which Switch gives false leave a result of 2.
        int switched = 0;
        if (bindings is not { Length: > 0 }) return switched;
        using var buffer = GlobalBuffer<Material?>.Get();
        foreach (MaterialDynamicBinding binding in bindings)
        {
            // Caught for each slot, so that the slots after a failing one still get their turn.
            try
            {
                if (SceneMaterials.Switch(binding, enable, matPropsTransfer, buffer)) switched++;
            }
            catch (Exception failure)
            {
                ULogFile.Shared.instance.LogException(failure);
            }
        }
        return switched;
    }

    /// <summary>Renderers that are transparent at the moment stay so.</summary>
    int SwitchReceivers(bool receives, bool isBack)
    {
        using GlobalBuffer<int> clear = GlobalBuffer<int>.Get();
        // Must run before the switch below, which can overwrite the transparent material that
        // shows which occluders are clear now.
        TellOccluders(receives, clear);
        MaterialTransfer transfer = receives ? s_modelShadows : s_noShadows;
        int switched = isBack ? SwitchBack("DeactiveShadowReceivers", m_shadowReceivers, receives, transfer)
            : Switch("ActiveShadowReceivers", m_shadowReceivers, receives, transfer);
        // Puts the transparent material back over whatever the receiver switch left in the slot.
        // An index is only added while the table exists, so it is not null here.
        foreach (int occluder in clear) SceneMaterials.Switch(m_graphicOccluders![occluder], true, null, null);
        return switched;
    }

    /// <summary>Tells the renderers that can turn transparent which material to return to.</summary>
    /// <param name="clear">Gets the indices of those that are transparent now.</param>
    void TellOccluders(bool receives, List<int> clear)
    {
        using GlobalBuffer<Material?> slots = GlobalBuffer<Material?>.Get();
        for (int i = 0; i < m_graphicOccluders?.Length; i++)
        {
            // A reference into the array, as the write to srcMaterial at the end has to reach the
            // stored struct.
            ref MaterialDynamicBinding occluder = ref m_graphicOccluders[i];
            (Renderer? renderer, int slot) = (occluder.renderer, occluder.matIndex);
            if (renderer == null || m_shadowReceivers == null) continue;
            // Matches on renderer and slot number together, since one renderer can have several
            // slots. Overlapped receivers keep their material, so an occluder's srcMaterial needs
            // no change for them.
            int receiver = Array.FindIndex(m_shadowReceivers, other => !other.overlapped && other.matIndex == slot && other.renderer == renderer);
            if (receiver < 0) continue;
            renderer.GetSharedMaterials(slots);
            // The renderer may have fewer slots now than when the table was made, hence the test
            // of the count.
            if (slot < slots.Count && slots[slot] == occluder.dstMaterial) clear.Add(i);
            // Example: an occluder is clear while shadows go off. Its srcMaterial becomes the
            // receiver's copy without shadows, so when it stops being clear it does not bring the
            // shadows back.
            occluder.srcMaterial = receives ? m_shadowReceivers[receiver].dstMaterial : m_shadowReceivers[receiver].srcMaterial;
        }
    }

    public static bool SetKeywordEnable(Material material, string keyword, bool enable) => SceneMaterials.SetKeyword(material, keyword, enable);

    public static bool SetShadowType(Material? material, int value)
    {
        // For callers that have no use for the dirty flag; only the returned value reaches them.
        bool dirty = false;
        return SceneMaterials.SetShadowType(material, value, ref dirty);
    }

    public static bool SetShadowType(Material? material, int value, ref bool dirty) => SceneMaterials.SetShadowType(material, value, ref dirty);

    public static bool SetPlanarReflectionType(Material? material, int value)
    {
        bool dirty = false;
        return SceneMaterials.SetPlanarReflectionType(material, value, ref dirty);
    }

    public static bool SetPlanarReflectionType(Material? material, int value, ref bool dirty) =>
        SceneMaterials.SetPlanarReflectionType(material, value, ref dirty);

    static int Switch(string operation, MaterialDynamicBinding[]? bindings, bool flag, MaterialTransfer? transfer)
    {
        int switched = ActiveMaterialDynamicBindings(bindings, flag, transfer);
        // Logged only if a slot was switched, so that repeated calls without effect do not fill
        // the log.
        if (switched > 0) ULogFile.Shared.instance.Log("{0}( {1} ) -> {2}", operation, flag, switched);
        return switched;
    }

    static int SwitchBack(string operation, MaterialDynamicBinding[]? bindings, bool flag, MaterialTransfer? transfer)
    {
        int switched = ActiveMaterialDynamicBindings(bindings, flag, transfer);
        if (switched > 0) ULogFile.Shared.instance.Log("{0}() -> {1}", operation, switched);
        return switched;
    }

    // A scene that several callers have hidden is shown again by the last of them.

    public void ToggleAllRenderers_On() => EnableAllRenderers(true);
    public void ToggleAllRenderers_Off() => EnableAllRenderers(false);

    /// <summary>
    /// A scene without a counter group, or whose group lacks this counter, counts as shown.
    /// </summary>
    public bool IsHidden() => TryGetComponent(out GOU_CounterGroup? counters) && counters.TryGet(HideCounter, out int hiders) && hiders > 0;

    public void EnableAllRenderers(bool enable)
    {
        try
        {
            var counters = EngineUtils.RequireComponent<GOU_CounterGroup>(gameObject)!;
            // Read before the counter moves, because after the last release it can no longer be
            // told whether anyone had hidden the scene.
            bool wasHidden = IsHidden();
            if (!enable)
            {
                // With two callers the counter goes 1, 2 on hiding and 1, 0 on release: Hide runs
                // at the first 1 and Show at the 0. A second Hide would record the renderers as
                // already off.
                if (counters.AddCounter(HideCounter) == 1) Hide();
            }
            else if (counters.ReleaseCounter(HideCounter, true) == 0) Show(isWhole: !wasHidden);
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
        }
    }

    void Hide()
    {
        // Has to come before the renderers are turned off, since Show later reads their earlier
        // state from these infos.
        CollectAllRenderers();
        Enable(m_allDynamicRendererInfos, isShown: false);
        Enable(m_allStaticRendererInfos, isShown: false);
        if (m_staticRenderersRoot == null) return;
        // Its own switch is recorded, not whether its parents are active, because SetActive
        // changes just that.
        m_wasStaticPartShown = m_staticRenderersRoot.activeSelf;
        m_staticRenderersRoot.SetActive(false);
    }

    /// <param name="isWhole">Nobody had hidden the scene: then all of it is shown. Else what was off before stays so.</param>
    void Show(bool isWhole)
    {
        // Lists left by an earlier hiding may be out of date here. After a real hiding they are
        // kept, because they hold the state to return to.
        if (isWhole) CollectAllRenderers();
        Enable(m_allDynamicRendererInfos, isShown: true, isWhole);
        Enable(m_allStaticRendererInfos, isShown: true, isWhole);
        if (m_staticRenderersRoot != null) m_staticRenderersRoot.SetActive(isWhole || m_wasStaticPartShown);
    }

    static void Enable(List<RendererInfo>? infos, bool isShown, bool isWhole = false)
    {
        foreach (RendererInfo info in infos ?? [])
        {
            // Hiding gives false for all. On return, a renderer recorded as off stays off, unless
            // isWhole is set, which turns on every one in the list. Renderers destroyed in between
            // are passed over.
            if (info.renderer != null) info.renderer.enabled = isShown && (isWhole || info.enabled);
        }
    }

    /// <summary>Each time: the scene may have got others since it was hidden last.</summary>
    void CollectAllRenderers()
    {
        (m_staticRenderersRoot, m_allDynamicRendererInfos) = (null, []);
        m_staticObjectsRoot = EngineUtils.GetComponentInChildren<LightmapSavedData>(transform, 2);
        if (m_staticObjectsRoot == null)
        {
            Collect(transform, m_allDynamicRendererInfos);
            return;
        }
        Transform fixedPart = m_staticObjectsRoot.transform;
        // The reset to null above matters here: if the static part has gone, the old root must not
        // be switched in its place.
        if (fixedPart.Find(StaticPart) is { } found && found != null) m_staticRenderersRoot = found.gameObject;
        for (int i = 0; i < transform.childCount; i++)
        {
            Transform child = transform.GetChild(i);
            // The fixed part is left out, since its renderers are handled by the static root or
            // the static list; collected here too, they would be switched twice.
            if (child != fixedPart) Collect(child, m_allDynamicRendererInfos);
        }
        m_allStaticRendererInfos = [];
        if (m_staticRenderersRoot == null) Collect(fixedPart, m_allStaticRendererInfos);
    }

    static void Collect(Transform root, List<RendererInfo> infos)
    {
        using var renderers = GlobalBuffer<Renderer>.Get();
        // Only renderers on active objects are taken, so the others keep their state through
        // hiding and showing.
        root.GetComponentsInChildren(false, renderers);
        foreach (Renderer renderer in renderers)
        {
            var info = new RendererInfo();
            info.Init(renderer);
            infos.Add(info);
        }
    }

    // Fills the tables of a scene that was not prepared by a tool.

    /// <summary>
    /// Receivers of shadows get one material with and one without shadows, shared by all slots with the same material. Where that also mirrors, its
    /// values are changed instead. Renderers with the occluder tag can turn transparent.
    /// </summary>
    void FindBindings()
    {
        // Marks the tables as filled, even when the search below finds nothing to put into them.
        m_version = Version;
        List<MaterialDynamicBinding> receivers = [], mirrors = [], occluders = [];
        Dictionary<Material, (Material Without, Material With)> copies = [];
        Dictionary<Material, Material> clear = [];
        // Inactive objects are included, because they may be shown later and must then have their
        // bindings.
        foreach (Renderer renderer in GetComponentsInChildren<Renderer>(true))
        {
            // The shared materials are read, not copies for each renderer, so that the same
            // material in several slots is the same key in both dictionaries.
            Material?[] slots = renderer.sharedMaterials;
            for (int i = 0; i < slots.Length; i++)
            {
                // An empty slot gets no binding, but i still counts it, so matIndex stays the
                // renderer's true slot number.
                if (slots[i] is not { } material || material == null) continue;
                bool isMirror = material.HasProperty(SceneMaterials.PlaneReflection) && material.GetFloat(SceneMaterials.PlaneReflection) > 0;
                var slot =
                    new MaterialDynamicBinding { renderer = renderer, matIndex = i, srcMaterial = material, dstMaterial = material, overlapped = isMirror };
                if (isMirror) mirrors.Add(slot);
                if (renderer.CompareTag(OccluderTag) && material.HasProperty(SceneMaterials.SourceBlend))
                {
                    // One transparent material is made for each source material and reused by all
                    // occluder slots that have it.
                    if (!clear.TryGetValue(material, out Material? seeThrough)) clear[material] = seeThrough = SceneMaterials.MakeSeeThrough(material);
                    occluders.Add(slot with { dstMaterial = seeThrough });
                }
                // Only shadow type 2 makes a receiver. Mirrors and occluders have been added by
                // now, so continue loses nothing of them.
                if (!material.HasProperty(SceneMaterials.ShadowType) || material.GetFloat(SceneMaterials.ShadowType) != 2) continue;
                if (!isMirror)
                {
                    // Four slots that share two receiving materials give two pairs, so four
                    // copies. The copy with type 0 becomes srcMaterial and the one with type 2
                    // dstMaterial, which fits a flag of true for shadows on.
                    if (!copies.TryGetValue(material, out var pair)) copies[material] = pair = (Copy(material, 0), Copy(material, 2));
                    (slot.srcMaterial, slot.dstMaterial) = pair;
                }
                receivers.Add(slot);
            }
        }
        (m_shadowReceivers, m_planarReflectionRenderers, m_graphicOccluders) = ([.. receivers], [.. mirrors], [.. occluders]);
        // Lists every copy and transparent material made above, so that OnDestroy can free them;
        // the scene's own materials are not in it.
        _ownMaterials = [.. copies.Values.SelectMany(static pair => new[] { pair.Without, pair.With }), .. clear.Values];
    }

    static Material Copy(Material receiver, int shadowType)
    {
        // The shadow type is set on the copy, so the scene's material stays as it is for whatever
        // else uses it.
        var copy = new Material(receiver) { name = receiver.name };
        SetShadowType(copy, shadowType);
        return copy;
    }
}
