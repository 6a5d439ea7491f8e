using System;
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>Base of components on pooled objects. It remembers the pool that its object came from.</summary>
public abstract class SpawnableBehaviour : CachedBehaviour, ISpawnable
{
    [Stored] PoolName m_poolType;
    SpawnPool? _fromPool;

    public PoolName poolType => m_poolType;

    protected override void OnFinish() { }

    public virtual void OnDespawned()
    {
        if (!WentToOwnPool()) _fromPool = null;
    }

    public virtual void OnSpawned()
    {
        if (_fromPool != null) return;
        // The pool is only asked for when it exists, since asking creates it.
        if (UDebug.enabled && SpawnPool.current != null && GameObjectPool.valid) GameObjectPool.GetPool(m_poolType);
        _fromPool = SpawnPool.current;
    }

    /// <summary>An object that was given to a wrong pool, as together with a model that it hangs on, goes back to where it came from.</summary>
    bool WentToOwnPool()
    {
        try
        {
            SpawnPool? current = SpawnPool.current;
            if (!GameObjectPool.valid || current == null) return false;
            if (UDebug.enabled && current != _fromPool && !IsQuitting) ULogFile.Shared.instance.LogError(
                "Despawn SpawnableBehaviour '{0}' into incorrect SpawnPool '{1}', correct pool is '{2}'.",
                EngineUtils.GetHierarchyPath(transform), current.name, _fromPool != null ? _fromPool.name : "??");
            // One that goes back by itself is not out any more.
            if (_fromPool == null || !_fromPool.IsSpawned(transform)) return false;
            _fromPool.Despawn(transform, true, false);
            return true;
        }
        catch (Exception)
        {
            // Whatever is wrong with the other pool must not keep an object from this one.
            return false;
        }
    }

    static bool IsQuitting => GlobalStatus.appQuited || GlobalStatus.curBehaviourCallType == BehaviourCallType.ApplicationQuit;
}
