/*
 * Checks how a model's state machine swaps its shared material for a copy while states, tints,
 * groups or effects need one, and gives the shared one back afterwards. Tests drive the machine of
 * a ModelStage, move time on with Step and look at the material shown. Many go on until the state
 * is None, since only there a model without lasting changes must show its shared material again.
 * Others cover pooling, cloning, late parts and skinned meshes, and the last ones use the
 * materials cache directly.
 */
using System;
using System.Linq;
using Engine;
using Morvek.Core;
using Morvek.Gfx;
using Morvek.Gfx.MatFX;
using Morvek.Pylonix.Gfx;
using Morvek.Pylonix.Gfx.MatFX;

namespace Morvek.Pylonix.Tests.MaterialEffects;

public sealed class MaterialStateTests : IDisposable
{
    /// <summary>
    /// The test framework makes a new instance of the class for each test, so no test sees the
    /// materials or states of another.
    /// </summary>
    readonly ModelStage _stage = new();

    public void Dispose() => _stage.Dispose();

    [Fact]
    public void A_model_fades_in_and_rests_in_its_shared_material()
    {
        Assert.True(_stage.Machine.TryTransTo(StateId.FadeIn, null));
        Material copy = _stage.Shown;
        Assert.NotSame(_stage.Shared, copy);
        // Fading needs another shader variant, queue and blending, and no depth writes; Look gives
        // them in this order.
        Assert.Equal(("Hidden/Test/Models/Plain_fade", 3000, 5, 10, 0), Look(copy));
        var alphas = new float[8];
        for (int i = 0; i < alphas.Length; i++)
        {
            _stage.Step(1, 0.25);
            alphas[i] = _stage.Color.a;
        }
        // The fade takes 2 seconds, so each step adds 0.25 / 2 = 0.125. These fractions are exact
        // in binary, which allows comparing without a tolerance.
        Assert.Equal([0.125f, 0.25f, 0.375f, 0.5f, 0.625f, 0.75f, 0.875f, 1], alphas);
        Assert.Equal((0.8f, StateId.FadeIn), (_stage.Color.r, _stage.State));
        _stage.Step(2, 0.25);
        // The fade's look ends with its state, but the model still wears a copy in Normal; the
        // shared material returns only with None.
        Assert.Equal((StateId.Normal, ("Test/Models/Plain", 2020, 1, 0, 1)), (_stage.State, Look(_stage.Shown)));
        _stage.Step(23, 0.25);
        Assert.Equal(StateId.None, _stage.State);
        Assert.Same(_stage.Shared, _stage.Shown);
        // The engine's == treats a destroyed object as null though the reference is still set, so
        // this shows that the copy was destroyed and not just dropped.
        Assert.True(copy == null);
        // The shared material may be worn by other models, so nothing of the fade may have been
        // written to it.
        Assert.Equal((0, new Color(0.8f, 0.6f, 0.4f, 1)), (_stage.Shared.GetInt("_Status"), _stage.Shared.GetColor("_Color")));
    }

    [Fact]
    public void A_state_begins_anew_when_it_is_asked_for_again_and_commands_go_back_to_their_pool()
    {
        CtrCmd first = Morvek.Base.SimplePool<CtrCmd>.sharedInstance.Allocate();
        first.m_id = 5;
        _stage.Machine.TryTransTo(StateId.FadeOut, first);
        _stage.Step(4, 0.25);
        // The state holds its command while it runs, so the id must still be 5 halfway through the
        // fade.
        Assert.Equal((0.5f, 5), (_stage.Color.a, first.m_id));
        Assert.True(_stage.Machine.TryTransTo(StateId.FadeOut, null));
        // Starting again puts alpha back to 1 without a step and releases the old command, whose
        // id is cleared on its way to the pool.
        Assert.Equal((1f, 0), (_stage.Color.a, first.m_id));
    }

    /// <summary>An outline is drawn after what may hide the model.</summary>
    [Theory]
    [InlineData(2500, Group.None, 2500)]
    [InlineData(1900, Group.None, 1900)]
    [InlineData(2500, Group.Xray, 2500)]
    [InlineData(1900, Group.Xray, 2020)]
    [InlineData(-1, Group.None, 2020)]
    public void A_tinted_model_is_drawn_in_its_materials_own_queue_after_a_fade(int own, Group group, int queue)
    {
        // A queue of -1 means that of the shader, here 2020. With an outline the result is the
        // greater of the two: 1900 is raised to 2020, while 2500 stays.
        _stage.Shared.renderQueue = own;
        _stage.Machine.SetTintColor(Color.red);
        _stage.Machine.SetGroup(group);
        _stage.Machine.TryTransTo(StateId.FadeIn, null);
        Assert.Equal(3000, _stage.Shown.renderQueue);
        // 10 seconds cover the fade and the wait in Normal. The tint still needs a copy then, so
        // the queue is read from that copy.
        _stage.Step(40, 0.25);
        Assert.Equal((StateId.None, queue), (_stage.State, _stage.Shown.renderQueue));
    }

