using System;
using System.Collections.Generic;
using System.Numerics;
using System.Runtime.InteropServices;
using System.Text;

namespace Morvek.Core;

/// <summary>
/// Compares texts up to their first NUL, with or without the case of the letters A to Z. Tables that use it can be asked with a piece of a text
/// (<see cref="Dictionary{TKey,TValue}.GetAlternateLookup{TAlternateKey}"/>), so that a look-up needs no new string.
/// </summary>
public sealed class NTStringComparer(bool ignoreCase) : IComparer<string>, IEqualityComparer<string>, IAlternateEqualityComparer<ReadOnlySpan<char>, string>
{
    public static readonly NTStringComparer sharedInstance = new(false);
    public static readonly NTStringComparer sharedInstance_ignoreCase = new(true);

    /// <summary>Differs in each process, so that nobody can prepare texts that all have the same hash.</summary>
    static readonly ulong s_seed = (ulong)Random.Shared.NextInt64();

    /// <summary>The text before its first NUL.</summary>
    public static ReadOnlySpan<char> Logical(ReadOnlySpan<char> text)
    {
        int end = text.IndexOf('\0');
        return end < 0 ? text : text[..end];
    }

    public int Compare(string? x, string? y) => Compare(x.AsSpan(), y.AsSpan());

    public int Compare(ReadOnlySpan<char> x, ReadOnlySpan<char> y)
    {
        x = Logical(x);
        y = Logical(y);
        for (int i = 0; i < x.Length && i < y.Length; i++)
        {
            int order = Fold(x[i]) - Fold(y[i]);
            if (order != 0) return order;
        }
        return x.Length > y.Length ? Fold(x[y.Length]) : x.Length < y.Length ? -Fold(y[x.Length]) : 0;
    }

    public bool Equals(string? x, string? y) => ReferenceEquals(x, y) || x != null && y != null && Equals(x.AsSpan(), y);
    public int GetHashCode(string text) => GetHashCode(text.AsSpan());

    public bool Equals(ReadOnlySpan<char> text, string other)
    {
        if (text.SequenceEqual(other)) return true;
        text = Logical(text);
        ReadOnlySpan<char> key = Logical(other);
        // Only letters of ASCII are compared without their case.
        return text.Length == key.Length && (text.SequenceEqual(key) || ignoreCase && (Ascii.EqualsIgnoreCase(text, key) || Compare(text, key) == 0));
    }

    /// <summary>Hashes eight letters at a time. Some different characters give the same hash, which only costs a comparison.</summary>
    public int GetHashCode(ReadOnlySpan<char> text)
    {
        const ulong Case = 0x0020_0020_0020_0020, Factor = 0x9E37_79B9_7F4A_7C15;
        text = Logical(text);
        ulong fold = ignoreCase ? Case : 0, even = s_seed + (ulong)text.Length, odd = ~s_seed;
        ReadOnlySpan<ulong> blocks = MemoryMarshal.Cast<char, ulong>(text);
        int i = 0;
        for (; i + 1 < blocks.Length; i += 2)
        {
            even = (BitOperations.RotateLeft(even, 23) ^ (blocks[i] | fold)) * Factor;
            odd = (BitOperations.RotateLeft(odd, 23) ^ (blocks[i + 1] | fold)) * Factor;
        }
        if (i < blocks.Length) odd = (BitOperations.RotateLeft(odd, 23) ^ (blocks[i] | fold)) * Factor;
        ulong rest = 0;
        foreach (char letter in text[(blocks.Length * 4)..]) rest = rest << 16 | letter;
        even = (BitOperations.RotateLeft(even, 23) ^ (rest | fold)) * Factor;
        return (int)((BitOperations.RotateLeft(odd, 29) ^ even) * Factor >> 32);
    }

    string IAlternateEqualityComparer<ReadOnlySpan<char>, string>.Create(ReadOnlySpan<char> text) => Logical(text).ToString();

    int Fold(char c) => ignoreCase && c is >= 'A' and <= 'Z' ? c | 0x20 : c;
}
