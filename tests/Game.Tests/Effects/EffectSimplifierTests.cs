/*
 * Checks that effects borrow their particle systems from a shared pool and give them back when
 * they are needed elsewhere. The constructor switches the simplifier on and hooks it into spawning
 * and destruction, which has to happen before the first effect is made. An effect is Reconstructed
 * while it has its systems and Simplified without them, and Build puts them back from the records
 * of its template. Play and End take an effect through one use, and the tests compare the pool's
 * free count with what the effect holds.
 */
using System;
using System.Linq;
using Engine;
using Game.Tests.Packages;
using Morvek.Core;
using PlumeGame;
using Status = VFXffectSimplifier.Status;

namespace Game.Tests.Effects;

/// <summary>The game's own effects, which share their particle systems.</summary>
public sealed class EffectSimplifierTests : IDisposable
{
    const string Sparks = "Sparks";

    readonly InstalledAssets _bundles = new();

    /// <summary>
    /// These settings and hooks are static and outlive the instance, so Dispose has to take them
    /// back for tests that run without the simplifier.
    /// </summary>
    public EffectSimplifierTests()
    {
        (VFXffectSimplifier.cfgSettings.enabled, VFXffectSimplifier.cfgSettings.ready) = (true, true);
        (SpawnPool.onDestroyInstance, PrefabPool.onSpawnInstance) = (Setup.OnInstanceDestroyed, Setup.OnEffectSpawned);
    }

    /// <summary>
    /// The hooks go before the assets, so that instances destroyed with the assets no longer call
    /// them.
    /// </summary>
    public void Dispose()
    {
        (SpawnPool.onDestroyInstance, PrefabPool.onSpawnInstance) = (null, null);
        VFXffectSimplifier.cfgSettings.ready = false;
        _bundles.Dispose();
    }

    [Fact]
    public void Effects_have_particle_systems_while_they_play()
    {
        VFXffect effect = Play();
        VFXParticleSystemPool pool = VFXParticleSystemPool.sharedInstance!;
        // The effect holds 2 systems and 30 are free, so the pool has 32 in all.
        Assert.Equal((30, 2, Status.Reconstructed), (pool.freeCount, CountSystems(effect), StatusOf(effect)));
        Assert.All(effect.m_particleSystems!, system => Assert.True(system.transform.IsChildOf(effect.transform) && system.isPlaying));
        Assert.Equal(["Flash", "Sparks"], effect.m_particleSystems!.Select(static system => system.name).Order());

        // Nobody needs them yet: it keeps them for its next play.
        End(effect);
        Assert.Equal((30, Status.Reconstructed), (pool.freeCount, StatusOf(effect)));
        Assert.Same(effect, Play());

        // With 15 taken only 15 are free. Now the pool is short, and the effect gives up its 2
        // when it ends, which makes 17.
        ParticleSystem?[] taken = [.. Enumerable.Range(0, 15).Select(_ => pool.Alloc())];
        End(effect);
        Assert.Equal((17, 0, Status.Simplified), (pool.freeCount, CountSystems(effect), StatusOf(effect)));
        // A system in the pool must not hold on to the material of the effect it served.
        Assert.All(pool.GetComponentsInChildren<ParticleSystemRenderer>(true), static renderer => Assert.Null(renderer.sharedMaterial));
        // Giving back the 15 makes 32 again, and the next play takes 2 of them.
        for (int i = 0; i < taken.Length; i++) pool.Free(ref taken[i]);
        Assert.Equal((effect, 30, 2), (Play(), pool.freeCount, CountSystems(effect)));
    }

    [Fact]
    public void A_thinner_effect_is_thin_again_with_new_systems()
    {
        VFXffect effect = Play(density: 0.5f);
        int[] limits = LimitsOf(effect);
        // Sorted, because the order of the two systems is not promised. Further down the arrays
        // are compared as they are, system by system.
        Assert.Equal([1, 12], limits.Order());
        End(effect);
        // Takes the systems away even though the pool has plenty. The next play gets others with
        // limits from the template, and the density must be applied to those anew.
        effect.GetComponent<VFXffectSimplifier>()!.RemoveAllPurePS(VFXParticleSystemPool.PoolingType.Recycled);
        Assert.Same(effect, Play(density: 0.5f));
        Assert.Equal(limits, LimitsOf(effect));
    }

