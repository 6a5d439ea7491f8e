/*
 * Turns JSON text into engine objects in two stages. Parse checks the text; then CreateData,
 * CreateObjects or CreateTemplate makes the objects, registers their ids in the ReadContext and
 * queues their fields. Fill comes last: it reads the queued fields, when references can find their
 * targets by id, disposes the text and runs the load hooks. Mistakes in single entries are
 * reported to the context and worked around, while a document of no use throws a
 * DocumentException.
 */
using System;
using System.Collections.Generic;
using System.Linq;
using System.Runtime.InteropServices;
using System.Text.Json;

namespace Engine;

/// <summary>
/// The JSON text of a template, a scene or a data asset. Its objects are made first and filled afterwards,
/// so that two assets may refer to each other.
/// </summary>
sealed class ObjectDocument
{
    /// <summary>People write such texts, too.</summary>
    internal static readonly JsonDocumentOptions Options = new() { MaxDepth = 256, CommentHandling = JsonCommentHandling.Skip, AllowTrailingCommas = true };

    readonly JsonDocument _json;
    readonly string _source;
    readonly ReadContext _context;

    /// <summary>
    /// The elements are views into _json and must be read before Fill disposes it.
    /// </summary>
    readonly List<(EngineObject Target, JsonElement Fields)> _fills = [];
    /// <summary>
    /// Results of FindType by the raw name, quotes included. A null type is remembered as well.
    /// </summary>
    readonly List<(byte[] Name, Type? Type)> _types = [];

    ObjectDocument(JsonDocument json, string source)
    {
        (_json, _source) = (json, source);
        _context = new ReadContext(source) { KnowsAllFields = true };
    }

    JsonElement Root => _json.RootElement;

    /// <inheritdoc cref="ReadContext.IsInstalled"/>
    internal bool IsInstalled
    {
        get => _context.IsInstalled;
        // Set this before objects are created: FindType applies it once per name and remembers the
        // result.
        set => _context.IsInstalled = value;
    }

