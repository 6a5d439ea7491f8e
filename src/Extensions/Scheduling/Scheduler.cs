using System.Collections.Generic;
using Engine;

namespace Morvek.Modules.Downloader;

/// <summary>Steps all requests once a frame, and stops for the frame when their share of it is used up.</summary>
public sealed class Scheduler : Behaviour
{
    static readonly Dictionary<string, RequestQueue> s_byKind = [];
    static readonly List<RequestQueue> s_queues = [];
    /// <summary>Queues of kinds that were first used in this frame; they are stepped from the next one on.</summary>
    static readonly Queue<RequestQueue> s_append = [];

    static float s_realtimeSinceStartup;

    public static bool AutoSlicing = true;
    /// <summary>The seconds of a frame that requests may take.</summary>
    public static float MaxUpdateTimeSlice;
    /// <summary>How many requests run at once of a kind that is first used from now on.</summary>
    public static byte MaxRequests = 10;

    public byte maxRequests = 10;
    public float maxUpdateTimeSlice = 1 / 60f;
    public bool autoSlicing = true;

    public static bool Busy => AutoSlicing && Time.realtimeSinceStartup - s_realtimeSinceStartup > MaxUpdateTimeSlice;

    public static bool Working => s_queues.Exists(static queue => queue.working);

    public static void Enqueue(Request request)
    {
        string kind = request.GetType().Name;
        if (!s_byKind.TryGetValue(kind, out RequestQueue? queue))
        {
            s_byKind[kind] = queue = new RequestQueue { key = kind, maxRequests = MaxRequests };
            s_append.Enqueue(queue);
        }
        queue.Enqueue(request);
    }

    public static void UpdateAll()
    {
        s_realtimeSinceStartup = Time.realtimeSinceStartup;
        while (s_append.TryDequeue(out RequestQueue? queue)) s_queues.Add(queue);
        foreach (RequestQueue queue in s_queues)
        {
            if (!queue.Update()) return;
        }
    }

    void Start() => (MaxRequests, MaxUpdateTimeSlice, AutoSlicing) = (maxRequests, maxUpdateTimeSlice, autoSlicing);
    void Update() => UpdateAll();
}
