/*
 * Plays effects through the shared VFXManager and checks what is left of them when the thing they
 * hang on is pooled, switched off or changed, or when a caller stops, thins or speeds them up.
 * Play starts an effect of the installed assets by name, while Make and AddSystem build one by
 * hand under _place with known times. Time passes only as the tests ask: Step moves the host and
 * then the manager, and StepUntil waits for loads. Many checks look at an instance after its end,
 * because pooled instances are handed out again and must not carry anything over to their next
 * user.
 */
using System;
using Engine;
using Game.Tests.Packages;
using Morvek.Base;
using Morvek.Core;
using Morvek.Gfx;
using ZUVovadar;

namespace Game.Tests.Effects;

/// <summary>What becomes of an effect when its owner, its template or somebody else's wish changes while it plays.</summary>
public sealed class EffectOwnersTests : IDisposable
{
    const int Tag = 3;

    readonly InstalledAssets _bundles = new();
    /// <summary>
    /// Parent, canvas or effect root, as the test needs it. xunit makes a new instance of the class
    /// for each test, so changes to it do not reach the next one.
    /// </summary>
    readonly GameObject _place = new("place");

    static VFXManager Manager => VFXManager.sharedInstance!;
    static SpawnPool Models => GameObjectPool.GetPool(PoolName.Default);

    /// <summary>
    /// The object goes first, with whatever still hangs on it, while the installed assets are still
    /// there.
    /// </summary>
    public void Dispose()
    {
        EngineObject.DestroyImmediate(_place);
        _bundles.Dispose();
    }

    [Fact]
    public void A_model_goes_back_to_its_pool_without_effects_and_gets_none_there()
    {
        Transform hero = SpawnHero();
        VFXBase aura = Play("Twinkle", hero);
        Play("Sparks", aura.transform);
        var player = hero.gameObject.AddComponent<GOU_VFXPlayer>()!;
        // Two loads are under way when the hero leaves: one that names the hero as parent, and one
        // that is bound and names none.
        foreach (bool isBound in (bool[])[false, true])
        {
            var loading = new VFXPlayAtParams("Dust", async: VFXUseAsyncLoad.True, parent: isBound ? null : hero);
            player.Play(ref loading, isBound);
        }
        Models.Despawn(hero, true, false);
        // The hero has no children left. The aura finds one VFXBase, which is itself, since the
        // search includes its own object: the sparks that hung on it were taken off too.
        Assert.Equal((0, 1), (hero.childCount, aura.GetComponentsInChildren<VFXBase>(true).Length));

        Assert.Same(hero, SpawnHero());
        // The loads may finish only now, when the same hero is in use again. An effect that
        // arrived for its earlier life would show as a child or in activeCount.
        _bundles.StepUntil(static () => !AssetLoader.IsLoading());
        Step(0.1f);
        Assert.Equal((0, 0), (hero.childCount, Manager.activeCount));
    }

    [Fact]
    public void All_effects_that_hang_on_nothing_end_whatever_their_listeners_begin()
    {
        VFXBase alone = Play("Twinkle"), owned = Play("Twinkle", _place.transform);
        int begun = 0;
        void Begin()
        {
            // The count ends at 3: one direct call and two from listeners during the removal. The
            // limit of 50 is there so that a removal which chased each new effect would fail the
            // test instead of running on without end.
            if (++begun < 50) Play("Sparks").onFinish = ActionClosure.Create(Begin);
        }
        Begin();
        Manager.RemoveAllNoParentVFX();
        Assert.Equal((VFXState.Finishing, VFXState.Playing, 3), (alone.state, owned.state, begun));
    }

    [Fact]
    public void An_effect_that_goes_on_takes_the_place_of_its_placeholder()
    {
        VFXPlayer player = _place.AddComponent<VFXPlayer>()!;
        int ended = 0;
        int Begin(string effect)
        {
            // The listener is put on the placeholder, since nothing has loaded yet. It must pass
            // to the real effect, and the exchange must not count as an end.
            player.Play<VFXffect>(new VFXPlayParams(effect) { async = VFXUseAsyncLoad.True, vfxTag = Tag, scaleSize = 2 }, out int id)!.onFinish =
                ActionClosure.Create(() => ended++);
            return id;
        }
        int lasting = Begin("Twinkle"), brief = Begin("Sparks");
        Assert.True(Manager.Get(lasting)!.isPlaceholder);
        var ring = new GameObject("ring").transform;
        // Something a caller hung on the placeholder has to move over as well, or it would be lost
        // with it.
        ring.SetParent(Manager.Get(lasting)!.transform);
        _bundles.StepUntil(static () => !AssetLoader.IsLoading());
        Step(2);
        // The same id now leads to the real effect, with the parent and the scale of 2 that were
        // asked for at the start.
        VFXBase effect = Manager.Get(lasting)!;
        Assert.Equal((false, VFXState.Playing), (effect.isPlaceholder, effect.state));
        Assert.Equal((_place.transform, Vector3.one * 2, effect.transform), (effect.transform.parent, effect.transform.localScale, ring.parent));
        // Sparks has run out within the 2 seconds, so its id leads nowhere and its listener was
        // called once. The tag still counts the one that lasts.
        Assert.Equal((null, 1, 1), (Manager.Get(brief), ended, Manager.GetTaggedCounter(Tag)));
        Assert.True(player.Stop(lasting));
        Step(2);
        Assert.Equal((2, 0, 0), (ended, Manager.activeCount, Manager.GetTaggedCounter(Tag)));
    }

