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

    /// <summary>Reads all elements that can be read, then throws if there were others; those keep their defaults.</summary>
    internal void Read(JsonElement json, Span<T> to, ReadContext context)
    {
        if (to.IsEmpty || _value == null) return;
        int i = 0, wrong = 0;
        string first = "";
        foreach (JsonElement element in json.EnumerateArray())
        {
            try
            {
                _value.Read(element, ref to[i], context);
            }
            catch (Exception failure)
            {
                if (wrong++ == 0) first = $"element {i}: {failure.Message}";
            }
            i++;
        }
        if (wrong > 0) throw new FormatException(wrong == 1 ? first : $"{first}, and {wrong - 1} more");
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
