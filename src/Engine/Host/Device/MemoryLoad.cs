using System;

namespace Engine;

/// <summary>Tells the program when the device runs out of memory, as a phone's system does by an event of its own.</summary>
static class MemoryLoad
{
    static int s_collections;
    static bool s_isHigh;

    /// <summary>Looks at the memory load once after each full garbage collection, which measures it.</summary>
    internal static void Check()
    {
        int collections = GC.CollectionCount(GC.MaxGeneration);
        if (collections == s_collections) return;
        s_collections = collections;
        GCMemoryInfo info = GC.GetGCMemoryInfo(GCKind.Any);
        Take(info.MemoryLoadBytes, info.HighMemoryLoadThresholdBytes);
    }

    /// <summary>Once for each time that the load rises above the limit.</summary>
    internal static void Take(long load, long limit)
    {
        bool wasHigh = s_isHigh;
        s_isHigh = limit > 0 && load >= limit;
        if (s_isHigh && !wasHigh) Application.RaiseLowMemory();
    }
}