    [Fact]
    public void An_effect_is_as_fast_as_it_was_told()
    {
        (VFXBase slow, VFXBase fast) = (Play("Sparks", speed: 0.25f), Play("Sparks", speed: 4));
        // Taken while the effect plays, to look at the same systems after its end.
        ParticleSystem[] systems = fast.GetComponentsInChildren<ParticleSystem>(true);
        // In 0.4 s the fast one lives through about 1.6 s of its own time, the slow one through
        // only 0.1 s.
        Step(0.4f);
        Assert.Equal((VFXState.Playing, VFXState.Invalid), (slow.state, fast.state));
        // The speed is put back to 1 at the end, or the next user of the instance would get it at
        // 4.
        Assert.All(systems, static system => Assert.Equal(1, system.main.simulationSpeed));
        slow.speedScale = 16;
        // A speed of 16 is held to 4, so the next 0.4 s add about 1.6 s to the effect's own time,
        // enough to end it.
        Assert.Equal(4, slow.speedScale);
        Step(0.4f);
        Assert.Equal(VFXState.Invalid, slow.state);
    }

    [Fact]
    public void An_aura_is_there_again_with_its_hero()
    {
        VFXffect aura = Make(isLoop: true);
        Step(0.1f);
        _place.SetActive(false);
        // Longer than the 0.2 s a particle lives, so those counted at the end were emitted after
        // the return.
        Step(0.5f);
        _place.SetActive(true);
        Step(0.5f);
        Assert.Equal((VFXState.Playing, true), (aura.state, aura.m_particleSystems![0].particleCount > 0));
    }

    [Fact]
    public void An_effect_that_waits_can_be_played_again()
    {
        VFXffect effect = Make(isLoop: false);
        ParticleSystem system = effect.m_particleSystems![0];
        // Duration 0.3 and lifetime 0.2 make 0.5 s, so after 1 s there is nothing left to see and
        // the effect rests in Pause.
        Step(1);
        Assert.Equal((VFXState.Pause, 0), (effect.state, system.particleCount));
        // This switches the emission off. The particles counted below show that Play switches it
        // on again.
        effect.StopEmitting();
        effect.Play(-1, false);
        Step(0.1f);
        Assert.Equal((VFXState.Playing, true), (effect.state, system.particleCount > 0));
        effect.Stop();
        Assert.Equal((VFXState.Stoped, false), (effect.state, system.isEmitting));
    }

    /// <summary>On slow devices only the first level is shown. Parts that lie in no level are always seen.</summary>
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_thinned_effect_is_whole_for_its_next_user(bool hasLevels)
    {
        // Inactive until the systems are in place and the data is cached. The test adds no
        // VFXffect itself, yet finds one afterwards.
        _place.SetActive(false);
        ParticleSystem glow = AddSystem("Glow", false);
        if (hasLevels) AddSystem("level_2", false);
        _place.AddComponent<VFXffectData>()!.CacheComponents();
        _place.SetActive(true);
        VFXffect effect = _place.GetComponent<VFXffect>()!;
        effect.OnSpawned();
        effect.SetLOD(VFXLOD._1, true);
        effect.SetParticleDensity(0.5f);
        // Half of the 1000 that a system starts with. The glow lies in no level and is thinned all
        // the same, whether or not the effect has levels, and despawning has to bring the 1000
        // back.
        Assert.Equal(500, glow.main.maxParticles);
        effect.OnDespawned();
        Assert.Equal(1000, glow.main.maxParticles);
    }

