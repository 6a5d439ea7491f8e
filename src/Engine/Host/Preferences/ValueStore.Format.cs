using System.Buffers;
using System.Collections.Generic;
using System.Globalization;
using System.Text.Encodings.Web;
using System.Text.Json;

namespace Engine;

// {"name": {"I": 1}, "name": {"F": 0.5}, "name": {"S": "text"}}. Written by hand: the platform's serializer takes longer to get ready than the start can wait.
partial class ValueStore
{
    static readonly JsonWriterOptions s_format = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping, Indented = true };

    static byte[] Format(Dictionary<string, Value> values)
    {
        var text = new ArrayBufferWriter<byte>();
        using (var writer = new Utf8JsonWriter(text, s_format))
        {
            writer.WriteStartObject();
            foreach (var (name, value) in values)
            {
                writer.WriteStartObject(name);
                if (value.I is { } whole) writer.WriteNumber("I", whole);
                if (value.F is { } real && float.IsFinite(real)) writer.WriteNumber("F", real);
                else if (value.F is { } other) writer.WriteString("F", other.ToString(CultureInfo.InvariantCulture));
                if (value.S != null) writer.WriteString("S", value.S);
                writer.WriteEndObject();
            }
            writer.WriteEndObject();
        }
        return text.WrittenSpan.ToArray();
    }

    /// <summary>What stands before a fault is in the values when it is thrown.</summary>
    static void Parse(byte[] text, Dictionary<string, Value> values)
    {
        var json = new Utf8JsonReader(text);
        if (!json.Read() || json.TokenType != JsonTokenType.StartObject) throw new JsonException("no object");
        while (json.Read() && json.TokenType == JsonTokenType.PropertyName)
        {
            string name = json.GetString()!;
            using JsonDocument entry = JsonDocument.ParseValue(ref json);
            values[name] = new Value(
                entry.RootElement.TryGetProperty("I", out JsonElement whole) ? whole.GetInt32() : null,
                entry.RootElement.TryGetProperty("F", out JsonElement real) ? float.Parse(real.ToString(), CultureInfo.InvariantCulture) : null,
                entry.RootElement.TryGetProperty("S", out JsonElement words) ? words.GetString() : null);
        }
        json.Read();
    }
}
