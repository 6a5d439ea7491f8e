/*
 * Handles a struct field by viewing the struct as raw bytes and handing them to the struct's own
 * StoredType, which copies, reads or writes each stored field at its offset.
 */
using System.Runtime.CompilerServices;
using System.Text.Json;

namespace Engine;

/// <summary>A struct with stored fields of its own.</summary>
sealed class StructValue<T> : StoredValue<T> where T : struct
{
    readonly StoredType _type = StoredType.Of(typeof(T));

    /// <summary>
    /// Nonzero only if one plain block covers the whole struct, so the enclosing type can merge it
    /// with neighbours; padding or an unstored field gives 0.
    /// </summary>
    internal override int PlainSize { get; } = StoredType.Of(typeof(T)).PlainSize(Unsafe.SizeOf<T>());

    internal override void Copy(in T from, ref T to, CopyContext context) =>
        _type.Copy(ref Unsafe.As<T, byte>(ref Unsafe.AsRef(in from)), ref Unsafe.As<T, byte>(ref to), context);

    internal override void Read(JsonElement json, ref T target, ReadContext context) =>
        _type.Read(json, ref Unsafe.As<T, byte>(ref target), context);

    internal override void Write(in T source, Utf8JsonWriter writer, WriteContext context)
    {
        writer.WriteStartObject();
        _type.WriteFields(ref Unsafe.As<T, byte>(ref Unsafe.AsRef(in source)), writer, context);
        writer.WriteEndObject();
    }
}
