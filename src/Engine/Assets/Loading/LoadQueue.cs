using System;
using System.Collections.Generic;
using System.Diagnostics;

namespace Engine;

/// <summary>Works on requests in the early part of each frame, for a share of it that the loading priority sets.</summary>
sealed class LoadQueue : ILoadQueue
{
    internal static readonly LoadQueue Own = new();

    readonly List<LoadRequest> _pending = [];
    readonly Action _run;
    bool _isPosted;

    LoadQueue() => _run = Run;

    static double MillisecondsPerFrame => Application.backgroundLoadingPriority switch
    {
        ThreadPriority.Low => 1,
        ThreadPriority.BelowNormal => 2,
        ThreadPriority.High => 30,
        _ => 4,
    };

    public void Add(LoadRequest request)
    {
        _pending.Add(request);
        Post();
    }

    /// <summary>The bundle is about to close: what still needs it is done now.</summary>
    internal void FinishAll(BundleContents bundle)
    {
        foreach (var request in _pending.ToArray())
            if (!request.isDone && request.Uses(bundle)) request.Finish();
    }

    void Post()
    {
        if (_isPosted) return;
        _isPosted = true;
        MainThread.Post(_run);
    }

    void Run()
    {
        _isPosted = false;
        long start = Stopwatch.GetTimestamp();
        double budget = MillisecondsPerFrame;
        while (Next() is { } request)
        {
            request.Run();
            if (Stopwatch.GetElapsedTime(start).TotalMilliseconds >= budget) break;
        }
        _pending.RemoveAll(request => request.isDone);
        if (_pending.Count > 0) Post();
    }

    /// <summary>The oldest of those with the highest priority that need not wait.</summary>
    LoadRequest? Next()
    {
        LoadRequest? best = null;
        foreach (var request in _pending)
            if (request.CanRun && (best is null || request.priority > best.priority)) best = request;
        return best;
    }
}

/// <summary>Carries out the requests for bundles and assets. Tests put their own in place, keep the requests and finish them by hand.</summary>
public interface ILoadQueue
{
    /// <summary>Must not finish the request within the call.</summary>
    void Add(LoadRequest request);
}

public enum ThreadPriority { Low = 0, BelowNormal = 1, Normal = 2, High = 4 }