    [Fact]
    public void A_build_that_fails_leaves_nothing_behind()
    {
        VFXffect effect = Play();
        var simplifier = effect.GetComponent<VFXffectSimplifier>()!;
        End(effect);
        simplifier.RemoveAllPurePS(VFXParticleSystemPool.PoolingType.Recycled);
        int free = VFXParticleSystemPool.sharedInstance!.freeCount;
        var records = simplifier.template!.purePSList!;
        int index = records[0].psArrayIndex;
        // No system has the index 99, so the build fails on the first record.
        records[0].psArrayIndex = 99;
        using (var log = new LogNotes())
        {
            simplifier.Build();
            Assert.Equal(2, log.TakeErrors().Length);
        }
        // Whatever the failed build had taken is back in the pool, and the effect counts as
        // Simplified, so it can be built again.
        Assert.Equal((free, 0, Status.Simplified), (VFXParticleSystemPool.sharedInstance.freeCount, CountSystems(effect), simplifier.status));
        // The index has to be put back first, since Build reads these records each time. Then it
        // takes its 2 systems.
        records[0].psArrayIndex = index;
        simplifier.Build();
        Assert.Equal((free - 2, Status.Reconstructed), (VFXParticleSystemPool.sharedInstance.freeCount, simplifier.status));
    }

    [Fact]
    public void Systems_that_are_used_again_need_no_new_memory()
    {
        var simplifier = Play().GetComponent<VFXffectSimplifier>()!;
        long before = 0;
        for (int i = 0; i < 60; i++)
        {
            // After 40 rounds to warm up, 20 are measured. Each gives back both systems and takes
            // two again.
            if (i == 40) before = GC.GetAllocatedBytesForCurrentThread();
            simplifier.RemoveAllPurePS(VFXParticleSystemPool.PoolingType.Recycled);
            simplifier.Build();
        }
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
    }

