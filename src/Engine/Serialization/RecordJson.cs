using System;
using System.Buffers;
using System.Text;
using System.Text.Encodings.Web;
using System.Text.Json;

namespace Engine;

/// <summary>
/// Plain records and data assets as JSON: their stored fields in the order of declaration.
/// The save and load hooks run; references to engine objects are left out.
/// </summary>
public static class RecordJson
{
    static readonly JsonWriterOptions s_compact = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping, MaxDepth = 256 };
    static readonly JsonWriterOptions s_indented = s_compact with { Indented = true, IndentSize = 4 };

    public static string Write(object record, bool indented = false)
    {
        var text = new ArrayBufferWriter<byte>();
        using (var writer = new Utf8JsonWriter(text, indented ? s_indented : s_compact))
        {
            StoredType type = StoredType.Of(record.GetType());
            var context = new WriteContext();
            context.Enter(record);
            type.BeforeSave(record);
            writer.WriteStartObject();
            type.WriteFields(ref FieldOffsets.Data(record), writer, context);
            writer.WriteEndObject();
        }
        return Encoding.UTF8.GetString(text.WrittenSpan);
    }

    /// <summary>Fields that the text does not name keep their defaults. Text that is no JSON object throws a <see cref="FormatException"/>.</summary>
    public static T Read<T>(string text) where T : notnull
    {
        object record = StoredType.Of(typeof(T)).Create();
        ReadInto(text, record);
        return (T)record;
    }

    /// <summary>As <see cref="Read"/>, into a record that is there: what the text does not name stays as it is.</summary>
    public static void ReadInto(string text, object record)
    {
        StoredType type = StoredType.Of(record.GetType());
        using JsonDocument json = Parse(text, type.Type);
        var context = new ReadContext($"A record of the type {type.Type.Name}");
        type.Read(json.RootElement, ref FieldOffsets.Data(record), context);
        type.AfterLoad(record);
        context.LogProblems();
    }

    static JsonDocument Parse(string text, Type type)
    {
        try
        {
            JsonDocument json = JsonDocument.Parse(text, ObjectDocument.Options);
            if (json.RootElement.ValueKind == JsonValueKind.Object) return json;
        }
        catch (JsonException failure)
        {
            throw new FormatException($"The text of a {type.Name} is damaged: {failure.Message}", failure);
        }
        throw new FormatException($"The text of a {type.Name} is damaged: it holds no object");
    }
}
