using System;
using System.Collections.Generic;

namespace Morvek.Base;

partial class StringUtils
{
    public static bool StartsWith_Ordinal(string a, string b) => a.StartsWith(b, StringComparison.Ordinal);

    public static bool EndsWith_Ordinal(string a, string b) => a.EndsWith(b, StringComparison.Ordinal);

    /// <summary>Takes A to Z for a to z, and no other character for another.</summary>
    public static bool StartsWith_OrdinalIgnoreCase(string a, string b) =>
        a.Length >= b.Length && EqualsFolded(a.AsSpan(0, b.Length), b);

    /// <inheritdoc cref="StartsWith_OrdinalIgnoreCase"/>
    public static bool EndsWith_OrdinalIgnoreCase(string a, string b) =>
        a.Length >= b.Length && EqualsFolded(a.AsSpan(a.Length - b.Length), b);

    public static int CountOf(string str, char what)
    {
        int count = 0;
        foreach (char c in str)
            if (c == what) count++;
        return count;
    }

    /// <summary>Adds a text that is not empty to a list that does not hold it yet.</summary>
    public static void AddUniqueString(List<string>? list, string? str)
    {
        if (list != null && !string.IsNullOrEmpty(str) && !list.Contains(str)) list.Add(str);
    }

    /// <summary>The first text that is not empty; the last one, whatever it is, when there is none.</summary>
    public static string? SelectNonEmpty(params ReadOnlySpan<string?> candidatesAndFallback)
    {
        foreach (string? candidate in candidatesAndFallback)
            if (!string.IsNullOrEmpty(candidate)) return candidate;
        return candidatesAndFallback[^1];
    }

    public static int ToLower(int chr) => chr is >= 'A' and <= 'Z' ? chr + 32 : chr;

    public static int ToUpper(int chr) => chr is >= 'a' and <= 'z' ? chr - 32 : chr;

    static bool EqualsFolded(ReadOnlySpan<char> a, ReadOnlySpan<char> b)
    {
        for (int i = 0; i < a.Length; i++)
            if (ToLower((int)a[i]) != ToLower((int)b[i])) return false;
        return true;
    }
}
