/*
 * Fills a queue and a hash set of each kind once, then times walking the queues and looking
 * numbers up in the sets. No benchmark changes the collections, so each run sees the same
 * contents.
 */
using BenchmarkDotNet.Attributes;
using BenchmarkDotNet.Configs;
using Fx = Morvek.Collections.Generic;
using Sys = System.Collections.Generic;

namespace Bench;

/// <summary>The framework's queue and hash set against the platform's, with 10,000 numbers.</summary>
[GroupBenchmarksBy(BenchmarkLogicalGroupRule.ByCategory)]
[CategoriesColumn]
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class QueuesAndSets
{
    const int Count = 10_000;

    readonly Sys.Queue<int> _platformQueue = [];
    readonly Fx.Queue<int> _queue = new();
    readonly Sys.HashSet<int> _platformSet = [];
    readonly Fx.HashSet<int> _set = new();

    [GlobalSetup]
    public void Setup()
    {
        for (int i = 0; i < Count; i++)
        {
            _platformQueue.Enqueue(i);
            _queue.Enqueue(i);
            // Multiples of 7 leave gaps between the members; the lookups below rebuild the same
            // products, so each one is a hit and the result is 10,000.
            _platformSet.Add(7 * i);
            _set.Add(7 * i);
        }
    }

    [Benchmark(Baseline = true, Description = "platform"), BenchmarkCategory("walk a queue")]
    public int PlatformWalk()
    {
        int sum = 0;
        foreach (int item in _platformQueue) sum += item;
        return sum;
    }

    [Benchmark(Description = "ours"), BenchmarkCategory("walk a queue")]
    public int OursWalk()
    {
        int sum = 0;
        // Walks without dequeuing, so the queue stays full for the next run. The iterator serves
        // as its own end test and turns false past the last item.
        for (Fx.Queue<int>.Iterator i = _queue.Begin(); i; i.Next()) sum += i.Value;
        return sum;
    }

    [Benchmark(Baseline = true, Description = "platform"), BenchmarkCategory("look into a set")]
    public int PlatformLookUp()
    {
        int found = 0;
        for (int i = 0; i < Count; i++) found += _platformSet.Contains(7 * i) ? 1 : 0;
        return found;
    }

    [Benchmark(Description = "ours"), BenchmarkCategory("look into a set")]
    public int OursLookUp()
    {
        int found = 0;
        for (int i = 0; i < Count; i++) found += _set.Contains(7 * i) ? 1 : 0;
        return found;
    }
}
