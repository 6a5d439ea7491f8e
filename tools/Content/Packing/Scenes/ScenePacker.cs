/*
 * Packs a scene as a document and, if at least two static objects have both a mesh and a renderer,
 * joins their meshes into a companion asset. These objects stay in the document: their filter then
 * refers to the companion, and their renderer gets the index of their first sub-mesh in it. The
 * changes are made on nodes that ObjectList shares with the document, which is written out as text
 * at the end.
 */
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;
using Engine;
using JsonNode = System.Text.Json.Nodes.JsonNode;

namespace Content;

/// <summary>Scenes. Objects marked "static": true never move at run time; their meshes are joined into one.</summary>
sealed class ScenePacker : IAssetPacker
{
    const string BatchName = "static";

    readonly DocumentPacker _documents = new(nameof(Scene), ObjectList.Sections);

    public AssetData Pack(AssetSource source)
    {
        var packed = _documents.Pack(source);
        var document = JsonNode.Parse(packed.Bytes.Span)!;
        // Built before the early return, so that its checks also reach scenes with nothing to
        // join.
        var objects = new ObjectList(source, document);
        // Sorting by the text of the materials puts objects with equal lists side by side in the
        // batch.
        var things = objects.All.Where(entry => IsStatic(objects, entry) && FilterOf(entry) != null && RendererOf(entry) != null)
            .OrderBy(entry => RendererOf(entry)!["materials"]?.ToJsonString(), System.StringComparer.Ordinal).ToArray();
        if (things.Length < 2) return packed;

        var batch = new StaticBatch();
        var places = new ScenePlaces(objects);
        foreach (var thing in things)
        {
            var reference = FilterOf(thing)!["sharedMesh"]!;
            // The mesh has to be looked up before its reference is replaced below.
            var mesh = MeshSources.Find(source, (string)reference["a"]!, (string?)reference["p"] ?? "");
            RendererOf(thing)!["firstStaticSubMesh"] = batch.Add(mesh, places.Find(thing));
            FilterOf(thing)!["sharedMesh"] = new JsonObject { ["a"] = source.CompanionId(BatchName) };
        }
        string text = document.ToJsonString();
        // Judged by the finished text: a mesh that only joined objects used is no longer named
        // there, while one that another object still uses is.
        source.KeepReferences(id => text.Contains($"\"{id}\""));
        var joined = new MemoryStream();
        batch.Build().Write(new BinaryWriter(joined));
        return packed with
        {
            Bytes = Encoding.UTF8.GetBytes(text), Companions = new Dictionary<string, AssetData> { [BatchName] = new(nameof(Mesh), joined.ToArray()) },
        };
    }

    /// <summary>
    /// A missing member and a written null both count as false.
    /// </summary>
    static bool IsStatic(ObjectList objects, JsonObject entry) => entry["static"]?.GetValueKind() switch
    {
        null or JsonValueKind.False => false,
        JsonValueKind.True => true,
        _ => throw objects.Fault(entry, $"\"static\" is true or false, not {entry["static"]!.ToJsonString()}"),
    };

    /// <summary>The fields of the component that holds the mesh, if it holds one.</summary>
    static JsonNode? FilterOf(JsonObject entry) => FieldsOf<MeshFilter>(entry) is { } fields && fields["sharedMesh"] != null ? fields : null;

    static JsonNode? RendererOf(JsonObject entry) => FieldsOf<MeshRenderer>(entry);

    /// <summary>What the document says of an object's component; null when it has none of the kind.</summary>
    internal static JsonNode? FieldsOf<T>(JsonObject entry) where T : Component
    {
        // Only the first component of the kind counts.
        var component = entry["components"]?.AsArray().FirstOrDefault(component => (string?)component!["type"] == TypeNames.Of(typeof(T)));
        // Missing fields are added to the document as an empty object, so that what Pack writes
        // into them is kept.
        return component == null ? null : component["f"] ??= new JsonObject();
    }
}
