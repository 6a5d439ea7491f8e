/*
 * Compares two ways to give an effect its particle systems and take them away again: instantiating
 * and destroying a whole object tree, and Build followed by RemoveAllPurePS on one long-lived
 * copy. For the second way, Setup records each system of a template as data, removes the systems
 * and then instantiates what is left.
 */
using BenchmarkDotNet.Attributes;
using Engine;
using Morvek.Core;
using Morvek.Core.Gfx;
using PoolingType = VFXParticleSystemPool.PoolingType;

namespace Bench;

/// <summary>An effect gets its four particle systems and loses them again: copied and destroyed, or lent by the pool that all effects share.</summary>
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class RebuiltEffects
{
    GameObject _systems = null!;
    VFXffectSimplifier _copy = null!;

    [GlobalSetup]
    public void Setup()
    {
        TestHost.Get();
        VFXParticleSystemPool.Create();
        _systems = EffectParts.Make();
        EngineObject.DestroyImmediate(_systems.GetComponent<VFXffect>());
        GameObject template = EffectParts.Make();
        VFXffect effect = template.GetComponent<VFXffect>()!;
        template.AddComponent<VFXffectData>();
        var simplifier = template.AddComponent<VFXffectSimplifier>();
        simplifier.particleSystems = [];
        for (int i = 0; i < EffectParts.Systems; i++)
        {
            // The index ties the record to the same place in m_particleSystems that it is copied
            // from in the next line.
            var record = new ParticleSystemData { psArrayIndex = i };
            record.CopyFrom(effect.m_particleSystems![i], false, effect.m_particleSystems, null);
            simplifier.particleSystems.Add(record);
        }
        simplifier.AsDataOwner();
        // Comes after the loop, because CopyFrom reads the live systems.
        simplifier.RemoveAllPurePS(PoolingType.New);
        simplifier.Expire();
        _copy = EngineObject.Instantiate(template).GetComponent<VFXffectSimplifier>()!;
    }

    [Benchmark(Baseline = true, Description = "copied")]
    public void Copy() => EngineObject.DestroyImmediate(EngineObject.Instantiate(_systems));

    [Benchmark(Description = "lent by the pool")]
    public void Build()
    {
        _copy.Build();
        // Takes the systems away again so that the next Build starts without them.
        _copy.RemoveAllPurePS(PoolingType.Recycled);
    }
}
