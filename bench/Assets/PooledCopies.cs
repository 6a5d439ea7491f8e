using BenchmarkDotNet.Attributes;
using Engine;
using Morvek.Core;

namespace Bench;

/// <summary>A thing of twenty parts that comes and goes: out of its pool, by the path of its template, and as a copy that is destroyed again.</summary>
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class PooledCopies
{
    const string Path = "Things/Acorn";

    GameObject _template = null!;
    SpawnPool _pool = null!;

    [GlobalSetup]
    public void Setup()
    {
        TestHost.Get();
        _template = new GameObject("Acorn");
        for (int i = 0; i < 19; i++) new GameObject("part").transform.SetParent(_template.transform);
        foreach (Transform part in _template.GetComponentsInChildren<Transform>()) part.gameObject.AddComponent<MeshRenderer>();
        GameObjectPool.Create();
        _pool = GameObjectPool.GetPool("Bench", false);
        AssetLoader.PoolInstantiate(Path, AssetObject.NewWithoutUnload(_template, Path, typeof(GameObject), AssetLoadFlag.None),
            _pool, AssetLoadOption.Default, 0, null, "");
    }

    [Benchmark(Baseline = true, Description = "Instantiate, Destroy")]
    public void Platform()
    {
        EngineObject.DestroyImmediate(EngineObject.Instantiate(_template));
        // What was enabled is kept until the next phase of the frame.
        LifeCycle.RunStarts();
    }

    [Benchmark(Description = "pool")]
    public void Ours()
    {
        (_, Transform? copy) = AssetLoader.LoadPrefabFromPool(Path, _pool, AssetLoadOption.InstantiatePrefab, AssetLoadFlag.None, 0);
        _pool.Despawn(copy, true, false);
    }
}
