/*
 * Checks how ModelInfoCache limits its particle systems, restores itself between two users of a
 * pool, and finds its slots. Particle tests build a model with MakeModel, change the shared or own
 * level and density, and read the outcome as one line from Limits. Pool tests call OnSpawned,
 * alter the model as a user would, call OnDespawned and compare with the state before. The level
 * and density for all models are static, so they must be set back after each test.
 */
using System;
using System.Linq;
using Engine;
using Morvek.Core;
using Morvek.Gfx;

namespace Morvek.Tests.Models;

public sealed class ModelInfoTests : IDisposable
{
    readonly TestObjects _objects = new();

    public void Dispose()
    {
        (ModelInfoCache.globalVFXLOD, ModelInfoCache.particleDensity) = (ModelInfoCache.VFXLOD_Max, 1);
        _objects.Dispose();
    }

    [Fact]
    public void The_particles_of_models_follow_the_level_and_the_density_of_all()
    {
        ModelInfoCache model = MakeModel(limits: [10, 40, 1]);
        Assert.Equal("10 40 1", Limits(model));
        // The level is held at 1 or above, so 0 leaves just the first system on.
        ModelInfoCache.globalVFXLOD = 0;
        Assert.Equal((1, "10 - -"), (ModelInfoCache.globalVFXLOD, Limits(model)));
        ModelInfoCache.globalVFXLOD = 2;
        ModelInfoCache.particleDensity = 0.5f;
        // Half of 10 and 40 gives 5 and 20; the third system needs level 3 and stays off at 2.
        Assert.Equal("5 20 -", Limits(model));
        model.selfVFXLOD = 9;
        // The own level is cut from 9 to 3 and wins over the shared 2. Half of 1 is still shown as
        // 1, so a small limit does not vanish.
        Assert.Equal((3, "5 20 1"), (model.selfVFXLOD, Limits(model)));
        ModelInfoCache.globalVFXLOD = 1;
        Assert.Equal("5 20 1", Limits(model));
        model.selfVFXLOD = -5;
        Assert.Equal("5 - -", Limits(model));
        model.gameObject.SetActive(false);
        // The density changes while the model is inactive, so it has to be taken up when the model
        // is enabled again.
        ModelInfoCache.particleDensity = 1;
        model.gameObject.SetActive(true);
        Assert.Equal("10 - -", Limits(model));
    }

    [Fact]
    public void What_the_template_keeps_off_stays_off_also_in_copies()
    {
        // The low level comes first, so that systems 1 and 2 are off because of the level while
        // system 0 is off because of the template.
        ModelInfoCache.globalVFXLOD = 1;
        ModelInfoCache model = MakeModel(limits: [10, 40, 1], off: 0);
        Assert.Equal("- - -", Limits(model));
        // The systems have to be children of the model, or Instantiate would not copy them along
        // with it.
        foreach (ParticleSystem system in model.m_particleSystems!) system.transform.SetParent(model.transform);
        // The copy is taken while all three are off and must still know which of them the level
        // may switch on again.
        ModelInfoCache copy = EngineObject.Instantiate(model);
        ModelInfoCache.globalVFXLOD = 3;
        Assert.Equal(("- 40 1", "- 40 1"), (Limits(model), Limits(copy)));
        // The copy is not known to _objects, so it is destroyed by hand.
        EngineObject.DestroyImmediate(copy.gameObject);
    }

    /// <summary>It used to come back with all its particles, and to stay like that.</summary>
    [Fact]
    public void A_model_that_comes_out_of_its_pool_again_follows_them_too()
    {
        ModelInfoCache.particleDensity = 0.5f;
        ModelInfoCache model = MakeModel(limits: [10, 40, 1]);
        // One round through the pool, played by hand. Enabling afterwards must apply the density
        // again, and the later change of level must still reach the model.
        model.OnSpawned();
        model.OnDespawned();
        model.gameObject.SetActive(false);
        model.gameObject.SetActive(true);
        Assert.Equal("5 20 1", Limits(model));
        ModelInfoCache.globalVFXLOD = 1;
        Assert.Equal("5 - -", Limits(model));
    }

    [Fact]
    public void A_model_goes_back_to_its_pool_with_the_layers_and_colliders_that_it_came_with()
    {
        GameObject owner = _objects.Add("model");
        // The model is inactive while it is put together, so that it is first enabled with its
        // collider list in place.
        owner.SetActive(false);
        ModelInfoCache model = owner.AddComponent<ModelInfoCache>();
        var collider = new ColliderInfo();
        collider.Init(owner.AddComponent<BoxCollider>());
        model.m_allColliders = [collider];
        owner.SetActive(true);
        model.OnSpawned();
        PrefabLoader.InitCommonWithLayer(owner, 9, ModelComponent.None);
        model.OnDespawned();
        // Layer 0 and an enabled collider are what the object had before layer 9 was set.
        Assert.Equal((0, true), (owner.layer, collider.collider!.enabled));
    }

