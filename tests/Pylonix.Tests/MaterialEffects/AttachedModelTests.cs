/*
 * Checks which effects a model passes on to a model hung in its hand, and what remains of them
 * when that one is taken off, has effects of its own or arrives late. The constructor builds a
 * hero with a state machine, and Make hangs further models in an owner's slot_r. After such a
 * change the tests call Refresh on the hero's machine, then compare materials through Shown; every
 * model starts out with the same shared material.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Core;
using Morvek.Gfx;
using Morvek.Gfx.MatFX;
using Morvek.Pylonix.Gfx;
using Morvek.Pylonix.Gfx.MatFX;

namespace Morvek.Pylonix.Tests.MaterialEffects;

/// <summary>What hangs on a model is shown with it, and belongs to others before and after.</summary>
public sealed class AttachedModelTests : IDisposable
{
    /// <summary>
    /// A slot mask that reaches a model under the first entry of m_subSlots but not the hero's own
    /// renderer; -1 has all bits set and covers both.
    /// </summary>
    const int Hand = 1 << 8;

    readonly HeadlessHost _host = TestHost.Get();
    readonly List<GameObject> _made = [];
    readonly Material _shared = ModelStage.MakeMaterial();
    readonly GameObject _hero;
    readonly BaseMaterialFSM _machine;

    public AttachedModelTests()
    {
        MaterialsCache.InstallHook();
        _hero = Make(null);
        _machine = _hero.AddComponent<MaterialFSMProxy>().fsm;
    }

    public void Dispose()
    {
        foreach (GameObject made in _made) EngineObject.DestroyImmediate(made);
        EngineObject.DestroyImmediate(_shared);
    }

    [Theory]
    [InlineData(false), InlineData(true)]
    public void A_weapon_leaves_its_owners_frost_behind(bool goesToPool)
    {
        GameObject weapon = Make(_hero);
        _machine.Refresh();
        _machine.StartColorFX(ColorFX.Frozen);
        Assert.NotEqual(_shared, Shown(weapon));
        weapon.transform.SetParent(null);
        // Either way out must be enough: the weapon hears of its own despawn, or the hero's next
        // Refresh finds it gone.
        if (goesToPool) weapon.Broadcast("OnDespawned");
        else _machine.Refresh();
        Assert.Equal(_shared, Shown(weapon));
        Assert.NotEqual(_shared, Shown(_hero));
    }

    [Theory]
    [InlineData(false), InlineData(true)]
    public void A_rider_keeps_his_own_look_when_his_horse_was_hit(bool hasOutline)
    {
        GameObject rider = Make(_hero);
        _machine.Refresh();
        BaseMaterialFSM own = rider.AddComponent<MaterialFSMProxy>().fsm;
        if (hasOutline)
        {
            _machine.SetGroup(Group.Xray);
            own.SetGroup(Group.Xray);
        }
        own.StartColorFX(ColorFX.Frozen);
        Color frozen = Shown(rider).GetColor("_Color");
        _machine.StartColorFX(ColorFX.Blink);
        // 6 * 0.25 = 1.5 seconds outlast the hero's flash, which must not touch the frost of the
        // rider in between.
        for (int i = 0; i < 6; i++) _host.Step(0.25);
        Assert.Equal(frozen, Shown(rider).GetColor("_Color"));
        for (int i = 0; i < 30; i++) _host.Step(0.25);
        Assert.Equal((frozen, _shared.GetColor("_Color")), (Shown(rider).GetColor("_Color"), Shown(_hero).GetColor("_Color")));
        // At rest the hero is back in the shared material, unless an outline still needs a copy.
        Assert.Equal(hasOutline, Shown(_hero) != _shared);

        own.SetTintColor(Color.red);
        own.StopColorFX(ColorFX.Frozen);
        for (int i = 0; i < 30; i++) _host.Step(0.25);
        // Red has a green of 0, so a green of 0 shows that the tint outlived the frost.
        Assert.Equal((StateId.None, 0f), ((StateId)own.GetCurrentState()!.GetId(), Shown(rider).GetColor("_Color").g));
        rider.transform.SetParent(null);
        _machine.Refresh();
        Assert.Equal(0f, Shown(rider).GetColor("_Color").g);
    }

    [Fact]
    public void A_glow_of_the_weapon_stays_there_when_the_hero_gets_something_else()
    {
        GameObject weapon = Make(_hero);
        _machine.Refresh();
        _machine.SetAddonFX(AddonFX.Fluxy, Hand);
        _machine.Refresh();
        Assert.Equal((false, true), (Shown(_hero).IsKeywordEnabled("_ADDON_FX_FLUXAY"), Shown(weapon).IsKeywordEnabled("_ADDON_FX_FLUXAY")));
    }

    [Fact]
    public void The_next_user_of_a_hero_gets_no_glow_that_was_meant_for_an_empty_hand()
    {
        _machine.SetAddonFX(AddonFX.Fluxy, Hand);
        _hero.Broadcast("OnDespawned");
        _hero.Broadcast("OnSpawned");
        // The weapon comes only after the despawn, so a glow still remembered for the hand would
        // show on it at the next Refresh.
        GameObject weapon = Make(_hero);
        _machine.Refresh();
        Assert.False(Shown(weapon).IsKeywordEnabled("_ADDON_FX_FLUXAY"));
    }

    [Fact]
    public void Of_values_for_one_hand_and_for_all_the_last_one_counts()
    {
        GameObject weapon = Make(_hero);
        _machine.Refresh();
        // The masks overlap: if the value for the hand were put above the later one for all, the
        // weapon would end with 2 instead of 3.
        foreach ((float value, int slots) in (ReadOnlySpan<(float, int)>)[(1, -1), (2, Hand), (3, -1)])
            _machine.SetProperty(ShaderFactory._DissolveTimeline, value, slots);
        _machine.Refresh();
        Assert.Equal((3f, 3f), (Shown(_hero).GetFloat("_DissolveTimeline"), Shown(weapon).GetFloat("_DissolveTimeline")));
    }

    static Material Shown(GameObject model) => model.GetComponent<MeshRenderer>()!.sharedMaterial!;

    /// <summary>With a hand of its own, in the hand of the other one.</summary>
    GameObject Make(GameObject? owner)
    {
        GameObject model = new("model"), hand = new("slot_r");
        _made.Add(model);
        model.AddComponent<MeshRenderer>().sharedMaterial = _shared;
        hand.transform.SetParent(model.transform);
        model.AddComponent<ModelInfoCache>().m_subSlots = [hand.transform];
        if (owner != null) model.transform.SetParent(owner.transform.Find("slot_r"));
        return model;
    }
}
