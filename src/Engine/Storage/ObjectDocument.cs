using System;
using System.Text.Json;

namespace Engine;

/// <summary>
/// The JSON text of a template, a scene or a data asset. Its objects are made first and filled afterwards,
/// so that two assets may refer to each other.
/// </summary>
sealed partial class ObjectDocument
{
    static readonly JsonDocumentOptions s_options = new() { MaxDepth = 256, CommentHandling = JsonCommentHandling.Skip, AllowTrailingCommas = true };

    readonly JsonDocument _json;
    readonly string _source;
    readonly ReadContext _context;

    ObjectDocument(JsonDocument json, string source)
    {
        (_json, _source) = (json, source);
        _context = new ReadContext(source) { KnowsAllFields = true };
    }

    JsonElement Root => _json.RootElement;

    /// <summary>Any thread. Damaged text throws a <see cref="DocumentException"/> that names the source.</summary>
    internal static ObjectDocument Parse(ReadOnlyMemory<byte> json, string source)
    {
        try
        {
            JsonDocument document = JsonDocument.Parse(json, s_options);
            if (document.RootElement.ValueKind == JsonValueKind.Object) return new ObjectDocument(document, source);
        }
        catch (JsonException failure)
        {
            throw new DocumentException($"{source} is damaged: {failure.Message}", failure);
        }
        throw new DocumentException($"{source} is damaged: it holds no object");
    }

    internal DataAsset CreateData()
    {
        string name = Root.TryGetProperty("type"u8, out JsonElement type) && type.ValueKind == JsonValueKind.String ? type.GetString()! : "";
        if (TypeNames.Find(name) is not { } known || DataAsset.Create(known) is not { } asset)
            throw new DocumentException($"{_source} holds a data asset of the unknown class '{name}'");
        if (Root.TryGetProperty("f"u8, out JsonElement fields)) _fills.Add((asset, fields));
        return asset;
    }

    /// <summary>Reads the stored fields of what was created, and runs the after-load hooks. The text is done with then.</summary>
    internal void Fill(IAssetResolver? assets)
    {
        _context.Assets = assets;
        foreach (var (target, fields) in _fills)
        {
            if (fields.ValueKind == JsonValueKind.Object && target is not MissingComponent) StoredType.Of(target.GetType()).Read(fields, ref FieldOffsets.Data(target), _context);
        }
        // Gives its large arrays to the next document.
        _json.Dispose();
        foreach (var (target, _) in _fills)
        {
            if (target is Component component) component.FinishLoad();
            else StoredType.Of(target.GetType()).AfterLoad(target);
        }
        _fills.Clear();
        _context.LogProblems();
    }
}
