using System;
using System.Collections.Generic;
using System.Diagnostics.CodeAnalysis;
using System.Linq;
using System.Text;
using Engine;
using Morvek.Generators;

namespace Morvek.Base;

/// <summary>The framework's text toolbox.</summary>
public static partial class StringUtils
{
    public static string? FormatFast(string? s) => s;

    /// <summary>The empty text when the format is missing or formatting fails.</summary>
    [Overloads(16)]
    public static string FormatFast<T1>(string? format, T1 arg1)
    {
        using var text = new TextBuilder();
        return text.AppendFormat(format, arg1) ? text.ToString() : "";
    }

    public static string FormatFast(string? format, object?[]? args)
    {
        using var text = new TextBuilder();
        return text.AppendFormat(format, args) ? text.ToString() : "";
    }

    [return: NotNullIfNotNull(nameof(sb))]
    public static StringBuilder? AppendFormatFast(StringBuilder? sb, string? s) => sb?.Append(s);

    /// <summary>Appends nothing when the format is missing or formatting fails.</summary>
    [Overloads(16)]
    public static StringBuilder AppendFormatFast<T1>(StringBuilder sb, string? format, T1 arg1)
    {
        using var text = new TextBuilder();
        return text.AppendFormat(format, arg1) ? sb.Append(text.Text) : sb;
    }

    public static string FormatMemorySize(int size) => FormatMemorySize((long)size);

    public static string FormatMemorySize(long size)
    {
        // The smallest number has no positive counterpart of its own type.
        ulong amount = size < 0 ? 0 - (ulong)size : (ulong)size;
        string sign = size < 0 ? "-" : "";
        return amount switch
        {
            < 1L << 10 => FormatFast("{0}{1} B", sign, amount),
            < 1L << 20 => FormatFast("{0}{1:f2} KB", sign, amount / (double)(1L << 10)),
            < 1L << 30 => FormatFast("{0}{1:f2} MB", sign, amount / (double)(1L << 20)),
            _ => FormatFast("{0}{1:f2} GB", sign, amount / (double)(1L << 30)),
        };
    }

    static readonly string[] _EmptyStringArray = [];

    public static string[] emptyStringArray => _EmptyStringArray;
    public static StringBuilder newStringBuilder => new();

    public static StringBuilder AllocateStringBuilder(bool bigHint = false) => StringBuilderPool.Alloc(bigHint);

    public static void FreeStringBuilder(ref StringBuilder? sb, bool checkSize = false) => StringBuilderPool.Free(ref sb, false);

    public static string FreeStringBuilderToString(ref StringBuilder? sb, bool checkSize = false)
    {
        string text = sb?.ToString() ?? "";
        StringBuilderPool.Free(ref sb, false);
        return text;
    }

    public static void FreeStringBuilders(Sys.List<StringBuilder>? list)
    {
        if (list == null) return;
        for (int i = list.Count - 1; i >= 0; i--)
        {
            StringBuilder? sb = list[i];
            StringBuilderPool.Free(ref sb, false);
        }
        list.Clear();
    }

    const int MostCachedNumbers = 1024;

    static readonly string[] _Int2StringLut = [.. Enumerable.Range(0, 101).Select(i => i.ToString())];
    static readonly DataCache<int, string> _Int2StringCache = new(-1);

    /// <summary>The decimal text; numbers that are asked for again and again share one. Any thread.</summary>
    public static string IntToString(int value)
    {
        if ((uint)value < (uint)_Int2StringLut.Length) return _Int2StringLut[value];
        lock (_Int2StringCache)
        {
            if (_Int2StringCache.TryGetValue(value, out string? text, true)) return text;
            text = value.ToString();
            if (_Int2StringCache.Count < MostCachedNumbers) _Int2StringCache.Add(value, text);
            return text;
        }
    }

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

    // Texts may be shared and never change: an edit puts a new one into the caller's variable.

    /// <summary>Lowers A to Z and leaves every other character.</summary>
    [return: NotNullIfNotNull(nameof(value))]
    public static string? ToLower(ref string? value)
    {
        if (value != null && value.AsSpan().ContainsAnyInRange('A', 'Z'))
            value = string.Create(value.Length, value, static (chars, old) =>
            {
                for (int i = 0; i < chars.Length; i++) chars[i] = (char)ToLower((int)old[i]);
            });
        return value;
    }

    /// <summary>Raises a to z and leaves every other character.</summary>
    [return: NotNullIfNotNull(nameof(value))]
    public static string? ToUpper(ref string? value)
    {
        if (value != null && value.AsSpan().ContainsAnyInRange('a', 'z'))
            value = string.Create(value.Length, value, static (chars, old) =>
            {
                for (int i = 0; i < chars.Length; i++) chars[i] = (char)ToUpper((int)old[i]);
            });
        return value;
    }

    [return: NotNullIfNotNull(nameof(value))]
    public static string? Replace(ref string? value, char oldChar, char newChar) => value = value?.Replace(oldChar, newChar);

    /// <summary>Replaces every character that occurs in oldChars.</summary>
    [return: NotNullIfNotNull(nameof(value))]
    public static string? Replace(ref string? value, string? oldChars, char newChar)
    {
        foreach (char oldChar in oldChars ?? "") value = value?.Replace(oldChar, newChar);
        return value;
    }

    /// <summary>Cuts the text and returns its old length; -1 when there was nothing to cut.</summary>
    public static int SetLength(ref string? str, int length)
    {
        if (str == null || (uint)length >= (uint)str.Length) return -1;
        int old = str.Length;
        str = str[..length];
        return old;
    }
}
