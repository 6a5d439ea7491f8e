/*
 * Records one pooled instance's way out of its prefab pool and back, with call stacks while UDebug
 * is enabled. OnSpawned takes the pool from SpawnPool's static state, and OnDespawned moves that
 * reference from _fromPool to _toPool. A pool still held in _fromPool when OnDestroy runs during
 * play therefore means a missing despawn, which is logged.
 */
using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>For finding faults: remembers where an instance was spawned and despawned, and reports one that is destroyed while it is in use.</summary>
public class SpawnableObject : Behaviour, ISpawnable
{
    HandleRef<PrefabPool> _fromPool, _toPool;
    /// <summary>None until the first spawn.</summary>
    bool? _despawned;
    string _spawnCallStack = "", _despawnCallStack = "", _destroyCallStack = "";

    public bool hasFromPool => !_fromPool.IsNull();
    public bool hasToPool => !_toPool.IsNull();
    public string[] spawnCallStack => Lines(_spawnCallStack);
    public string[] despawnCallStack => Lines(_despawnCallStack);
    public string[] destroyCallStack => Lines(_destroyCallStack);

    public virtual void OnSpawned()
    {
        // While a pool is held, a repeated spawn changes nothing, so the first call stack is kept.
        if (hasFromPool) return;
        _despawned = false;
        if (UDebug.enabled && SpawnPool.current != null) (_spawnCallStack, _despawnCallStack) = (UDebug.GetCallStack(1), "");
        _fromPool = SpawnPool.currentPrefabPool is { } pool ? pool.MakeRef() : default;
    }

    public virtual void OnDespawned()
    {
        // Both null, before any spawn, and true, after a despawn, return here; otherwise a second
        // despawn would overwrite _toPool with the emptied _fromPool.
        if (_despawned != false) return;
        _despawned = true;
        if (UDebug.enabled) _despawnCallStack = UDebug.GetCallStack(1);
        (_toPool, _fromPool) = (_fromPool, default);
    }

    void OnDestroy()
    {
        if (UDebug.enabled) _destroyCallStack = UDebug.GetCallStack(1);
        if (!Application.isPlaying || GlobalStatus.appQuited || _fromPool.refvalue == null) return;
        string path = EngineUtils.GetHierarchyPath(transform);
        if (GlobalStatus.spawnPoolCollecting > 0 && SpawnPool.currentPrefabPool is var current && current != _toPool.refvalue)
        {
            ULogFile.Shared.instance.LogError("SpawnableObject error: '{0}' incorrect destroy call\n\non mismatched prefab pool: '{1}'", path,
                current?.prefabName ?? "??");
        }
        ULogFile.Shared.instance.LogError(
            "SpawnableObject error: '{0}' didn't despawn to pool!!!\n\n<spawn callstack>:\n{1}\n\n<despawn callstack>:\n{2}\n\n", path, _spawnCallStack,
            _despawnCallStack);
    }

    /// <summary>
    /// Splitting an empty string would give one empty line instead of none.
    /// </summary>
    static string[] Lines(string callStack) => callStack.Length == 0 ? [] : callStack.Split('\n');
}
