using System.Collections.Generic;

namespace Morvek.Base;

/// <summary>Spare lists. Main thread only.</summary>
public static class SimpleListPool<T>
{
    /// <summary>From 1 on, the largest capacity that a returned list keeps.</summary>
    static int s_maxCapacity;

    static SimpleListPool()
    {
        SimplePool<List<T>>.CreateInstance = static () => [];
        SimplePool<List<T>>.DtorFunc = static list =>
        {
            list.Clear();
            if (s_maxCapacity >= 1 && list.Capacity > s_maxCapacity) list.Capacity = s_maxCapacity;
        };
    }

    public static List<T> Allocate() => SimplePool<List<T>>.sharedInstance.Allocate();
    public static void Free(ref List<T>? list) => SimplePool<List<T>>.sharedInstance.Free(ref list);
}
