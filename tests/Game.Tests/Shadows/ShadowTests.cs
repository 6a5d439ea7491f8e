/*
 * Tests both kinds of shadow: real ones, drawn by the ShadowRenderer's camera, and simple round
 * ones, which FS_ShadowManager gathers into meshes. Each test starts with a main camera, a ground
 * collider and a sun, adds models through MakeModel, changes a quality and often steps the host so
 * that a frame is drawn. The ShadowCaster picks the kind from its own quality and the static
 * global one, and ModelInfoCache carries the result as m_castShadows. Because renderer, manager
 * and global quality are shared, Dispose destroys or restores them.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using Engine;
using Morvek.Core;
using Morvek.Gfx;
using ZUVovadar;

namespace Game.Tests.Shadows;

public sealed class ShadowTests : IDisposable
{
    readonly HeadlessHost _host = TestHost.Get();
    readonly List<GameObject> _made = [];
    /// <summary>
    /// The global quality is static, so the value found at the start is kept here and set again in
    /// Dispose.
    /// </summary>
    readonly ShadowQuality _quality = ShadowCaster.globalQuality;

    public ShadowTests()
    {
        GlobalAssetCache.Create();
        Camera camera = Make("eye").AddComponent<Camera>();
        camera.gameObject.tag = "MainCamera";
        camera.transform.position = new Vector3(0, 3, -10);
        Make("ground").AddComponent<BoxCollider>().size = new Vector3(20, 0.0001f, 20);
        // Refers to the ground made one line above, since Make appends to the list. The layer has
        // to be set before the next Make call.
        _made[^1].layer = LayerUtils.Ground;
        Light sun = Make("sun").AddComponent<Light>();
        sun.type = LightType.Directional;
        // This sun stands 30 degrees above the horizon. The renderer's direction is expected at
        // (0.5, -0.8660, 0), which is 60 degrees: the heading is kept but the shadow falls more
        // steeply than the light.
        sun.transform.forward = new Vector3(0.8660f, -0.5f, 0);
        _host.Step(0.02);
    }

    public void Dispose()
    {
        // The list may hold objects that are already gone, destroyed by a test or together with
        // their parent. The models go before the quality is restored, so no caster is left to
        // react to that change.
        _made.ForEach(static made => EngineObject.DestroyImmediate(made));
        ShadowCaster.globalQuality = _quality;
        ShadowRenderer.Destroy();
        FS_ShadowManager.Destroy();
    }

    [Fact]
    public void The_shadow_camera_sits_behind_the_casters_and_sees_just_them()
    {
        ShadowCaster caster = MakeModel(Vector3.zero, new Vector3(2, 4, 2));
        caster.quality = ShadowQuality.High;
        Assert.Equal(ShadowType.RealTime, caster.type);
        _host.Step(0.02);
        ShadowRenderer renderer = ShadowRenderer.sharedInstance!;
        Camera camera = renderer.GetComponent<Camera>()!;
        Near(new Vector3(0.5f, -0.8660f, 0), renderer.transform.forward);
        // The camera lies 2.5736 units back from the model's centre along its own direction (0.5 *
        // 2.5736 = 1.2868). The cube's half sizes are 1, 2 and 1, so it reaches 1 * 0.5 + 2 *
        // 0.8660 = 2.232 towards the camera and lies wholly in front of it.
        Near(new Vector3(-1.2868f, 2.2288f, 0), camera.transform.position);
        Assert.Equal((5f, 0.6463f), (camera.orthographicSize, MathF.Round(camera.aspect, 4)));
        // A size of 300 is not taken as it is: it becomes 512, although 256 is nearer.
        renderer.SetShadowResolution(300);
        Assert.Equal(512, renderer.GetShadowResolution());
    }

    [Fact]
    public void Only_casters_are_drawn_and_without_any_nothing_is()
    {
        ShadowCaster caster = MakeModel(Vector3.zero, Vector3.one), other = MakeModel(Vector3.one, Vector3.one);
        (caster.quality, other.quality) = (ShadowQuality.High, ShadowQuality.None);
        Camera view = ShadowRenderer.sharedInstance!.GetComponent<Camera>()!;
        List<(int, int)> drawn = [];
        // The callback runs for every camera, so it filters for the shadow camera and notes the
        // layers as they are at that moment.
        Action<Camera> look = camera =>
        {
            if (camera == view) drawn.Add((caster.gameObject.layer, other.gameObject.layer));
        };
        Camera.onPreCull += look;
        _host.Step(0.02);
        // While the shadow camera culls, the model without a shadow stands on layer 0 and the
        // caster on Unit. Afterwards the other model must be back on Unit, or the rest of the game
        // would find it on the wrong layer.
        Assert.Equal([(LayerUtils.Unit, 0)], drawn);
        Assert.Equal(LayerUtils.Unit, other.gameObject.layer);

        // The tag on the material takes the last caster out. The camera then does not render at
        // all, so the list keeps its single entry from the first frame.
        MaterialInfoCache.sharedInstance!.SetOverrideTag(caster.GetComponent<Renderer>()!.sharedMaterial, "CastShadow", "No");
        _host.Step(0.02);
        Camera.onPreCull -= look;
        Assert.Single(drawn);
    }

    /// <summary>
    /// The caster is added before the ModelInfoCache here, the reverse of MakeModel, so the two get
    /// the pool messages in the other order. The flag must come out right all the same.
    /// </summary>
    [Fact]
    public void A_model_out_of_its_pool_casts_whoever_hears_of_it_first()
    {
        GameObject model = Make("pooled");
        var caster = model.AddComponent<ShadowCaster>();
        var info = model.AddComponent<ModelInfoCache>();
        caster.quality = ShadowQuality.High;
        model.Broadcast("OnSpawned");
        Assert.True(info.m_castShadows);
        caster.fsGirth = 3;
        model.Broadcast("OnDespawned");
        // A second spawn must find the defaults again: quality Low, girth 0.75 and no cast flag,
        // with nothing left of the High and the 3 from the first use.
        model.Broadcast("OnSpawned");
        Assert.Equal((ShadowQuality.Low, 0.75f, false), (caster.quality, caster.fsGirth, info.m_castShadows));
    }

    [Fact]
    public void A_wish_for_a_shadow_goes_with_the_one_who_had_it()
    {
        ShadowCaster caster = MakeModel(Vector3.zero, Vector3.one);
        caster.Broadcast("OnSpawned");
        (caster.quality, caster.fsGirth) = (ShadowQuality.High, 5);
        // Quality and girth were set after the spawn, so they belong to this user of the model and
        // return to their defaults when it goes back to the pool.
        caster.Broadcast("OnDespawned");
        Assert.Equal((ShadowQuality.Low, 0.75f, ShadowType.Simple), (caster.quality, caster.fsGirth, caster.type));
    }

    /// <summary>The template has none.</summary>
    [Fact]
    public void A_shadow_that_the_game_gives_a_pooled_model_goes_with_its_user()
    {
        GameObject model = Make("pooled");
        model.AddComponent<ModelInfoCache>();
        model.Broadcast("OnSpawned");
        PlumeGame.Shadows.Cast(model, 2);
        Assert.Equal((ShadowQuality.Better, 2f), (model.GetComponent<ShadowCaster>()!.quality, model.GetComponent<ShadowCaster>()!.fsGirth));
        // The caster was added while the model was in use, so despawning removes it and its round
        // shadow altogether. A caster that was there before the spawn stays and is only reset, as
        // the tests above show.
        model.Broadcast("OnDespawned");
        Assert.Equal((null, null), (model.GetComponent<ShadowCaster>(), model.GetComponent<FS_ShadowSimple>()));
    }

    /// <summary>
    /// The cube has edges of 1, so at height 0.5 it stands on the ground and its shadow has an
    /// alpha of 0.39. At 0.9 its underside hangs at 0.4, which is too high: there is no geometry
    /// and the mesh is empty.
    /// </summary>
    [Theory]
    [InlineData(0.5f, 0.39f)]
    [InlineData(0.9f, null)]
    public void A_round_shadow_lies_on_the_ground_and_pales_with_the_height(float height, float? fade)
    {
        ShadowCaster caster = MakeModel(new Vector3(0, height, 0), Vector3.one);
        var shadow = caster.GetComponent<FS_ShadowSimple>()!;
        Assert.Equal(fade != null, shadow.CalculateShadowGeometry());
        _host.Step(0.02);
        Mesh mesh = FS_ShadowManager.Manager()!.GetComponentInChildren<MeshFilter>()!.sharedMesh!;
        Assert.Equal(fade != null ? 4 : 0, mesh.vertexCount);
        if (fade == null) return;
        Assert.Equal(fade.Value, shadow.color.a, 3);
        // The corners run from -x, +z round the square. Each lies 0.75 from the centre on both
        // axes, equal to the default girth, so the square is 1.5 wide.
        Assert.Equal(
            ["-0.75 0.75", "0.75 0.75", "0.75 -0.75", "-0.75 -0.75"], shadow.corners.ToArray().Select(static corner => $"{corner.x:0.##} {corner.z:0.##}"));
        // The ground's top is at 0.00005, so the shadow floats about 0.015 above it.
        Assert.Equal(0.015f, shadow.corners[0].y, 3);
    }

    [Fact]
    public void A_model_that_is_not_shown_has_no_round_shadow()
    {
        ShadowCaster caster = MakeModel(new Vector3(0, 0.5f, 0), Vector3.one);
        var shadow = caster.GetComponent<FS_ShadowSimple>()!;
        var body = caster.GetComponent<MeshRenderer>()!;
        Assert.True(shadow.CalculateShadowGeometry());
        // This is the one renderer that MakeModel lists in m_mainRenderers. Switching it off takes
        // the shadow away at the next calculation, and switching it on brings it back without
        // further calls.
        body.enabled = false;
        Assert.False(shadow.CalculateShadowGeometry());
        body.enabled = true;
        Assert.True(shadow.CalculateShadowGeometry());
    }

    /// <summary>The quality used to stay half set.</summary>
    [Fact]
    public void Models_may_come_and_go_when_real_shadows_begin()
    {
        ShadowCaster.globalQuality = ShadowQuality.Low;
        ShadowCaster first = MakeModel(Vector3.zero, Vector3.one), second = MakeModel(Vector3.one, Vector3.one), last = MakeModel(Vector3.one, Vector3.one);
        first.quality = second.quality = last.quality = ShadowQuality.Auto;
        // With the renderer off, the change to High has to switch it on, and that calls the
        // listener in the middle of the change.
        ShadowRenderer.sharedInstance!.enabled = false;
        Action<bool> listen = _ =>
        {
            // Changes the set of casters while the setting is being applied to them. The last
            // model, which comes after the destroyed one, must still be reached and become
            // RealTime.
            EngineObject.DestroyImmediate(second.gameObject);
            MakeModel(Vector3.one, Vector3.one);
        };
        ShadowRenderer.onEnabledCallback += listen;
        ShadowCaster.globalQuality = ShadowQuality.High;
        ShadowRenderer.onEnabledCallback -= listen;
        Assert.Equal((ShadowType.RealTime, 512), (last.type, ShadowRenderer.sharedInstance!.GetShadowResolution()));
    }

    [Fact]
    public void A_round_shadow_that_rests_stays_where_it_was_thrown()
    {
        var shadow = MakeModel(new Vector3(0, 0.5f, 0), Vector3.one).GetComponent<FS_ShadowSimple>()!;
        _host.Step(0.02);
        (shadow.isStatic, float before) = (true, shadow.corners[0].x);
        _host.Step(0.02);
        // A static shadow keeps its corners, so moving the model by 1 must not show until isStatic
        // is false again. Then the corner jumps to before + 1.
        shadow.transform.position += Vector3.right;
        _host.Step(0.02);
        // Also when another comes to rest.
        MakeModel(new Vector3(2, 0.5f, 0), Vector3.one).GetComponent<FS_ShadowSimple>()!.isStatic = true;
        _host.Step(0.02);
        Assert.Equal(before, shadow.corners[0].x, 4);
        // Moving and resting shadows have separate meshes. No moving one is left, hence 0, and the
        // two resting ones bring 4 vertices each, hence 8.
        Assert.Equal([0, 8], FS_ShadowManager.Manager()!.GetComponentsInChildren<MeshFilter>().Select(static filter => filter.sharedMesh!.vertexCount));
        shadow.isStatic = false;
        _host.Step(0.02);
        Assert.Equal(before + 1, shadow.corners[0].x, 4);
    }

    [Fact]
    public void What_hangs_on_a_model_casts_with_it()
    {
        ShadowCaster caster = MakeModel(Vector3.zero, Vector3.one);
        // Builds a chain: the hand hangs on the model and the lantern on the hand, so the flag has
        // to travel down two levels.
        ModelInfoCache hand = Hang(caster.GetComponent<ModelInfoCache>()!), lantern = Hang(hand);
        ShadowCaster.globalQuality = ShadowQuality.High;
        caster.SetOwner(caster.GetComponent<ModelInfoCache>(), ShadowQuality.Better, false);
        Assert.Equal((true, true), (hand.m_castShadows, lantern.m_castShadows));
        // The slot stays listed in the hand's m_subSlots but is now empty. The later change to Low
        // therefore reaches the hand only, and the lantern keeps the flag it had.
        lantern.transform.SetParent(null);
        caster.quality = ShadowQuality.Low;
        Assert.Equal((false, true), (hand.m_castShadows, lantern.m_castShadows));
    }

    [Fact]
    public void A_device_that_cannot_draw_the_casters_gets_round_shadows_and_nobody_hears_of_real_ones()
    {
        List<bool> told = [];
        Action<bool> listen = told.Add;
        ShadowRenderer.onEnabledCallback += listen;
        // Hides one shader from the lookup to imitate a device that lacks it, while other names
        // are still found.
        ShaderCache.Imp_Find = static name => name == ShadowRenderer.Shader_Projector ? null : Shader.Find(name);
        try
        {
            ShadowCaster caster = MakeModel(Vector3.zero, Vector3.one);
            caster.quality = ShadowQuality.High;
            Assert.Equal((ShadowType.Simple, false), (caster.type, ShadowRenderer.sharedInstance!.enabled));
            // The listener may hear false, but true would announce real shadows that this device
            // cannot draw.
            Assert.DoesNotContain(true, told);
        }
        finally
        {
            // The hook is static. It is taken out in a finally block so that a failed assertion
            // does not leave later tests without the shader.
            ShaderCache.Imp_Find = null;
            ShadowRenderer.onEnabledCallback -= listen;
        }
    }

    [Fact]
    public void The_ground_shows_real_shadows_as_long_as_any_model_casts_one()
    {
        ShadowCaster caster = MakeModel(Vector3.zero, Vector3.one);
        caster.quality = ShadowQuality.High;
        ShadowRenderer renderer = ShadowRenderer.sharedInstance!;
        renderer.globalReceiverEnabled = true;
        // The global setting drops to Low, but the model has High of its own, so the renderer and
        // the shader keyword must stay on.
        ShadowCaster.globalQuality = ShadowQuality.Low;
        renderer.RefreshInstancedShadowReceivers(true);
        Assert.Equal((true, true), (renderer.enabled, Shader.IsKeywordEnabled("USE_PROJECTOR_SHADOW")));
        caster.quality = ShadowQuality.Low;
        // The last real caster has gone by now, and this refresh is what the test relies on to see
        // renderer and keyword switched off.
        ShadowCaster.RefreshAll();
        Assert.Equal((false, false), (renderer.enabled, Shader.IsKeywordEnabled("USE_PROJECTOR_SHADOW")));
    }

    [Fact]
    public void Shadows_fall_along_the_sun_of_the_open_place()
    {
        PlumeGame.SceneLoader.SetupShadowRenderer();
        Near(new Vector3(0.5f, -0.8660f, 0), ShadowRenderer.sharedInstance!.transform.forward);
        GameObject sun = _made.Find(static made => made.name == "sun")!;
        // The setup marks the light it found with this tag.
        Assert.Equal("Light_Scene", sun.GetComponent<GOU_CustomTag>()!.customTag);
        // With the sun inactive, a second setup must still end with the same direction.
        sun.SetActive(false);
        PlumeGame.SceneLoader.SetupShadowRenderer();
        Near(new Vector3(0.5f, -0.8660f, 0), ShadowRenderer.sharedInstance!.transform.forward);
    }

    [Fact]
    public void The_setting_of_the_game_decides_for_models_that_leave_it_to_it()
    {
        ShadowCaster better = MakeModel(Vector3.zero, Vector3.one);
        ShadowCaster.globalQuality = ShadowQuality.Low;
        // Better follows the global setting: simple under Low, real under High. That differs from
        // High, which gives real shadows even under a global Low.
        better.quality = ShadowQuality.Better;
        Assert.Equal(ShadowType.Simple, better.type);
        ShadowCaster.globalQuality = ShadowQuality.High;
        Assert.Equal(
            (ShadowType.RealTime, true, 512),
            (better.type, better.GetComponent<ModelInfoCache>()!.m_castShadows, ShadowRenderer.sharedInstance!.GetShadowResolution()));
        // Better is not kept as a global value. Reading it back gives High, which is also what was
        // set before.
        ShadowCaster.globalQuality = ShadowQuality.Better;
        Assert.Equal(ShadowQuality.High, ShadowCaster.globalQuality);
        // This flag beats both qualities and clears the cast flag as well.
        better.forceUseSimple = true;
        Assert.Equal((ShadowType.Simple, false), (better.type, better.GetComponent<ModelInfoCache>()!.m_castShadows));
    }

    /// <summary>
    /// The cube primitive has edges of 1, so the scale equals the wanted size. The caster is added
    /// last, when layer, material and the info with its renderer list are already in place.
    /// </summary>
    ShadowCaster MakeModel(Vector3 position, Vector3 size)
    {
        GameObject model = GameObject.CreatePrimitive(PrimitiveType.Cube);
        _made.Add(model);
        model.layer = LayerUtils.Unit;
        model.transform.position = position;
        model.transform.localScale = size;
        var renderer = model.GetComponent<MeshRenderer>()!;
        renderer.sharedMaterial = new Material(ShaderCache.Find("Fernhollow/Plume/Standard"));
        var info = new RendererInfo();
        info.Init(renderer);
        model.AddComponent<ModelInfoCache>().m_mainRenderers = [info];
        return model.AddComponent<ShadowCaster>();
    }

    /// <summary>
    /// Replaces the whole slot list of the model it hangs on, so a second part hung on the same
    /// model would push the first one out of the list.
    /// </summary>
    ModelInfoCache Hang(ModelInfoCache on)
    {
        Transform slot = Make("slot").transform;
        slot.SetParent(on.transform, false);
        on.m_subSlots = [slot];
        var model = Make("part").AddComponent<ModelInfoCache>();
        model.transform.SetParent(slot, false);
        return model;
    }

    GameObject Make(string name)
    {
        _made.Add(new GameObject(name));
        return _made[^1];
    }

    /// <summary>
    /// Allows a distance of 0.001 because the expected vectors are written with four decimals.
    /// </summary>
    static void Near(Vector3 expected, Vector3 actual) => Assert.True((expected - actual).magnitude < 0.001f, $"{actual} in place of {expected}");
}
