using System;
using System.Linq;
using System.Text;
using System.Text.Json;

namespace Content;

/// <summary>A name in a document or sidecar. Behind it may stand what its value is, and advice for those who write something else.</summary>
sealed record Member(string Name, string Form)
{
    const string Choice = "one of ", Flag = "true or false";

    readonly string _kind = Form.Split(' ')[0];

    internal string Wanted => Form == Flag || Form.StartsWith(Choice, StringComparison.Ordinal) ? Form : "a " + Form;

    internal static Member Parse(string text) => text.Split(' ', 2) is [var name, var form] ? new Member(name, form) : new Member(text, "");

    /// <summary>What is wrong with an object that may have these members only; null when nothing is.</summary>
    internal static (string Word, string Fault)? FindFault(JsonElement thing, Member[] known)
    {
        if (thing.ValueKind != JsonValueKind.Object) return ("id", $"{{..}} is expected, not {thing.GetRawText()}");
        foreach (JsonProperty given in thing.EnumerateObject())
        {
            if (Array.Find(known, member => given.NameEquals(member.Name)) is not { } member)
                return (given.Name, $"there is no \"{given.Name}\", only {string.Join(", ", known.Select(static member => member.Name))}");
            string text = given.Value.GetRawText();
            if (!member.Takes(given.Value.ValueKind, Encoding.UTF8.GetBytes(text))) return (given.Name, $"\"{given.Name}\" takes {member.Wanted}, not {text}");
        }
        return null;
    }

    /// <param name="text">The value, if it is a number or a text.</param>
    internal bool Takes(JsonValueKind kind, ReadOnlySpan<byte> text) => _kind switch
    {
        "number" => kind == JsonValueKind.Number,
        "whole" => kind == JsonValueKind.Number && int.TryParse(text, out _),
        "text" => kind == JsonValueKind.String,
        "list" => kind == JsonValueKind.Array,
        "map" => kind == JsonValueKind.Object,
        "true" => kind is JsonValueKind.True or JsonValueKind.False,
        "reference" => kind is JsonValueKind.Object or JsonValueKind.Null,
        "one" => kind == JsonValueKind.String && Form[Choice.Length..].Split(", ").Contains(Encoding.UTF8.GetString(text), StringComparer.OrdinalIgnoreCase),
        _ => true,
    };
}
