using System;

namespace Engine;

/// <summary>How values of one type become UTF-8; what has no way of its own goes through <see cref="TextFormatters{T}"/>.</summary>
internal static class Utf8TextFormatters<T>
{
    static volatile Utf8TextFormatter<T>? s_writer = ValueWriters.Utf8<T>();

    public static void Register(Utf8TextFormatter<T> writer) => s_writer = writer;

    public static bool WritesInPlace(T value) => s_writer != null || !typeof(T).IsValueType && value is IUtf8SpanFormattable;

    public static bool TryWrite(T value, Span<byte> destination, out int written, ReadOnlySpan<char> format) =>
        s_writer is { } writer
            ? writer(value, destination, out written, format)
            : ((IUtf8SpanFormattable)value!).TryFormat(destination, out written, format, null);
}
