using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Modules.Downloader;

/// <summary>Several files that are fetched as one. Those that fail are tried again, as long as there is a network. Main thread.</summary>
public sealed class DownloadRequestBatch : DownloadRequestBase
{
    static readonly List<DownloadRequestBatch> Progressing = [];

    /// <summary>Files that the downloader has not got yet, in the order in which they were added.</summary>
    readonly Queue<DownloadContent> queue = [];
    /// <summary>Requests that have not succeeded yet.</summary>
    readonly List<DownloadRequest> working = [];
    ulong _successDownloadedBytes;
    byte _retryTimes;

    /// <summary>Called once.</summary>
    public Action<DownloadRequestBatch>? completed;
    /// <summary>Called every frame of the transfer.</summary>
    public Action<DownloadRequestBatch>? updated;

    /// <summary>By address, in the order in which they came.</summary>
    public OrderedDictionary<string, DownloadContent> contents { get; } = new(StringComparer.Ordinal);

    internal int RetryTimes => _retryTimes;

    public static DownloadRequestBatch Create() => new();

    /// <summary>Adds a file, unless the batch has its address already.</summary>
    public void AddContent(DownloadContent content)
    {
        if (!contents.TryAdd(content.url, content)) return;
        downloadedBytes += content.downloadedBytes;
        downloadSize += content.size;
        queue.Enqueue(content);
    }

    public void SendRequest()
    {
        while (queue.TryDequeue(out DownloadContent? content)) working.Add(Downloader.DownloadAsync(content));
        Restart();
    }

    /// <summary>Sends the requests again that have failed.</summary>
    public override void Retry()
    {
        foreach (DownloadRequest request in working)
        {
            if (request.result is Result.Failed or Result.Cancelled) request.Retry();
        }
        Restart();
    }

    public override void OnPause(bool paused)
    {
        foreach (DownloadRequest request in working)
        {
            if (paused) request.Pause();
            else request.UnPause();
        }
    }

    public override void OnCancel()
    {
        foreach (DownloadRequest request in working) request.Cancel();
    }

    /// <summary>Cancels the downloads and deletes the files.</summary>
    public void Clear()
    {
        foreach (DownloadRequest request in working) request.Clear();
        foreach (DownloadContent content in contents.Values) content.Clear();
        queue.Clear();
        working.Clear();
        contents.Clear();
        Reset();
        (_successDownloadedBytes, progress, bandwidth) = (0, 0, 0);
    }

    public static void UpdateAll()
    {
        for (int i = 0; i < Progressing.Count; i++)
        {
            DownloadRequestBatch batch = Progressing[i];
            if (batch.Update()) continue;
            Progressing.RemoveAt(i--);
            batch.Complete();
        }
    }

    /// <summary>Cancels everything without calling any callback.</summary>
    public static void CancelAll()
    {
        foreach (DownloadRequestBatch batch in Progressing) batch.Cancel();
        Progressing.Clear();
    }

    /// <summary>Sums up the requests, once per frame. False when the batch has ended.</summary>
    internal bool Update()
    {
        if (status == Status.Paused) return true;
        if (status != Status.Progressing) return false;
        int failed = Measure();
        Utils.PCall(updated, this);
        if (failed < working.Count) return true;
        if (failed > 0 && CanRetry())
        {
            Retry();
            _retryTimes++;
            return true;
        }
        if (failed > 0) SetResult(Result.Failed, string.Format(DownloadErrors.FailedToDownloadSomeFiles, failed));
        else SetResult(Result.Success, null);
        return false;
    }

    /// <summary>
    /// A server that sends nothing is not asked again here, as each attempt waits for the whole limit. The caller decides, who can tell the player.
    /// </summary>
    bool CanRetry() =>
        Application.internetReachability != NetworkReachability.NotReachable && _retryTimes < Downloader.MaxRetryTimes && !working.Exists(static request => request.isServerSilent);

    void Restart()
    {
        if (!Progressing.Contains(this)) Progressing.Add(this);
        (error, result, status) = (null, Result.Default, Status.Progressing);
        BeganSample();
    }

    /// <summary>Sums up sizes and speed of the requests, removes those that have succeeded, and counts those that have failed.</summary>
    int Measure()
    {
        int failed = 0;
        ulong running = 0;
        bandwidth = 0;
        for (int i = 0; i < working.Count; i++)
        {
            DownloadRequest request = working[i];
            bandwidth += request.bandwidth;
            if (request.result == Result.Success)
            {
                _successDownloadedBytes += request.downloadedBytes;
                working.RemoveAt(i--);
                continue;
            }
            running += request.downloadedBytes;
            if (request.result == Result.Failed) failed++;
        }
        downloadSize = 0;
        foreach ((_, DownloadContent content) in contents) downloadSize += content.size;
        downloadedBytes = running + _successDownloadedBytes;
        // Without a known size there is only a start and an end.
        progress = downloadSize > 0 ? (float)downloadedBytes / downloadSize : working.Count == 0 ? 1 : 0;
        return failed;
    }

    void Complete()
    {
        Action<DownloadRequestBatch>? callback = completed;
        completed = null;
        Utils.PCall(callback, this);
    }
}
