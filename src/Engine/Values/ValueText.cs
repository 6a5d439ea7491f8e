/*
 * Builds texts such as (1.00, 2.00) for the value types. Of returns a string and TryFormat fills
 * the caller's span; both let Write assemble the parts. Each must clear the handler afterwards, as
 * it may have rented an array.
 */
using System;
using System.Globalization;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>Texts of the value types: name, bracket, parts with a comma and a blank between them. Always in the invariant culture.</summary>
internal static class ValueText
{
    internal static string Of<T>(string prefix, ReadOnlySpan<T> parts, string? format)
    {
        var text = Write(stackalloc char[128], prefix, parts, format);
        return text.ToStringAndClear();
    }

    internal static bool TryFormat<T>(string prefix, ReadOnlySpan<T> parts, ReadOnlySpan<char> format, string defaultFormat, Span<char> destination, out int written)
    {
        // An empty format, as from an interpolation without one, selects the default.
        var text = Write(stackalloc char[128], prefix, parts, format.IsEmpty ? defaultFormat : format.ToString());
        bool fits = text.Text.TryCopyTo(destination);
        // All or nothing: a span that is too short stays untouched and reports 0.
        written = fits ? text.Text.Length : 0;
        text.Clear();
        return fits;
    }

    static DefaultInterpolatedStringHandler Write<T>(Span<char> buffer, string prefix, ReadOnlySpan<T> parts, string? format)
    {
        // Starts in the caller's 128 characters of stack and rents only when the text outgrows
        // them.
        var text = new DefaultInterpolatedStringHandler(0, 0, CultureInfo.InvariantCulture, buffer);
        text.AppendLiteral(prefix);
        text.AppendLiteral("(");
        for (int i = 0; i < parts.Length; i++)
        {
            if (i > 0) text.AppendLiteral(", ");
            text.AppendFormatted(parts[i], format);
        }
        text.AppendLiteral(")");
        return text;
    }
}
