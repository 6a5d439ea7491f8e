using System;
using System.Collections.Generic;
using System.Diagnostics;
using System.Threading;
using System.Threading.Tasks;

namespace Engine;

/// <summary>
/// Assets live as long as something refers to them: the garbage collector finds out which are unused, and their finalisers
/// free the device memory on the main thread. The collection runs beside the frames.
/// </summary>
static class UnusedAssets
{
    static readonly TimeSpan s_longest = TimeSpan.FromSeconds(10);

    /// <summary>Objects that stay without anything referring to them.</summary>
    static readonly HashSet<EngineObject> s_kept = [];

    static AsyncOperation? s_running;

    internal static void Keep(EngineObject asset, bool keep)
    {
        lock (s_kept)
        {
            if (keep) s_kept.Add(asset);
            else s_kept.Remove(asset);
        }
    }

    /// <summary>One at a time: while it runs every caller gets the same operation.</summary>
    internal static AsyncOperation Unload()
    {
        if (s_running is { isDone: false }) return s_running;
        lock (s_kept) s_kept.RemoveWhere(asset => asset.IsDestroyed);
        var operation = s_running = new AsyncOperation();
        Task.Run(() =>
        {
            Collect();
            MainThread.Post(operation.Complete);
        });
        return operation;
    }

    /// <summary>A full collection that stops the other threads only for moments; returns when the finalisers ran.</summary>
    static void Collect()
    {
        int begun = GC.CollectionCount(0);
        var time = Stopwatch.StartNew();
        // One that was under way already stands in for the first that is asked for, and misses what was dropped since it began.
        while (LastFull <= begun && time.Elapsed < s_longest)
        {
            long last = LastFull;
            GC.Collect(GC.MaxGeneration, GCCollectionMode.Forced, blocking: false);
            SpinWait.SpinUntil(() => LastFull != last, s_longest);
        }
        GC.WaitForPendingFinalizers();
    }

    /// <summary>The number of the last full collection that has ended; all collections are counted when they begin.</summary>
    static long LastFull => Math.Max(GC.GetGCMemoryInfo(GCKind.Background).Index, GC.GetGCMemoryInfo(GCKind.FullBlocking).Index);
}
