using System.Collections.Generic;

namespace DarAdiva;

/// <summary>All events that can wait at a time. What comes when they are used up is lost: nobody takes them, and memory must not grow.</summary>
public static class AnimEventPool
{
    static readonly List<AnimEvent> m_pool = [];
    public static readonly int MaxPoolSize = 200;
    static int GUIDGen;

    static AnimEventPool() => Reset();

    internal static int FreeCount => m_pool.Count;

    public static void Reset()
    {
        GUIDGen = 0;
        m_pool.Clear();
        m_pool.Capacity = MaxPoolSize;
        while (m_pool.Count < MaxPoolSize) m_pool.Add(new AnimEvent(++GUIDGen));
    }

    /// <summary>Null when all are in use.</summary>
    public static AnimEvent? Create()
    {
        if (m_pool.Count == 0) return null;
        AnimEvent e = m_pool[^1];
        m_pool.RemoveAt(m_pool.Count - 1);
        e.guid = ++GUIDGen;
        return e;
    }

    /// <summary>False when it has come back already.</summary>
    public static bool Destroy(AnimEvent e)
    {
        if (e.guid == 0) return false;
        m_pool.Add(e);
        e.Reset();
        return true;
    }
}
