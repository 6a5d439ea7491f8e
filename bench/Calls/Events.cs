/*
 * Raises a multicast delegate and a BetterEvent that hold equal listeners, so that only the cost
 * of raising differs.
 */
using System;
using BenchmarkDotNet.Attributes;
using Morvek.Base;

namespace Bench;

/// <summary>Raising a <see cref="BetterEvent{T1}"/> against a plain multicast delegate.</summary>
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class Events
{
    int _sum;
    Action<int>? _delegate;
    BetterEvent<int> _event;

    [Params(1, 8)]
    public int Listeners;

    [GlobalSetup]
    public void Setup()
    {
        for (int i = 0; i < Listeners; i++)
        {
            // A copy for each turn gives every listener its own captured value; with 8 listeners
            // one raise adds 8 + 28 = 36.
            int own = i;
            _delegate += argument => _sum += argument + own;
            _event += argument => _sum += argument + own;
        }
    }

    [Benchmark(Baseline = true, Description = "delegate")]
    public void Delegate() => _delegate!(1);

    [Benchmark(Description = "BetterEvent")]
    public void Event() => _event.Invoke(1);
}
