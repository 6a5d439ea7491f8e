using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;

namespace Morvek.Modules.Downloader;

/// <summary>Several files that are fetched as one. Those that fail are tried again, as long as there is a network. Main thread.</summary>
public sealed class DownloadRequestBatch : DownloadRequestBase
{
    static readonly List<DownloadRequestBatch> s_progressing = [];

    /// <summary>Files that the downloader has not got yet, in the order in which they were added.</summary>
    readonly Queue<DownloadContent> _queue = [];
    /// <summary>Requests that have not succeeded yet.</summary>
    readonly List<DownloadRequest> _working = [];
    ulong _successDownloadedBytes;
    byte _retryTimes;
    /// <summary>Over all files: where nothing moves any more, each of those that wait would only be silent in its turn.</summary>
    TransferWatch _watch;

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
        _queue.Enqueue(content);
    }

    public void SendRequest()
    {
        while (_queue.TryDequeue(out DownloadContent? content)) _working.Add(Downloader.DownloadAsync(content));
        Restart();
    }

    /// <summary>Sends the requests again that have failed.</summary>
    public override void Retry()
    {
        foreach (DownloadRequest request in _working)
        {
            if (request.result is Result.Failed or Result.Cancelled) request.Retry();
        }
        Restart();
    }

    public override void OnPause(bool paused)
    {
        foreach (DownloadRequest request in _working)
        {
            if (paused) request.Pause();
            else request.UnPause();
        }
    }

    public override void OnCancel()
    {
        foreach (DownloadRequest request in _working) request.Cancel();
    }

    /// <summary>Cancels the downloads and deletes the files.</summary>
    public void Clear()
    {
        foreach (DownloadRequest request in _working) request.Clear();
        foreach (DownloadContent content in contents.Values) content.Clear();
        _queue.Clear();
        _working.Clear();
        contents.Clear();
        Reset();
        (_successDownloadedBytes, progress, bandwidth) = (0, 0, 0);
    }

    public static void UpdateAll()
    {
        for (int i = 0; i < s_progressing.Count; i++)
        {
            DownloadRequestBatch batch = s_progressing[i];
            if (batch.Update() || !s_progressing.Remove(batch)) continue;
            i--;
            batch.Complete();
        }
    }

    /// <summary>Cancels everything without calling any callback.</summary>
    public static void CancelAll()
    {
        foreach (DownloadRequestBatch batch in s_progressing) batch.Cancel();
        s_progressing.Clear();
    }

    /// <summary>Sums up the requests, once per frame. False when the batch has ended.</summary>
    internal bool Update()
    {
        if (status == Status.Paused) return true;
        if (status != Status.Progressing) return false;
        Measure();
        if (_watch.HasStopped(downloadedBytes) && _working.Exists(static request => request.isServerSilent)) GiveUpWaiting();
        Utils.PCall(updated, this);
        // The listener may have paused the batch, ended it, or begun it again.
        if (status != Status.Progressing) return status == Status.Paused;
        if (_working.Exists(static request => request.result != Result.Failed)) return true;
        int failed = _working.Count;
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
        Application.internetReachability != NetworkReachability.NotReachable && _retryTimes < Downloader.MaxRetryTimes
            && !_working.Exists(static request => request.isServerSilent);

    void GiveUpWaiting()
    {
        foreach (DownloadRequest request in _working)
        {
            if (request.status == Status.Wait) request.GiveUp();
        }
    }

    void Restart()
    {
        _watch = new TransferWatch(DownloadHandlerUWR.SilenceLimitMS);
        if (!s_progressing.Contains(this)) s_progressing.Add(this);
        (error, result, status) = (null, Result.Default, Status.Progressing);
        BeganSample();
    }

    /// <summary>Sums up sizes and speed of the requests, and removes those that have succeeded.</summary>
    void Measure()
    {
        ulong running = 0;
        bandwidth = 0;
        for (int i = 0; i < _working.Count; i++)
        {
            DownloadRequest request = _working[i];
            bandwidth += request.bandwidth;
            if (request.result == Result.Success)
            {
                _successDownloadedBytes += request.downloadedBytes;
                _working.RemoveAt(i--);
                continue;
            }
            running += request.downloadedBytes;
        }
        downloadSize = 0;
        foreach ((_, DownloadContent content) in contents) downloadSize += content.size;
        downloadedBytes = running + _successDownloadedBytes;
        // Without a known size there is only a start and an end.
        progress = downloadSize > 0 ? (float)downloadedBytes / downloadSize : _working.Count == 0 ? 1 : 0;
    }

    void Complete()
    {
        Action<DownloadRequestBatch>? callback = completed;
        completed = null;
        Utils.PCall(callback, this);
    }
}