    /// <summary>Any thread. Damaged text throws a <see cref="DocumentException"/> that names the source.</summary>
    internal static ObjectDocument Parse(ReadOnlyMemory<byte> json, string source)
    {
        try
        {
            // The document goes on reading from the caller's memory, which must stay unchanged
            // until Fill is done.
            JsonDocument document = JsonDocument.Parse(json, Options);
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
        // All fields are read before the first hook runs, so a hook finds the other objects of the
        // document filled, too.
        foreach (var (target, fields) in _fills)
        {
            // The fields of a MissingComponent belong to the class that was not found, and reading
            // them could overwrite the name it keeps.
            if (fields.ValueKind == JsonValueKind.Object && target is not MissingComponent)
                StoredType.Of(target.GetType()).Read(fields, ref FieldOffsets.Data(target), _context);
        }
        // The parser reuses its large arrays for the next document.
        _json.Dispose();
        foreach (var (target, _) in _fills)
        {
            if (target is Component component) component.FinishLoad();
            else StoredType.Of(target.GetType()).AfterLoad(target);
        }
        _fills.Clear();
        _context.LogProblems();
    }

    /// <summary>The root of a tree that stands in no scene and never wakes.</summary>
    internal GameObject CreateTemplate()
    {
        List<GameObject> roots = CreateObjects();
        if (roots.Count == 0) throw new DocumentException($"{_source} holds no object");
        foreach (GameObject other in roots.Skip(1))
        {
            _context.Report($"{other.name} is a second root and was put below the first");
            other.transform.Place(roots[0].transform, keepWorld: false);
        }
        return roots[0];
    }

    /// <summary>All objects in their places, those without a parent returned; in no scene yet.</summary>
    internal List<GameObject> CreateObjects()
    {
        var roots = new List<GameObject>();
        if (!Root.TryGetProperty("objects"u8, out JsonElement list) || list.ValueKind != JsonValueKind.Array) return roots;
        // Entries, objects and parents share their indexes from here on, so anything that is no
        // object has to be dropped first.
        JsonElement[] entries = [.. list.EnumerateArray().Where(entry => entry.ValueKind == JsonValueKind.Object)];
        // Parents are linked only after everything exists; a child may therefore stand before its
        // parent in the text.
        GameObject[] objects = Array.ConvertAll(entries, Create);
        int[] parents = FindParents(entries);
        for (int i = 0; i < objects.Length; i++)
        {
            if (parents[i] < 0) roots.Add(objects[i]);
            else objects[i].transform.Place(objects[parents[i]].transform, keepWorld: false);
        }
        return roots;
    }

    GameObject Create(JsonElement entry)
    {
        JsonElement components = entry.TryGetProperty("components"u8, out JsonElement list) && list.ValueKind == JsonValueKind.Array ? list : default;
        // The kind of transform is settled in the constructor, so the components are searched for
        // a need of RectTransform before any is added.
        var created = new GameObject(Text(entry, "name"u8), layout: HasLayout(components));
        // Only a literal false makes the object inactive; a missing or odd value leaves it active.
        // A missing layer is 0, an empty tag null.
        created.TakeSettings(
            active: !entry.TryGetProperty("active"u8, out JsonElement active) || active.ValueKind != JsonValueKind.False,
            layer: Number(entry, "layer"u8),
            tag: Text(entry, "tag"u8) is { Length: > 0 } tag ? tag : null);
        created.hideFlags = (HideFlags)Number(entry, "flags"u8);
        Register(entry, created);
        if (components.ValueKind == JsonValueKind.Array)
        {
            foreach (JsonElement component in components.EnumerateArray()) AddComponent(created, component);
            // Runs after the listed components, so that one named further down in the text is not
            // taken for missing.
            RequiredComponents.AddMissing(created);
        }
        return created;
    }

    void AddComponent(GameObject owner, JsonElement entry)
    {
        if (entry.ValueKind != JsonValueKind.Object) return;
        Component component;
        // A constructor of the program may throw here. That costs the object this one component,
        // and the remaining entries still follow.
        try
        {
            component = Make(owner, entry);
        }
        catch (Exception failure)
        {
            _context.Report($"{owner.name} goes without its {Text(entry, "type"u8)}: {failure.Message}");
            return;
        }
        if (entry.TryGetProperty("on"u8, out JsonElement on) && on.ValueKind == JsonValueKind.False) component.IsSwitchedOn = false;
        Register(entry, component);
        // Queued even without fields: the default element is of kind Undefined, so Fill reads
        // nothing but still calls FinishLoad.
        _fills.Add((component, entry.TryGetProperty("f"u8, out JsonElement fields) ? fields : default));
    }

    Component Make(GameObject owner, JsonElement entry)
    {
        // FindType also gives null for a class that only installed objects may have, so such an
        // entry gets the placeholder, just like an unknown, abstract or foreign class.
        if (FindType(entry) is not { } type || !type.IsSubclassOf(typeof(Component)) || type.IsAbstract)
            return MissingComponent.AddTo(owner, Text(entry, "type"u8), _source);
        // The object has had its transform since its construction; an entry for it only supplies
        // fields and an id, and nothing is appended.
        return type.IsAssignableTo(typeof(Transform)) ? owner.transform : owner.Append(ComponentType.Of(type));
    }

    /// <summary>A document names few classes many times: no text is made for those that it has named before.</summary>
    Type? FindType(JsonElement entry)
    {
        if (entry.ValueKind != JsonValueKind.Object || !entry.TryGetProperty("type"u8, out JsonElement name)) return null;
        if (name.ValueKind != JsonValueKind.String) return null;
        // The bytes are compared as they stand in the text, so a name written with escapes gets an
        // entry of its own but resolves to the same class.
        ReadOnlySpan<byte> raw = JsonMarshal.GetRawUtf8Value(name);
        foreach (var (known, type) in _types)
        {
            if (raw.SequenceEqual(known)) return type;
        }
        Type? found = TypeNames.Find(name.GetString()!);
        if (found != null && !IsInstalled && InstalledOnlyAttribute.Marks(found)) found = null;
        _types.Add((raw.ToArray(), found));
        return found;
    }

    void Register(JsonElement entry, EngineObject target)
    {
        // An entry without an id is valid; references just cannot lead to it.
        if (!entry.TryGetProperty("id"u8, out JsonElement id)) return;
        if (!_context.Add(ReadContext.IdOf(id), target)) _context.Report($"the id {id} occurs twice; references lead to the first");
    }

    /// <summary>The place of each entry's parent in the list, -1 without one.</summary>
    int[] FindParents(JsonElement[] entries)
    {
        var places = new Dictionary<string, int>(entries.Length);
        for (int i = 0; i < entries.Length; i++)
        {
            // TryAdd keeps the first of two equal ids, the same choice that Register makes for
            // references.
            if (entries[i].TryGetProperty("id"u8, out JsonElement id)) places.TryAdd(ReadContext.IdOf(id), i);
        }
        int[] parents = new int[entries.Length];
        for (int i = 0; i < entries.Length; i++)
        {
            parents[i] = -1;
            // No parent, or null, means a root and is no mistake. Ids a, b, c with the parents
            // none, a and an unknown x give [-1, 0, -1], and only c is reported.
            if (!entries[i].TryGetProperty("parent"u8, out JsonElement parent) || parent.ValueKind == JsonValueKind.Null) continue;
            if (places.TryGetValue(ReadContext.IdOf(parent), out int place)) parents[i] = place;
            else _context.Report($"{Text(entries[i], "name"u8)} has the unknown parent {parent} and became a root");
        }
        CutLoops(entries, parents);
        return parents;
    }

    /// <summary>
    /// Makes sure that each chain of parents ends within Transform.DeepestTree entries, before
    /// CreateObjects places anything by it.
    /// </summary>
    void CutLoops(JsonElement[] entries, int[] parents)
    {
        for (int i = 0; i < parents.Length; i++)
        {
            int steps = 0;
            // Counts the entry itself and those above it; the limit also ends the walk in a loop,
            // which never reaches -1.
            for (int at = i; at >= 0 && steps <= Transform.DeepestTree; at = parents[at]) steps++;
            if (steps <= Transform.DeepestTree) continue;
            // Takes effect at once for later entries: with parents [1, 0], entry 0 becomes a root,
            // and entry 1 then ends properly below it. An entry that merely hangs below a loop is
            // cut as well if it comes before the loop's own entries.
            parents[i] = -1;
            _context.Report($"{Text(entries[i], "name"u8)} is its own parent, or stands too deep, and became a root");
        }
    }

    /// <summary>
    /// Uses the same FindType as Make, so the names looked up here are already known when the
    /// components are added.
    /// </summary>
    bool HasLayout(JsonElement components) =>
        components.ValueKind == JsonValueKind.Array && components.EnumerateArray().Any(entry => NeedsLayout(FindType(entry)));

    /// <summary>
    /// Abstract classes and those that are no components are sorted out before ComponentType is
    /// asked, as Make turns them into placeholders anyway.
    /// </summary>
    static bool NeedsLayout(Type? type) =>
        type == typeof(RectTransform)
        || type is { IsAbstract: false } && type.IsSubclassOf(typeof(Component)) && ComponentType.Of(type).Required.Contains(typeof(RectTransform));

    /// <summary>
    /// The kind is checked first because TryGetProperty throws on anything but an object. A missing
    /// value and one that is no string both give an empty text.
    /// </summary>
    static string Text(JsonElement entry, ReadOnlySpan<byte> name) =>
        entry.ValueKind == JsonValueKind.Object && entry.TryGetProperty(name, out JsonElement value) && value.ValueKind == JsonValueKind.String
            ? value.GetString()! : "";

    /// <summary>
    /// Fractions and numbers beyond the range of int fail in TryGetInt32 and count as 0, like a
    /// missing value: 1.5 gives 0.
    /// </summary>
    static int Number(JsonElement entry, ReadOnlySpan<byte> name) =>
        entry.TryGetProperty(name, out JsonElement value) && value.ValueKind == JsonValueKind.Number && value.TryGetInt32(out int number) ? number : 0;
}

/// <summary>A document that nothing can be made of.</summary>
sealed class DocumentException(string message, Exception? cause = null) : Exception(message, cause);

/// <summary>Finds the objects of other assets that a document refers to.</summary>
interface IAssetResolver
{
    /// <summary>The main object of the asset for an empty part name; null when nothing open holds it.</summary>
    EngineObject? Resolve(string assetId, string part);
}
