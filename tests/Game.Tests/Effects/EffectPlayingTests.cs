/*
 * Follows effects from a name to an asset path, through loading and play, to their end and return
 * to the pool, mostly with installed assets and in places with systems built by hand. Effects are
 * started on the manager itself, or through a VFXPlayer or its container, which hand out ids that
 * Manager.Get turns into effects. Step moves the host and then the manager by 0.02 s at a time,
 * and effects end and are given back as the manager ticks. The manager's counters are shared, so
 * the tests check that they return to where they were.
 */
using System;
using Engine;
using Game.Tests.Packages;
using Morvek.Base;
using Morvek.Core;
using Morvek.Gfx;

namespace Game.Tests.Effects;

/// <summary>From a path to an effect that ends, with the game's own effects.</summary>
public sealed class EffectPlayingTests : IDisposable
{
    const int Tag = 3;

    readonly InstalledAssets _bundles = new();

    static VFXManager Manager => VFXManager.sharedInstance!;

    public void Dispose() => _bundles.Dispose();

    /// <summary>
    /// Sparks has a form of its own for Low and for Middle, so the quality found equals the one
    /// asked for. Dust has none for Middle and falls back to the plain path with Notset, and High
    /// takes the plain path as well.
    /// </summary>
    [Theory]
    [InlineData(VFXQualityLevel.Low, "Sparks", "LOD_VFX/Sparks__lv1__", VFXQualityLevel.Low)]
    [InlineData(VFXQualityLevel.Middle, "Sparks", "LOD_VFX/Sparks__lv2__", VFXQualityLevel.Middle)]
    [InlineData(VFXQualityLevel.Middle, "Dust", "VFX/Dust", VFXQualityLevel.Notset)]
    [InlineData(VFXQualityLevel.High, "Sparks", "VFX/Sparks", VFXQualityLevel.Notset)]
    public void Each_quality_has_the_leanest_form_that_it_allows(VFXQualityLevel quality, string effect, string expected, VFXQualityLevel found)
    {
        Manager.SetQualityLevel(quality, false);
        string path = VFXManager.FixPath(effect, true, out VFXAssetLOD lod);
        Assert.Equal((expected, new VFXAssetLOD(quality, found)), (path, lod));
        // The very same string comes back, so asking again for a known effect builds no new path.
        Assert.Same(path, VFXManager.FixPath(effect, true));
    }

    [Fact]
    public void A_placeholder_plays_until_the_effect_has_loaded_and_is_not_counted()
    {
        VFXBase first = Play("Sparks", isAsync: true);
        // Nothing has loaded yet, so the play is answered with a placeholder, and the counter of
        // its tag stays at 0.
        Assert.Equal((true, 0), (first.isPlaceholder, Manager.GetTaggedCounter(Tag)));
        // The exchange needs the loaded effect in the pool; the second play then gets a real one
        // at once, though it too asks for async.
        _bundles.StepUntil(() => Manager.ExistsInPool("Sparks", true));
        VFXBase effect = Play("Sparks", isAsync: true);
        // One frame of the host alone: the effect must already show particles after it.
        _bundles.Host.Step(0.02);
        Assert.InRange(System.Linq.Enumerable.Sum(effect.GetComponentsInChildren<ParticleSystem>(true), static system => system.particleCount), 1, 25);
        Assert.Equal((false, 1), (effect.isPlaceholder, Manager.GetTaggedCounter(Tag)));
        Step(2);
        Assert.Equal((0, 0), (Manager.activeCount, Manager.GetTaggedCounter(Tag)));
        // The finished instance is used again instead of a new one being made.
        Assert.Same(effect, Play("Sparks", isAsync: true));
    }

    [Fact]
    public void An_effect_with_a_last_animation_ends_after_it_where_it_was()
    {
        var lantern = new GameObject("lantern");
        lantern.transform.position = new Vector3(1, 2, 3);
        VFXPlayer player = lantern.AddComponent<VFXPlayer>()!;
        int id = player.Play(new VFXPlayParams("Twinkle"));
        VFXBase effect = Manager.Get(id)!;
        // Twinkle still plays after 3 s: it goes on until it is stopped.
        Step(3);
        Assert.Equal((VFXState.Playing, true, lantern.transform), (effect.state, effect.HasFinishingState(), effect.transform.parent));

        // Takes the id by reference and sets it to 0, so the caller cannot stop by an old id
        // later.
        Assert.True(player.Stop(ref id));
        // The effect has to have left the lantern by now, or it would be destroyed with it. It
        // must also stay at (1, 2, 3) without a parent to hold it there.
        EngineObject.DestroyImmediate(lantern);
        Step(0.5f);
        Assert.Equal((0, VFXState.Finishing, new Vector3(1, 2, 3)), (id, effect.state, effect.transform.position));
        // About 1.1 s after the stop the last animation is over; at 0.5 s it was still running.
        Step(0.6f);
        Assert.Equal((VFXState.Invalid, 0), (effect.state, Manager.activeCount));
    }

