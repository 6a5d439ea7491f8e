using System;
using System.Linq;
using System.Text;
using System.Text.Json;

namespace Content;

/// <summary>A name in a document or sidecar. Behind it may stand what its value is, and advice for those who write something else.</summary>
sealed record Member(string Name, string Form)
{
    const string Choice = "one of ", Flag = "true or false";

    internal string Wanted => Form == Flag || Form.StartsWith(Choice, StringComparison.Ordinal) ? Form : "a " + Form;

    internal static Member Parse(string text) => text.Split(' ', 2) is [var name, var form] ? new Member(name, form) : new Member(text, "");

    /// <param name="text">The value, if it is a number or a text.</param>
    internal bool Takes(JsonValueKind kind, ReadOnlySpan<byte> text) => Form.Split(' ')[0] switch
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
