/*
 * Compares a dictionary of boxed objects with the framework's dataset, and an array of boxed
 * numbers with an array of SValue. The constructor stores the numbers 0 to 31 under the same names
 * on both sides, so the reads always find their entry and the writes replace one. Most benchmarks
 * report the time for one field, while the two that build a message report it for the whole
 * message.
 */
using System.Collections.Generic;
using System.Linq;
using BenchmarkDotNet.Attributes;
using BenchmarkDotNet.Configs;
using Morvek.Base;

namespace Bench;

/// <summary>Values of any type by name: the framework's dataset against a dictionary of objects.</summary>
[GroupBenchmarksBy(BenchmarkLogicalGroupRule.ByCategory)]
[CategoriesColumn]
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class DynamicValues
{
    const int Count = 32;

    readonly string[] _names = [.. Enumerable.Range(0, Count).Select(i => $"m_field{i}")];
    readonly Dictionary<string, object> _objects = [];
    readonly Dataset _dataset = new();
    readonly object[] _keptObjects = new object[Count];
    readonly SValue[] _keptValues = new SValue[Count];

    public DynamicValues()
    {
        for (int i = 0; i < Count; i++)
        {
            _objects[_names[i]] = i;
            _dataset.Set(_names[i], i);
        }
    }

    [Benchmark(Baseline = true, Description = "dictionary of objects", OperationsPerInvoke = Count), BenchmarkCategory("read a number")]
    public int ReadObject()
    {
        int sum = 0;
        // Unboxing needs the exact type that was stored, here int. A missing name would count as
        // 0; with all 32 present the sum is 496.
        foreach (string name in _names) sum += _objects.TryGetValue(name, out object? value) ? (int)value : 0;
        return sum;
    }

    [Benchmark(Description = "dataset", OperationsPerInvoke = Count), BenchmarkCategory("read a number")]
    public int ReadEntry()
    {
        int sum = 0;
        foreach (string name in _names) sum += _dataset.Get<int>(name);
        return sum;
    }

    [Benchmark(Description = "dataset, converted", OperationsPerInvoke = Count), BenchmarkCategory("read a number")]
    public float ReadConverted()
    {
        float sum = 0;
        // The entries were stored as int and are asked for as float, so each read includes a
        // conversion; the sum is again 496.
        foreach (string name in _names) sum += _dataset.Get<float>(name);
        return sum;
    }

    [Benchmark(Baseline = true, Description = "dictionary of objects", OperationsPerInvoke = Count), BenchmarkCategory("write a number")]
    public void WriteObject()
    {
        // Each assignment boxes its number in a new object, even though the key exists already.
        for (int i = 0; i < Count; i++) _objects[_names[i]] = i;
    }

    [Benchmark(Description = "dataset", OperationsPerInvoke = Count), BenchmarkCategory("write a number")]
    public void WriteEntry()
    {
        for (int i = 0; i < Count; i++) _dataset.Set(_names[i], i);
    }

    [Benchmark(Baseline = true, Description = "dictionary of objects"), BenchmarkCategory("message of 32 fields")]
    public int MakeObjects()
    {
        var message = new Dictionary<string, object>();
        for (int i = 0; i < Count; i++) message[_names[i]] = i;
        return message.Count;
    }

    [Benchmark(Description = "dataset"), BenchmarkCategory("message of 32 fields")]
    public int MakeDataset()
    {
        using Dataset message = Dataset.FromPool(Dataset.Type.HashTable);
        for (int i = 0; i < Count; i++) message.Set(_names[i], i);
        // Counted before the message is disposed at the end of the method, so the cost of taking
        // it from the pool and giving it back is included.
        return message.GetTableCount();
    }

    [Benchmark(Baseline = true, Description = "objects", OperationsPerInvoke = Count), BenchmarkCategory("keep a number")]
    public long KeepObjects()
    {
        object[] kept = _keptObjects;
        // Boxed as long, so the cast below must be to long too; a cast to int would throw.
        for (int i = 0; i < kept.Length; i++) kept[i] = (long)i;
        long sum = 0;
        foreach (object value in kept) sum += (long)value;
        return sum;
    }

    [Benchmark(Description = "values", OperationsPerInvoke = Count), BenchmarkCategory("keep a number")]
    public long KeepValues()
    {
        SValue[] kept = _keptValues;
        // Set works on the array element in place. Going through a local copy would leave the
        // array unchanged.
        for (int i = 0; i < kept.Length; i++) kept[i].Set((long)i);
        long sum = 0;
        for (int i = 0; i < kept.Length; i++) sum += kept[i].Read<long>();
        return sum;
    }
}
