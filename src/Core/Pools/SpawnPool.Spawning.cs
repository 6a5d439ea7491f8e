using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

partial class SpawnPool
{
    static readonly Stack<(SpawnPool? pool, PrefabPool? prefabPool)> _spawnPoolStack = new();
    static int _preloadScope;

    /// <summary>The pool that hands an object out, takes it back or destroys it right now.</summary>
    public static SpawnPool? current => _spawnPoolStack.TryPeek(out (SpawnPool? pool, PrefabPool?) top) ? top.pool : null;
    public static PrefabPool? currentPrefabPool => _spawnPoolStack.TryPeek(out (SpawnPool?, PrefabPool? prefabPool) top) ? top.prefabPool : null;
    /// <summary>What is spawned now is only to lie ready.</summary>
    public static bool currentPreloading => _preloadScope > 0;

    /// <summary>Makes a pool the current one until it is disposed.</summary>
    public readonly struct Scope : IDisposable
    {
        public Scope(SpawnPool? pool, PrefabPool? prefabPool) => _spawnPoolStack.Push((pool, prefabPool));
        public Scope(PrefabPool prefabPool) : this(prefabPool.spawnPool, prefabPool) { }
        public void Dispose() => _spawnPoolStack.Pop();
    }

    /// <summary>While one is open, what goes back to its pool is not switched off.</summary>
    public readonly struct PreloadScope : IDisposable
    {
        public PreloadScope() => _preloadScope++;
        public void Dispose() => _preloadScope--;
    }

    /// <summary>Null for a record that is no template, and when no instance was asked for.</summary>
    /// <param name="outPool">Gets the pool of a template that was new.</param>
    public Transform? Spawn(AssetObject record, ref PrefabPool? outPool, AssetLoadOption options, int scopeMask, PrefabPoolOpArgs? args, string? variant)
    {
        if (record.obj is not GameObject template || template == null) return null;
        CheckInit();
        bool isKnown = _prefabPools!.TryGetValue(template.transform, out PrefabPool? pool, false) && pool.prefabGO == template;
        if (!isKnown) pool = PrefabPool.New().Init(record, this, options, scopeMask, args, variant);
        pool!.Lock();
        try
        {
            if (!isKnown)
            {
                CreatePrefabPool(pool);
                outPool = pool;
            }
            Transform? instance = pool.SpawnInstance(args, options);
            if (instance == null) return null;
            _spawnedPoolDict[instance] = pool;
            TouchPrefabPool(template.transform);
            if (isKnown) pool.Use(scopeMask, options);
            return instance;
        }
        finally
        {
            pool.Unlock();
        }
    }

    /// <summary>What this pool did not hand out stays as it is.</summary>
    /// <param name="parentToPool">Moves the object below the pool's own.</param>
    /// <param name="disableDeactivation">Leaves the object active.</param>
    public void Despawn(Transform? xform, bool parentToPool, bool disableDeactivation)
    {
        if (xform is null || !_spawnedPoolDict.Remove(xform, out PrefabPool? pool)) return;
        pool.DespawnInstance(xform, parentToPool, disableDeactivation || currentPreloading);
        if (pool.prefab is { } template) TouchPrefabPool(template);
    }

    /// <summary>Takes a template's pool into this one. One template has one pool.</summary>
    public void CreatePrefabPool(PrefabPool pool)
    {
        CheckInit();
        if (pool.prefab is { } template && !_prefabPools!.TryGetValue(template, out _, false))
        {
            pool.spawnPool = this;
            _prefabPools.Add(template, pool);
            AssetObject? record = pool.asset;
            record?.managerKey = record.loadPath;
            prefabs._Add(pool, record?.managerKey ?? pool.prefabName, template, record);
            ApplySettings(pool);
        }
        Utils.PCall(pool.PreloadInstances);
    }

    /// <summary>Counts as a use of the template. Outside of collisions, which come in crowds, old pools may go on this occasion.</summary>
    public void TouchPrefabPool(Transform prefab) =>
        _prefabPools?.Get(prefab, GlobalStatus.curBehaviourCallType is not ((>= (BehaviourCallType)12 and <= (BehaviourCallType)18) or (>= (BehaviourCallType)20 and <= (BehaviourCallType)26)));
}
