using System;
using System.IO;
using Engine;
using Networking.Extensions;
using HttpStatusCode = System.Net.HttpStatusCode;

namespace Morvek.Modules.Downloader;

/// <summary>Transfers a file by web requests, which write it straight to its place. After a pause the rest is asked for.</summary>
public sealed class DownloadHandlerUWR(DownloadRequest request) : IDownloadHandler
{
    enum Step { GetContent = 0, Ended = 1 }

    const string LocalScheme = "file://";

    /// <summary>Milliseconds without a byte after which a transfer is given up. What has arrived is kept, and the next attempt asks for the rest.</summary>
    internal static long SilenceLimitMS = 10_000;

    readonly DownloadRequest _request = request;
    WebRequest? _content;
    ulong _start, _lastRequestDownloadedBytes;
    TransferWatch _watch;
    Step _step;

    public void OnStart()
    {
        if (Downloader.SimulationMode) MeasureLocalFile();
        _start = _request.downloadedBytes;
        _content = new WebRequest(_request.url, "GET", new FileDownloadHandler(_request.savePath, append: _start > 0));
        // The limit is that of the whole file, which a server without support for ranges sends again.
        if (_request.content.size > 0 || _request.content.hash == DownloadContent.HashOfNothing) _content.sizeLimit = (long)_request.content.size;
        if (_start > 0) _content.SetRequestHeader("Range", $"bytes={_start}-");
        if (_request.url.StartsWith("https://", StringComparison.OrdinalIgnoreCase)) _content.certificateHandler = new DownloadCertificateHandler();
        _content.SendRequest();
        (_lastRequestDownloadedBytes, _watch, _step) = (0, new TransferWatch(SilenceLimitMS), Step.GetContent);
        _request.BeganSample();
        _request.status = DownloadRequestBase.Status.Progressing;
    }

    public void OnPause(bool paused)
    {
        if (paused) Stop();
        else Resume();
    }

    public bool Update()
    {
        if (_request.status == DownloadRequestBase.Status.Paused) return true;
        if (_request.status != DownloadRequestBase.Status.Progressing || _step != Step.GetContent || _content == null) return false;
        CountBytes(_content);
        bool isSilent = _watch.HasStopped(_lastRequestDownloadedBytes);
        if (!_content.isDone && !isSilent) return true;
        using WebRequest finished = _content;
        _content = null;
        if (finished.isDone) End(finished);
        else GiveUp(finished);
        return false;
    }

    public void OnCancel()
    {
        _content?.Dispose();
        _content = null;
    }

    /// <summary>Takes the size from the file itself: a developer may have built it anew since the lists were made.</summary>
    void MeasureLocalFile()
    {
        _request.downloadedBytes = 0;
        string path = _request.url.StartsWith(LocalScheme, StringComparison.Ordinal) ? _request.url[LocalScheme.Length..] : _request.url;
        if (File.Exists(path)) _request.OnGetDownloadSize((ulong)new FileInfo(path).Length);
    }

    /// <summary>Breaks off the transfer. One that has ended already is left for the end of the pause, which checks its file.</summary>
    void Stop()
    {
        if (_content is not { isDone: false } running) return;
        CountBytes(running);
        running.Dispose();
        _content = null;
    }

    void Resume()
    {
        if (_content != null) return;
        DownloadContent content = _request.content;
        _request.downloadedBytes = content.GetDownloadedBytes();
        if (content.size == 0 || _request.downloadedBytes < content.size) OnStart();
        else _request.VerifyContent();
    }

    void CountBytes(WebRequest running)
    {
        ulong count = running.downloadedBytes;
        _request.OnReceiveBytes(count - _lastRequestDownloadedBytes);
        _lastRequestDownloadedBytes = count;
    }

    void GiveUp(WebRequest silent)
    {
        silent.Dispose();
        _step = Step.Ended;
        _request.downloadedBytes = _request.content.GetDownloadedBytes();
        _request.GiveUp();
    }

    void End(WebRequest finished)
    {
        _step = Step.Ended;
        DownloadContent content = _request.content;
        // The server has nothing behind the part that is here, so the part is not of its file.
        if (_start > 0 && finished.responseCode == (int)HttpStatusCode.RequestedRangeNotSatisfiable) content.Clear();
        _request.downloadedBytes = content.GetDownloadedBytes();
        _request.error = finished.error;
        // The server ignored the range and sent the whole file behind the part that was here, so now its size is known.
        if (_start > 0 && content.size == 0 && finished.responseCode == (int)HttpStatusCode.OK) _request.OnGetDownloadSize(_request.downloadedBytes - _start);
        _request.VerifyContent();
    }
}
