using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Text.Json;
using System.Text.Json.Nodes;
using System.Text.RegularExpressions;
using Engine;
using JsonNode = System.Text.Json.Nodes.JsonNode;

namespace Content;

/// <summary>
/// Looks whether materials have a shader, and values as the shaders declare them. The game would draw without the values, white or magenta. Each fault comes
/// with the word that it is about, which leads to its line.
/// </summary>
sealed partial class MaterialCheck(SourceTree tree, ReferenceCheck references)
{
    /// <summary>The kinds of each property. A material may keep values for another shader that it is to have later, so those of all shaders count.</summary>
    readonly ILookup<string, string> _properties = ReadLines(tree, PropertyLine()).ToLookup(static line => line[1].Value, static line => line[2].Value);

    /// <summary>Few materials name their shader instead of its file.</summary>
    readonly Lazy<HashSet<string>> _shaderNames = new(() =>
    [
        .. BuiltinShaders.Names, .. ReadLines(tree, NameLine()).Select(static line => line[1].Value),
        .. from asset in tree.Assets where asset.Path.EndsWith(".shadergraph", StringComparison.Ordinal) select Path.GetFileNameWithoutExtension(asset.Path),
    ]);

    static IEnumerable<GroupCollection> ReadLines(SourceTree tree, Regex line) => tree.Assets
        .Where(static asset => Path.GetExtension(asset.Path) is ".shader" or ".cginc" && File.Exists(asset.File))
        .SelectMany(asset => line.Matches(File.ReadAllText(asset.File))).Select(static found => found.Groups);

    internal IEnumerable<(string Word, string Fault)> Check(JsonObject material)
    {
        if (CheckShader(material) is { } lost) yield return lost;
        foreach (string list in (string[])["keywords", "tags"])
        {
            IEnumerable<JsonNode?> texts = material[list] is JsonObject tags ? tags.Select(static tag => tag.Value) : material[list] as JsonArray ?? [];
            foreach (JsonNode? odd in texts.Where(static text => text?.GetValueKind() != JsonValueKind.String))
                yield return (list, $"'{list}' holds texts, not {Quote(odd)}");
        }
        foreach (var (name, value) in material["values"] as JsonObject ?? [])
            if (CheckValue(name, value) is { } fault) yield return (name, fault);
    }

    /// <summary>Shaders that are to be compiled ahead are named like those of materials.</summary>
    internal IEnumerable<(string Word, string Fault)> CheckVariants(JsonObject collection) =>
        (collection["sets"] as JsonArray ?? []).Select(set => CheckShader(set as JsonObject ?? [])).OfType<(string, string)>();

    /// <param name="user">Holds the shader: its name, or a reference to it.</param>
    (string Word, string Fault)? CheckShader(JsonObject user)
    {
        switch (user["shader"])
        {
            case JsonValue name when name.GetValueKind() == JsonValueKind.String:
                string text = name.ToString();
                if (_shaderNames.Value.Contains(text)) return null;
                return (text, $"there is no shader of the name '{text}'" + (tree.Find(text) != null ? $"; the file is {{\"a\": \"{text}\"}}" : ""));
            case JsonObject reference:
                return references.FindFault(reference, typeof(Shader), null) is { } fault ? ("shader", fault) : null;
            default:
                return ("shader", "there is no \"shader\": {\"a\": path}, so nothing could be drawn");
        }
    }

    string? CheckValue(string name, JsonNode? value)
    {
        if (!_properties.Contains(name)) return $"no shader has a property '{name}'";
        if (!_properties[name].Any(kind => Fits(kind, value))) return $"'{name}' takes {Describe(_properties[name].First())}, not {Quote(value)}";
        if (value is not JsonObject place || place["a"] == null) return null;
        var target = new JsonObject { ["a"] = $"{place["a"]}", ["p"] = $"{place["p"]}" };
        return references.FindFault(target, typeof(Texture), null) is { } fault ? $"'{name}': {fault}" : null;
    }

    static bool Fits(string kind, JsonNode? value) => kind switch
    {
        "float" or "range" => value?.GetValueKind() == JsonValueKind.Number,
        "color" => IsList(value, 4, 4),
        "vector" => IsList(value, 1, 4),
        "texture" or "cube" => value is JsonObject place && place.All(static part => part.Key switch
        {
            "a" or "p" => part.Value?.GetValueKind() == JsonValueKind.String,
            "st" => IsList(part.Value, 4, 4),
            _ => false,
        }),
        // The shader has a fault there itself.
        _ => true,
    };

    static bool IsList(JsonNode? value, int least, int most) =>
        value is JsonArray list && list.Count >= least && list.Count <= most && list.All(static number => number?.GetValueKind() == JsonValueKind.Number);

    static string Describe(string kind) => kind switch
    {
        "color" => "a colour [red, green, blue, opacity]",
        "vector" => "up to 4 numbers [x, y, z, w]",
        "texture" or "cube" => "a texture {\"a\": path}, with \"st\": [1, 1, 0, 0] for scale and offset",
        _ => "a number",
    };

    static string Quote(JsonNode? value) => value?.ToJsonString() ?? "null";

    /// <summary>The line of a shader that declares a property.</summary>
    [GeneratedRegex(@"^@property\s+(\S+)[ \t]*(\S*)", RegexOptions.Multiline)]
    private static partial Regex PropertyLine();

    [GeneratedRegex(@"^\uFEFF?@shader\s+(.*?)\s*$", RegexOptions.Multiline)]
    private static partial Regex NameLine();
}
