using System;
using System.Text.Json;

namespace Engine;

/// <summary>The elements of arrays and lists.</summary>
sealed class ListElements<T>
{
    // A type that cannot be stored leaves its elements at their defaults.
    readonly StoredValue<T>? _value = (StoredValue<T>?)StoredValues.Of(typeof(T));

    internal void Copy(ReadOnlySpan<T> from, Span<T> to, CopyContext context)
    {
        if (_value is { PlainSize: > 0 })
        {
            from.CopyTo(to);
            return;
        }
        for (int i = 0; i < from.Length; i++) _value?.Copy(in from[i], ref to[i], context);
    }

    internal void Read(JsonElement json, Span<T> to, ReadContext context)
    {
        if (to.IsEmpty) return;
        int i = 0;
        foreach (JsonElement element in json.EnumerateArray()) _value?.Read(element, ref to[i++], context);
    }

    internal void Write(ReadOnlySpan<T> from, Utf8JsonWriter writer, WriteContext context)
    {
        writer.WriteStartArray();
        foreach (ref readonly T element in from)
        {
            if (_value == null) writer.WriteNullValue();
            else _value.Write(in element, writer, context);
        }
        writer.WriteEndArray();
    }
}
