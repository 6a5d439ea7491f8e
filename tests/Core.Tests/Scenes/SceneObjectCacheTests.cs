/*
 * Tests what a scene does to its renderers and its light. SceneObjectCache swaps materials for
 * shadows, reflections and occluders, and hides and shows the whole scene; LightmapSavedData and
 * RenderSettingsSavedData bring baked light back. Components are often added to an inactive object
 * and start when it is activated, so the scene must be complete by then. Lightmaps are global, and
 * the tests that change them put the earlier list back.
 */
using System;
using System.Linq;
using System.Reflection;
using Engine;
using Morvek.Gfx;
using ZUVovadar;

namespace Morvek.Tests.Scenes;

public sealed class SceneObjectCacheTests : IDisposable
{
    readonly TestObjects _objects = new();
    /// <summary>
    /// The property defaults are the starting point of the tests: every material receives shadows,
    /// since _ShadowType is 2, and none reflects until _PlaneReflection is set.
    /// </summary>
    readonly Shader _shader = new(ShaderParser.Parse("""
        @shader Test/Ground
        @property _ShadowType float 2
        @property _PlaneReflection float 0
        @property _RefIntensity float 0
        @property _SrcBlend float 1
        @property _DstBlend float 0
        @property _ZWrite float 1
        @property _Color color 1 1 1 1
        @property _BumpMap texture normal
        @pass
        @vertex
        void main() { gl_Position = vec4(0); }
        @fragment
        void main() { fragColor = vec4(1); }
        """, "ground.shader", static _ => null));

    public void Dispose() => _objects.Dispose();

    [Fact]
    public void A_scene_without_tables_finds_its_own_and_shares_the_materials_it_makes()
    {
        Material ground = new(_shader), water = new(_shader);
        water.SetFloat("_PlaneReflection", 2);
        water.SetFloat("_RefIntensity", 0.7f);
        GameObject root = _objects.Add("SceneRoot");
        // The cache must find all renderers when it starts, so the root stays inactive until they
        // and the cache are in place.
        root.SetActive(false);
        MeshRenderer a = AddRenderer(root, ground), b = AddRenderer(root, ground, ground), pond = AddRenderer(root, water);
        var cache = root.AddComponent<SceneObjectCache>()!;
        root.SetActive(true);
        Assert.Same(cache, SceneObjectCache.firstSharedInstance);

        // The result counts material slots and not materials: one for a, two for b and one for the
        // pond make 4.
        Assert.Equal(4, cache.ActiveShadowReceivers(false));
        Assert.Equal((0f, false), Shadow(a.sharedMaterial!));
        // Both slots used the same ground material, so they must also share the one replacement
        // made for it.
        Assert.Same(a.sharedMaterial, b.sharedMaterials[1]);
        Assert.Equal(4, cache.ActiveShadowReceivers(true));
        Assert.Equal((2f, true), Shadow(b.sharedMaterials[1]!));
        // The source material keeps its values and has no keyword; only the replacement was
        // changed.
        Assert.Equal((2f, false), Shadow(ground));

        // Only the water has _PlaneReflection set, so a single slot is counted.
        Assert.Equal(1, cache.ActivePlanarReflectors(false));
        Material own = pond.sharedMaterial!;
        Assert.Equal((0f, false), (own.GetFloat("_PlaneReflection"), own.IsKeywordEnabled("_USE_PLANAR_REFLECTION")));
        // The texture is set on the source after its replacement was made. Switching reflections
        // on has to carry it over, along with the values 2 and 0.7, and the keyword for bumpy
        // reflection depends on it.
        water.SetTexture("_BumpMap", Texture2D.black);
        Assert.Equal(1, cache.ActivePlanarReflectors(true));
        Assert.Equal((2f, 0.7f, true), (own.GetFloat("_PlaneReflection"), own.GetFloat("_RefIntensity"), own.IsKeywordEnabled("_PLANEREFLECTION_BUMPY")));
        Assert.Same(Texture2D.black, own.GetTexture("_BumpMap"));

        EngineObject.DestroyImmediate(root);
        Assert.Empty(SceneObjectCache.sharedInstances);
    }

