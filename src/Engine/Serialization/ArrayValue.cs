/*
 * Stores an array by handing its elements to ListElements and settling only null, length and
 * storage here.
 */
using System.Text.Json;

namespace Engine;

sealed class ArrayValue<T> : StoredValue<T[]?>
{
    ListElements<T>? _elements;

    // Found at the first use: an element type may hold arrays of itself.
    ListElements<T> Elements => _elements ??= new ListElements<T>();

    internal override void Copy(in T[]? from, ref T[]? to, CopyContext context)
    {
        // Null and empty arrays pass on the same reference, since they have no elements that could
        // be shared.
        to = from is { Length: > 0 } ? new T[from.Length] : from;
        Elements.Copy(from, to, context);
    }

    internal override void Read(JsonElement json, ref T[]? target, ReadContext context)
    {
        // JSON null becomes an empty span in the next call, which returns before enumerating.
        target = json.ValueKind == JsonValueKind.Null ? null : new T[json.GetArrayLength()];
        Elements.Read(json, target, context);
    }

    internal override void Write(in T[]? source, Utf8JsonWriter writer, WriteContext context)
    {
        if (source == null) writer.WriteNullValue();
        else Elements.Write(source, writer, context);
    }
}