    /// <summary>In a long frame the clip passes both events at once.</summary>
    [Fact]
    public void A_clip_that_starts_an_effect_can_end_it_right_away()
    {
        var lantern = new GameObject("lantern");
        Glints glints = lantern.AddComponent<Glints>()!;
        Animation animation = lantern.AddComponent<Animation>()!;
        animation.AddClip(
            new AnimationClip
            {
                name = "glint",
                events = [new AnimationEvent { time = 0.01f, function = "Begin" }, new AnimationEvent { time = 0.02f, function = "End" }],
            }, "glint");
        animation.Play("glint");
        Step(0.1f);
        // End comes after "begun", so it is called once Begin has returned and not from within its
        // Play. StopAll therefore already finds the effect.
        Assert.Equal("begin begun end ", glints.Heard);
        Step(2);
        Assert.Equal(0, Manager.activeCount);
        EngineObject.DestroyImmediate(lantern);
    }

    [Fact]
    public void A_copy_of_an_object_is_without_the_effects_that_play_on_it()
    {
        var lantern = new GameObject("lantern");
        lantern.AddComponent<VFXPlayer>()!.Play(new VFXPlayParams("Twinkle"));
        VFXBase effect = lantern.GetComponentInChildren<VFXBase>()!;
        // Two cases: copying the owner leaves the playing effect out, while copying the effect's
        // own object gives an ordinary object that belongs to the caller.
        GameObject copy = EngineObject.Instantiate(lantern), own = EngineObject.Instantiate(effect.gameObject);
        own.transform.SetParent(lantern.transform);
        // Gives the manager time to touch the copies. The caller's own copy must outlast this, and
        // the original must play on.
        Step(0.1f);
        Assert.Equal((0, true, VFXState.Playing), (copy.transform.childCount, own != null, effect.state));
        EngineObject.DestroyImmediate(lantern);
        EngineObject.DestroyImmediate(copy);
    }

    [Fact]
    public void An_effect_that_follows_on_another_is_its_owners_too()
    {
        var owner = new GameObject("owner");
        BindVFXContainer effects = owner.AddComponent<VFXPlayer>()!.player;
        int next = 0;
        int[] ids = [effects.Play(new VFXPlayParams("Sparks")), effects.Play(new VFXPlayParams("Sparks")), effects.Play(new VFXPlayParams("Sparks"))];
        // The listener of the second effect starts another while StopAll is still going through
        // the list.
        Manager.Get(ids[1])!.onFinish = ActionClosure.Create(() => next = effects.Play(new VFXPlayParams("Dust")));
        // Counts the three that were there, without the Dust that was begun meanwhile.
        Assert.Equal(3, effects.StopAll());
        // Update gives the number of effects still held: the Dust is one of them, so its owner can
        // stop it by id.
        Assert.Equal((1, VFXState.Playing), (effects.Update(), Manager.Get(next)!.state));
        Assert.True(effects.Stop(next));
        Assert.Equal(0, effects.Update());
        EngineObject.DestroyImmediate(owner);
    }

    [Fact]
    public void Effects_that_come_and_go_need_no_new_memory()
    {
        long before = 0;
        for (int i = 0; i < 80; i++)
        {
            // The first 60 rounds fill the pools and caches, and the last 20 are measured. The
            // counter used here only grows, so a collection in between cannot hide an allocation.
            if (i == 60) before = GC.GetAllocatedBytesForCurrentThread();
            var how = new VFXPlayAtParams("Sparks");
            Manager.PlayAt(ref how, out VFXBase? effect);
            effect!.Stop();
            // The stopped effect is given back in the tick. Without it each round would need
            // another instance.
            Manager.Tick(0.02f);
        }
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
    }

