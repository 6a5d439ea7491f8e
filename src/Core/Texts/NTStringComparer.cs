using System;
using System.Collections.Generic;
using System.Text;

namespace Morvek.Core;

/// <summary>
/// Compares texts up to their first NUL, with or without the case of the letters A to Z. Tables that use it can be asked with a piece of a text
/// (<see cref="Dictionary{TKey,TValue}.GetAlternateLookup{TAlternateKey}"/>), so that nobody makes a string to look something up.
/// </summary>
public sealed class NTStringComparer(bool ignoreCase) : IComparer<string>, IEqualityComparer<string>, IAlternateEqualityComparer<ReadOnlySpan<char>, string>
{
    public static readonly NTStringComparer sharedInstance = new(false);
    public static readonly NTStringComparer sharedInstance_ignoreCase = new(true);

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
        text = Logical(text);
        ReadOnlySpan<char> key = Logical(other);
        if (text.SequenceEqual(key)) return true;
        // Beyond ASCII, no letter equals another one.
        return ignoreCase && text.Length == key.Length && (Ascii.EqualsIgnoreCase(text, key) || Compare(text, key) == 0);
    }

    public int GetHashCode(ReadOnlySpan<char> text) => string.GetHashCode(Logical(text), ignoreCase ? StringComparison.OrdinalIgnoreCase : StringComparison.Ordinal);

    string IAlternateEqualityComparer<ReadOnlySpan<char>, string>.Create(ReadOnlySpan<char> text) => Logical(text).ToString();

    int Fold(char c) => ignoreCase && c is >= 'A' and <= 'Z' ? c | 0x20 : c;
}
