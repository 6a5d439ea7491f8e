using System.Collections.Generic;
using Engine;

namespace Morvek.Modules.Downloader;

/// <summary>Steps all requests once a frame, and stops for the frame when their share of it is used up.</summary>
public sealed class Scheduler : Behaviour
{
    static readonly Dictionary<string, RequestQueue> _Queues = [];
    static readonly List<RequestQueue> Queues = [];
    /// <summary>Queues of kinds that were first used in this frame. They are stepped from the next one on.</summary>
    static readonly Queue<RequestQueue> Append = [];

    static float _realtimeSinceStartup;

    public static bool AutoSlicing = true;
    /// <summary>The seconds of a frame that requests may take.</summary>
    public static float MaxUpdateTimeSlice;
    /// <summary>How many requests run at once of a kind that is first used from now on.</summary>
    public static byte MaxRequests = 10;

    public byte maxRequests = 10;
    public float maxUpdateTimeSlice = 1 / 60f;
    public bool autoSlicing = true;

    public static bool Busy => AutoSlicing && Time.realtimeSinceStartup - _realtimeSinceStartup > MaxUpdateTimeSlice;

    public static bool Working => Queues.Exists(static queue => queue.working);

    public static void Enqueue(Request request)
    {
        string kind = request.GetType().Name;
        if (!_Queues.TryGetValue(kind, out RequestQueue? queue))
        {
            _Queues[kind] = queue = new RequestQueue { key = kind, maxRequests = MaxRequests };
            Append.Enqueue(queue);
        }
        queue.Enqueue(request);
    }

    public static void UpdateAll()
    {
        _realtimeSinceStartup = Time.realtimeSinceStartup;
        while (Append.TryDequeue(out RequestQueue? queue)) Queues.Add(queue);
        foreach (RequestQueue queue in Queues)
        {
            if (!queue.Update()) return;
        }
    }

    void Start() => (MaxRequests, MaxUpdateTimeSlice, AutoSlicing) = (maxRequests, maxUpdateTimeSlice, autoSlicing);
    void Update() => UpdateAll();
}
