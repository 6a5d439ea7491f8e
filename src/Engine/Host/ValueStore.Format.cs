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

    static Dictionary<string, Value> Parse(byte[] text)
    {
        var values = new Dictionary<string, Value>();
        using JsonDocument json = JsonDocument.Parse(text);
        foreach (JsonProperty entry in json.RootElement.EnumerateObject())
        {
            values[entry.Name] = new Value(
                entry.Value.TryGetProperty("I", out JsonElement whole) ? whole.GetInt32() : null,
                entry.Value.TryGetProperty("F", out JsonElement real) ? float.Parse(real.ToString(), CultureInfo.InvariantCulture) : null,
                entry.Value.TryGetProperty("S", out JsonElement words) ? words.GetString() : null);
        }
        return values;
    }
}
