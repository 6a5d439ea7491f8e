/*
 * Keeps released nodes on one stack each for arrays, objects and all other kinds, from which
 * JsonNode draws before it creates new ones, as long as a scope is open.
 */
using System;
using System.Collections.Generic;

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
            // A node with 65 children is not kept, and neither is its array.
            if (node._count > LargestKept) return;
            if (node._data is JsonNode[] items) items.AsSpan(0, node._count).Clear();
            else if (node._data is Members members) members.Clear(node._count);
            else node._data = null;
            // MoveTo leaves an empty container untouched, so a spare must already count 0.
            node._count = 0;
            if (Spares(kind).Count < Most) Spares(kind).Push(node);
        }
    }
}