    /// <summary>After some seconds it used to stay.</summary>
    [Fact]
    public void A_tint_goes_when_it_is_taken_off_however_long_it_was_there()
    {
        _stage.Machine.SetTintColor(Color.red);
        _stage.Step(30, 0.25);
        Assert.Equal((StateId.None, 0f), (_stage.State, _stage.Color.g));
        _stage.Machine.SetTintColor(null);
        // No step in between: the machine is at rest and must give the shared material back within
        // the call.
        Assert.Same(_stage.Shared, _stage.Shown);
    }

    [Fact]
    public void The_next_user_of_a_pooled_model_gets_it_plain()
    {
        BaseMaterialFSM machine = _stage.Machine;
        machine.SetTintColor(Color.red);
        machine.SetGroup(Group.Xray);
        machine.SetProperty(Shader.PropertyToID("_Mode"), 3f, -1);
        machine.StartColorFX(ColorFX.Frozen);
        _stage.Model.GetComponent<MaterialFSMProxy>()!.OnDespawned();
        // Some frames must pass, as a leftover effect could dress the model again only at a later
        // update.
        _stage.Step(3, 0.25);
        Assert.Same(_stage.Shared, _stage.Shown);
        // Entering a state makes a fresh copy, on which a remembered tint, property or group would
        // show.
        machine.TryTransTo(StateId.Normal, null);
        Assert.Equal((_stage.Shared.GetColor("_Color"), 0f, "Test/Models/Plain"), (_stage.Color, _stage.Shown.GetFloat("_Mode"), _stage.Shown.shader!.name));
    }

    /// <summary>A model that had faded away for good used to do so for its next user too.</summary>
    [Fact]
    public void The_next_user_of_a_pooled_model_gets_its_states_as_they_were()
    {
        BaseMaterialFSM machine = _stage.Machine;
        // Each deed leaves the machine in a different unusual condition: a fade with a changed
        // destination, a transition that was only asked for, another default state, or an effect
        // whose materials were reverted beneath it.
        Action[] deeds =
        [
            () =>
            {
                machine.TryTransTo(StateId.FadeOut, null);
                ((MaterialTransitionState)machine.GetCurrentState()!).SetDestState(StateId.None);
                machine.TryTransTo(StateId.None, null);
            },
            () => machine.TransTo((uint)StateId.FadeOut, null),
            () => machine.SetDefaultStateId(StateId.Normal),
            () =>
            {
                machine.StartColorFX(ColorFX.Frozen);
                machine.TryTransTo(StateId.None, null);
                _stage.Cache.Revert();
            },
        ];
        // All deeds run on the same model, so what one of them leaves behind would also disturb
        // the next.
        foreach (Action deed in deeds)
        {
            deed();
            _stage.Model.GetComponent<MaterialFSMProxy>()!.OnDespawned();
            _stage.Step(1, 0.25);
            Assert.Equal((_stage.Shared, 0), (_stage.Shown, machine.addonsCount));
            machine.TryTransTo(StateId.FadeOut, null);
            _stage.Step(10, 0.25);
            // 2.5 seconds outlast the fade of 2. It must lead to Normal with full alpha, not to
            // the destination set by the first deed.
            Assert.Equal((StateId.Normal, 1f), (_stage.State, _stage.Color.a));
            machine.SetTintColor(Color.red);
            _stage.Step(30, 0.25);
            machine.SetTintColor(null);
            // Taking the tint off restores the shared material at once only if the machine had
            // come to rest before.
            Assert.Same(_stage.Shared, _stage.Shown);
        }
    }

