using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Text.Json.Nodes;
using Engine;
using JsonNode = System.Text.Json.Nodes.JsonNode;

namespace Content;

/// <summary>Looks whether references lead to what their place wants. The game would leave the place empty.</summary>
/// <param name="packed">What a reference can lead to, by id.</param>
sealed class ReferenceCheck(SourceTree tree, IReadOnlyDictionary<string, BundleEntry> packed)
{
    static readonly string[] s_members = ["a", "p", "o"];

    /// <summary>Null also for a path without an asset: that is told where documents are packed.</summary>
    /// <param name="objects">Those of the same document.</param>
    internal string? FindFault(JsonNode? value, Type wanted, ObjectList? objects)
    {
        if (value == null) return null;
        if (value is not JsonObject reference || reference["o"] == null && reference["a"] == null)
            return $"a reference {{\"a\": path}} is expected, not {value.ToJsonString()}";
        if (reference.FirstOrDefault(static member => !s_members.Contains(member.Key)).Key is { } odd)
            return $"a reference has no '{odd}', only {string.Join(", ", s_members)}";
        if (reference["o"]?.ToString() is { } id) return objects?.Has(id) == true ? null : $"nothing has the id {id}";
        string target = $"{reference["a"]}";
        // Components may be on any object.
        if (wanted.IsAssignableTo(typeof(Component)) || tree.Find(target) is not { } asset) return null;
        return packed.TryGetValue(asset.Id, out BundleEntry? entry) ? FindFault(asset, entry, target, ComposedName.Of($"{reference["p"]}"), wanted) : null;
    }

    /// <summary>An asset may hold others as its parts: a model its meshes, and a picture its sprites. A reference has to name the part.</summary>
    static string? FindFault(SourceAsset asset, BundleEntry entry, string target, string part, Type wanted)
    {
        string parts = string.Join(", ", entry.Parts);
        if (wanted == typeof(Sprite) && parts == "" && entry.Type == nameof(Texture2D))
            return $"'{target}' has no sprite; with \"sprites\": [{{}}] in {Path.GetFileName(asset.Path)}{Sidecar.Extension} the whole picture is one";
        if (part != "" && !entry.Parts.Contains(part)) return $"'{target}' has no part '{part}'" + (parts == "" ? "" : $", only {parts}");
        Type? found = TypeOf(entry.Type, part != "");
        if (found == null || found.IsAssignableTo(wanted)) return null;
        if (part != "") return $"the part '{part}' of '{target}' is no {wanted.Name}";
        bool hasPart = parts != "" && TypeOf(entry.Type, isPart: true)?.IsAssignableTo(wanted) == true;
        return $"'{target}' is no {wanted.Name}" + (hasPart ? $"; \"p\" names a part of it: {parts}" : "");
    }

    static Type? TypeOf(string kind, bool isPart) => kind switch
    {
        nameof(Texture2D) when isPart => typeof(Sprite),
        ModelLoader.Type => isPart ? typeof(Mesh) : typeof(GameObject),
        BitmapFontLoader.Type => typeof(Font),
        ShaderGraphLoader.Type => typeof(Shader),
        _ => isPart ? null : typeof(EngineObject).Assembly.GetType($"Engine.{kind}"),
    };
}