    [Fact]
    public void A_level_shows_its_parts_and_thins_them()
    {
        var root = new GameObject("leveled");
        root.SetActive(false);
        ParticleSystem[] systems = [AddSystem(root, 1, 10), AddSystem(root, 2, 40), AddSystem(root, 3, 1)];
        // A trail counts as an emitter too, which makes two for the third level.
        systems[2].gameObject.AddComponent<TrailRenderer>();
        root.AddComponent<VFXffectData>()!.CacheComponents();
        root.SetActive(true);
        VFXffect effect = root.GetComponent<VFXffect>()!;
        // The counter is static and covers other effects as well, so only the difference belongs
        // to this one.
        int others = VFXBase.totalActiveEmmiterCount;
        effect.OnSpawned();

        (int, int, int, bool, int) Show(VFXLOD level)
        {
            effect.SetLOD(level, true);
            // Thinning starts from the template's limits, not from the current ones: 10 and 40
            // become 5 and 20 in both calls, not 3 and 10 in the second. A limit of 1 stays 1, as
            // 0 would show nothing.
            effect.SetParticleDensity(0.5f);
            int[] limits = Array.ConvertAll(systems, static system => system.main.maxParticles);
            return (limits[0], limits[1], limits[2], systems[2].gameObject.activeSelf, VFXBase.totalActiveEmmiterCount - others);
        }
        // Level 2 includes level 1, hence two emitters. Level 3 adds its system and its trail,
        // which makes four.
        Assert.Equal((5, 20, 1, false, 2), Show(VFXLOD._2));
        Assert.Equal((5, 20, 1, true, 4), Show(VFXLOD._3));

        // One that was told to fall silent is heard of again in its next play.
        effect.StopEmitting();
        Assert.DoesNotContain(systems, static system => system.emission.enabled);
        effect.OnDespawned();
        Assert.Equal(others, VFXBase.totalActiveEmmiterCount);
        Assert.All(systems, static system => Assert.True(system.emission.enabled));

        // Nor does one count that is destroyed while it plays.
        effect.SetLOD(VFXLOD._3, true);
        EngineObject.DestroyImmediate(root);
        Assert.Equal(others, VFXBase.totalActiveEmmiterCount);
    }

    [Fact]
    public void An_effect_whose_template_has_no_data_plays_to_its_end()
    {
        var made = new GameObject("made by hand");
        ParticleSystem system = AddSystem(made, 1, 10);
        (system.main.loop, system.main.duration, system.main.startLifetime) = (false, 0.5f, 0.1f);
        VFXffect effect = VFXManager.Require<VFXffect>(made, Manager.pool)!;
        // Such an effect is made known to the manager by hand, before it plays. It runs for 0.5 s,
        // and its last particles live 0.1 s longer.
        Assert.True(Manager.EnCache(effect, Tag, 0) && effect.Play(-1, true));
        Step(0.3f);
        Assert.Equal(VFXState.Playing, effect.state);
        Step(0.6f);
        // It ends as Finished and its object is still there, so the test destroys it. Effects from
        // the pool end as Invalid.
        Assert.Equal((VFXState.Finished, 0), (effect.state, Manager.activeCount));
        EngineObject.DestroyImmediate(made);
    }

    /// <summary>
    /// The name decides the level: CacheComponents sorts the parts by "level_" and the number.
    /// </summary>
    static ParticleSystem AddSystem(GameObject root, int level, int limit)
    {
        var part = new GameObject($"level_{level}");
        part.transform.SetParent(root.transform, false);
        ParticleSystem system = part.AddComponent<ParticleSystem>()!;
        system.main.maxParticles = limit;
        system.GetComponent<ParticleSystemRenderer>()!.sharedMaterial = new Material((Shader)null!);
        return system;
    }

    static VFXBase Play(string name, bool isAsync)
    {
        var how = new VFXPlayAtParams(name, async: isAsync ? VFXUseAsyncLoad.True : VFXUseAsyncLoad.False, vfxTag: Tag);
        Assert.NotEqual(0, Manager.PlayAt(ref how, out VFXBase? effect));
        return effect!;
    }

    void Step(float seconds)
    {
        for (float passed = 0; passed < seconds; passed += 0.02f)
        {
            _bundles.Host.Step(0.02);
            Manager.Tick(Time.deltaTime);
        }
    }

    /// <summary>
    /// The clip's events call Begin and End by name, so a new name here needs the same change in
    /// the events.
    /// </summary>
    public sealed class Glints : Behaviour
    {
        internal string Heard = "";

        /// <summary>
        /// The lantern is given no player by the test, so the first call adds one. End must get the
        /// same one, or its StopAll would miss the effect.
        /// </summary>
        VFXPlayer Player => EngineUtils.RequireComponent<VFXPlayer>(gameObject)!;

        void Begin()
        {
            Heard += "begin ";
            Player.Play(new VFXPlayParams("Twinkle"));
            Heard += "begun ";
        }

        void End()
        {
            Heard += "end ";
            Player.StopAll();
        }
    }
}