    [Fact]
    public void An_effect_of_the_interface_plays_on_its_button_and_ends_on_the_same_canvas()
    {
        _place.AddComponent<Canvas>();
        var button = new GameObject("button", typeof(RectTransform));
        button.transform.SetParent(_place.transform, false);
        button.transform.position = new Vector3(30, 40, 0);
        var shine = new GameObject("shine", typeof(RectTransform));
        shine.transform.position = button.transform.position;
        VFXffect effect = VFXManager.Require<VFXffect>(shine, Manager.pool)!;
        Manager.EnCache(effect, Tag, 0);
        VFXManager.Prepare(effect, new VFXPlayAtParams("shine", parent: button.transform));
        // It was outside the canvas before. Prepare hangs it on the button, and it stays where the
        // button is.
        Assert.Equal((button.transform, button.transform.position), (shine.transform.parent, shine.transform.position));
        effect.Play(-1, true);
        // On removal it leaves the button for the canvas above it and keeps its world position, so
        // a last animation would neither jump nor depend on the button.
        Manager.Remove(effect);
        Assert.Equal((_place.transform, button.transform.position), (shine.transform.parent, shine.transform.position));
    }

    /// <summary>Nobody saw it there.</summary>
    [Fact]
    public void An_effect_does_not_take_the_layer_of_its_last_hero_along()
    {
        VFXBase sparks = Play("Sparks", _place.transform);
        // Set while the sparks hang on the object, so that their parts are reached too. After 4 s
        // they are back in the pool, and the next play must get the same instance with its parts
        // on layer 0.
        _place.AddComponent<GOU_LayerKeeper>()!.SetLayer(9, true, 0);
        Step(4);
        Assert.Same(sparks, Play("Sparks"));
        Assert.All(sparks.GetComponentsInChildren<Transform>(true), static part => Assert.Equal(0, part.gameObject.layer));
    }

    [Fact]
    public void A_beam_begins_as_its_template_for_each_user()
    {
        var (plain, strong) = (new GameObject("plain").transform, new GameObject("strong").transform);
        plain.SetParent(_place.transform);
        strong.SetParent(_place.transform);
        strong.gameObject.SetActive(false);
        // Plain is both the start point and the look of state 0, strong is the look of state 1.
        // The beam begins in state 0, with strong switched off.
        VFXffectStretch beam = _place.AddComponent<VFXffectStretch>()!;
        (beam.startTrsList, beam.stateTrs_0, beam.stateTrs_1) = ([plain], [plain], [strong]);
        beam.SetState(1);
        beam.SetStartPos(Vector3.one);
        Assert.Equal((false, true, Vector3.one), (plain.gameObject.activeSelf, strong.gameObject.activeSelf, plain.position));
        // Undoes both changes: plain is active again and back at zero, strong is off.
        _place.Broadcast("OnDespawned");
        Assert.Equal((true, false, Vector3.zero), (plain.gameObject.activeSelf, strong.gameObject.activeSelf, plain.position));
    }

    /// <summary>
    /// The factory makes an empty object, so childCount sees only what was hung on the hero. A
    /// second call gets the despawned one back, as the pool and the name are the same.
    /// </summary>
    static Transform SpawnHero() =>
        AssetLoader.AllocGameObjectFromPool(Models, AssetLoadOption.InstantiatePrefab, 1, null, "hero", static () => new GameObject())!;

    static VFXBase Play(string name, Transform? parent = null, float speed = 1)
    {
        var how = new VFXPlayAtParams(name, parent: parent, speedScale: speed);
        Assert.NotEqual(0, Manager.PlayAt(ref how, out VFXBase? effect));
        return effect!;
    }

    /// <summary>One that waits when it is done.</summary>
    VFXffect Make(bool isLoop)
    {
        ParticleSystem system = AddSystem("made by hand", isLoop);
        VFXffect effect = VFXManager.Require<VFXffect>(system.gameObject, Manager.pool)!;
        // EnCache comes first, as the manager must know the effect before it plays. With isLoop
        // false the second argument of Play is false too, and the effect then waits in Pause when
        // it is done.
        Assert.True(Manager.EnCache(effect, Tag, 0) && effect.Play(-1, isLoop));
        return effect;
    }

    ParticleSystem AddSystem(string name, bool isLoop)
    {
        var part = new GameObject(name);
        part.transform.SetParent(_place.transform, false);
        ParticleSystem system = part.AddComponent<ParticleSystem>()!;
        (system.main.loop, system.main.duration, system.main.startLifetime) = (isLoop, 0.3f, 0.2f);
        system.GetComponent<ParticleSystemRenderer>()!.sharedMaterial = new Material((Shader)null!);
        return system;
    }

    /// <summary>
    /// Goes in whole steps of 0.02 s. The host moves first, so the manager gets the deltaTime of
    /// the step just made.
    /// </summary>
    void Step(float seconds)
    {
        for (float passed = 0; passed < seconds; passed += 0.02f)
        {
            _bundles.Host.Step(0.02);
            Manager.Tick(Time.deltaTime);
        }
    }
}
