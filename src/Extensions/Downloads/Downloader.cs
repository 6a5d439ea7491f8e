using System;
using System.Collections.Generic;
using Engine;

namespace Morvek.Modules.Downloader;

/// <summary>Runs the queued downloads, a few at a time. Its object lives as long as the program.</summary>
public sealed class Downloader : Behaviour
{
    /// <summary>In the order in which they were sent. Paused ones let others go first.</summary>
    static readonly List<DownloadRequest> Queue = [];
    static readonly List<DownloadRequest> Progressing = [];

    public static Func<DownloadRequest, IDownloadHandler> CreateHandler = static request => new DownloadHandlerUWR(request);
    /// <summary>At once; 0 for no limit.</summary>
    public static byte MaxDownloads = 5;
    /// <summary>How often a batch tries again what has failed.</summary>
    public static byte MaxRetryTimes = Retries.PatchFiles;
    /// <summary>For developers: files are copied from this machine, always from their beginning.</summary>
    public static bool SimulationMode;

    public static bool Paused { get; private set; }

    public static bool IsDownloading => Queue.Count + Progressing.Count > 0;

    public static DownloadRequest DownloadAsync(DownloadContent content)
    {
        var request = new DownloadRequest { content = content };
        request.handler = CreateHandler(request);
        request.SendRequest();
        return request;
    }

    public static void Pause()
    {
        if (Paused) return;
        foreach (DownloadRequest request in Progressing) request.Pause();
        Paused = true;
    }

    public static void UnPause()
    {
        if (!Paused) return;
        foreach (DownloadRequest request in Progressing) request.UnPause();
        Paused = false;
    }

    /// <summary>Cancels everything without calling any callback.</summary>
    public static void CancelAll()
    {
        foreach (DownloadRequest request in Progressing) request.Cancel();
        Progressing.Clear();
        Queue.Clear();
        DownloadRequestBatch.CancelAll();
    }

    public static void UpdateAll()
    {
        if (Paused) return;
        while (MaxDownloads == 0 || Progressing.Count < MaxDownloads)
        {
            int next = Queue.FindIndex(static waiting => waiting.status != DownloadRequestBase.Status.Paused);
            if (next < 0) break;
            DownloadRequest request = Queue[next];
            Queue.RemoveAt(next);
            if (request.status == DownloadRequestBase.Status.Wait) request.Start();
            Progressing.Add(request);
        }
        for (int i = 0; i < Progressing.Count; i++)
        {
            DownloadRequest request = Progressing[i];
            if (!request.isDone) request.Update();
            if (!request.isDone) continue;
            Progressing.RemoveAt(i--);
            request.Complete();
        }
        DownloadRequestBatch.UpdateAll();
    }

    internal static void Enqueue(DownloadRequest request) => Queue.Add(request);

    void Update() => UpdateAll();
    void OnDestroy() => CancelAll();
}
