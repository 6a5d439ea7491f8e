using System;
using System.Buffers;
using System.Diagnostics.CodeAnalysis;
using System.Linq;

namespace Engine;

/// <summary>
/// A JSON value. Objects and arrays can be changed in place and keep the order of their file; texts, numbers and the like are fixed.
/// What is missing, or of another kind, reads as null, 0, false or the given fall-back.
/// </summary>
public sealed partial class JsonNode
{
    enum Number : byte { Integer, Single, Double }

    static readonly JsonNode s_null = new() { Kind = JsonKind.Null };
    static readonly JsonNode s_true = new() { Kind = JsonKind.Bool, _bits = 1 }, s_false = new() { Kind = JsonKind.Bool };

    /// <summary>What cannot stand in a JSON text as it is.</summary>
    static readonly SearchValues<char> s_escaped = SearchValues.Create([.. Enumerable.Range(0, ' ').Select(static code => (char)code), '"', '\\']);

    // By kind: the integer, the bits of the double, or 1 for true.
    long _bits;

    // By kind: the text, the elements of an array or the members of an object.
    object? _data;
    int _count;
    Number _number;

    JsonNode() { }

    public JsonKind Kind { get; private set; }

    public static JsonNode Null => s_null;
    public static JsonNode NewObject() => Take(JsonKind.Object);
    public static JsonNode NewArray() => Take(JsonKind.Array);

    /// <summary>A part that is already JSON text.</summary>
    public static JsonNode Baked(string text)
    {
        JsonNode node = Take(JsonKind.Baked);
        node._data = text;
        return node;
    }

    public static implicit operator JsonNode(bool value) => value ? s_true : s_false;
    public static implicit operator JsonNode(int value) => (long)value;
    public static implicit operator JsonNode(long value) => Take(value, Number.Integer);
    public static implicit operator JsonNode(float value) => Take(BitConverter.DoubleToInt64Bits(value), Number.Single);
    public static implicit operator JsonNode(double value) => Take(BitConverter.DoubleToInt64Bits(value), Number.Double);

    /// <summary>A missing text gives the null value.</summary>
    public static implicit operator JsonNode(string? value)
    {
        if (value == null) return s_null;
        JsonNode node = Take(JsonKind.String);
        node._data = value;
        return node;
    }

    static JsonNode Take(long bits, Number number)
    {
        JsonNode node = Take(JsonKind.Number);
        (node._bits, node._number) = (bits, number);
        return node;
    }

    public bool IsObject => Kind == JsonKind.Object;
    public bool IsArray => Kind == JsonKind.Array;
    public bool IsString => Kind == JsonKind.String;
    public bool IsNumber => Kind == JsonKind.Number;
    public bool IsInteger => Kind == JsonKind.Number && _number == Number.Integer;
    public bool IsBool => Kind == JsonKind.Bool;
    public bool IsNull => Kind == JsonKind.Null;

    /// <summary>The text of a string or baked part.</summary>
    public string? Text => _data as string;

    public bool Bool => Kind == JsonKind.Bool && _bits != 0;

    /// <summary>A number with a fraction is cut towards zero; one that is too large becomes the largest.</summary>
    public long Integer => Kind != JsonKind.Number ? 0 : _number == Number.Integer ? _bits : (long)BitConverter.Int64BitsToDouble(_bits);

    public double Double => Kind != JsonKind.Number ? 0 : _number == Number.Integer ? _bits : BitConverter.Int64BitsToDouble(_bits);
    public float Single => (float)Double;

    /// <summary>The value of a JSON text, or null when it is none. Unless strict, comments and commas after the last element are allowed.</summary>
    public static JsonNode? Parse(ReadOnlySpan<char> text, bool strict = false) => TryParse(text, out JsonNode? node, out _, strict) ? node : null;

    /// <summary>As <see cref="Parse"/>; <paramref name="error"/> says what is wrong, and in which line and column.</summary>
    public static bool TryParse(ReadOnlySpan<char> text, [NotNullWhen(true)] out JsonNode? node, out string error, bool strict = false)
    {
        var reader = new Reader(text, strict);
        node = reader.ReadDocument();
        error = reader.Error;
        return node != null;
    }
}

/// <summary>Baked is a part that is already JSON text; it is printed as it stands.</summary>
public enum JsonKind { Null, String, Number, Object, Array, Bool, Baked }
