using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Reflection;
using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;
using Engine;
using JsonNode = System.Text.Json.Nodes.JsonNode;

namespace Content;

/// <summary>
/// Looks whether components, data assets, animations and materials speak of what there is: fields and properties of the game's classes, and of its shaders.
/// The game would go on without the values, and tell it only when somebody comes to the place, if at all.
/// </summary>
/// <param name="packed">What a reference can lead to, by id.</param>
sealed class DocumentCheck(SourceTree tree, GameClasses classes, IReadOnlyDictionary<string, BundleEntry> packed)
{
    static readonly JsonDocumentOptions s_reading = new() { CommentHandling = JsonCommentHandling.Skip, AllowTrailingCommas = true, MaxDepth = 256 };

    readonly ReferenceCheck _references = new(tree, packed);
    readonly MaterialCheck _materials = new(tree, new ReferenceCheck(tree, packed));

    /// <summary>Faults of a document that was packed. Those of components are told with the line on which their object begins.</summary>
    internal IEnumerable<string> FindFaults(SourceAsset asset)
    {
        string type = packed[asset.Id].Type;
        if (type is not (nameof(Scene) or nameof(GameObject) or nameof(DataAsset) or nameof(AnimationClip)
            or nameof(AnimatorController) or nameof(Material) or nameof(ShaderVariantCollection))) return [];
        var source = new AssetSource(asset, tree, []);
        byte[] text = source.ReadText();
        if (JsonNode.Parse(text, documentOptions: s_reading) is not JsonObject document) return [];
        return type switch
        {
            nameof(DataAsset) => Check(document, typeof(DataAsset), null).Select(fault => source.Fault(1, fault).Message),
            nameof(AnimationClip) => CheckCurves(document).Select(Tell),
            nameof(AnimatorController) => CheckTransitions(document).Select(Tell),
            nameof(Material) => _materials.Check(document).Select(Tell),
            nameof(ShaderVariantCollection) => _materials.CheckVariants(document).Select(Tell),
            _ => CheckObjects(new ObjectList(source, document)),
        };

        string Tell((string Word, string Fault) found) => source.Fault(ContentException.LineOf(text, found.Word), found.Fault).Message;
    }

    /// <summary>Behind the name of an animated property may stand a dot and one of its numbers.</summary>
    IEnumerable<(string Word, string Fault)> CheckCurves(JsonObject clip) =>
        from curve in clip["curves"] as JsonArray ?? []
        let name = curve["property"]?.ToString() ?? ""
        let type = curve["type"] is { } given ? FindClass(given.ToString(), out _) : typeof(Transform)
        where type != null && type.GetMember(name.Split('.')[0], BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic).Length == 0
        select (name, $"{type.Name} has no property '{name}'");

    /// <summary>A transition may begin anywhere, but has to lead to a state.</summary>
    static IEnumerable<(string Word, string Fault)> CheckTransitions(JsonObject controller) =>
        from layer in controller["layers"] as JsonArray ?? []
        let states = (layer["states"] as JsonArray ?? []).Select(static state => $"{state?["name"]}").ToArray()
        from transition in layer["transitions"] as JsonArray ?? []
        from way in (string[])["from", "to"]
        let name = $"{transition[way]}"
        where !states.Contains(name) && (way == "to" || name != "")
        select (name, $"the layer has no state '{name}', only {string.Join(", ", states)}");

    IEnumerable<string> CheckObjects(ObjectList objects) =>
        from entry in objects.All
        from component in entry["components"] as JsonArray ?? []
        where component is JsonObject
        from fault in Check((JsonObject)component, typeof(Component), objects)
        select objects.Fault(entry, fault).Message;

    /// <summary>A class by its name in documents. Null also where nobody knows whether there is one.</summary>
    Type? FindClass(string name, out bool isMissing)
    {
        string[] parts = name.Split(", ");
        Assembly? module = parts.Length > 1 ? classes.FindModule(parts[1]) : null;
        Type? found = module?.GetType(parts[0]);
        isMissing = found == null && (module != null || parts is [not ""] || parts.Length > 1 && classes.Lacks(parts[1]));
        return found;
    }

    /// <param name="wanted">What the class has to be.</param>
    /// <param name="objects">Those of the same document.</param>
    IEnumerable<string> Check(JsonObject thing, Type wanted, ObjectList? objects)
    {
        if (FindClass($"{thing["type"]}", out _) is { } type && !type.IsAssignableTo(wanted)) return [$"'{thing["type"]}' is no {wanted.Name}"];
        JsonObject fields = thing["f"] as JsonObject ?? [];
        IEnumerable<string> faults = CheckFields(fields, thing["type"], null, objects);
        string? other = thing["type"]?.ToString() switch
        {
            "Engine.RectTransform, Engine" => CheckRectangle(fields),
            "Morvek.Core.LuaBehaviour, Morvek_Core" => CheckScript(fields["m_sourcePath"]?.ToString() ?? ""),
            _ => null,
        };
        return other == null ? faults : faults.Append(other);
    }

