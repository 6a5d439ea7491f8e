using System;
using System.Collections.Generic;

namespace Morvek.Modules.Downloader;

/// <summary>The requests of one kind.</summary>
public sealed class RequestQueue
{
    static readonly Action<Request> s_start = static request => request.Start(), s_update = static request => request.Update(),
        s_complete = static request => request.Complete();

    readonly List<Request> _processing = [];
    readonly Queue<Request> _queue = [];

    public string key { get; init; } = "";

    /// <summary>At once; 0 for no limit.</summary>
    public byte maxRequests { get; set; } = 10;

    public bool working => _processing.Count + _queue.Count > 0;

    public void Enqueue(Request request) => _queue.Enqueue(request);

    /// <summary>False when the time of the frame is used up.</summary>
    public bool Update()
    {
        // What these ask for in turn waits for the next frame.
        for (int waiting = _queue.Count; waiting > 0 && (maxRequests == 0 || _processing.Count < maxRequests); waiting--)
        {
            Request request = _queue.Dequeue();
            _processing.Add(request);
            request.Guard(s_start);
            if (Scheduler.Busy) return false;
        }
        for (int i = 0; i < _processing.Count; i++)
        {
            Request request = _processing[i];
            if (!request.isDone)
            {
                request.Guard(s_update);
                continue;
            }
            _processing.RemoveAt(i--);
            request.Guard(s_complete);
            if (Scheduler.Busy) return false;
        }
        return true;
    }
}
