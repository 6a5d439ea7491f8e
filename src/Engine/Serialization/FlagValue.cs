/*
 * Stores a bool as JSON true or false. Reading also takes numbers, where 0 is false and others,
 * such as 0.5, are true; texts and null throw.
 */
using System.Text.Json;

namespace Engine;

sealed class FlagValue : StoredValue<bool>
{
    internal override int PlainSize => sizeof(bool);

    internal override void Copy(in bool from, ref bool to, CopyContext context) => to = from;

    internal override void Read(JsonElement json, ref bool target, ReadContext context) =>
        target = json.ValueKind == JsonValueKind.Number ? json.GetDouble() != 0 : json.GetBoolean();

    internal override void Write(in bool source, Utf8JsonWriter writer, WriteContext context) => writer.WriteBooleanValue(source);
}
