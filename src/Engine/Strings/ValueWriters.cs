using System;
using System.Reflection;

namespace Engine;

/// <summary>
/// The platform's own texts of numbers, enumerations and other value types. Only a generic method with the right constraint calls them
/// without boxing the value, in unoptimised code too; such a method is bound by name, once for each type.
/// </summary>
internal static class ValueWriters
{
    public static TextFormatter<T>? Text<T>() =>
        typeof(T).IsEnum ? Bind<T, TextFormatter<T>>(nameof(WriteEnum))
        : typeof(T).IsValueType && typeof(T).IsAssignableTo(typeof(ISpanFormattable)) ? Bind<T, TextFormatter<T>>(nameof(WriteValue))
        : null;

    public static Utf8TextFormatter<T>? Utf8<T>() =>
        typeof(T).IsValueType && typeof(T).IsAssignableTo(typeof(IUtf8SpanFormattable)) ? Bind<T, Utf8TextFormatter<T>>(nameof(WriteUtf8Value)) : null;

    static TDelegate Bind<T, TDelegate>(string method) where TDelegate : Delegate =>
        typeof(ValueWriters).GetMethod(method, BindingFlags.NonPublic | BindingFlags.Static)!.MakeGenericMethod(typeof(T)).CreateDelegate<TDelegate>();

    static bool WriteEnum<T>(T value, Span<char> destination, out int written, ReadOnlySpan<char> format) where T : struct, Enum =>
        Enum.TryFormat(value, destination, out written, format);

    static bool WriteValue<T>(T value, Span<char> destination, out int written, ReadOnlySpan<char> format) where T : struct, ISpanFormattable =>
        value.TryFormat(destination, out written, format, null);

    static bool WriteUtf8Value<T>(T value, Span<byte> destination, out int written, ReadOnlySpan<char> format) where T : struct, IUtf8SpanFormattable =>
        value.TryFormat(destination, out written, format, null);
}
