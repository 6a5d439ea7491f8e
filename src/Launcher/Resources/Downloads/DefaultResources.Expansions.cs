using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Core.Net;

namespace Launcher;

public sealed partial class DefaultResources
{
    /// <summary>Downloads a package of further bundles and mounts it.</summary>
    /// <param name="retry">Further attempts, each with twice the time; below 0 the usual number.</param>
    /// <param name="timeout">Seconds; below 1 as many as the size needs.</param>
    public static void StartExpasionPackageDownloading(
        DefaultResources self, string pkgName, string? pkgSubName, string pathOrUrl, int retry = -1, int timeout = 0, long checkSize = 0, string? checkHash = null, uint checkCrc32 = 0)
    {
        var download = new ExpansionDownload(self, pkgName, pkgSubName, pathOrUrl, checkSize, checkHash, checkCrc32);
        download.Start(retry < 0 ? RetryCount : retry, timeout < 1 ? _GetSuggestedWebRequestTimeoutWithDownloadFileSize(checkSize) : timeout);
    }

    public bool IsExpasionPackageDownloading()
    {
        m_exPackageDownloadingTaskIds?.RemoveAll(static id => DeferredActionQueue.IsAlive(id) != true);
        if (m_exPackageDownloadingTaskIds is { Count: > 0 }) return true;
        m_exPackageDownloadingTaskIds = null;
        return false;
    }

    sealed class ExpansionDownload(DefaultResources service, string pkgName, string? pkgSubName, string url, long checkSize, string? checkHash, uint checkCrc32)
    {
        WebRequest _request = null!;
        int _retriesLeft, _timeout, _startTime, _firstRetries, _firstTimeout;

        string Name => string.IsNullOrEmpty(pkgSubName) ? pkgName : pkgSubName;

        internal void Start(int retries, int timeout)
        {
            (_firstRetries, _firstTimeout) = (retries, timeout);
            (_retriesLeft, _timeout) = (retries, timeout);
            Send();
            (service.m_exPackageDownloadingTaskIds ??= []).Add(DeferredActionQueue.PostTask(Look));
        }

        /// <summary>From the beginning, after it was given up.</summary>
        internal void Restart() => Start(_firstRetries, _firstTimeout);

        void Send()
        {
            ULogFile.Shared.instance.Log("WebRequest: '{0}', retry = {1}", url, _retriesLeft);
            _SetMultipleContentLoadStatus(service, pkgName, pkgSubName, 0);
            _startTime = Utils.GetSystemTicksMS();
            _request = SimpleDownloader.WebRequest(url, _timeout);
            _SendWebRequest(_request, _timeout, false);
        }

        /// <summary>Once a frame, until it answers true. The request ends by its own time-out.</summary>
        bool Look()
        {
            bool isOrphan = service == null;
            if (!isOrphan && !_request.isDone) return false;
            using WebRequest finished = _request;
            if (isOrphan) return true;
            bool hasArrived = finished.result == WebRequestResult.Success;
            ULogFile.Shared.instance.Log("WebRequest: '{0}', {1}. elapsed time: {2}/s", url, hasArrived ? "done" : finished.error, (Utils.GetSystemTicksMS() - _startTime) / 1000);
            if (hasArrived && StreamingAssetsPackage.OpenExPackage(Name, finished, checkSize, checkHash, checkCrc32))
            {
                _SetMultipleContentLoadStatus(service!, pkgName, pkgSubName, ContentReady);
                return true;
            }
            if (_retriesLeft > 0)
            {
                _retriesLeft--;
                _timeout *= WebRequest_TimeoutScale;
                Send();
                return false;
            }
            service!._failedDownloads.Add(this);
            if (hasArrived) ReportError_FileLoad(url, Name);
            else ReportError_FileDownload(url);
            return true;
        }
    }
}
