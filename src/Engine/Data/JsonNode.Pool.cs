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
}
