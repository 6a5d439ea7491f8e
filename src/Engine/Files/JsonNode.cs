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

    const int DeepestLevel = 256;
    const JsonKind Released = (JsonKind)(-1);

    static readonly JsonNode s_null = new() { Kind = JsonKind.Null };
    static readonly JsonNode s_true = new() { Kind = JsonKind.Bool, _bits = 1 }, s_false = new() { Kind = JsonKind.Bool };

    /// <summary>What cannot stand in a JSON text as it is.</summary>
    static readonly SearchValues<char> s_escaped = SearchValues.Create([.. Enumerable.Range(0, ' ').Select(static code => (char)code), '"', '\\']);

    [ThreadStatic] static Pool? s_pool;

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

    /// <summary>How many elements or members there are.</summary>
    public int Count => _count;

    /// <summary>The elements of an array, or the values of an object. Holds until the node is changed.</summary>
    public ReadOnlySpan<JsonNode> Children => _data switch
    {
        JsonNode[] items => items.AsSpan(0, _count),
        Members members => members.Values.AsSpan(0, _count),
        _ => default,
    };

    /// <summary>The names of an object's members, in the order of <see cref="Children"/>.</summary>
    public ReadOnlySpan<string> Names => _data is Members members ? members.Names.AsSpan(0, _count) : default;

    /// <summary>The element or member value at a place; null when there is none.</summary>
    public JsonNode? this[int index] => (uint)index < (uint)_count ? Children[index] : null;

    /// <summary>
    /// The member of that name; null when there is none, and the later one of two. Setting replaces it in its place or appends it;
    /// setting null, or the null value, removes it.
    /// </summary>
    public JsonNode? this[string name]
    {
        get => _data is Members members && members.Find(_count, name) is >= 0 and int i ? members.Values[i] : null;
        set
        {
            Members members = OwnMembers();
            int i = members.Find(_count, name);
            bool isRemoval = value is null or { Kind: JsonKind.Null };
            if (i >= 0 && isRemoval) members.RemoveAt(_count--, i);
            else if (i >= 0) members.Values[i] = value!;
            else if (!isRemoval) Add(name, value);
        }
    }

    /// <summary>Appends an element to an array; nothing for null.</summary>
    public void Add(JsonNode? item)
    {
        if (Kind != JsonKind.Array) throw new InvalidOperationException($"a JSON {Kind} has no elements");
        if (item == null) return;
        JsonNode[] items = _data as JsonNode[] ?? [];
        if (_count == items.Length) Array.Resize(ref items, Math.Max(4, _count * 2));
        items[_count++] = item;
        _data = items;
    }

    /// <summary>Appends a member to an object without looking for its name; nothing for null.</summary>
    public void Add(string name, JsonNode? value)
    {
        Members members = OwnMembers();
        if (value != null) members.Add(_count++, name, value);
    }

    Members OwnMembers()
    {
        if (Kind != JsonKind.Object) throw new InvalidOperationException($"a JSON {Kind} has no members");
        return (Members)(_data ??= new Members());
    }

    public string Get(string name, string fallback) => this[name] is { Kind: JsonKind.String } node ? node.Text! : fallback;
    public bool Get(string name, bool fallback) => this[name] is { Kind: JsonKind.Bool } node ? node.Bool : fallback;
    public int Get(string name, int fallback) => (int)Math.Clamp(Get(name, (long)fallback), int.MinValue, int.MaxValue);
    public long Get(string name, long fallback) => this[name] is { Kind: JsonKind.Number } node ? node.Integer : fallback;
    public float Get(string name, float fallback) => this[name] is { Kind: JsonKind.Number } node ? node.Single : fallback;

    /// <summary>The JSON text in one line.</summary>
    public override string ToString() => ToString(false);

    /// <summary>The JSON text; pretty has a line per value, sorted orders the members of objects by name.</summary>
    public string ToString(bool pretty, bool sorted = false)
    {
        var text = new TextBuilder();
        try
        {
            WriteTo(ref text, pretty, sorted);
            return text.ToString();
        }
        finally
        {
            text.Dispose();
        }
    }

    public void WriteTo(ref TextBuilder text, bool pretty = false, bool sorted = false) =>
        Writer.Write(this, ref text, pretty ? 0 : -1, sorted, 0);

    /// <summary>While one is open, the nodes of its thread are taken from those that were released.</summary>
    public readonly struct PoolScope : IDisposable
    {
        public void Dispose() => s_pool!.Scopes--;
    }

    public static PoolScope UsePool()
    {
        (s_pool ??= new Pool()).Scopes++;
        return default;
    }

    /// <summary>
    /// Gives the node and all below it back for reuse. Only for a tree that nobody else holds any part of; does nothing outside a pool scope.
    /// </summary>
    public void Release()
    {
        // A node that hangs in two places comes by twice; the second time there is nothing left to do.
        if (Kind is JsonKind.Null or JsonKind.Bool or Released || s_pool is not { Scopes: > 0 } pool) return;
        JsonKind kind = Kind;
        Kind = Released;
        foreach (JsonNode child in Children) child.Release();
        pool.Keep(this, kind);
    }

    static JsonNode Take(JsonKind kind)
    {
        JsonNode node = s_pool is { Scopes: > 0 } pool ? pool.Take(kind) ?? new JsonNode() : new JsonNode();
        node.Kind = kind;
        return node;
    }

    static JsonNode Take(long bits, Number number)
    {
        JsonNode node = Take(JsonKind.Number);
        (node._bits, node._number) = (bits, number);
        return node;
    }
}

/// <summary>Baked is a part that is already JSON text; it is printed as it stands.</summary>
public enum JsonKind { Null, String, Number, Object, Array, Bool, Baked }
