using System;
using BenchmarkDotNet.Attributes;
using Morvek.Base;

namespace Bench;

/// <summary>A function bound to two values and called once, as for every deferred action, against a lambda that captures them.</summary>
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class Closures
{
    static readonly Func<string, ID64, bool> s_target = static (text, id) => text.Length == id.Value;

    readonly string _text = "abc";
    FuncClosure<bool> _closure;
    Func<bool>? _lambda;

    [Benchmark(Baseline = true, Description = "lambda")]
    public bool Lambda()
    {
        string text = _text;
        ID64 id = 3;
        _lambda = () => text.Length == id.Value;
        return _lambda();
    }

    [Benchmark(Description = "closure")]
    public bool Closure() => FuncClosure<bool>.Init(ref _closure, s_target, _text, 3).Invoke();
}