    /// <summary>It used to come back without them.</summary>
    [Fact]
    public void What_was_clear_for_a_while_has_its_shadows_again_and_stays_clear_when_they_change()
    {
        GameObject root = _objects.Add("SceneRoot");
        root.SetActive(false);
        MeshRenderer reeds = AddRenderer(root, new Material(_shader));
        // The tag is what makes the reeds an occluder, so shadows and occlusion now compete for
        // the same material slot.
        reeds.gameObject.tag = "GraphicOccluder";
        var cache = root.AddComponent<SceneObjectCache>()!;
        root.SetActive(true);
        cache.ActiveShadowReceivers(true);
        Material shadowed = reeds.sharedMaterial!;
        cache.ActiveGraphicOccluders(true);
        Material clear = reeds.sharedMaterial!;
        cache.ActiveGraphicOccluders(false);
        Assert.Equal((shadowed, (2f, true)), (reeds.sharedMaterial!, Shadow(shadowed)));

        cache.ActiveGraphicOccluders(true);
        // The shadow change must not push out the clear material that is showing, but it must be
        // remembered: once the occluders are off, the reeds appear without shadows.
        cache.ActiveShadowReceivers(false);
        Assert.Same(clear, reeds.sharedMaterial);
        cache.ActiveGraphicOccluders(false);
        Assert.Equal((0f, false), Shadow(reeds.sharedMaterial!));
    }

    [Fact]
    public void A_slot_that_is_not_there_is_skipped_and_one_of_several_is_replaced_alone()
    {
        Material first = new(_shader), second = new(_shader), other = new(_shader);
        MeshRenderer renderer = AddRenderer(_objects.Add(), first, second);
        // The renderer has two slots, so index 3 does not exist, and the last binding has no
        // renderer. Both are passed over, and only the second one counts, which gives 1.
        SceneObjectCache.MaterialDynamicBinding[] bindings =
        [
            new() { renderer = renderer, matIndex = 3, srcMaterial = first, dstMaterial = other },
            new() { renderer = renderer, matIndex = 1, srcMaterial = second, dstMaterial = other },
            new() { matIndex = 0, srcMaterial = first, dstMaterial = other },
        ];
        Assert.Equal(1, SceneObjectCache.ActiveMaterialDynamicBindings(bindings, true, null));
        Assert.Equal([first, other], renderer.sharedMaterials);
        // With false the source material goes back into its slot, so the same list serves both
        // directions.
        Assert.Equal(1, SceneObjectCache.ActiveMaterialDynamicBindings(bindings, false, null));
        Assert.Equal([first, second], renderer.sharedMaterials);
    }

    [Fact]
    public void A_scene_is_shown_when_all_who_hid_it_have_shown_it()
    {
        GameObject root = _objects.Add("SceneRoot"), fixedPart = new("fixed"), joined = new("[static]");
        fixedPart.transform.SetParent(root.transform);
        joined.transform.SetParent(fixedPart.transform);
        fixedPart.AddComponent<LightmapSavedData>();
        // The two renderers are hidden in different ways: the moving one through its enabled flag,
        // the still one by switching off the whole "[static]" object, which leaves its own flag
        // true.
        MeshRenderer moving = AddRenderer(root), still = AddRenderer(joined);
        var cache = root.AddComponent<SceneObjectCache>()!;
        cache.EnableAllRenderers(false);
        cache.EnableAllRenderers(false);
        // Hiding is counted: after two calls to hide, one call to show leaves everything hidden,
        // and only the second brings it back.
        cache.EnableAllRenderers(true);
        Assert.Equal((true, false, false, true), (cache.IsHidden(), moving.enabled, joined.activeSelf, still.enabled));
        cache.EnableAllRenderers(true);
        Assert.Equal((false, true, true), (cache.IsHidden(), moving.enabled, joined.activeSelf));
    }

    [Fact]
    public void A_scene_comes_back_as_it_was_before_it_was_hidden_each_time()
    {
        GameObject root = _objects.Add("SceneRoot");
        MeshRenderer tree = AddRenderer(root), broken = AddRenderer(root);
        // Switched off before the scene is hidden, this renderer must not be switched on by
        // showing the scene.
        broken.enabled = false;
        var cache = root.AddComponent<SceneObjectCache>()!;
        cache.EnableAllRenderers(false);
        cache.EnableAllRenderers(true);
        Assert.Equal((true, false), (tree.enabled, broken.enabled));
        MeshRenderer later = AddRenderer(root);
        // Between two rounds of hiding one renderer is added and another switched off. The second
        // round has to note the states afresh, or the tree would come back on.
        tree.enabled = false;
        cache.EnableAllRenderers(false);
        Assert.False(later.enabled);
        cache.EnableAllRenderers(true);
        Assert.Equal((false, false, true), (tree.enabled, broken.enabled, later.enabled));
    }

    [Fact]
    public void A_part_that_comes_later_leaves_the_others_their_lightmaps()
    {
        LightmapData[] before = LightmapSettings.lightmaps;
        (MeshRenderer house, GameObject street) = AddBaked(Texture2D.white, Texture2D.black);
        (MeshRenderer barn, GameObject field) = AddBaked(Texture2D.black);
        // The street fills slots 0 and 1, so the barn's own index 0 becomes 2 and the list has
        // three entries.
        Assert.Equal((0, 2, 3), (house.lightmapIndex, barn.lightmapIndex, LightmapSettings.lightmaps.Length));
        EngineObject.DestroyImmediate(street);
        (MeshRenderer shed, _) = AddBaked(Texture2D.white);
        // The street's slots are free again, and the shed's single map takes slot 0. The list
        // keeps its length, because the barn still points at slot 2.
        Assert.Equal((0, Texture2D.white, 3), (shed.lightmapIndex, LightmapSettings.lightmaps[0].color, LightmapSettings.lightmaps.Length));
        EngineObject.DestroyImmediate(field);
        LightmapSettings.lightmaps = before;
    }

