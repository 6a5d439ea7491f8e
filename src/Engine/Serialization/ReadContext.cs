using System;
using System.Collections.Generic;
using System.Linq;
using System.Text.Json;

namespace Engine;

/// <summary>What a text refers to while it is read, and what was wrong with it.</summary>
sealed class ReadContext(string source)
{
    const int MostShown = 10;

    readonly Dictionary<string, EngineObject> _objects = [];
    readonly List<string> _problems = [];

    internal IAssetResolver? Assets { get; set; }

    /// <summary>True for content, whose unknown fields are mistakes and are logged. Answers of servers may have more fields than the class.</summary>
    internal bool KnowsAllFields { get; init; }

    /// <summary>Whether the text was installed with the program. Others do not get at the components marked <see cref="InstalledOnlyAttribute"/>.</summary>
    internal bool IsInstalled { get; set; }

    /// <summary>False when another object has the id already.</summary>
    internal bool Add(string id, EngineObject target) => _objects.TryAdd(id, target);

    internal void Report(string problem) => _problems.Add(problem);

    /// <summary>One message for the whole text, so that a damaged one does not flood the log.</summary>
    internal void LogProblems()
    {
        if (_problems.Count == 0) return;
        string shown = string.Join(Environment.NewLine, _problems.Take(MostShown));
        string more = _problems.Count > MostShown ? $"{Environment.NewLine}and {_problems.Count - MostShown} more" : "";
        Debug.LogWarning($"{source} was read with faults:{Environment.NewLine}{shown}{more}");
        _problems.Clear();
    }

    internal Type FindType(string name, Type expected)
    {
        Type? found = TypeNames.Find(name);
        if (found is { IsAbstract: false } && found.IsAssignableTo(expected)) return found;
        throw new FormatException($"there is no {expected.Name} of the type '{name}'");
    }

    /// <summary>{"o": id} for an object of the same text, {"a": id, "p": part} for another asset.</summary>
    internal EngineObject? FindObject(JsonElement reference, Type type)
    {
        if (reference.TryGetProperty("o"u8, out JsonElement id)) return Fit(_objects.GetValueOrDefault(IdOf(id)), type, id);
        if (!reference.TryGetProperty("a"u8, out id)) throw new FormatException("reference expected");
        string part = reference.TryGetProperty("p"u8, out JsonElement name) ? name.GetString() ?? "" : "";
        EngineObject? asset = Assets?.Resolve(IdOf(id), part);
        if (!IsInstalled && asset is GameObject { Source.IsInstalled: true } template && HoldsInstalledOnly(template))
            throw new FormatException($"only what is installed with the program can refer to {template.name}");
        return Fit(asset, type, id);
    }

    /// <summary>An event could call the component in the template itself, without a copy of it.</summary>
    static bool HoldsInstalledOnly(GameObject template) =>
        Array.Exists(template.GetComponentsInChildren<Component>(true), static component => InstalledOnlyAttribute.Marks(component.GetType()));

    internal static string IdOf(JsonElement id) => id.ValueKind == JsonValueKind.String ? id.GetString()! : id.GetRawText();

    /// <summary>A field may want a component of the object that is named, or the object of the component.</summary>
    static EngineObject? Fit(EngineObject? found, Type type, JsonElement id)
    {
        EngineObject? fitting = found;
        if (found is GameObject owner && type != typeof(GameObject)) fitting = owner.GetComponent(type);
        if (found is Component component && type == typeof(GameObject)) fitting = component.gameObject;
        if (fitting is not null && type.IsInstanceOfType(fitting)) return fitting;
        throw new FormatException(found is null ? $"nothing has the id {id}" : $"{found} is no {type.Name}");
    }
}
