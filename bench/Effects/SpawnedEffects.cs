/*
 * Measures one round trip of an effect through two pools: the platform's DefaultObjectPool, with
 * placing, switching and messages written out by hand, and SpawnPool, which gets the pose through
 * its arguments. Both start from the same template, made by EffectParts, which also makes the
 * effects for the other effect benchmarks.
 */
using BenchmarkDotNet.Attributes;
using Engine;
using Microsoft.Extensions.ObjectPool;
using Morvek.Core;

namespace Bench;

/// <summary>An effect of four particle systems goes out of its pool and comes back: it is placed, switched on and off, and told both times.</summary>
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class SpawnedEffects
{
    readonly PrefabPoolOpArgs _args = new() { pose = new TransformWorldPose(new Vector3(1, 2, 3), Quaternion.identity) };
    DefaultObjectPool<Transform> _platform = null!;
    SpawnPool _pool = null!;
    AssetObject _record = null!;

    [GlobalSetup]
    public void Setup()
    {
        TestHost.Get();
        GameObjectPool.Create();
        GameObject template = EffectParts.Make();
        _pool = GameObjectPool.GetPool("Bench", false);
        _record = AssetObject.New(template, "effect", typeof(GameObject), AssetLoadFlag.None).refvalue!;
        _platform = new DefaultObjectPool<Transform>(new Copies(template));
    }

    [Benchmark(Baseline = true, Description = "Microsoft.Extensions.ObjectPool")]
    public void Platform()
    {
        Transform instance = _platform.Get();
        instance.SetPositionAndRotation(_args.pose!.Value.position, _args.pose.Value.rotation);
        instance.gameObject.SetActive(true);
        // Both messages go out between the two SetActive calls, while the instance is active.
        instance.gameObject.Broadcast("OnSpawned");
        instance.gameObject.Broadcast("OnDespawned");
        instance.gameObject.SetActive(false);
        _platform.Return(instance);
    }

    [Benchmark(Description = "SpawnPool")]
    public void Ours()
    {
        PrefabPool? made = null;
        Transform instance = _pool.Spawn(_record, ref made, AssetLoadOption.InstantiatePrefab, 1, _args, null)!;
        _pool.Despawn(instance, true, false);
    }

    /// <summary>
    /// The pool calls Create when it has nothing to lend. Platform returns its instance before the
    /// next Get, so one copy serves the whole run.
    /// </summary>
    sealed class Copies(GameObject template) : PooledObjectPolicy<Transform>
    {
        public override Transform Create() => EngineObject.Instantiate(template).transform;
        /// <summary>
        /// True lets the pool keep the instance; after false it would drop it, and the next Get
        /// would pay for a new copy.
        /// </summary>
        public override bool Return(Transform instance) => true;
    }
}

static class EffectParts
{
    internal const int Systems = 4;

    /// <summary>The way most effects are made: a root with some particle systems below it.</summary>
    internal static GameObject Make()
    {
        var root = new GameObject("effect");
        for (int i = 0; i < Systems; i++)
        {
            var part = new GameObject("part" + i);
            part.transform.SetParent(root.transform, false);
            ParticleSystem system = part.AddComponent<ParticleSystem>();
            system.main.loop = true;
            system.GetComponent<ParticleSystemRenderer>()!.sharedMaterial = new Material((Shader)null!);
        }
        VFXffect effect = root.AddComponent<VFXffect>();
        // Has to follow the loop that attaches the parts, because the lines below read
        // m_particleSystems[0] to [3].
        effect.CacheComponents();
        effect.m_particleSystemsInfo = new Morvek.Gfx.VFXInfo_PS[Systems];
        // The info array holds structs or empty slots until Init gives each one its index, its
        // system and the root.
        for (int i = 0; i < Systems; i++) effect.m_particleSystemsInfo[i].Init(i, effect.m_particleSystems![i], root.transform);
        return root;
    }
}
