using System;
using System.Globalization;
using System.Runtime.CompilerServices;

namespace Engine;

/// <summary>
/// Format strings: literal text, doubled braces for single ones, and <c>{index}</c>, <c>{index:format}</c> or <c>{index,width:format}</c>.
/// </summary>
internal static class FormatString
{
    /// <summary>False when the format string is malformed, names an argument that is not there, or an argument fails; nothing is appended then.</summary>
    public static bool TryWrite<TSink>(ref TSink sink, string? format, scoped ReadOnlySpan<FormatArgument<TSink>> arguments)
        where TSink : struct, ITextSink, allows ref struct
    {
        int start = sink.Length;
        try
        {
            if (Write(ref sink, format, arguments)) return true;
        }
        catch (Exception)
        {
            // The text of an argument is foreign code; whoever only wants to log a value must not fail with it.
        }
        sink.Length = start;
        return false;
    }

    /// <summary>The same with the arguments in an array; false when there is none.</summary>
    public static unsafe bool TryWrite<TSink>(ref TSink sink, string? format, object?[]? arguments)
        where TSink : struct, ITextSink, allows ref struct
    {
        if (arguments == null) return false;
        var places = arguments.Length <= 16 ? stackalloc FormatArgument<TSink>[arguments.Length] : new FormatArgument<TSink>[arguments.Length];
#pragma warning disable CS8500 // The array is pinned, so pointers to its elements hold.
        fixed (object?* first = arguments)
#pragma warning restore CS8500
        {
            for (int i = 0; i < places.Length; i++) places[i] = FormatArgument<TSink>.Of(ref Unsafe.AsRef<object?>(first + i));
            return TryWrite(ref sink, format, places);
        }
    }

    static bool Write<TSink>(ref TSink sink, ReadOnlySpan<char> rest, scoped ReadOnlySpan<FormatArgument<TSink>> arguments)
        where TSink : struct, ITextSink, allows ref struct
    {
        while (true)
        {
            int brace = rest.IndexOfAny('{', '}');
            if (brace < 0)
            {
                sink.Append(rest);
                return true;
            }
            bool doubled = brace + 1 < rest.Length && rest[brace + 1] == rest[brace];
            sink.Append(rest[..(doubled ? brace + 1 : brace)]);
            if (doubled)
            {
                rest = rest[(brace + 2)..];
                continue;
            }
            if (rest[brace] == '}') return false;
            rest = rest[(brace + 1)..];
            if (!WriteArgument(ref sink, ref rest, arguments)) return false;
        }
    }

    /// <summary>Writes the argument of the placeholder that <paramref name="rest"/> stands in, and goes on behind it.</summary>
    static bool WriteArgument<TSink>(ref TSink sink, scoped ref ReadOnlySpan<char> rest, scoped ReadOnlySpan<FormatArgument<TSink>> arguments)
        where TSink : struct, ITextSink, allows ref struct
    {
        int index = 0, digits = 0;
        for (; digits < rest.Length && char.IsAsciiDigit(rest[digits]) && index < arguments.Length; digits++) index = index * 10 + rest[digits] - '0';
        int end = rest[digits..].IndexOf('}') + digits;
        if (digits == 0 || index >= arguments.Length || end < digits) return false;
        ReadOnlySpan<char> width = rest[digits..end], format = default;
        if (width.IndexOf(':') is >= 0 and int colon)
        {
            format = width[(colon + 1)..];
            width = width[..colon];
        }
        rest = rest[(end + 1)..];
        if (width.IsEmpty)
        {
            arguments[index].WriteTo(ref sink, format);
            return true;
        }
        if (width[0] != ',' || !short.TryParse(width[1..], NumberStyles.Integer, CultureInfo.InvariantCulture, out short places)) return false;
        WriteAligned(ref sink, arguments[index], places, format);
        return true;
    }

    /// <summary>Spaces stand before the value, and behind it where the width is negative.</summary>
    static void WriteAligned<TSink>(ref TSink sink, in FormatArgument<TSink> argument, int width, ReadOnlySpan<char> format)
        where TSink : struct, ITextSink, allows ref struct
    {
        int start = sink.Length;
        argument.WriteTo(ref sink, format);
        int missing = Math.Abs(width) - (sink.Length - start);
        if (missing <= 0) return;
        if (width > 0) sink.Length = start;
        for (int i = 0; i < missing; i++) sink.Append(" ");
        if (width > 0) argument.WriteTo(ref sink, format);
    }
}
