using System;

namespace Engine;

/// <summary>How values of one type become text.</summary>
internal static class TextFormatters<T>
{
    static volatile TextFormatter<T>? s_writer = ValueWriters.Text<T>();

    public static void Register(TextFormatter<T> writer) => s_writer = writer;

    /// <summary>Whether the value can write itself into a buffer; else it makes a text of its own.</summary>
    public static bool WritesInPlace(T value) => s_writer != null || !typeof(T).IsValueType && value is ISpanFormattable;

    public static bool TryWrite(T value, Span<char> destination, out int written, ReadOnlySpan<char> format) =>
        s_writer is { } writer
            ? writer(value, destination, out written, format)
            : ((ISpanFormattable)value!).TryFormat(destination, out written, format, null);

    public static string? Text(T value, ReadOnlySpan<char> format) => value switch
    {
        null => null,
        string text => text,
        IFormattable formattable => formattable.ToString(format.IsEmpty ? null : format.ToString(), null),
        _ => value.ToString(),
    };
}
