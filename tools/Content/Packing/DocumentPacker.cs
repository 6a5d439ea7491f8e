using System;
using System.Buffers;
using System.Collections.Generic;
using System.Linq;
using System.Text.Encodings.Web;
using System.Text.Json;

namespace Content;

/// <summary>
/// JSON documents. References {"a": ..} may name an asset by its project path or by its id; the packed document holds the id.
/// </summary>
/// <param name="sections">The members that the document may have, where its loader would pass over others in silence.</param>
sealed class DocumentPacker(string type, params string[] sections) : IAssetPacker
{
    /// <summary>How deep the members of objects in a list of the document lie.</summary>
    const int ListedDepth = 3;

    internal static readonly JsonReaderOptions Reading = new() { CommentHandling = JsonCommentHandling.Skip, AllowTrailingCommas = true, MaxDepth = 256 };
    static readonly JsonWriterOptions s_writing = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping, MaxDepth = 256 };

    /// <summary>What may stand in the objects of its lists; empty for anything.</summary>
    internal string[] Members { get; init; } = [];

    public AssetData Pack(AssetSource source)
    {
        byte[] text = source.ReadText();
        if (text.AsSpan().TrimEnd(" \t\r\n"u8).IsEmpty) throw source.Fault(1, "the file is empty");
        var packed = new ArrayBufferWriter<byte>(text.Length);
        using var writer = new Utf8JsonWriter(packed, s_writing);
        try
        {
            Copy(source, text, writer);
        }
        catch (JsonException failure)
        {
            throw source.Fault(ContentException.LineOf(failure), failure.Message);
        }
        writer.Flush();
        return new AssetData(type, packed.WrittenMemory);
    }

    void Copy(AssetSource source, ReadOnlySpan<byte> text, Utf8JsonWriter writer)
    {
        var reader = new Utf8JsonReader(text, Reading);
        bool isReference = false, isFieldList = false;
        var members = new Stack<HashSet<string>>();
        while (reader.Read())
        {
            switch (reader.TokenType)
            {
                case JsonTokenType.StartObject:
                    isReference = !isFieldList && IsReference(reader);
                    writer.WriteStartObject();
                    members.Push([]);
                    break;
                case JsonTokenType.EndObject:
                    writer.WriteEndObject();
                    members.Pop();
                    break;
                case JsonTokenType.StartArray: writer.WriteStartArray(); break;
                case JsonTokenType.EndArray: writer.WriteEndArray(); break;
                case JsonTokenType.PropertyName:
                    string name = reader.GetString()!;
                    if (!members.Peek().Add(name)) throw Fault(source, reader, text, $"there is another '{name}' before this one");
                    if (reader.CurrentDepth == 1 && sections.Length > 0 && !sections.Contains(name))
                        throw Fault(source, reader, text, $"there is no section '{name}', only {string.Join(", ", sections)}");
                    if (reader.CurrentDepth >= ListedDepth && Members.Length > 0 && !Members.Contains(name))
                        throw Fault(source, reader, text, $"there is no member '{name}', only {string.Join(", ", Members)}");
                    writer.WritePropertyName(name);
                    break;
                case JsonTokenType.String when isReference:
                    string target = reader.GetString()!;
                    writer.WriteStringValue(source.Refer(target) ?? throw Fault(source, reader, text, $"there is no asset '{target}'"));
                    isReference = false;
                    break;
                case JsonTokenType.String: writer.WriteStringValue(reader.GetString()); break;
                default: writer.WriteRawValue(reader.ValueSpan, true); break;
            }
            isFieldList = reader.TokenType == JsonTokenType.PropertyName && reader.ValueTextEquals("f"u8);
        }
    }

    /// <summary>Whether an object is a reference: it has the member "a" and only such as go with it. A component's own field may be called "a" too.</summary>
    static bool IsReference(Utf8JsonReader reader)
    {
        if (!reader.Read() || reader.TokenType != JsonTokenType.PropertyName || !reader.ValueTextEquals("a"u8)) return false;
        if (!reader.Read() || reader.TokenType != JsonTokenType.String) return false;
        while (reader.Read() && reader.TokenType == JsonTokenType.PropertyName)
        {
            if (!reader.ValueTextEquals("p"u8) && !reader.ValueTextEquals("st"u8)) return false;
            reader.Skip();
        }
        return reader.TokenType == JsonTokenType.EndObject;
    }

    static ContentException Fault(AssetSource source, Utf8JsonReader reader, ReadOnlySpan<byte> text, string message) =>
        source.Fault(text[..(int)reader.TokenStartIndex].Count((byte)'\n') + 1, message);
}
