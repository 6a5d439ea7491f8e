using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>The pools of the game by name, far away from everything that is seen.</summary>
public sealed class GameObjectPool : BehaviourSingleton<GameObjectPool>
{
    static readonly Dictionary<PoolName, SpawnPool> s_pools = [];

    /// <summary>Made when it is missing.</summary>
    public static SpawnPool GetPool(PoolName name)
    {
        if (s_pools.TryGetValue(name, out SpawnPool? pool) && pool != null) return pool;
        pool = new GameObject($"{name}Pool").AddComponent<SpawnPool>();
        (pool.poolName, pool.poolType) = (name.ToString(), (int)name);
        GameObjectPool? registry = sharedInstance;
        if (registry != null) pool.transform.SetParent(registry.transform, false);
        return s_pools[name] = pool;
    }

    protected override void OnInitialize() => transform.position = new Vector3(10000, 10000, 10000);
}
