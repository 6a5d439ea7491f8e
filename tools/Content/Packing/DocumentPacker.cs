/*
 * Checks a JSON document token by token and writes it anew without comments and spare white space,
 * with asset references turned into ids. Pack reads the text, lets Copy do the work and turns JSON
 * errors into faults with a line. Copy keeps its state in locals, so the packer itself holds only
 * its settings. The helpers take the reader by value; as it is a struct, they can read ahead while
 * Copy's own stays where it is.
 */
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
/// <param name="sections">The members that the document may have, each as a <see cref="Member"/>. Its loader would pass over others in silence.</param>
sealed class DocumentPacker(string type, params string[] sections) : IAssetPacker
{
    /// <summary>How deep the members of objects in a list of the document lie.</summary>
    const int ListedDepth = 3;
    const int MostQuoted = 60;

    internal static readonly JsonReaderOptions Reading = new() { CommentHandling = JsonCommentHandling.Skip, AllowTrailingCommas = true, MaxDepth = 256 };
    static readonly JsonWriterOptions s_writing = new() { Encoder = JavaScriptEncoder.UnsafeRelaxedJsonEscaping, MaxDepth = 256 };

    readonly Member[] _sections = Array.ConvertAll(sections, Member.Parse);
    readonly Member[] _members = [];

    /// <summary>What may stand in the objects of its lists; empty for anything.</summary>
    internal string[] Members
    {
        init => _members = Array.ConvertAll(value, Member.Parse);
    }

    /// <summary>The sections without which the loader can make nothing.</summary>
    internal string[] Required { get; init; } = [];

    public AssetData Pack(AssetSource source)
    {
        byte[] text = source.ReadText();
        // Refused here with a plain message; besides, ArrayBufferWriter throws for a capacity of
        // 0.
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
        // The writer holds bytes back until it is flushed; without this, WrittenMemory could lack
        // the end of the document.
        writer.Flush();
        return new AssetData(type, packed.WrittenMemory);
    }

    void Copy(AssetSource source, ReadOnlySpan<byte> text, Utf8JsonWriter writer)
    {
        var reader = new Utf8JsonReader(text, Reading);
        bool isReference = false, isTarget = false, isFieldList = false;
        Member? member = null;
        var members = new Stack<HashSet<string>>();
        while (reader.Read())
        {
            // Only a property name sets member, so this token is its value. ValueSpan leaves out
            // the quotes of a text, as Takes needs when it compares with a list of choices.
            if (member?.Takes(KindOf(reader.TokenType), reader.ValueSpan) == false)
                throw Fault(source, reader, text, $"'{member.Name}' takes {member.Wanted}, not {Quote(reader)}");
            member = null;
            switch (reader.TokenType)
            {
                case JsonTokenType.StartObject:
                    // The object right under "f" is no reference even if it looks like one: in
                    // {"f": {"a": "x"}} nothing is looked up, while in {"f": {"m": {"a": "x"}}}
                    // the inner object is judged on its own and gets the id.
                    isReference = !isFieldList && IsReference(reader);
                    writer.WriteStartObject();
                    members.Push([]);
                    break;
                case JsonTokenType.EndObject:
                    writer.WriteEndObject();
                    HashSet<string> there = members.Pop();
                    if (members.Count == 0 && Array.Find(Required, name => !there.Contains(name)) is { } missing)
                        throw source.Fault(1, $"\"{missing}\" is missing");
                    isReference = false;
                    break;
                case JsonTokenType.StartArray: writer.WriteStartArray(); break;
                case JsonTokenType.EndArray: writer.WriteEndArray(); break;
                case JsonTokenType.PropertyName:
                    string name = reader.GetString()!;
                    if (!members.Peek().Add(name)) throw Fault(source, reader, text, $"there is another '{name}' before this one");
                    // In {"s": [{"m": 1}]} the name "s" lies at depth 1 and "m" at depth 3. Names
                    // at depth 2, in an object that is itself a section, are not checked; deeper
                    // ones all go against _members. An empty table allows any name.
                    Member[] known = reader.CurrentDepth == 1 ? _sections : reader.CurrentDepth >= ListedDepth ? _members : [];
                    member = Array.Find(known, member => member.Name == name);
                    if (known.Length > 0 && member == null)
                        throw Fault(source, reader, text, $"there is no {(known == _sections ? "section" : "member")} '{name}', only "
                            + string.Join(", ", known.Select(static member => member.Name)));
                    writer.WritePropertyName(name);
                    break;
                case JsonTokenType.String when isReference && isTarget:
                    string target = reader.GetString()!;
                    writer.WriteStringValue(source.Refer(target) ?? throw Fault(source, reader, text, $"there is no asset '{target}'"));
                    break;
                // It may be the path of an asset, which the game is to find.
                case JsonTokenType.String: writer.WriteStringValue(ComposedName.Of(reader.GetString()!)); break;
                // Numbers, true, false and null go over byte for byte, so 1.50 keeps its digits;
                // the reader has already validated them.
                default: writer.WriteRawValue(reader.ValueSpan, true); break;
            }
            // Set last, since both flags speak of the token after this one; anything but a
            // property name clears them.
            isFieldList = reader.TokenType == JsonTokenType.PropertyName && reader.ValueTextEquals("f"u8);
            isTarget = reader.TokenType == JsonTokenType.PropertyName && reader.ValueTextEquals("a"u8);
        }
    }

    /// <summary>Whether an object is a reference: it has the member "a" and only such as go with it. A component's own field may be called "a" too.</summary>
    static bool IsReference(Utf8JsonReader reader)
    {
        // {"a": "x", "st": [1, 1, 0, 0]} passes; {} and {"a": "x", "b": 1} do not.
        bool hasTarget = false;
        while (reader.Read() && reader.TokenType == JsonTokenType.PropertyName)
        {
            bool isTarget = reader.ValueTextEquals("a"u8);
            if (!isTarget && !reader.ValueTextEquals("p"u8) && !reader.ValueTextEquals("st"u8)) return false;
            if (!reader.Read() || isTarget && reader.TokenType != JsonTokenType.String) return false;
            reader.Skip();
            hasTarget |= isTarget;
        }
        return hasTarget && reader.TokenType == JsonTokenType.EndObject;
    }

    static JsonValueKind KindOf(JsonTokenType token) => token switch
    {
        JsonTokenType.StartObject => JsonValueKind.Object,
        JsonTokenType.StartArray => JsonValueKind.Array,
        JsonTokenType.String => JsonValueKind.String,
        JsonTokenType.Number => JsonValueKind.Number,
        JsonTokenType.True => JsonValueKind.True,
        JsonTokenType.False => JsonValueKind.False,
        _ => JsonValueKind.Null,
    };

    /// <summary>
    /// Objects and lists are quoted whole if they fit into 60 characters; otherwise the message
    /// ends with "not this".
    /// </summary>
    static string Quote(Utf8JsonReader reader) => JsonElement.ParseValue(ref reader).GetRawText() is { Length: <= MostQuoted } text ? text : "this";

    static ContentException Fault(AssetSource source, Utf8JsonReader reader, ReadOnlySpan<byte> text, string message) =>
        source.Fault(text[..(int)reader.TokenStartIndex].Count((byte)'\n') + 1, message);
}
