using System;
using System.Runtime.InteropServices;

namespace Morvek.Collections.Generic;

/// <summary>
/// Ordinal equality of texts with a quicker hash than their own, which the platform's map does not use either. The seed keeps
/// outsiders from choosing texts that all fall into one bucket.
/// </summary>
sealed class TextComparer : Sys.IEqualityComparer<string>
{
    internal static readonly TextComparer Instance = new();

    static readonly ulong s_seed = (ulong)Random.Shared.NextInt64() | 1;

    public bool Equals(string? x, string? y) => string.Equals(x, y);

    public int GetHashCode(string? text)
    {
        ReadOnlySpan<char> chars = text;
        ReadOnlySpan<ulong> words = MemoryMarshal.Cast<char, ulong>(chars);
        ulong hash = s_seed ^ (uint)chars.Length;
        int i = 0;
        for (; i + 1 < words.Length; i += 2) hash = Fold(hash ^ words[i], s_seed ^ words[i + 1]);
        ulong rest = i < words.Length ? words[i] : 0, last = 0;
        foreach (char c in chars[(words.Length * 4)..]) last = last << 16 | c;
        hash = Fold(hash ^ rest, s_seed ^ last);
        return (int)(hash ^ hash >> 32);
    }

    static ulong Fold(ulong a, ulong b)
    {
        ulong high = Math.BigMul(a, b, out ulong low);
        return high ^ low;
    }
}