    /// <summary>It used to vanish as soon as the first model was plain again.</summary>
    [Fact]
    public void A_copy_of_a_changed_model_is_plain()
    {
        _stage.Machine.SetTintColor(Color.red);
        GameObject copy = EngineObject.Instantiate(_stage.Model);
        Assert.NotSame(_stage.Shared, _stage.Shown);
        // The clone is made while the original wears a tinted copy; it must not share that copy,
        // which is destroyed when the original is plain again.
        Assert.Same(_stage.Shared, copy.GetComponent<MeshRenderer>()!.sharedMaterial);
        copy.GetComponent<MaterialFSMProxy>()!.fsm.SetTintColor(Color.blue);
        // Blue on the clone must leave the original red: its red is still 0.8 and its blue 0.
        Assert.Equal((0.8f, 0f), (_stage.Color.r, _stage.Color.b));
        EngineObject.DestroyImmediate(copy);
    }

    [Fact]
    public void A_model_that_lists_no_renderers_is_tinted_whole()
    {
        var model = new GameObject("model");
        MeshRenderer part = new GameObject("part").AddComponent<MeshRenderer>();
        part.transform.SetParent(model.transform);
        part.sharedMaterial = _stage.Shared;
        // The list of renderers is left empty on purpose, so the machine has to find the child's
        // renderer by itself.
        model.AddComponent<ModelInfoCache>();
        model.AddComponent<MaterialFSMProxy>().fsm.SetTintColor(Color.red);
        Assert.Equal(0, part.sharedMaterial!.GetColor("_Color").g);
        EngineObject.DestroyImmediate(model);
    }

    [Fact]
    public void A_skinned_model_has_its_own_mesh_again_after_the_plain_one()
    {
        var model = new GameObject("model");
        // Kept inactive until m_skinnedMeshInfos is filled, so that nothing on the model starts to
        // work with a half-built setup.
        model.SetActive(false);
        var skinned = new SkinnedMeshInfo
        {
            skinnedMeshRenderer = model.AddComponent<SkinnedMeshRenderer>(), staticMeshRenderer = new GameObject().AddComponent<MeshRenderer>(),
        };
        skinned.skinnedMeshRenderer.sharedMaterial = _stage.Shared;
        model.AddComponent<ModelInfoCache>().m_skinnedMeshInfos = [skinned];
        model.SetActive(true);
        BaseMaterialFSM machine = model.AddComponent<MaterialFSMProxy>().fsm;
        machine.SetTechnique(Technique.Skinning);
        Assert.False(skinned.skinnedMeshRenderer.enabled);
        // Reverting the materials between the two techniques must not lose the knowledge that the
        // skinned renderer was enabled.
        machine.Revert(-1);
        machine.SetTechnique(Technique.None);
        Assert.Equal((true, false), (skinned.skinnedMeshRenderer.enabled, skinned.staticMeshRenderer.enabled));
        // A hidden one stays so.
        skinned.skinnedMeshRenderer.enabled = false;
        // Leaving the technique restores what was there before it, so a renderer that was disabled
        // must not come back enabled.
        machine.SetTechnique(Technique.Skinning);
        machine.SetTechnique(Technique.None);
        Assert.Equal((false, false), (skinned.skinnedMeshRenderer.enabled, skinned.staticMeshRenderer.enabled));
        // The static renderer sits on an object of its own outside the model, so it is not
        // destroyed along with it.
        EngineObject.DestroyImmediate(skinned.staticMeshRenderer.gameObject);
        EngineObject.DestroyImmediate(model);
    }

    [Fact]
    public void A_dissolving_model_tells_the_shader_its_time()
    {
        _stage.Machine.TryTransTo(StateId.Dissolving, null);
        (float, float)[] seen = new (float, float)[4];
        for (int i = 0; i < seen.Length; i++)
        {
            _stage.Step(2, 0.25);
            seen[i] = (_stage.Shown.GetFloat("_DissolveTimeline"), _stage.Color.a);
        }
        // The timeline counts seconds. Alpha stays 1 for the first second and falls to 0 during
        // the next, so it is 0.5 at 1.5.
        Assert.Equal([(0.5f, 1f), (1, 1), (1.5f, 0.5f), (2, 0)], seen);
        Assert.True(_stage.Shown.IsKeywordEnabled("_DISSOLVABLE_ON"));
        _stage.Step(14, 0.25);
        // After 5.5 seconds in all the effect is over, and alpha and keyword must be reset
        // although the model still wears a copy.
        Assert.Equal((StateId.Normal, 1f, false), (_stage.State, _stage.Color.a, _stage.Shown.IsKeywordEnabled("_DISSOLVABLE_ON")));
    }

