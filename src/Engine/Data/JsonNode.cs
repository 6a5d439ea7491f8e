using System;
using System.Diagnostics.CodeAnalysis;

namespace Engine;

public enum JsonKind { Null, String, Number, Object, Array, Bool, Baked }

/// <summary>A JSON value that can be changed in place; objects keep the order of their file.</summary>
public sealed partial class JsonNode
{
    public JsonKind Kind => throw new NotImplementedException();

    public static JsonNode? Parse(ReadOnlySpan<char> text, bool strict = false) => throw new NotImplementedException();
    public static bool TryParse(ReadOnlySpan<char> text, [NotNullWhen(true)] out JsonNode? node, out string error) => throw new NotImplementedException();
}
