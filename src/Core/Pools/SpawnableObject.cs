using Engine;
using Morvek.Base;

namespace Morvek.Core;

/// <summary>For finding faults: remembers where an instance was spawned and despawned, and reports one that is destroyed while it is out.</summary>
public class SpawnableObject : Behaviour, ISpawnable
{
    [NotStored] HandleRef<PrefabPool> m_fromPool, m_toPool;
    /// <summary>None until the first spawn.</summary>
    bool? m_despawned;
    string m_spawnCallStack = "", m_despawnCallStack = "", m_destroyCallStack = "";

    public bool hasFromPool => !m_fromPool.IsNull();
    public bool hasToPool => !m_toPool.IsNull();
    public string[] spawnCallStack => Lines(m_spawnCallStack);
    public string[] despawnCallStack => Lines(m_despawnCallStack);
    public string[] destroyCallStack => Lines(m_destroyCallStack);

    public virtual void OnSpawned()
    {
        if (hasFromPool) return;
        m_despawned = false;
        if (UDebug.enabled && SpawnPool.current != null) (m_spawnCallStack, m_despawnCallStack) = (UDebug.GetCallStack(1), "");
        m_fromPool = SpawnPool.currentPrefabPool is { } pool ? pool.MakeRef() : default;
    }

    public virtual void OnDespawned()
    {
        if (m_despawned != false) return;
        m_despawned = true;
        if (UDebug.enabled) m_despawnCallStack = UDebug.GetCallStack(1);
        (m_toPool, m_fromPool) = (m_fromPool, default);
    }

    void OnDestroy()
    {
        if (UDebug.enabled) m_destroyCallStack = UDebug.GetCallStack(1);
        if (!Application.isPlaying || GlobalStatus.appQuited || m_fromPool.refvalue == null) return;
        string path = EngineUtils.GetHierarchyPath(transform);
        if (GlobalStatus.spawnPoolCollecting > 0 && SpawnPool.currentPrefabPool is var current && current != m_toPool.refvalue)
        {
            ULogFile.Shared.instance.LogError("SpawnableObject error: '{0}' incorrect destroy call\n\non mismatched prefab pool: '{1}'", path, current?.prefabName ?? "??");
        }
        ULogFile.Shared.instance.LogError(
            "SpawnableObject error: '{0}' didn't despawn to pool!!!\n\n<spawn callstack>:\n{1}\n\n<despawn callstack>:\n{2}\n\n", path, m_spawnCallStack, m_despawnCallStack);
    }

    static string[] Lines(string callStack) => callStack.Length == 0 ? [] : callStack.Split('\n');
}