    (MeshRenderer, GameObject) AddBaked(params Texture2D[] lightmaps)
    {
        GameObject owner = _objects.Add();
        // Activating the object is what loads the maps, so the fields are filled while it is
        // inactive. The renderer's saved index is left at 0, so the index it ends up with is the
        // first slot the part was given.
        owner.SetActive(false);
        MeshRenderer renderer = AddRenderer(owner);
        var saved = owner.AddComponent<LightmapSavedData>()!;
        (saved.valid, saved.m_RendererInfo, saved.m_Lightmaps) = (true, [new() { renderer = renderer }], [.. lightmaps]);
        owner.SetActive(true);
        return (renderer, owner);
    }

    /// <summary>A scene that named only its fog used to be black, and without fog.</summary>
    [Fact]
    public void What_a_scene_does_not_say_about_its_light_is_as_in_a_new_one()
    {
        var saved = _objects.Add<RenderSettingsSavedData>();
        saved.valid = true;
        saved.Load();
        _objects.Add<GOU_AmbientLight>();
        AmbientMode before = RenderSettings.ambientMode;
        // The mode is changed under the running ambient light, and a step lets it react to each.
        // The last round returns to the first mode, so whatever still differs afterwards was
        // written by the components.
        foreach (AmbientMode mode in (AmbientMode[])[AmbientMode.Flat, AmbientMode.Trilight, before])
        {
            RenderSettings.ambientMode = mode;
            _objects.Host.Step(0.02);
        }
        Assert.Equal(Tell(new SceneLighting()), Tell(SceneManager.Active.Lighting));

        // Turns every instance field except the lightmaps into "name: value", so that a failed
        // comparison names the setting that differs.
        static string[] Tell(SceneLighting lighting) =>
        [
            .. typeof(SceneLighting).GetFields(BindingFlags.Instance | BindingFlags.NonPublic)
                .Where(static field => field.Name != nameof(SceneLighting.Lightmaps)).Select(field => $"{field.Name}: {field.GetValue(lighting)}"),
        ];
    }

    [Fact]
    public void Lightmaps_are_applied_whole_or_not_at_all()
    {
        LightmapData[] before = LightmapSettings.lightmaps;
        GameObject owner = _objects.Add();
        owner.SetActive(false);
        MeshRenderer renderer = AddRenderer(_objects.Add());
        var saved = owner.AddComponent<LightmapSavedData>()!;
        saved.valid = true;
        // The second entry has no renderer and must be passed over without an error.
        saved.m_RendererInfo = [new() { renderer = renderer, lightmapIndex = 2, lightmapOffsetScale = new Vector4(0.5f, 0.5f, 0, 0) }, default];
        saved.m_Lightmaps = [Texture2D.white, null, Texture2D.white];
        saved.m_ShadowMasks = [Texture2D.white, Texture2D.white];
        saved.Load();
        // One map is missing, so the global list is left alone as a whole, although the renderer
        // has already received its saved index of 2.
        Assert.Equal((2, before.Length), (renderer.lightmapIndex, LightmapSettings.lightmaps.Length));
        saved.m_Lightmaps[1] = Texture2D.black;
        owner.SetActive(true);
        // There are two shadow masks for three maps, so the third map goes in without one.
        Assert.Equal([true, true, false], LightmapSettings.lightmaps.Select(static map => map.shadowMask != null));
        LightmapSettings.lightmaps = before;
        // The data has been loaded already, so another Load does not add its maps a second time.
        saved.Load();
        Assert.Equal(before.Length, LightmapSettings.lightmaps.Length);
    }

    /// <summary>
    /// Reads the value and the keyword together, because the shadow switch has to change both.
    /// </summary>
    static (float, bool) Shadow(Material material) => (material.GetFloat("_ShadowType"), material.IsKeywordEnabled("USE_PROJECTOR_SHADOW"));

    /// <summary>
    /// Each renderer gets a child object of its own, which wakes together with its parent. Without
    /// materials it has no slots to replace, which is enough for the tests of hiding and lightmaps.
    /// </summary>
    static MeshRenderer AddRenderer(GameObject parent, params Material[] materials)
    {
        var child = new GameObject("part");
        child.transform.SetParent(parent.transform);
        var renderer = child.AddComponent<MeshRenderer>()!;
        renderer.sharedMaterials = materials;
        return renderer;
    }
}
