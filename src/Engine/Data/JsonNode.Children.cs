using System;
using System.Collections.Generic;

namespace Engine;

public sealed partial class JsonNode
{
    /// <summary>Names and values of an object, in order.</summary>
    sealed class Members
    {
        const int Indexed = 16;

        public string[] Names = [];
        public JsonNode[] Values = [];
        Dictionary<string, int>? _places;

        public void Add(int count, string name, JsonNode value)
        {
            if (count == Names.Length)
            {
                Array.Resize(ref Names, Math.Max(4, count * 2));
                Array.Resize(ref Values, Names.Length);
            }
            (Names[count], Values[count]) = (name, value);
            if (_places != null) _places[name] = count;
        }

        /// <summary>The place of the last member of that name, or -1.</summary>
        public int Find(int count, string name)
        {
            if (count > Indexed) return (_places ??= Places(count)).GetValueOrDefault(name, -1);
            while (--count >= 0 && Names[count] != name) { }
            return count;
        }

        Dictionary<string, int> Places(int count)
        {
            var places = new Dictionary<string, int>(count);
            for (int i = 0; i < count; i++) places[Names[i]] = i;
            return places;
        }

        public void RemoveAt(int count, int index)
        {
            Names.AsSpan(index + 1, count - index - 1).CopyTo(Names.AsSpan(index));
            Values.AsSpan(index + 1, count - index - 1).CopyTo(Values.AsSpan(index));
            (Names[count - 1], Values[count - 1]) = (null!, null!);
            _places = null;
        }

        public void Clear(int count)
        {
            Names.AsSpan(0, count).Clear();
            Values.AsSpan(0, count).Clear();
            _places = null;
        }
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
}
