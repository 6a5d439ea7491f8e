/*
 * Both entry points build the whole text in a TextBuilder first, then return it as a string or
 * copy it into the caller's span.
 */
using System;

namespace Engine;

/// <summary>Writes vectors, colours and the like as text: "name(part, part)".</summary>
internal static class ValueText
{
    internal static string Of<T>(string prefix, ReadOnlySpan<T> parts, ReadOnlySpan<char> format)
    {
        var text = new TextBuilder();
        Write(ref text, prefix, parts, format);
        string result = text.ToString();
        text.Dispose();
        return result;
    }

    internal static bool TryFormat<T>(
        string prefix, ReadOnlySpan<T> parts, ReadOnlySpan<char> format, string defaultFormat, Span<char> destination, out int written)
    {
        var text = new TextBuilder();
        // Unlike in Of, an empty format is replaced by the default here.
        Write(ref text, prefix, parts, format.IsEmpty ? defaultFormat : format);
        // All or nothing: a destination that is too short stays untouched, and written is 0.
        bool fits = text.Text.TryCopyTo(destination);
        written = fits ? text.Length : 0;
        text.Dispose();
        return fits;
    }

    static void Write<T>(ref TextBuilder text, string prefix, ReadOnlySpan<T> parts, ReadOnlySpan<char> format)
    {
        text.Append(prefix);
        text.Append('(');
        for (int i = 0; i < parts.Length; i++)
        {
            // With the prefix "p", two parts give "p(a, b)" and none give "p()".
            if (i > 0) text.Append(", ");
            text.Append(parts[i], format);
        }
        text.Append(')');
    }
}
