using System;
using System.Collections.Generic;
using Engine;

namespace Morvek.Core;

/// <summary>Keeps objects that are not in use below its own.</summary>
public sealed class SpawnPool : Behaviour
{
    static readonly Stack<SpawnPool> _spawnPoolStack = new();

    /// <summary>A <see cref="PoolName"/>, or -1.</summary>
    public int poolType = -1;
    public string poolName = "";

    /// <summary>The pool that hands an object out or takes it back right now.</summary>
    public static SpawnPool? current => _spawnPoolStack.TryPeek(out SpawnPool? pool) ? pool : null;

    /// <param name="parentToPool">Moves the object below the pool's own.</param>
    /// <param name="disableDeactivation">Leaves the object active.</param>
    public void Despawn(Transform? xform, bool parentToPool, bool disableDeactivation)
    {
        if (xform == null) return;
        if (parentToPool) xform.SetParent(transform, false);
        // The object may go on to another pool when it hears of this one.
        using (new Scope(this)) xform.gameObject.Broadcast(nameof(ISpawnable.OnDespawned));
        if (!disableDeactivation) xform.gameObject.SetActive(false);
    }

    /// <summary>Makes a pool the current one until it is disposed.</summary>
    public readonly struct Scope : IDisposable
    {
        public Scope(SpawnPool pool) => _spawnPoolStack.Push(pool);
        public void Dispose() => _spawnPoolStack.Pop();
    }
}
