/*
 * Checks that a renderer shows the right materials while GOU_MaterialCache makes instances for its
 * slots, a switcher replaces them, and pooling, copying or effects come in between. A test starts
 * from one renderer with wood in slot 0 and bark in slot 1, which the constructor has bound to the
 * cache. Where waking matters, the test calls Appear itself, after the fields are set. What a slot
 * shows is either a source material or an instance, and the tests tell the two apart by reference
 * and by name.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Gfx.MatFX;
using Morvek.Pylonix.Gfx;
using Morvek.Pylonix.Gfx.MatFX;
using ZUVovadar;
using Binding = ZUVovadar.GOU_MaterialCache.MaterialBinding;
using Pair = ZUVovadar.GOU_MaterialCache.MaterialPair;

namespace PlumeGame.Tests.Kit;

public sealed class MaterialTests : IDisposable
{
    static readonly Shader s_shader = Shader.Find("Sprites/Default") ?? Shader.Find("Unlit/Color")!;

    readonly SceneParts _scene = new();
    readonly Material _wood = New("wood"), _bark = New("bark"), _ice = New("ice");
    readonly MeshRenderer _renderer;
    readonly GOU_MaterialCache _cache;
    readonly List<string> _told = [];

    public MaterialTests()
    {
        _renderer = _scene.Object.AddComponent<MeshRenderer>();
        _renderer.sharedMaterials = [_wood, _bark];
        // Slot 0 stands in first and the others in extras, so count is 2 with a single extra.
        var slots = new GOU_MaterialCache.MaterialGroup { count = 2, first = new Pair(0, true, _wood, null), extras = [new Pair(1, true, _bark, null)] };
        _cache = _scene.Add<GOU_MaterialCache>(("m_materialBindings", new List<Binding> { new() { renderer = _renderer, materials = slots } }));
        _cache.onRendererMaterialChanged += (_, _, now, slot) => _told.Add($"{slot}:{now?.name}");
    }

    public void Dispose()
    {
        _scene.Dispose();
        foreach (Material made in (Material[])[_wood, _bark, _ice]) EngineObject.DestroyImmediate(made);
    }

    static Material New(string name) => new(s_shader) { name = name };

    Material?[] Shown => _renderer.sharedMaterials;

    GOU_MaterialSwitcher SwitcherTo(Material? material, int slot) => _scene.Add<GOU_MaterialSwitcher>(
        ("m_materialCache", _cache),
        ("m_switchGroups", new List<GOU_MaterialSwitcher.SwitchGroup>
        {
            new() { name = "Frozen", values = [new() { renderer = _renderer, material = material, index = slot }] },
        }));

    [Fact]
    public void Instances_come_and_go_and_each_change_is_told()
    {
        Material first = _cache.GetMaterialInstance(_renderer, true, 0)!;
        _cache.CloneAllSourceMaterials();
        // Cloning all materials replaces the instance made before and destroys it. The engine's ==
        // then calls it null, though the reference is not.
        Assert.True(first == null);
        Assert.All(Shown, shown => Assert.DoesNotContain(shown, (Material?[])[_wood, _bark]));
        Assert.False(_cache.AssignNewSourceMaterialAsset(_ice, _renderer, 0, -1));

        _told.Clear();
        _cache.UnloadAll(false);
        Assert.Equal([_wood, _bark], Shown);
        Assert.Equal(["0:wood"], _told);
        Assert.Null(_cache.GetMaterialInstance(1, true, 0));
    }

    [Theory]
    [InlineData(false), InlineData(true)]
    public void A_slot_that_is_switched_keeps_its_instance_or_its_lack_of_one(bool withInstance)
    {
        // The other slot's instance must not be in the way.
        Material other = _cache.GetMaterialInstance(_renderer, true, 1)!;
        if (withInstance) _cache.GetMaterialInstance(_renderer, true, 0);
        GOU_MaterialSwitcher switcher = SwitcherTo(_ice, 0);
        // An unknown group gives 0. The name "frozen" finds the group "Frozen", so case does not
        // matter, and its one slot gives 1.
        Assert.Equal((0, 1), (switcher.DoMaterialSwitch("none"), switcher.DoMaterialSwitch("frozen")));
        // With an instance, the slot wears an instance of ice, which has the same name but is not
        // the source. Without one it wears the source itself.
        Assert.Equal(("ice", !withInstance), (Shown[0]!.name, Shown[0] == _ice));
        Assert.Equal(other, Shown[1]);

        // The second Revert finds nothing left to undo.
        Assert.Equal((1, 0), (switcher.Revert(), switcher.Revert()));
        Assert.Equal(("wood", !withInstance), (Shown[0]!.name, Shown[0] == _wood));
    }

    [Theory]
    [InlineData("", "wood"), InlineData("Frozen", "ice")]
    public void The_next_user_of_a_pooled_model_wears_none_of_what_the_last_one_put_on(string standard, string expected)
    {
        GOU_MaterialSwitcher switcher = SwitcherTo(_ice, 0);
        // Set before Appear, because the switch on waking needs both by then.
        SceneParts.Set(switcher, "m_defaultGroup", standard);
        SceneParts.Set(switcher, "m_switchOnAwake", true);
        _scene.Appear();
        switcher.DoMaterialSwitch("Frozen");
        _cache.GetMaterialInstance(_renderer, true, 1)!.name = "tinted";
        _scene.Object.Broadcast("OnDespawned");
        Assert.Equal([_wood, _bark], Shown);
        _scene.Object.Broadcast("OnSpawned");
        Assert.Equal([expected, "bark"], Array.ConvertAll(Shown, static material => material!.name));
    }

    /// <summary>It used to be left without any.</summary>
    [Fact]
    public void A_model_whose_instances_go_while_it_is_frozen_has_its_materials_afterwards()
    {
        _cache.CloneAllSourceMaterials();
        _scene.Appear();
        _scene.Add<MaterialsCache>();
        BaseMaterialFSM effects = _scene.Add<MaterialFSMProxy>().fsm;
        effects.StartColorFX(ColorFX.Frozen);
        // The instances go while the effect still covers the renderer, so Reset must not bring
        // them back but has to show the source materials.
        _cache.UnloadAll(false);
        Assert.DoesNotContain(_wood, Shown);
        effects.Reset();
        Assert.Equal([_wood, _bark], Shown);
    }

    [Theory]
    [InlineData(false), InlineData(true)]
    public void A_copy_keeps_its_materials_when_the_first_one_goes(bool wakesLater)
    {
        _cache.GetMaterialInstance(_renderer, true, 0)!.name = "tinted";
        _scene.Appear();
        if (wakesLater) _scene.Object.SetActive(false);
        // An active copy wakes at once, while the first object still has its tinted instance, and
        // keeps that look. A sleeping copy wakes after the first is gone and shows plain wood.
        GameObject copy = EngineObject.Instantiate(_scene.Object);
        // The test's own Dispose calls this again, so it has to bear a second call.
        _scene.Dispose();
        copy.SetActive(true);
        Material?[] shown = copy.GetComponent<MeshRenderer>()!.sharedMaterials;
        Assert.Equal([wakesLater ? "wood" : "tinted", "bark"], Array.ConvertAll(shown, static material => material == null ? null : material.name));
        EngineObject.DestroyImmediate(copy);
    }

    [Fact]
    public void The_renderer_has_its_materials_back_when_the_cache_goes()
    {
        SwitcherTo(_ice, 1).DoMaterialSwitch("");
        Material own = _cache.GetMaterialInstance(_renderer, true, 0)!;
        _scene.Appear();
        // The instance belongs to the cache, so it is destroyed along with it, and both slots must
        // show their sources by then.
        EngineObject.DestroyImmediate(_cache);
        Assert.Equal([_wood, _bark], Shown);
        Assert.True(own == null);
    }
}
