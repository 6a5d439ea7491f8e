/*
 * Fills a platform dictionary and the framework's one with the same entries, by number and by
 * text, and times lookups, a full walk and a refill on each. Setup runs for each Count and
 * shuffles the keys once the maps are full, so keys are not asked for in the order of insertion.
 * The benchmarks return a sum or a count, which keeps the work from being optimized away.
 */
using System.Linq;
using BenchmarkDotNet.Attributes;
using BenchmarkDotNet.Configs;
using Fx = Morvek.Collections.Generic;
using Sys = System.Collections.Generic;

namespace Bench;

/// <summary>The framework's hash map against the platform's: objects by number and by text.</summary>
[GroupBenchmarksBy(BenchmarkLogicalGroupRule.ByCategory)]
[CategoriesColumn]
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class HashMaps
{
    int[] _numbers = [];
    string[] _texts = [];
    Sys.Dictionary<int, string> _platformByNumber = [];
    Fx.Dictionary<int, string> _oursByNumber = new();
    Sys.Dictionary<string, string> _platformByText = [];
    Fx.Dictionary<string, string> _oursByText = new();

    [Params(100, 10_000)]
    public int Count;

    [GlobalSetup]
    public void Setup()
    {
        var random = new System.Random(1);
        // Multiples of 7, so the keys have gaps: 0, 7, 14 and so on, up to 69,993 for 10,000
        // entries.
        _numbers = [.. Enumerable.Range(0, Count).Select(i => i * 7)];
        _texts = [.. _numbers.Select(n => $"assets/models/{n}.prefab")];
        for (int i = 0; i < Count; i++)
        {
            // Both maps receive the same string object, so neither side differs in its values.
            _platformByNumber[_numbers[i]] = _oursByNumber[_numbers[i]] = _texts[i];
            _platformByText[_texts[i]] = _oursByText[_texts[i]] = _texts[i];
        }
        // From here on _numbers[i] and _texts[i] no longer belong together, so entries must be
        // added before this. The shuffled texts are the very objects used as keys, and each lookup
        // is a hit.
        random.Shuffle(_numbers);
        random.Shuffle(_texts);
    }

    [Benchmark(Baseline = true, Description = "platform"), BenchmarkCategory("by number")]
    public int PlatformByNumber()
    {
        int found = 0;
        foreach (int key in _numbers)
            if (_platformByNumber.TryGetValue(key, out string? value)) found += value.Length;
        return found;
    }

    [Benchmark(Description = "ours"), BenchmarkCategory("by number")]
    public int OursByNumber()
    {
        int found = 0;
        foreach (int key in _numbers)
            if (_oursByNumber.TryGetValue(key, out string? value)) found += value.Length;
        return found;
    }

    [Benchmark(Baseline = true, Description = "platform"), BenchmarkCategory("by text")]
    public int PlatformByText()
    {
        int found = 0;
        foreach (string key in _texts)
            if (_platformByText.TryGetValue(key, out string? value)) found += value.Length;
        return found;
    }

    [Benchmark(Description = "ours"), BenchmarkCategory("by text")]
    public int OursByText()
    {
        int found = 0;
        foreach (string key in _texts)
            if (_oursByText.TryGetValue(key, out string? value)) found += value.Length;
        return found;
    }

    [Benchmark(Baseline = true, Description = "platform"), BenchmarkCategory("walk")]
    public int PlatformWalk()
    {
        int sum = 0;
        foreach (var (key, value) in _platformByNumber) sum += key + value.Length;
        return sum;
    }

    [Benchmark(Description = "ours"), BenchmarkCategory("walk")]
    public int OursWalk()
    {
        int sum = 0;
        // The iterator itself is the loop condition: it counts as true while it stands on an
        // entry, and Next moves it on.
        for (var i = _oursByNumber.Begin(); i; i.Next()) sum += i.Key + i.Value.Length;
        return sum;
    }

    [Benchmark(Baseline = true, Description = "platform"), BenchmarkCategory("fill")]
    public int PlatformFill()
    {
        // Clear keeps the platform dictionary's capacity, so this times refilling and not growth.
        // The values are empty texts afterwards, so a lookup on the same instance would then add
        // up to 0.
        _platformByNumber.Clear();
        foreach (int key in _numbers) _platformByNumber[key] = "";
        return _platformByNumber.Count;
    }

    [Benchmark(Description = "ours"), BenchmarkCategory("fill")]
    public int OursFill()
    {
        _oursByNumber.Clear();
        foreach (int key in _numbers) _oursByNumber[key] = "";
        return _oursByNumber.Count;
    }
}
