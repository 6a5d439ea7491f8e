using System;
using System.Diagnostics.CodeAnalysis;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>The pools of the game by name. They lie at the origin, where instances without a position appear.</summary>
public sealed class GameObjectPool : BehaviourSingleton<GameObjectPool>
{
    public const string Name = "[GameObjectPool]";

    /// <summary>The pool of that name, made if it is missing.</summary>
    public static SpawnPool GetPool(PoolName name)
    {
        SpawnPool pool = GetPool(name.ToString(), false);
        pool.poolType = (int)name;
        return pool;
    }

    /// <param name="withType">The name may be one of <see cref="PoolName"/>, which the pool remembers then.</param>
    public static SpawnPool GetPool(string name, bool withType)
    {
        if (PoolManager.Pools.TryGetValue(name, out SpawnPool? pool)) return pool;
        pool = PoolManager.Pools.Create(name);
        if (sharedInstance is { } registry && registry != null) pool.transform.SetParent(registry.transform, false);
        pool.transform.localPosition = Vector3.zero;
        if (withType && Enum.TryParse(name, true, out PoolName type)) pool.poolType = (int)type;
        return pool;
    }

    public static bool TryGetPool(PoolName name, [NotNullWhen(true)] out SpawnPool? pool) => TryGetPool(name.ToString(), out pool);
    public static bool TryGetPool(string name, [NotNullWhen(true)] out SpawnPool? pool) => PoolManager.Pools.TryGetValue(name, out pool);

    /// <summary>Ends all pools while the scene they hang in still stands.</summary>
    public static void CleanBeforeDestroy()
    {
        if (!valid) return;
        foreach (SpawnPool pool in sharedInstance!.GetComponentsInChildren<SpawnPool>(true)) DestroyImmediate(pool);
    }
}
