using System;
using System.Collections;

namespace Morvek.Modules.Downloader;

/// <summary>Something that downloads over several frames; a routine can wait for it.</summary>
public abstract class DownloadRequestBase : IEnumerator
{
    public enum Result { Default = 0, Success = 1, Failed = 2, Cancelled = 3 }

    public enum Status { Wait = 0, Progressing = 1, Paused = 2, Completed = 3 }

    const int SampleTimeMS = 1000;

    double _bandwidthSampleTime;
    ulong _lastDownloadedBytes;
    /// <summary>Whether the request was paused before it had begun.</summary>
    bool _isStillToBegin;
    /// <summary>Whether it is paused only because all downloads are.</summary>
    bool _isHeld;

    public Result result { get; protected internal set; }
    public string? error { get; protected internal set; }
    public Status status { get; protected internal set; }

    /// <summary>Bytes on the device, including those of earlier attempts.</summary>
    public ulong downloadedBytes { get; protected internal set; }

    /// <summary>0 when it is not known.</summary>
    public ulong downloadSize { get; protected internal set; }

    /// <summary>From 0 to 1; 0 without a known size.</summary>
    public float progress { get; protected internal set; }

    /// <summary>Bytes per second, in whole thousands.</summary>
    public ulong bandwidth { get; protected internal set; }

    public bool isDone => status == Status.Completed;

    public virtual object? Current => null;

    public virtual bool MoveNext() => !isDone;

    public virtual void Reset()
    {
        (error, result, status) = (null, Result.Default, Status.Wait);
        (downloadedBytes, downloadSize) = (0, 0);
    }

    public virtual void OnPause(bool paused) { }
    public virtual void OnCancel() { }
    public virtual void Retry() { }

    public void SetResult(Result result, string? message)
    {
        (this.result, error) = (result, message);
        status = result == Result.Default ? Status.Wait : Status.Completed;
    }

    /// <summary>Has no effect on a request that has ended.</summary>
    public void Pause()
    {
        _isHeld = false;
        if (status is Status.Paused or Status.Completed) return;
        _isStillToBegin = status == Status.Wait;
        (bandwidth, status) = (0, Status.Paused);
        if (!_isStillToBegin) OnPause(true);
    }

    public void UnPause()
    {
        if (status != Status.Paused) return;
        status = _isStillToBegin ? Status.Wait : Status.Progressing;
        if (!_isStillToBegin) OnPause(false);
    }

    internal void Hold()
    {
        if (status == Status.Paused) return;
        Pause();
        _isHeld = true;
    }

    internal void Release()
    {
        if (_isHeld) UnPause();
        _isHeld = false;
    }

    /// <summary>Has no effect on a request that has ended.</summary>
    public void Cancel()
    {
        if (isDone) return;
        SetResult(Result.Cancelled, DownloadErrors.UserCancel);
        OnCancel();
    }

    public void BeganSample()
    {
        (bandwidth, _lastDownloadedBytes) = (0, 0);
        _bandwidthSampleTime = Environment.TickCount64;
    }

    public double GetRealtimeSinceBeganSample() => Environment.TickCount64 - _bandwidthSampleTime;

    public void OnReceiveBytes(ulong count)
    {
        _lastDownloadedBytes += count;
        downloadedBytes += count;
        progress = downloadSize > 0 ? (float)downloadedBytes / downloadSize : 0;
        double elapsed = GetRealtimeSinceBeganSample();
        if (elapsed > SampleTimeMS) BeganSample();
        else if (elapsed > 0 && _lastDownloadedBytes > 0) bandwidth = (ulong)(_lastDownloadedBytes / elapsed) * 1000;
    }
}
