using System.Collections.Generic;
using System.Diagnostics.CodeAnalysis;
using Engine;

namespace Morvek.Core;

/// <summary>Where every pool registers itself.</summary>
public static class PoolManager
{
    public static readonly SpawnPoolsDict Pools = new();
}

/// <summary>The pools by name. They come and go with their components.</summary>
public sealed class SpawnPoolsDict
{
    readonly Dictionary<string, SpawnPool> _pools = [];

    public int Count => _pools.Count;
    public IReadOnlyCollection<SpawnPool> Values => _pools.Values;

    public SpawnPool this[string name] =>
        TryGetValue(name, out SpawnPool? pool) ? pool : throw new KeyNotFoundException($"A Pool with the name '{name}' not found. \nPools={this}");

    public bool TryGetValue(string name, [NotNullWhen(true)] out SpawnPool? pool) => _pools.TryGetValue(name, out pool);
    public bool ContainsKey(string name) => _pools.ContainsKey(name);

    public SpawnPool Create(string poolName)
    {
        var owner = new GameObject(poolName + "Pool");
        // It registers itself as it wakes, and needs its name by then: out of its object's it would take every "Pool".
        owner.SetActive(false);
        SpawnPool made = owner.AddComponent<SpawnPool>();
        made.poolName = poolName;
        owner.SetActive(true);
        return made;
    }

    internal void Add(SpawnPool pool)
    {
        if (!_pools.TryAdd(pool.poolName, pool))
            Debug.LogError(
                $"A pool with the name '{pool.poolName}' already exists. This should only happen if a SpawnPool with this name is added to a scene twice.");
    }

    /// <summary>Only removes the pool itself, not another one of the same name.</summary>
    internal bool Remove(SpawnPool pool)
    {
        if (_pools.TryGetValue(pool.poolName, out SpawnPool? known) && ReferenceEquals(known, pool)) return _pools.Remove(pool.poolName);
        Debug.LogError($"PoolManager: Unable to remove '{pool.poolName}'. Pool not in PoolManager");
        return false;
    }

    public override string ToString() => $"[{string.Join(", ", _pools.Keys)}]";
}
