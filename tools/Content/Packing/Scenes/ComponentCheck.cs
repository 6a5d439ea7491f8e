using System;
using System.Collections.Generic;
using System.Linq;
using System.Text;
using System.Text.Json;
using System.Text.Json.Nodes;
using Engine;
using JsonNode = System.Text.Json.Nodes.JsonNode;

namespace Content;

/// <summary>
/// Looks whether the classes of components and data assets have the fields that their documents fill. The game would go on without the values, and tell it
/// only when the place opens.
/// </summary>
/// <param name="packed">What a reference can lead to, by id.</param>
sealed class ComponentCheck(SourceTree tree, GameClasses classes, IReadOnlyDictionary<string, BundleEntry> packed)
{
    static readonly JsonDocumentOptions s_reading = new() { CommentHandling = JsonCommentHandling.Skip, AllowTrailingCommas = true, MaxDepth = 256 };

    /// <summary>Faults of a document that was packed. Those of components are told with the line on which their object begins.</summary>
    internal IEnumerable<string> FindFaults(SourceAsset asset)
    {
        var source = new AssetSource(asset, tree, []);
        JsonNode? document = JsonNode.Parse(source.ReadBytes(), documentOptions: s_reading);
        if (packed[asset.Id].Type == nameof(DataAsset)) return Check(document!.AsObject()).Select(fault => source.Fault(1, fault).Message);
        var objects = new ObjectList(source, document);
        return from entry in objects.All
               from component in entry["components"] as JsonArray ?? []
               where component is JsonObject
               from fault in Check((JsonObject)component)
               select objects.Fault(entry, fault).Message;
    }

    IEnumerable<string> Check(JsonObject thing)
    {
        if (thing["type"]?.ToString().Split(", ") is not [var name, var module] || classes.FindModule(module) is not { } assembly) return [];
        if (assembly.GetType(name) is not { } type) return [$"there is no class '{name}' in {module}"];
        if (thing["f"] is not JsonObject fields) return [];
        StoredType stored = StoredType.Of(type);
        return fields.Select(field => Check(stored, field.Key, field.Value)).OfType<string>();
    }

    string? Check(StoredType type, string name, JsonNode? value)
    {
        int hint = 0;
        if (type.Find(Encoding.UTF8.GetBytes(name), ref hint) is not { } field) return $"{type.Type.Name} has no field '{name}'";
        IEnumerable<JsonNode?> values = value as JsonArray ?? (IEnumerable<JsonNode?>)[value];
        string? fault = ReferredType(field) is { } wanted
            ? values.Select(reference => CheckReference(reference as JsonObject, wanted)).FirstOrDefault(static found => found != null)
            : CheckPlain(field, value);
        return fault == null ? null : $"{type.Type.Name}.{name}: {fault}";
    }

    /// <summary>Numbers, flags and structs of numbers are read as the game does it.</summary>
    static string? CheckPlain(StoredField field, JsonNode? value)
    {
        if (field.Value.PlainSize == 0) return null;
        byte[] place = new byte[field.Value.PlainSize];
        try
        {
            field.Value.Read(JsonSerializer.SerializeToElement(value), ref place[0], new ReadContext(""));
            return null;
        }
        catch (Exception failure) when (failure is FormatException or InvalidOperationException)
        {
            return failure is FormatException ? failure.Message : $"{value?.ToJsonString() ?? "null"} is of the wrong kind";
        }
    }

    /// <summary>The kind of asset that a field or list refers to. Null for components, as these may be on any object.</summary>
    static Type? ReferredType(StoredField field)
    {
        Type value = field.Value.GetType();
        Type? wanted = value.IsGenericType ? value.GenericTypeArguments[0] : null;
        return wanted?.IsAssignableTo(typeof(EngineObject)) == true && !wanted.IsAssignableTo(typeof(Component)) ? wanted : null;
    }

    /// <summary>An asset may hold others as its parts: a model its meshes, and a picture its sprites. A reference has to name the part.</summary>
    string? CheckReference(JsonObject? reference, Type wanted)
    {
        if (reference?["a"]?.ToString() is not { } target || tree.Find(target) is not { } asset) return null;
        if (!packed.TryGetValue(asset.Id, out BundleEntry? entry)) return null;
        string part = reference["p"]?.ToString() ?? "", parts = string.Join(", ", entry.Parts);
        if (part != "") return entry.Parts.Contains(part) ? null : $"'{target}' has no part '{part}', only {parts}";
        string kind = entry.Type == ModelLoader.Type ? nameof(GameObject) : entry.Type;
        if (typeof(EngineObject).Assembly.GetType($"Engine.{kind}") is not { } found || found.IsAssignableTo(wanted)) return null;
        return $"'{target}' is no {wanted.Name}" + (parts == "" ? "" : $"; \"p\" names a part of it: {parts}");
    }
}
