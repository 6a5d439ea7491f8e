/*
 * Times the choice of eight lights out of 200 against sorting 200 records by weight. SetUp fills
 * both sides from the same lanterns, activates the group and ticks it once to check that eight are
 * chosen.
 */
using System.Collections.Generic;
using System.Reflection;
using BenchmarkDotNet.Attributes;
using Engine;
using Morvek.Gfx;

namespace Bench;

/// <summary>One frame of 200 lanterns of which the best eight light; against sorting the same records by the same weight.</summary>
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class SmallLights
{
    const int Count = 200;

    readonly List<UserLightInfo> _records = [], _sorted = new(Count);
    GameObject _root = null!;

    [GlobalSetup]
    public void SetUp()
    {
        TestHost.Get();
        MainThread.Bind();
        _root = new GameObject("lanterns");
        // Stays inactive while the lanterns and the group are put together, and is switched on
        // when they are complete.
        _root.SetActive(false);
        var eye = new GameObject("eye") { tag = "MainCamera" };
        eye.AddComponent<Camera>().transform.SetParent(_root.transform);
        // A fixed seed gives the same lanterns in each run, so figures can be compared.
        var random = new RandomStream(1);
        for (int i = 0; i < Count; i++)
        {
            Light lantern = new GameObject("lantern").AddComponent<Light>();
            lantern.transform.SetParent(_root.transform);
            lantern.transform.position = new Vector3(random.Range(-3f, 3f), 0, 10);
            (lantern.range, lantern.bounceIntensity) = (2, random.Range(0f, 10f));
            // The weight falls as the intensity rises: 0 gives 100, and 9 gives 10.
            _records.Add(new UserLightInfo { light = lantern, weight = 100 / (lantern.bounceIntensity + 1) });
        }
        _root.AddComponent<UserLightGroup>().m_cd = 0;
        _root.SetActive(true);
        Choose();
        if (UserLightGroup.manager.GetCurrentLights(null).Count != 8) throw new TargetException("Not all places are taken");
    }

    [GlobalCleanup]
    public void CleanUp() => EngineObject.DestroyImmediate(_root);

    [Benchmark(Baseline = true, Description = "List.Sort")]
    public void Sort()
    {
        _sorted.Clear();
        // Filled anew for each call, since sorting works in place and would otherwise meet a list
        // already in order.
        _sorted.AddRange(_records);
        // Comparing b with a puts the heaviest first.
        _sorted.Sort(static (a, b) => b.weight.CompareTo(a.weight));
    }

    [Benchmark(Description = "lanterns")]
    public void Choose() => UserLightGroup.manager.Tick(0.016f);
}
