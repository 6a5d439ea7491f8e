using System.Diagnostics.CodeAnalysis;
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
}
