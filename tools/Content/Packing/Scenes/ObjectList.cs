/*
 * Checks a document's object list in the constructor, then answers lookups by id and by parent,
 * and builds faults with a line. A first pass gathers the ids of objects, so that the second can
 * resolve parents listed later and compare component ids with those of objects. The entries are
 * the document's own nodes, so a change to one shows in the document. As nodes carry no line, it
 * is found by reading the source text again.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;
using JsonNode = System.Text.Json.Nodes.JsonNode;

namespace Content;

/// <summary>The objects of a scene or template, as its document lists them. Faults are told with the line on which an object begins.</summary>
sealed class ObjectList
{
    const string ListName = "objects";
    /// <summary>All that a document with objects may hold.</summary>
    internal static readonly string[] Sections = ["id", ListName];
    static readonly Member[] s_members = Array.ConvertAll(
        ["id", "parent", "name text", "components list", "active true or false", "layer whole number", "tag text", "flags whole number", "static"],
        Member.Parse);
    static readonly Member[] s_componentMembers = Array.ConvertAll(["type text", "id", "on true or false", "f map"], Member.Parse);

    readonly AssetSource _source;
    readonly Dictionary<string, JsonObject> _byId = [];
    readonly HashSet<string> _componentIds = [];

    /// <summary>
    /// Reads the objects, and checks that ids are unique, that parents are there, that no object hangs below itself, and that the engine knows all members.
    /// </summary>
    /// <exception cref="ContentException">The list fails one of these checks.</exception>
    internal ObjectList(AssetSource source, JsonNode? document)
    {
        _source = source;
        if (document is not JsonObject root) throw source.Fault(1, "this is no object with a list of \"objects\"");
        // A missing or null list is no fault here: All stays empty, and a caller that needs
        // objects has to check for that.
        if (root[ListName] is not { } list) return;
        // Set before the checks below, because Fault looks up an object's position in it.
        All = list is JsonArray entries && entries.All(static entry => entry is JsonObject)
            ? [.. entries.Cast<JsonObject>()]
            : throw source.Fault(1, "\"objects\" is no list of objects");
        foreach (JsonObject entry in All)
            if (entry["id"] is { } id && !_byId.TryAdd(id.ToString(), entry)) throw Fault(entry, $"another object has the id {id} too");
        foreach (JsonObject entry in All)
        {
            CheckAncestors(entry);
            CheckMembers(entry, entry, s_members);
            foreach (JsonNode? listed in entry["components"] as JsonArray ?? [])
            {
                if (listed is not JsonObject component)
                    throw Fault(entry, $"a component is {{\"type\": class, \"f\": fields}}, not {listed?.ToJsonString() ?? "null"}");
                CheckMembers(entry, component, s_componentMembers);
                // Ids of components share one space with those of objects, but are kept apart,
                // since only an object can be a parent.
                if (component["id"] is { } id && (_byId.ContainsKey(id.ToString()) || !_componentIds.Add(id.ToString())))
                    throw Fault(entry, $"another object or component has the id {id} too");
            }
        }
    }

    internal JsonObject[] All { get; } = [];

    /// <summary>Whether an object or a component has the id.</summary>
    internal bool Has(string id) => _byId.ContainsKey(id) || _componentIds.Contains(id);

    /// <summary>
    /// Null both for an object without a parent and for one whose parent id is unknown;
    /// CheckAncestors tells the two apart.
    /// </summary>
    internal JsonObject? ParentOf(JsonObject entry) => entry["parent"] is { } parent ? _byId.GetValueOrDefault(parent.ToString()) : null;

    internal ContentException Fault(JsonObject entry, string message) => _source.Fault(FindLine(Array.IndexOf(All, entry)), $"{NameOf(entry)}: {message}");

    static string NameOf(JsonObject entry) => entry["name"] is { } name ? $"'{name}'" : $"object {entry["id"]}";

    void CheckAncestors(JsonObject entry)
    {
        if (entry["parent"] is { } parent && ParentOf(entry) == null) throw Fault(entry, $"there is no object with the id {parent}, its parent");
        int depth = 0;
        // An object can hang below a loop without being in it, and then the walk never comes back
        // to it. The depth ends that: with three objects, A below B, and B and C below each other,
        // the walk from A goes B, C, B, C and fails at the fourth step, since a sound chain has
        // fewer ancestors than there are objects.
        for (JsonObject? above = ParentOf(entry); above != null; above = ParentOf(above))
            if (above == entry || ++depth > All.Length) throw Fault(entry, "it hangs below itself");
    }

    void CheckMembers(JsonObject entry, JsonObject part, Member[] known)
    {
        foreach (var (name, value) in part)
        {
            Member member = Array.Find(known, member => member.Name == name)
                ?? throw Fault(entry, $"there is no member '{name}', only {string.Join(", ", known.Select(static member => member.Name))}");
            // A member that is written as null is judged too, as a kind of its own.
            JsonValueKind kind = value?.GetValueKind() ?? JsonValueKind.Null;
            if (!member.Takes(kind, kind == JsonValueKind.Number ? Encoding.UTF8.GetBytes(value!.ToString()) : []))
                throw Fault(entry, $"'{name}' takes {member.Wanted}");
        }
    }

    /// <summary>
    /// The index comes from the parsed document but is counted off in the source text, so both must
    /// list the objects in the same order.
    /// </summary>
    int FindLine(int index)
    {
        byte[] text = _source.ReadText();
        var reader = new Utf8JsonReader(text, DocumentPacker.Reading);
        // Depth 1 is that of the root's own members, so a member of this name deeper down is
        // passed over.
        while (reader.Read() && !(reader.CurrentDepth == 1 && reader.TokenType == JsonTokenType.PropertyName && reader.ValueTextEquals(ListName))) { }
        reader.Read();
        // Each Read lands on the beginning of an entry, and Skip moves to its end. For index 2,
        // entries 0 and 1 are skipped and the reader stops at the beginning of the third.
        for (int i = 0; i <= index && reader.Read(); i++)
            if (i < index) reader.Skip();
        return text.AsSpan(0, (int)reader.TokenStartIndex).Count((byte)'\n') + 1;
    }
}
