using System.Collections.Generic;
using BenchmarkDotNet.Attributes;
using Engine;
using Morvek.Core;

namespace Bench;

/// <summary>One step of 500 effects that play, against a loop that does no more than ask each of their particle systems whether it has stopped.</summary>
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class LiveEffects
{
    const int Count = 500;

    // Made once for both measurements: there is one manager.
    static readonly List<VFXffect> s_effects = [];

    [GlobalSetup]
    public void Setup()
    {
        if (s_effects.Count > 0) return;
        TestHost.Get();
        GameObjectPool.Create();
        VFXManager.Create();
        for (int i = 0; i < Count; i++)
        {
            VFXffect effect = EffectParts.Make().GetComponent<VFXffect>()!;
            effect.OnSpawned();
            VFXManager.sharedInstance!.EnCache(effect, 0, 0);
            effect.Play(0, true);
            s_effects.Add(effect);
        }
    }

    [Benchmark(Baseline = true, Description = "plain loop")]
    public int Loop()
    {
        int playing = 0;
        foreach (VFXffect effect in s_effects)
        {
            foreach (ParticleSystem system in effect.m_particleSystems!) playing += system.isStopped ? 0 : 1;
        }
        return playing;
    }

    [Benchmark(Description = "VFXManager.Tick")]
    public void Tick() => VFXManager.sharedInstance!.Tick(0.01f);
}
