using System;
using System.Collections.Generic;
using System.Runtime.InteropServices;

namespace Engine;

public sealed partial class JsonNode
{
    /// <summary>Spare nodes of one thread. Containers keep their arrays, so they are kept apart.</summary>
    sealed class Pool
    {
        const int Most = 4096, LargestKept = 64;

        public int Scopes;
        readonly Stack<JsonNode> _leaves = new(), _arrays = new(), _objects = new();

        Stack<JsonNode> Spares(JsonKind kind) => kind switch { JsonKind.Array => _arrays, JsonKind.Object => _objects, _ => _leaves };

        public JsonNode? Take(JsonKind kind) => Spares(kind).TryPop(out JsonNode? node) ? node : null;

        public void Keep(JsonNode node, JsonKind kind)
        {
            if (node._count > LargestKept) return;
            if (node._data is JsonNode[] items) items.AsSpan(0, node._count).Clear();
            else if (node._data is Members members) members.Clear(node._count);
            else node._data = null;
            node._count = 0;
            if (Spares(kind).Count < Most) Spares(kind).Push(node);
        }
    }

    /// <summary>While one is open, the nodes of its thread are taken from those that were released.</summary>
    public readonly struct PoolScope : IDisposable
    {
        public void Dispose() => s_pool!.Scopes--;
    }

    const JsonKind Released = (JsonKind)(-1);

    [ThreadStatic] static Pool? s_pool;

    public static PoolScope UsePool()
    {
        (s_pool ??= new Pool()).Scopes++;
        return default;
    }

    static JsonNode Take(JsonKind kind)
    {
        JsonNode node = s_pool is { Scopes: > 0 } pool ? pool.Take(kind) ?? new JsonNode() : new JsonNode();
        node.Kind = kind;
        return node;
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

    /// <summary>What a reader needs for a while: the children of unfinished containers, and names that it has seen before.</summary>
    sealed class Scratch
    {
        const int LongestName = 48;

        public readonly List<JsonNode> Values = [];
        public readonly List<string> Names = [];
        readonly string?[] _known = new string?[512];

        /// <summary>The same few names come again and again: one text object serves them all.</summary>
        public string Name(ReadOnlySpan<char> text)
        {
            if (text.Length is 0 or > LongestName) return text.ToString();
            int hash = text.Length * 31 + text[0] * 7 + text[text.Length / 2] * 131 + text[^1] * 17;
            ref string? known = ref _known[hash & 511];
            return known != null && text.SequenceEqual(known) ? known : known = text.ToString();
        }

        /// <summary>Makes the values from <paramref name="first"/> on the elements of an array.</summary>
        public void MoveTo(JsonNode array, int first)
        {
            int count = Values.Count - first;
            if (count == 0) return;
            if (array._data is not JsonNode[] items || items.Length < count) array._data = items = new JsonNode[count];
            Values.CopyTo(first, items, 0, count);
            CollectionsMarshal.SetCount(Values, first);
            array._count = count;
        }

        /// <summary>Makes the values and names from there on the members of an object.</summary>
        public void MoveTo(JsonNode node, int first, int firstName)
        {
            int count = Values.Count - first;
            if (count == 0) return;
            var members = (Members)(node._data ??= new Members());
            if (members.Names.Length < count) (members.Names, members.Values) = (new string[count], new JsonNode[count]);
            Values.CopyTo(first, members.Values, 0, count);
            Names.CopyTo(firstName, members.Names, 0, count);
            CollectionsMarshal.SetCount(Values, first);
            CollectionsMarshal.SetCount(Names, firstName);
            node._count = count;
        }

        /// <summary>Drops what a failed reading left, and the room that a large one needed.</summary>
        public void Clear()
        {
            Values.Clear();
            Names.Clear();
            if (Values.Capacity <= 4096) return;
            Values.Capacity = 0;
            Names.Capacity = 0;
        }
    }
}
