using System.Text.Json;

namespace Engine;

/// <summary>A reference to an engine object: of the same document, or of another asset.</summary>
sealed class ReferenceValue<T> : StoredValue<T?> where T : EngineObject
{
    internal override void Copy(in T? from, ref T? to, CopyContext context) => to = from is null ? null : (T)context.Find(from);

    internal override void Read(JsonElement json, ref T? target, ReadContext context) =>
        target = json.ValueKind == JsonValueKind.Null ? null : (T?)context.FindObject(json, typeof(T));

    // Only records are written, and what they refer to does not outlast the program.
    internal override void Write(in T? source, Utf8JsonWriter writer, WriteContext context) => writer.WriteNullValue();
}
