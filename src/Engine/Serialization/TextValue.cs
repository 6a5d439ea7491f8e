/*
 * Stores a string as a JSON string or null, and copies by sharing the immutable reference.
 */
using System.Text.Json;

namespace Engine;

sealed class TextValue : StoredValue<string?>
{
    internal override void Copy(in string? from, ref string? to, CopyContext context) => to = from;
    /// <summary>
    /// Throws on a number or object, which StoredType.Read reports.
    /// </summary>
    internal override void Read(JsonElement json, ref string? target, ReadContext context) => target = json.GetString();
    internal override void Write(in string? source, Utf8JsonWriter writer, WriteContext context) => writer.WriteStringValue(source);
}
