/*
 * Compares the platform's SearchValues with BinaryWordFilter on one line and one list of words.
 * The constructor makes the list, gives it to the filter by way of a compiled temporary file and
 * to SearchValues directly.
 */
using System;
using System.Buffers;
using System.IO;
using System.Linq;
using BenchmarkDotNet.Attributes;
using Content;
using Morvek.Base;

namespace Bench;

/// <summary>A clean line of chat, 66 letters long, with 10,000 banned words.</summary>
[HideColumns("Error", "StdDev", "Median", "RatioSD", "Alloc Ratio", "Job")]
public class WordFilters
{
    /// <summary>
    /// A banned word in here would let ContainsAny stop early, and the whole line would no longer
    /// be searched.
    /// </summary>
    const string Line = "shall we meet at the pond tonight? bring a lantern and some acorns";

    readonly BinaryWordFilter _filter = new();
    readonly SearchValues<string> _platform;

    public WordFilters()
    {
        TestHost.Get();
        // The fixed seed gives the same words in each run, of 5 to 11 letters, as the upper bound
        // of Next is left out.
        var random = new Random(7);
        string[] words =
            [.. Enumerable.Range(0, 10_000).Select(_ => string.Concat(Enumerable.Range(0, random.Next(5, 12)).Select(_ => (char)random.Next('a', 'z' + 1))))];
        string file = Path.GetTempFileName();
        File.WriteAllBytes(file, WordList.Compile(words));
        if (!_filter.Load(file, null)) throw new InvalidDataException("the list was refused");
        File.Delete(file);
        _platform = SearchValues.Create(words, StringComparison.OrdinalIgnoreCase);
    }

    [Benchmark(Baseline = true, Description = "SearchValues")]
    public bool Platform() => Line.AsSpan().ContainsAny(_platform);

    [Benchmark(Description = "ours")]
    public bool Ours() => _filter.CountOfMaskedWords(Line) > 0;
}
