using System;
using System.Collections;
using System.Collections.Generic;
using System.IO;
using System.Text;
using Engine;
using Morvek.Base;
using Morvek.Localization;
using Morvek.Modules.Downloader;
using PatchSystem = Morvek.Modules.PatchSystem.PatchSystem;

namespace ZUVovadar;

/// <summary>
/// Sends the queued reports to the log server, one after the other. What did not arrive waits for the next time.
/// </summary>
[InstalledOnly]
public sealed class GOU_CrashReportUploader : BehaviourSingleton<GOU_CrashReportUploader>
{
    /// <summary>A report during which nothing moves for so many milliseconds is given up until the next upload.</summary>
    internal static long SilenceLimitMS = 30_000;

    /// <summary>When set, all reports are sent to this address.</summary>
    [Stored] string m_customURL = "";

    readonly List<LogReportHelper.Item> _failed = [];
    Routine? _uploader;
    BetterEvent<float, bool> _progressCallback;
    float _progress = -1;
    int _doneCount, _totalCount;

    /// <summary>Gets the progress from 0 to 1, and at the end whether all reports have arrived.</summary>
    public event Action<float, bool> progressCallback
    {
        add => _progressCallback += value;
        remove => _progressCallback -= value;
    }

    public bool isUploading => _uploader != null || _progress >= 0;
    public float progress => _progress;
    public int reportCount => LogReportHelper.Count;
    public int crashReportCount => CrashReports.All.Length;
    public string DefaultURL => LogReportHelper.GetURL();
    /// <summary>The key with which the token of each report is made. The server knows it, too, and refuses reports without a valid token.</summary>
    public static string LogServerKey => ApplicationStreamingAssetsLoader.Config.builtin["log_upload"]?.Get("key", "") ?? "";

    public static string Md5String(string str) => StringUtils.HashString_MD5(str);

    public void Upload()
    {
        string url = DefaultURL;
        if (url.Length == 0) return;
        UDebug.Print("CrashReportUploader.Upload: {0}\n{1}", reportCount, url);
        Begin();
    }

    public void UploadAll()
    {
        string url = DefaultURL;
        if (url.Length == 0) return;
        LogReportHelper.PushAllLogs();
        UDebug.Print("CrashReportUploader.UploadAll: count = {0}\n{1}", reportCount, url);
        Begin();
    }

    public void UploadOne(string? msg)
    {
        string url = DefaultURL;
        if (url.Length == 0 || string.IsNullOrEmpty(msg)) return;
        UDebug.Print("CrashReportUploader.UploadOne:\n{0}\n{1}", msg, url);
        LogReportHelper.PushCustomReport(DateTime.UtcNow.ToFileTimeUtc(), LogType.Log, "", msg, DateTime.Now, null, url);
        Begin();
    }

    public void Stop()
    {
        if (_uploader == null) return;
        StopRoutine(_uploader);
        Finish();
    }

    void OnDisable() => Stop();

    void Begin()
    {
        if (_uploader != null || reportCount == 0) return;
        (_doneCount, _totalCount) = (0, reportCount);
        _uploader = StartRoutine(Run());
    }

    IEnumerator Run()
    {
        // All may be over within one step, as when a server answers at once: by then Begin has to know the routine.
        yield return null;
        // A listener may stop this upload within its step, and begin another one.
        Routine? own = _uploader;
        (_progress, _doneCount, _totalCount) = (0, 0, reportCount);
        UDebug.Print("CrashReportUploader begin: total = {0}", _totalCount);
        Tell(_progressCallback, 0, false);
        while (_uploader == own && LogReportHelper.GetReportQueue().TryDequeue(out LogReportHelper.Item? report))
        {
            // Until it has arrived: the routine may be stopped meanwhile.
            _failed.Add(report);
            string name = NameOf(report);
            using WebRequest request = Make(report, name);
            long start = Utils.GetSystemTicksMS64();
            request.Send();
            yield return Wait(request);
            bool hasArrived = request is { isDone: true, result: WebRequestResult.Success };
            string answer = hasArrived ? $"result = {request.downloadHandler?.text}" : $"error = {request.error ?? "the server is silent"}";
            UDebug.Print("WebRequest '{0}': {1}, elapsed = {2}ms", name, answer, Utils.GetSystemTicksMS64() - start);
            if (hasArrived)
            {
                // An older state of the same log would replace this one.
                _failed.RemoveAll(other => other == report || (report.path.Length > 0 && other.path == report.path));
                if (report.extra is CrashReport crash) CrashReports.Remove(crash);
            }
            _doneCount++;
            _progress = (float)_doneCount / Math.Max(_totalCount, _doneCount);
            Tell(_progressCallback, _progress, false);
        }
        if (_uploader == own) Finish();
    }

    /// <summary>Waits for the answer, however long a slow line takes for the report. A server that hangs must not keep all others back.</summary>
    static IEnumerator Wait(WebRequest request)
    {
        var watch = new TransferWatch(SilenceLimitMS);
        while (!request.isDone && !watch.HasStopped(request.uploadedBytes)) yield return null;
    }

    void Finish()
    {
        bool isComplete = reportCount == 0 && _failed.Count == 0;
        _uploader = null;
        // Who joins from now on waits for the next upload.
        BetterEvent<float, bool> listeners = _progressCallback;
        _progressCallback.Reset();
        UDebug.Print("CrashReportUploader: uploading is {0}. count = {1}/{2}", isComplete ? "done" : "not complete", _doneCount, _totalCount);
        Tell(listeners, 1, isComplete);
        LogReportHelper.OnUploaded(_failed);
        _failed.Clear();
        if (_uploader == null) (_progress, _doneCount, _totalCount) = (-1, 0, 0);
    }

    WebRequest Make(LogReportHelper.Item report, string name)
    {
        string uid = LogReportHelper.GetDeviceId(), time = DateTime.UtcNow.ToFileTimeUtc().ToString();
        string url = m_customURL.Length > 0 ? m_customURL : report.url.Length > 0 ? report.url : DefaultURL;
        return WebRequest.Post(url, UploadHandler.Multipart(
        [
            new MultipartField("uid", uid),
            new MultipartField("time", time),
            new MultipartField("token", Md5String($"{uid}_{LogServerKey}_{time}")),
            new MultipartField(report.isCrash ? "CrashReport" : "PlainText", Encoding.UTF8.GetBytes(report.content), name, "application/octet-stream"),
        ]));
    }

    static string NameOf(LogReportHelper.Item report)
    {
        string origin = $"_{EngineUtils.buildPlatformGroup}-{Locale.curRegion}-{PatchSystem.VersionToNumber(EngineAPIWrapper.Application.version)}";
        string middle = $"{origin}_{LogReportHelper.GetDeviceId()}_{report.date:yyyyMMdd-HHmmss}";
        if (report.isCrash) return $"crash{middle}.txt".ToLowerInvariant();
        return $"log{middle}{(report.path.Length == 0 ? "_temp" : "_" + Path.GetFileNameWithoutExtension(report.path).ToLowerInvariant())}.txt";
    }

    static void Tell(BetterEvent<float, bool> listeners, float progress, bool isDone)
    {
        try
        {
            listeners.Invoke(progress, isDone);
        }
        catch (Exception failure)
        {
            ULogFile.Shared.instance.LogException(failure);
        }
    }
}
