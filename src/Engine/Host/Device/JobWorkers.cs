using System;

namespace Engine;

/// <summary>Threads that the engine's own jobs may use.</summary>
public static class JobWorkers
{
    public static int maximumCount => Math.Max(1, Environment.ProcessorCount - 1);
    public static int count { get; set => field = Math.Clamp(value, 0, maximumCount); } = maximumCount;
}
