using System;
using System.Diagnostics;

namespace Engine;

/// <summary>What the process uses, in bytes, and marks for a profiler that is attached from outside.</summary>
public static class Profiler
{
    static readonly ActivitySource s_samples = new("Engine");
    [ThreadStatic] static Activity? s_current;

    /// <summary>Something outside listens to the samples.</summary>
    public static bool supported => s_samples.HasListeners();
    public static bool enabled { get; set; }

    public static long usedHeapSize => GC.GetTotalMemory(false);
    public static long maxUsedMemory => Process.GetCurrentProcess().PeakWorkingSet64;
    public static long scriptHeapSize => GC.GetGCMemoryInfo().TotalCommittedBytes;
    public static long scriptUsedSize => GC.GetTotalMemory(false);
    public static long tempAllocatorSize => 0;
    public static long totalAllocatedMemory => Environment.WorkingSet;
    public static long totalReservedMemory => Math.Max(Environment.WorkingSet, scriptHeapSize);
    public static long totalUnusedReservedMemory => totalReservedMemory - totalAllocatedMemory;

    /// <summary>Samples nest; each must be ended on the thread that began it.</summary>
    public static void BeginSample(string name)
    {
        if (enabled && s_samples.StartActivity(name) is { } sample) s_current = sample;
    }

    public static void EndSample()
    {
        if (s_current is not { } sample) return;
        s_current = sample.Parent;
        sample.Dispose();
    }
}
