using System.Collections.Generic;

namespace Morvek.Base;

/// <summary>Spare lists, which keep their capacity. Main thread only.</summary>
public static class SimpleListPool<T>
{
    static SimpleListPool()
    {
        SimplePool<List<T>>.CreateInstance = static () => [];
        SimplePool<List<T>>.DtorFunc = static list => list.Clear();
    }

    public static List<T> Allocate() => SimplePool<List<T>>.sharedInstance.Allocate();
    public static void Free(ref List<T>? list) => SimplePool<List<T>>.sharedInstance.Free(ref list);
}
