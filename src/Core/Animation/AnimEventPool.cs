using System.Collections.Generic;

namespace DarAdiva;

/// <summary>The pool of animation events. It keeps a fixed number of them.</summary>
public static class AnimEventPool
{
    static readonly List<AnimEvent> s_pool = [];
    public static readonly int MaxPoolSize = 200;
    static int s_guidGen;

    static AnimEventPool() => Reset();

    internal static int FreeCount => s_pool.Count;

    public static void Reset()
    {
        s_guidGen = 0;
        s_pool.Clear();
        s_pool.Capacity = MaxPoolSize;
        while (s_pool.Count < MaxPoolSize) s_pool.Add(new AnimEvent(++s_guidGen));
    }

    public static AnimEvent Create()
    {
        if (s_pool.Count == 0) return new AnimEvent(++s_guidGen);
        AnimEvent e = s_pool[^1];
        s_pool.RemoveAt(s_pool.Count - 1);
        e.guid = ++s_guidGen;
        return e;
    }

    /// <summary>False for an event that is back in the pool already.</summary>
    public static bool Destroy(AnimEvent e)
    {
        if (e.guid == 0) return false;
        e.Reset();
        if (s_pool.Count < MaxPoolSize) s_pool.Add(e);
        return true;
    }
}