    /// <summary>The anchors say where a rectangle lies; only its depth is its own.</summary>
    static string? CheckRectangle(JsonObject fields) =>
        !fields.ContainsKey("anchoredPosition") && fields["localPosition"] is JsonArray place
        && place.Take(2).Any(static number => number?.ToString() is not ("0" or "0.0"))
            ? "RectTransform.localPosition: x and y come from \"anchoredPosition\", which is 0 here" : null;

    /// <summary>The name may lack its extension, and the script may be a compiled one.</summary>
    string? CheckScript(string path)
    {
        string file = "LuaRoot/" + path.Replace('\\', '/');
        bool isThere = path == "" || Array.Exists(["", ".lua", ".luac", "c"], ending => tree.PlainFiles.ContainsKey(file + ending));
        return isThere ? null : $"LuaBehaviour.m_sourcePath: there is no script '{path}'";
    }

    /// <summary>Lists of assets name templates as their loader wants it: by the path below the resources, effects by that below their folder.</summary>
    string? CheckPath(JsonObject asset)
    {
        const string Prefab = "1", Effect = "2", Window = "4";
        string path = asset["path"]?.ToString() ?? "", folder = "Assets/Resources/";
        switch (asset["loaderType"]?.ToString())
        {
            case Prefab or Window: break;
            case Effect: folder += "VFX/"; break;
            default: return null;
        }
        return path == "" || tree.Reaches($"{folder}{path}.prefab") ? null : $"there is no asset '{folder}{path}.prefab'";
    }

    /// <param name="given">The name of the class, if the document gives one.</param>
    /// <param name="usual">The class otherwise.</param>
    IEnumerable<string> CheckFields(JsonObject fields, JsonNode? given, Type? usual, ObjectList? objects)
    {
        Type? type = FindClass(given?.ToString() ?? "", out bool isMissing) ?? usual;
        if (isMissing && !$"{given}".Contains(", ")) yield return $"'{given}' needs the module of the class behind it, as in 'Engine.Light, Engine'";
        else if (isMissing && classes.Lacks($"{given}".Split(", ")[1])) yield return $"'{given}': the game has no module of this name";
        else if (isMissing) yield return $"there is no class '{given}'";
        if (isMissing || type is not { IsAbstract: false }) yield break;
        if (type.FullName == "ZUVovadar.AssetReferencePath" && CheckPath(fields) is { } lost) yield return lost;
        StoredType stored = StoredType.Of(type);
        int hint = 0;
        foreach (var (name, value) in fields)
        {
            if (stored.Find(Encoding.UTF8.GetBytes(name), ref hint) is { } field)
            {
                foreach (string fault in CheckValue(field.Value, value, objects)) yield return $"{type.Name}.{name}: {fault}";
            }
            else if (name != StoredType.ObjectClass) yield return TellMissing(type, name);
        }
    }

    /// <summary>Who wrote the class sees a member of that name there, and would look for the fault in the wrong place.</summary>
    static string TellMissing(Type type, string name) =>
        type.GetMember(name, BindingFlags.Instance | BindingFlags.Public | BindingFlags.NonPublic).Length == 0 ? $"{type.Name} has no field '{name}'"
        : $"{type.Name} does not store its '{name}': public fields are stored, and private ones marked [Stored]";

    /// <summary>Looks into lists and plain objects too, as deep as they go.</summary>
    IEnumerable<string> CheckValue(StoredValue? kept, JsonNode? value, ObjectList? objects)
    {
        Type? kind = kept?.GetType(), definition = kind is { IsGenericType: true } ? kind.GetGenericTypeDefinition() : null;
        if (definition == typeof(ReferenceValue<>)) return _references.FindFault(value, kind!.GenericTypeArguments[0], objects) is { } fault ? [fault] : [];
        if (definition == typeof(ArrayValue<>) || definition == typeof(ListValue<>))
        {
            if (value is not JsonArray list) return value == null ? [] : [$"a list [..] is expected, not {value.ToJsonString()}"];
            StoredValue? element = StoredValues.Of(kind!.GenericTypeArguments[0]);
            return list.SelectMany(item => CheckValue(element, item, objects));
        }
        if (definition == typeof(ObjectValue<>) || definition == typeof(StructValue<>))
        {
            if (value is not JsonObject fields) return value == null ? [] : [$"fields {{..}} are expected, not {value.ToJsonString()}"];
            return CheckFields(fields, fields[StoredType.ObjectClass], kind!.GenericTypeArguments[0], objects);
        }
        return kept != null && CheckPlain(kept, value) is { } wrong ? [wrong] : [];
    }

    /// <summary>Numbers, flags and structs of numbers are read as the game does it.</summary>
    static string? CheckPlain(StoredValue kept, JsonNode? value)
    {
        if (kept is TextValue && value != null && value.GetValueKind() != JsonValueKind.String) return $"{value.ToJsonString()} is no text";
        if (kept.PlainSize == 0) return null;
        byte[] place = new byte[kept.PlainSize];
        try
        {
            kept.Read(JsonSerializer.SerializeToElement(value), ref place[0], new ReadContext(""));
            return null;
        }
        catch (Exception failure) when (failure is FormatException or InvalidOperationException)
        {
            return failure is FormatException ? failure.Message : $"{value?.ToJsonString() ?? "null"} is of the wrong kind";
        }
    }
}
