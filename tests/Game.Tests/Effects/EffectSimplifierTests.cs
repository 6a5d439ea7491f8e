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

    public EffectSimplifierTests()
    {
        (VFXffectSimplifier.cfgSettings.enabled, VFXffectSimplifier.cfgSettings.ready) = (true, true);
        (SpawnPool.onDestroyInstance, PrefabPool.onSpawnInstance) = (Setup.OnInstanceDestroyed, Setup.OnEffectSpawned);
    }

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
        Assert.Equal((30, 2, Status.Reconstructed), (pool.freeCount, CountSystems(effect), StatusOf(effect)));
        Assert.All(effect.m_particleSystems!, system => Assert.True(system.transform.IsChildOf(effect.transform) && system.isPlaying));
        Assert.Equal(["Flash", "Sparks"], effect.m_particleSystems!.Select(static system => system.name).Order());

        // Nobody needs them yet: it keeps them for its next play.
        End(effect);
        Assert.Equal((30, Status.Reconstructed), (pool.freeCount, StatusOf(effect)));
        Assert.Same(effect, Play());

        ParticleSystem?[] taken = [.. Enumerable.Range(0, 15).Select(_ => pool.Alloc())];
        End(effect);
        Assert.Equal((17, 0, Status.Simplified), (pool.freeCount, CountSystems(effect), StatusOf(effect)));
        Assert.All(pool.GetComponentsInChildren<ParticleSystemRenderer>(true), static renderer => Assert.Null(renderer.sharedMaterial));
        for (int i = 0; i < taken.Length; i++) pool.Free(ref taken[i]);
        Assert.Equal((effect, 30, 2), (Play(), pool.freeCount, CountSystems(effect)));
    }

    [Fact]
    public void A_thinner_effect_is_thin_again_with_new_systems()
    {
        VFXffect effect = Play(density: 0.5f);
        int[] limits = LimitsOf(effect);
        Assert.Equal([1, 12], limits.Order());
        End(effect);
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
        records[0].psArrayIndex = 99;
        using (var log = new LogNotes())
        {
            simplifier.Build();
            Assert.Equal(2, log.TakeErrors().Length);
        }
        Assert.Equal((free, 0, Status.Simplified), (VFXParticleSystemPool.sharedInstance.freeCount, CountSystems(effect), simplifier.status));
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
            if (i == 40) before = GC.GetAllocatedBytesForCurrentThread();
            simplifier.RemoveAllPurePS(VFXParticleSystemPool.PoolingType.Recycled);
            simplifier.Build();
        }
        Assert.Equal(0, GC.GetAllocatedBytesForCurrentThread() - before);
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
        VFXManager.sharedInstance!.Tick(0);
        Assert.False(effect.gameObject.activeSelf);
    }

    static int CountSystems(VFXffect effect) => effect.GetComponentsInChildren<ParticleSystem>(true).Length;
    static int[] LimitsOf(VFXffect effect) => Array.ConvertAll(effect.m_particleSystems!, static system => system.main.maxParticles);
    static Status StatusOf(VFXffect effect) => effect.GetComponent<VFXffectSimplifier>()!.status;
}