    [Fact]
    public void The_outline_behind_things_stays_while_the_model_fades_and_goes_with_its_group()
    {
        _stage.Machine.SetGroup(Group.Xray);
        Assert.Equal("Hidden/Test/Models/xray^Plain", _stage.Shown.shader!.name);
        _stage.Machine.TryTransTo(StateId.FadeOut, null);
        // Group and state both have a say in the shader: the outline's shader is replaced by its
        // own fading variant, not by that of the plain one.
        Assert.Equal("Hidden/Test/Models/xray^Plain_fade", _stage.Shown.shader!.name);
        _stage.Machine.TryTransTo(StateId.None, null);
        Assert.Equal("Hidden/Test/Models/xray^Plain", _stage.Shown.shader!.name);
        _stage.Machine.SetGroup(Group.None);
        Assert.Same(_stage.Shared, _stage.Shown);
    }

    [Fact]
    public void A_lasting_colour_comes_back_when_another_took_its_place()
    {
        _stage.Machine.StartColorFX(ColorFX.Frozen);
        Color frozen = _stage.Color;
        // Writes over the frosted colour from outside; the effect has to win again in the frames
        // that follow.
        _stage.Machine.SetProperty(ShaderFactory._Color, Color.red, -1);
        Assert.NotEqual(frozen, _stage.Color);
        _stage.Step(2, 0.02);
        Assert.Equal(frozen, _stage.Color);
    }

    [Fact]
    public void Keywords_come_and_go_by_what_the_material_has()
    {
        _stage.Machine.SetMainFX(MainFX.Rim_Lit);
        _stage.Machine.SetAddonFX(AddonFX.Fluxy, 1);
        Assert.Equal(["_ADDON_FX_FLUXAY", "_MAIN_FX_RIM_LIT"], _stage.Shown.keywords.Order());
        Assert.Equal((2, 1), (_stage.Shown.GetInt("_Main_FX"), _stage.Shown.GetInt("_Addon_FX")));
        // The texture is put on the copy, and the keyword is chosen anew when the effect is set,
        // so the same call now gives the masked variant.
        _stage.Shown.SetTexture("_FluxayMaskTex", Texture2D.white);
        _stage.Machine.SetAddonFX(AddonFX.Fluxy, 1);
        Assert.Contains("_ADDON_FX_FLUXAYMASKED", _stage.Shown.keywords);
        // Mask 2 does not include the slot of this model, so setting the effect there takes it
        // away here; the main effect has no part in that.
        _stage.Machine.SetAddonFX(AddonFX.Fluxy, 2);
        Assert.Equal(["_MAIN_FX_RIM_LIT"], _stage.Shown.keywords);
        _stage.Machine.SetAddonFX(AddonFX.None, 2);
        _stage.Machine.SetMainFX(MainFX.None);
        Assert.Same(_stage.Shared, _stage.Shown);
    }

    [Fact]
    public void Values_stay_after_a_hit_and_for_parts_that_come_later()
    {
        int time = ShaderFactory._DissolveTimeline, mode = ShaderFactory._Mode, glow = ShaderFactory._Main_FX;
        // A float, a bool and a long are passed in, and all are read back as floats: 0.5, 1 and 2.
        _stage.Machine.SetProperty(time, 0.5f, -1);
        _stage.Machine.SetProperty(mode, true, -1);
        _stage.Machine.SetProperty(glow, 2L, -1);
        _stage.Machine.StartColorFX(ColorFX.Blink);
        // The first round checks the values after the flash has ended, the second after the copies
        // were thrown away and Refresh had to apply everything again.
        for (int i = 0; i < 2; i++)
        {
            _stage.Step(30, 0.25);
            Assert.Equal((StateId.None, 0.5f, 1f, 2f), (_stage.State, _stage.Shown.GetFloat(time), _stage.Shown.GetFloat(mode), _stage.Shown.GetFloat(glow)));
            Assert.Equal(_stage.Shared.GetColor("_Color"), _stage.Color);
            _stage.Cache.Revert();
            _stage.Machine.Refresh();
        }
    }

    [Fact]
    public void Armour_that_was_put_on_during_an_effect_is_there_after_it()
    {
        Material gold = ModelStage.MakeMaterial();
        _stage.Machine.TryTransTo(StateId.FadeIn, null);
        // Someone else changes the renderer while it wears the fading copy. The end of the fade
        // must not put the old material over the new one.
        _stage.Renderer.sharedMaterial = gold;
        _stage.Step(40, 0.25);
        Assert.Equal((StateId.None, gold), (_stage.State, _stage.Shown));
        // A second round shows that gold now counts as the material to return to.
        _stage.Machine.SetTintColor(Color.red);
        _stage.Machine.SetTintColor(null);
        _stage.Step(40, 0.25);
        Assert.Same(gold, _stage.Shown);
        EngineObject.DestroyImmediate(gold);
    }

