using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Core.Net;
using ElementMask = Launcher.SimpleProgressUIBase.ElementMask;
using Retries = Morvek.Modules.Downloader.Retries;

namespace Launcher;

/// <summary>
/// Downloads packages of further bundles and mounts them. One that was given up holds the start, so that the player learns of it and can try again.
/// </summary>
sealed class ExpansionDownloads(DefaultResources owner, ContentStates contents)
{
    const string TouchToRetry = "部分文件下载失败，请触摸屏幕重试";
    const float LongestHold = 30;

    readonly DefaultResources _owner = owner;
    readonly ContentStates _contents = contents;
    readonly List<ID64> _tasks = [];
    readonly List<Download> _failed = [];
    float _holdEnd;

    /// <param name="retry">Below 0 the usual number.</param>
    /// <param name="timeout">Seconds; below 1 as many as the size needs.</param>
    internal void Start(string pkgName, string? pkgSubName, string url, int retry, int timeout, long checkSize, string? checkHash, uint checkCrc32)
    {
        var download = new Download(this, pkgName, pkgSubName, url, checkSize, checkHash, checkCrc32);
        download.Start(
            retry < 0 ? Retries.ExpansionPackage : retry,
            timeout < 1 ? ResourceRequests.SuggestTimeout(checkSize) : timeout);
    }

    internal bool IsRunning()
    {
        _tasks.RemoveAll(static id => DeferredActionQueue.IsAlive(id) != true);
        return _tasks.Count > 0;
    }

    /// <summary>Asked every frame at the end of the loading. A touch, or half a minute, ends the waiting and starts the downloads again.</summary>
    internal bool HoldsStart()
    {
        if (DownloadFailures.Count < 1) return false;
        if (_holdEnd == 0)
        {
            _holdEnd = DefaultResources.TimeNow() + LongestHold;
            SimpleProgressUIBaseAPI.TryShowTipMessage(LoadingText.Translate(TouchToRetry));
        }
        if (!Input.anyKey && Input.touchCount == 0 && DefaultResources.TimeNow() < _holdEnd) return true;
        SimpleProgressUIBaseAPI.Open(ElementMask.All, SimpleProgressUIBaseAPI.GetProgress(), null, null);
        Retry();
        return false;
    }

    void Retry()
    {
        (DownloadFailures.Count, _holdEnd) = (0, 0);
        Download[] failed = [.. _failed];
        _failed.Clear();
        foreach (Download download in failed) download.Restart();
    }

    sealed class Download(ExpansionDownloads all, string pkgName, string? pkgSubName, string url, long checkSize, string? checkHash, uint checkCrc32)
    {
        WebRequest _request = null!;
        int _retriesLeft, _timeout, _startTime, _firstRetries, _firstTimeout;

        string Name => string.IsNullOrEmpty(pkgSubName) ? pkgName : pkgSubName;

        internal void Start(int retries, int timeout)
        {
            (_firstRetries, _firstTimeout) = (retries, timeout);
            (_retriesLeft, _timeout) = (retries, timeout);
            Send();
            all._tasks.Add(DeferredActionQueue.PostTask(Look));
        }

        /// <summary>Starts the download again after it was given up.</summary>
        internal void Restart() => Start(_firstRetries, _firstTimeout);

        void Send()
        {
            ULogFile.Shared.instance.Log("WebRequest: '{0}', retry = {1}", url, _retriesLeft);
            all._contents.Set(pkgName, pkgSubName, ContentStates.Waiting);
            _startTime = Utils.GetSystemTicksMS();
            _request = SimpleDownloader.WebRequest(url, _timeout);
            if (checkSize > 0) _request.sizeLimit = checkSize;
            ResourceRequests.Request(_request, _timeout, false);
        }

        /// <summary>Looks at the request, once per frame until the answer is true. The request has a time-out of its own.</summary>
        bool Look()
        {
            bool isOrphan = all._owner == null;
            if (!isOrphan && !_request.isDone) return false;
            using WebRequest finished = _request;
            if (isOrphan) return true;
            bool hasArrived = finished.result == WebRequestResult.Success;
            ULogFile.Shared.instance.Log(
                "WebRequest: '{0}', {1}. elapsed time: {2}/s", url, hasArrived ? "done" : finished.error, (Utils.GetSystemTicksMS() - _startTime) / 1000);
            // A second download of the same package may have been faster.
            bool isMounted = StreamingAssetsPackage.IsMounted(Name);
            if (hasArrived && (isMounted || StreamingAssetsPackage.OpenExPackage(Name, finished, checkSize, checkHash, checkCrc32)))
            {
                all._contents.Set(pkgName, pkgSubName, ContentStates.Ready);
                return true;
            }
            if (_retriesLeft > 0)
            {
                _retriesLeft--;
                _timeout *= ResourceRequests.WebRequest_TimeoutScale;
                Send();
                return false;
            }
            all._failed.Add(this);
            if (hasArrived) DownloadFailures.ReportError_FileLoad(url, Name);
            else DownloadFailures.ReportError_FileDownload(url);
            return true;
        }
    }
}