    [Fact]
    public void A_model_shows_its_next_user_what_its_template_shows()
    {
        GameObject owner = _objects.Add("model"), flash = _objects.Add("flash");
        owner.SetActive(false);
        flash.SetActive(false);
        var body = owner.AddComponent<MeshRenderer>();
        ModelInfoCache model = owner.AddComponent<ModelInfoCache>();
        var effect = _objects.Add<ParticleSystem>().GetComponent<ParticleSystemRenderer>()!;
        (model.m_particleSystems, model.m_trailRenderers) = ([effect.GetComponent<ParticleSystem>()!], [_objects.Add<TrailRenderer>()]);
        model.m_animVfxInfos = [new AnimVfxInfo { groupName = "run", animVfxs_Level0 = [flash] }];
        owner.SetActive(true);
        string before = Look();

        model.OnSpawned();
        PrefabLoader.InitCommonWithLayer(owner, 9, ModelComponent.Shadow | ModelComponent.Collider);
        model.EnableAllRenderers(false);
        model.SetModelActive(null);
        model.SetGraphicLayer(7);
        model.SetAnimVfxActive("Run", true);
        model.selfVFXLOD = 1;
        // Without this check the test would also pass if none of the calls above had changed
        // anything.
        Assert.NotEqual(before, Look());
        // A broadcast goes to the components of the object by method name, so parts added by
        // InitCommonWithLayer can hear it as well.
        owner.Broadcast("OnDespawned");
        Assert.Equal(before, Look());
        // The hiding of the last user must leave no trace that a later call could bring back.
        model.SetModelActive(null);
        Assert.True(body.enabled);

        // Puts everything that a user may change into one string, so that a single comparison
        // covers it all.
        string Look() =>
            $"{body.enabled} {effect.enabled} {effect.gameObject.layer} {model.m_trailRenderers![0].enabled} {flash.activeSelf} {model.selfVFXLOD} {owner.layer} "
            + $"{owner.GetComponent<ShadowCaster>() != null} {owner.GetComponent<FS_ShadowSimple>() != null} {owner.GetComponent<Collider>() != null}";
    }

    [Fact]
    public void What_a_part_of_a_model_switches_as_it_goes_is_for_the_next_user_as_before()
    {
        GameObject owner = _objects.Add("model"), flash = _objects.Add("flash"), glow = _objects.Add("glow");
        flash.SetActive(false);
        ModelInfoCache model = owner.AddComponent<ModelInfoCache>();
        model.m_animVfxInfos =
            [new AnimVfxInfo { groupName = "hit", animVfxs_Level0 = [flash] }, new AnimVfxInfo { groupName = "rest", animVfxs_Level0 = [glow] }];
        // Resetting the model switches flash off, which runs GlowSwitch.OnDisable in the middle of
        // the reset and turns the group "rest" off. The glow must be on again at the end all the
        // same.
        flash.AddComponent<GlowSwitch>().Model = model;
        model.OnSpawned();
        model.SetAnimVfxActive("hit", true);
        model.OnDespawned();
        Assert.Equal((false, true), (flash.activeSelf, glow.activeSelf));
    }

    sealed class GlowSwitch : Behaviour
    {
        internal ModelInfoCache? Model;

        void OnDisable() => Model?.SetAnimVfxActive("rest", false);
    }

    [Fact]
    public void Slots_and_other_points_are_found_by_name()
    {
        ModelInfoCache model = MakeModel(limits: []);
        model.m_subSlots = [.. new[] { "bone", "slot_r", "slot_r_2" }.Select(name => _objects.Add(name).transform)];
        // The right weapon's slot is "slot_r" by its full name; "slot_r_2" merely begins with it
        // and has to be asked for itself.
        Assert.Equal(["slot_r", "slot_r_2"], new[] { model.GetSlot(SlotTool.Slot.RightWeapon)!.name, model.GetSlot("slot_r_2")!.name });
        // Names are compared with their case, and a slot that the model lacks gives null.
        Assert.Equal(("bone", null, null), (model.GetSlot("bone")!.name, model.GetSlot(SlotTool.Slot.Head), model.GetSlot("Slot_r")));
        // The destroyed transform stays in the array, and the search must not hand it out.
        EngineObject.DestroyImmediate(model.m_subSlots[1].gameObject);
        Assert.Null(model.GetSlot(SlotTool.Slot.RightWeapon));
    }

    /// <summary>With a particle system for each level, from the lowest on.</summary>
    /// <param name="off">The one that the template keeps off.</param>
    ModelInfoCache MakeModel(int[] limits, int off = -1)
    {
        // The i-th limit gets level i + 1, so limits of 10, 40 and 1 belong to levels 1, 2 and 3.
        // The owner stays inactive until the arrays are filled and the chosen system is off, so
        // that the model takes that state for its template's.
        GameObject owner = _objects.Add("model");
        owner.SetActive(false);
        ModelInfoCache model = owner.AddComponent<ModelInfoCache>();
        model.m_particleSystems = Array.ConvertAll(limits, _ => _objects.Add<ParticleSystem>());
        model.m_particleSystemsInfo = [.. limits.Select(static (limit, i) => new VFXInfo_PS { index = (short)i, lod = (short)(i + 1), maxParticle = limit })];
        if (off >= 0) model.m_particleSystems[off].gameObject.SetActive(false);
        owner.SetActive(true);
        return model;
    }

    /// <summary>
    /// Gives one entry for each system in order: its particle limit, or a dash when its object is
    /// off.
    /// </summary>
    static string Limits(ModelInfoCache model) =>
        string.Join(' ', model.m_particleSystems!.Select(static system => system.gameObject.activeSelf ? $"{system.main.maxParticles}" : "-"));
}
