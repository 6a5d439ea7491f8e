using System;
using System.Diagnostics.CodeAnalysis;

namespace Morvek.Base;

/// <remarks>Texts may be shared and never change: an edit puts a new one into the caller's variable.</remarks>
partial class StringUtils
{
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