    /// <summary>Everything in this effect refers to another part of it, but for the glow.</summary>
    [Fact]
    public void Parts_that_refer_to_one_another_are_those_of_one_effect()
    {
        var made = new GameObject("Rocket");
        made.SetActive(false);
        // Ten systems in all, with the two added below. Most are tied to another part in a
        // different way: by a list of transforms, a stored call, a simulation space or
        // sub-emitters.
        ParticleSystem beam = AddSystem(made, "Beam"), space = AddSystem(made, "Space"), inside = AddSystem(made, "Inside"), called = AddSystem(made, "Called");
        ParticleSystem stars = AddSystem(made, "Stars"), unseen = AddSystem(made, "Unseen"), rain = AddSystem(made, "Rain"), cloud = AddSystem(made, "Cloud");
        AddSystem(made, "Glow");
        AddSystem(made, "level_3");
        made.AddComponent<VFXffectStretch>()!.startTrsList = [beam.transform];
        made.AddComponent<Caller>()!.Called = [new Caller.Call { Target = called }];
        inside.main.customSimulationSpace = space.transform;
        // A system that draws nothing itself but still sets off the stars, so it cannot be judged
        // by its renderer.
        unseen.GetComponent<ParticleSystemRenderer>()!.enabled = false;
        (unseen.subEmitters.enabled, cloud.subEmitters.enabled) = (true, true);
        unseen.subEmitters.AddSubEmitter(new ParticleSubEmitter { system = stars, emitProbability = 1 });
        cloud.subEmitters.AddSubEmitter(new ParticleSubEmitter { system = rain, emitProbability = 1 });
        made.AddComponent<VFXffectData>();
        made.AddComponent<VFXffectSimplifier>();
        // A copy reads the template, and gives away what can go when it wakes.
        GameObject template = EngineObject.Instantiate(made);
        template.SetActive(true);
        // Two of the ten have gone, the glow among them. The other eight stay as systems of the
        // template.
        Assert.Equal(8, template.GetComponentsInChildren<ParticleSystem>(true).Length);
        Assert.Null(template.transform.Find("Glow"));

        GameObject[] effects = [EngineObject.Instantiate(template), EngineObject.Instantiate(template)];
        // Both are built before either is checked, so that a reference leading into the other copy
        // or back to the template is found out.
        foreach (GameObject effect in effects) effect.GetComponent<VFXffectSimplifier>()!.Build();
        foreach (GameObject effect in effects)
        {
            Transform root = effect.transform;
            // Looks only below this copy's root. Names are unique there, so each match is the part
            // that belongs to this effect.
            ParticleSystem Find(string name) => root.Find(name)!.GetComponent<ParticleSystem>()!;
            Assert.Equal(10, effect.GetComponentsInChildren<ParticleSystem>(true).Length);
            Assert.Same(root.Find("Beam"), effect.GetComponent<VFXffectStretch>()!.startTrsList[0]);
            Assert.Same(Find("Called"), effect.GetComponent<Caller>()!.Called[0].Target);
            Assert.Same(root.Find("Space"), Find("Inside").main.customSimulationSpace);
            Assert.Same(Find("Stars"), Find("Unseen").subEmitters.GetSubEmitter(0).system);
            Assert.Equal((Find("Rain"), true), (Find("Cloud").subEmitters.GetSubEmitter(0).system, Find("Cloud").subEmitters.enabled));
            // The level's group must point to the part in this copy as well, or SetLOD would
            // switch a part of another object.
            Assert.Same(root.Find("level_3"), effect.GetComponent<VFXffectData>()!.m_lodGroups._3.group!.transform);
        }
        // These were made without the manager or a pool, so nothing else removes them.
        foreach (GameObject used in (GameObject[])[.. effects, template, made]) EngineObject.DestroyImmediate(used);
    }

    static ParticleSystem AddSystem(GameObject root, string name)
    {
        var part = new GameObject(name);
        part.transform.SetParent(root.transform, false);
        ParticleSystem system = part.AddComponent<ParticleSystem>()!;
        system.GetComponent<ParticleSystemRenderer>()!.sharedMaterial = new Material((Shader)null!);
        return system;
    }

    /// <summary>Refers to others deep in its data, as stored events do.</summary>
    public sealed class Caller : Behaviour
    {
        public Call[] Called = [];

        /// <summary>
        /// A struct in an array: a rebuilt reference has to be written back into the element, as a
        /// change to a copy of it would be lost.
        /// </summary>
        public struct Call
        {
            /// <summary>
            /// Declared as Component, so the field's type does not tell that it holds a particle
            /// system.
            /// </summary>
            public Component Target;
        }
    }

    static VFXffect Play(float density = 1)
    {
        var how = new VFXPlayAtParams(Sparks) { particleDensity = density };
        Assert.NotEqual(0, VFXManager.sharedInstance!.PlayAt(ref how, out VFXBase? effect));
        return (VFXffect)effect!;
    }

    static void End(VFXffect effect)
    {
        effect.Stop();
        // A tick of no length: the stopped effect is put away without any time passing for others.
        VFXManager.sharedInstance!.Tick(0);
        Assert.False(effect.gameObject.activeSelf);
    }

    /// <summary>
    /// Inactive children count too, so a system that is merely switched off is not taken for one
    /// that was given back.
    /// </summary>
    static int CountSystems(VFXffect effect) => effect.GetComponentsInChildren<ParticleSystem>(true).Length;
    static int[] LimitsOf(VFXffect effect) => Array.ConvertAll(effect.m_particleSystems!, static system => system.main.maxParticles);
    static Status StatusOf(VFXffect effect) => effect.GetComponent<VFXffectSimplifier>()!.status;
}