    [Fact]
    public void Values_and_effects_reach_parts_that_come_later()
    {
        _stage.Machine.SetProperty(ShaderFactory._DissolveTimeline, 0.5f, 1);
        _stage.Machine.SetGroup(Group.Xray);
        // Revert puts the bare shared material back, as on a part that has just arrived; Refresh
        // must then bring both value and outline.
        _stage.Cache.Revert();
        _stage.Machine.Refresh();
        Assert.Equal((0.5f, "Hidden/Test/Models/xray^Plain"), (_stage.Shown.GetFloat("_DissolveTimeline"), _stage.Shown.shader!.name));
    }

    [Fact]
    public void A_model_that_goes_while_it_fades_gives_its_materials_back()
    {
        _stage.Machine.TryTransTo(StateId.FadeOut, null);
        Material copy = _stage.Shown;
        // Only the component is destroyed and the model lives on, so its renderer must not be left
        // with a copy that is gone.
        EngineObject.DestroyImmediate(_stage.Model.GetComponent<MaterialFSMProxy>());
        Assert.Same(_stage.Shared, _stage.Shown);
        Assert.True(copy == null);
    }

    [Fact]
    public void Copies_are_made_for_what_is_needed_and_empty_slots_stay_empty()
    {
        using var stage = new ModelStage(_stage.Shared, null!, _stage.Shared);
        var child = new GameObject("sprite");
        child.transform.SetParent(stage.Model.transform);
        var sprite = child.AddComponent<SpriteRenderer>()!;
        (sprite.sharedMaterial, sprite.color) = (_stage.Shared, Color.red);
        // A new cache is added once the sprite is in place, so that it starts with both renderers
        // and nothing preserved.
        EngineObject.DestroyImmediate(stage.Cache);
        var cache = stage.Model.AddComponent<MaterialsCache>()!;

        Assert.Equal((2, false), (cache.GetAllRenderers(BaseMaterialsCache.RequirePropFromRenderer.Default)!.Count, cache.dirty));
        cache.Preserve(BaseMaterialsCache.RequirePropFromRenderer.RendererColor);
        // A sprite has its colour on the renderer, so preserving colours needs no copy of its
        // material, whereas the mesh does need copies.
        Assert.Same(_stage.Shared, sprite.sharedMaterial);
        Material?[] own = stage.Renderer.sharedMaterials;
        Assert.Equal([true, false, true], own.Select(static material => material != null));
        Assert.NotSame(_stage.Shared, own[0]);
        cache.Preserve(BaseMaterialsCache.RequirePropFromRenderer.Property);
        Assert.NotSame(_stage.Shared, sprite.sharedMaterial);
        // Asking for more later must add to what is preserved: copies already made are kept, or
        // changes written to them would be lost.
        Assert.Same(own[0], stage.Renderer.sharedMaterials[0]);
        sprite.color = Color.blue;
        cache.Revert();
        Assert.Equal([_stage.Shared, null, _stage.Shared], stage.Renderer.sharedMaterials);
        // The sprite's colour was noted when it was preserved, so Revert brings red back in place
        // of blue.
        Assert.Equal((Color.red, false), (sprite.color, cache.dirty));
        Assert.Same(_stage.Shared, sprite.sharedMaterial);
    }

    [Theory]
    [InlineData(null, true)]
    [InlineData("Morvek.Pylonix.Gfx.MaterialsCache", true)]
    [InlineData("Morvek.Pylonix.Gfx.MatFX.MaterialFSMProxy", false)]
    [InlineData("nobody", false)]
    public void A_cache_is_asked_for_by_its_type(string? type, bool isFound)
    {
        _stage.Cache.enabled = false;
        BaseMaterialsCache? found = BaseMaterialsCache.Require(_stage.Model, type, null);
        // Without a type any cache will do. The proxy is on the model but is no cache, so it is
        // not accepted. A cache that is found is also enabled, and otherwise it stays disabled.
        Assert.Equal((isFound, isFound), (ReferenceEquals(found, _stage.Cache), _stage.Cache.enabled));
    }

    /// <summary>
    /// Gathers what makes a material opaque or fading into one tuple, so that a single assertion
    /// compares it as a whole.
    /// </summary>
    static (string, int, int, int, int) Look(Material material) =>
        (material.shader!.name, material.renderQueue, material.GetInt("_SrcBlend"), material.GetInt("_DstBlend"), material.GetInt("_ZWrite"));
}
