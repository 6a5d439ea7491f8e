/*
 * Builds the same line in three ways; the values are fields, not constants, so the compiler cannot
 * put the text together beforehand. string.Format boxes both numbers, the interpolated string
 * neither.
 */
using BenchmarkDotNet.Attributes;
using Morvek.Base;

namespace Bench;

/// <summary>A log line of three values.</summary>
public class Formatting
{
    int _count = 12345;
    float _share = 2.5f;
    string _name = "hero";

    [Benchmark(Baseline = true)] public string FormatFast() => StringUtils.FormatFast("{0}: {1:f2} of {2}", _name, _share, _count);
    [Benchmark] public string StringFormat() => string.Format("{0}: {1:f2} of {2}", _name, _share, _count);
    [Benchmark] public string Interpolated() => $"{_name}: {_share:f2} of {_count}";
}
