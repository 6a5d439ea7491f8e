/*
 * Times an indexed walk and a refill on the platform's list and on the framework's. Setup calls
 * the two fill benchmarks themselves, so the walks find 0 to 9,999 in both lists.
 */
using BenchmarkDotNet.Attributes;
using BenchmarkDotNet.Configs;
using Fx = Morvek.Collections.Generic;
using Sys = System.Collections.Generic;

namespace Bench;

/// <summary>The framework's list against the platform's.</summary>
[GroupBenchmarksBy(BenchmarkLogicalGroupRule.ByCategory)]
[CategoriesColumn]
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class Lists
{
    const int Count = 10_000;

    readonly Sys.List<int> _platform = [];
    readonly Fx.List<int> _ours = new();

    [GlobalSetup]
    public void Setup()
    {
        PlatformFill();
        OursFill();
    }

    [Benchmark(Baseline = true, Description = "platform"), BenchmarkCategory("walk")]
    public int PlatformWalk()
    {
        // The sum is 49,995,000, well within an int.
        int sum = 0;
        for (int i = 0; i < _platform.Count; i++) sum += _platform[i];
        return sum;
    }

    [Benchmark(Description = "ours"), BenchmarkCategory("walk")]
    public int OursWalk()
    {
        int sum = 0;
        for (int i = 0; i < _ours.Count; i++) sum += _ours[i];
        return sum;
    }

    [Benchmark(Baseline = true, Description = "platform"), BenchmarkCategory("fill")]
    public int PlatformFill()
    {
        // Clearing first keeps the length at 10,000 however often this runs. The platform's list
        // also keeps its capacity, so only the first fill has to grow it.
        _platform.Clear();
        for (int i = 0; i < Count; i++) _platform.Add(i);
        return _platform.Count;
    }

    [Benchmark(Description = "ours"), BenchmarkCategory("fill")]
    public int OursFill()
    {
        _ours.Clear();
        for (int i = 0; i < Count; i++) _ours.Add(i);
        return _ours.Count;
    }
}
