using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Modules.Downloader;

/// <summary>Runs the queued downloads, those of updates, a few at a time. Its object lives as long as the program.</summary>
public sealed class Downloader : Behaviour
{
    /// <summary>In the order in which they were sent. Paused ones let others go first.</summary>
    static readonly List<DownloadRequest> s_queue = [];
    static readonly List<DownloadRequest> s_progressing = [];
    static readonly Action<DownloadRequest> s_start = static request => request.Start(), s_update = static request => request.Update();

    public static Func<DownloadRequest, IDownloadHandler> CreateHandler = static request => new DownloadHandlerUWR(request);
    /// <summary>How many files are downloaded at the same time, each on a connection of its own; 0 for no limit.</summary>
    public static byte MaxDownloads = 5;
    /// <summary>How often a batch tries again what has failed.</summary>
    public static byte MaxRetryTimes = Retries.PatchFiles;
    /// <summary>For developers: files are copied from this machine, always from their beginning.</summary>
    public static bool SimulationMode;

    public static bool Paused { get; private set; }

    public static bool IsDownloading => s_queue.Count + s_progressing.Count > 0;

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
        foreach (DownloadRequest request in s_progressing) request.Hold();
        Paused = true;
    }

    /// <summary>What somebody has paused on purpose, before or meanwhile, stays so.</summary>
    public static void UnPause()
    {
        if (!Paused) return;
        foreach (DownloadRequest request in s_progressing) request.Release();
        Paused = false;
    }

    /// <summary>Cancels everything without calling any callback.</summary>
    public static void CancelAll()
    {
        foreach (DownloadRequest request in s_progressing) request.Cancel();
        foreach (DownloadRequest request in s_queue) request.Cancel();
        s_progressing.Clear();
        s_queue.Clear();
        DownloadRequestBatch.CancelAll();
    }

    public static void UpdateAll()
    {
        if (Paused) return;
        while (MaxDownloads == 0 || s_progressing.Count < MaxDownloads)
        {
            int next = s_queue.FindIndex(static waiting => waiting.status != DownloadRequestBase.Status.Paused);
            if (next < 0) break;
            DownloadRequest request = s_queue[next];
            s_queue.RemoveAt(next);
            if (request.status == DownloadRequestBase.Status.Wait) Guard(request, s_start);
            s_progressing.Add(request);
        }
        for (int i = 0; i < s_progressing.Count; i++)
        {
            DownloadRequest request = s_progressing[i];
            if (!request.isDone) Guard(request, s_update);
            if (!request.isDone) continue;
            // Who heard of it may have cancelled all.
            if (!s_progressing.Remove(request)) break;
            i--;
            request.Complete();
        }
        DownloadRequestBatch.UpdateAll();
    }

    internal static void Enqueue(DownloadRequest request) => s_queue.Add(request);

    /// <summary>A request that throws, as when an old file cannot be deleted, fails: whoever waits for it must hear of its end.</summary>
    static void Guard(DownloadRequest request, Action<DownloadRequest> step)
    {
        try
        {
            step(request);
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.GLogException(Logger.TAG, failure);
            request.SetResult(DownloadRequestBase.Result.Failed, failure.Message);
        }
    }

    void Update() => UpdateAll();
    void OnDestroy() => CancelAll();
}
