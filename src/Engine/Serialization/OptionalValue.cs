/*
 * Stores a nullable struct by handing the value inside to the stored value of T and dealing with
 * the missing case here.
 */
using System.Text.Json;

namespace Engine;

/// <summary>A value that may be missing; null in the text then.</summary>
sealed class OptionalValue<T> : StoredValue<T?> where T : struct
{
    /// <summary>
    /// Never null here: StoredValues makes this class only after finding a stored value for T.
    /// </summary>
    readonly StoredValue<T> _value = (StoredValue<T>)StoredValues.Of(typeof(T))!;

    internal override void Copy(in T? from, ref T? to, CopyContext context)
    {
        T copy = default;
        if (from is { } value) _value.Copy(in value, ref copy, context);
        to = from.HasValue ? copy : null;
    }

    internal override void Read(JsonElement json, ref T? target, ReadContext context)
    {
        // Reading starts from the default, not from the old target, and a failing read leaves the
        // target untouched.
        T value = default;
        if (json.ValueKind != JsonValueKind.Null) _value.Read(json, ref value, context);
        target = json.ValueKind == JsonValueKind.Null ? null : value;
    }

    internal override void Write(in T? source, Utf8JsonWriter writer, WriteContext context)
    {
        if (source is { } value) _value.Write(in value, writer, context);
        else writer.WriteNullValue();
    }
}
