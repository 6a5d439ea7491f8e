using System;
using Engine;
using GOActions;
using Morvek.Base;
using Networking.Extensions;
using Request = Engine.WebRequest;

namespace Morvek.Core.Net;

/// <summary>Downloads with retries. Main thread only; the transfers run beside it.</summary>
public static class SimpleDownloader
{
    /// <summary>Seconds for small files.</summary>
    public const int DefaultTimeout = 8;
    /// <summary>In bytes, for lists and answers of services.</summary>
    internal const long LargestFile = 64 << 20;
    public const string GroupName = "@SimpleDownloader";

    const string FirstParameter = "?timestamp=", FurtherParameter = "&timestamp=", TimestampKeyPrefix = "__DOWNLOAD_TIMESTAMP__(";

    /// <summary>Makes the platform's standard check; shared by all secure requests.</summary>
    public sealed class DownloadCertificateHandler : CertificateHandler
    {
        static DownloadCertificateHandler? s_instance;

        public static DownloadCertificateHandler sharedInstance => s_instance ??= new DownloadCertificateHandler();
    }

    public static bool IsHttpsPrefix(string? url) => url != null && url.StartsWith("https://", StringComparison.OrdinalIgnoreCase);

    /// <summary>A request that is still to be sent: a POST with a JSON body, or a GET without one.</summary>
    /// <param name="timeout">Seconds; below 1 it waits without end.</param>
    public static Request WebRequest(string url, int timeout = 0, bool withLog = false, bool withTimestamp = false, string? postJsonContent = null)
    {
        if (withTimestamp) url = ApplyTimestampForURL(url);
        bool isPost = !string.IsNullOrEmpty(postJsonContent);
        Request request = isPost ? Request.Post(url, (UploadHandler?)null) : Request.Get(url);
        if (isPost) GOA_PostWebRequest.SetupJSONData(request, postJsonContent);
        SetupHttpsPrefix(request);
        if (timeout > 0) request.timeout = timeout;
        if (withLog || UDebug.enabled) ULogFile.Shared.instance.GLog(GroupName, "Request '{0}', timeout = {1}/s", url, request.timeout);
        return request;
    }

    public static void SetupHttpsPrefix(Request request)
    {
        if (!IsHttpsPrefix(request.url) || request.certificateHandler == DownloadCertificateHandler.sharedInstance) return;
        request.certificateHandler = DownloadCertificateHandler.sharedInstance;
        request.disposesCertificateHandler = false;
    }

    public static (Request request, WebRequestOperation operation) StartDownloadFile(string url, int timeout = 0, string? postJsonContent = null)
    {
        Request request = WebRequest(url, timeout, true, false, postJsonContent);
        request.sizeLimit = LargestFile;
        return (request, request.SendRequest());
    }

    /// <summary>Frames between two reports of a download's progress.</summary>
    public static int GetProgressReportIntervalFrame() => GOA_PostWebRequest.GetProgressReportIntervalFrame();

    /// <summary>Hands over the finished request, which ends with the callback, or null after the last failed attempt.</summary>
    /// <param name="retry">Further attempts after a failed one.</param>
    /// <param name="owner">Once it is destroyed, the download ends without a callback.</param>
    /// <param name="timeout">Seconds for each attempt; below 1 it waits without end.</param>
    public static void DownloadAsync(
        string url, Action<string, Request?>? callback, string? postJsonContent = null, int retry = 0, EngineObject? owner = null, int timeout = 0)
    {
        (Request request, WebRequestOperation operation) = StartDownloadFile(url, timeout, postJsonContent);
        PostDownloadAsync(request, operation, callback, postJsonContent, retry, owner);
    }

    /// <inheritdoc cref="DownloadAsync"/>
    /// <summary>Hands over the body, or null after the last failed attempt.</summary>
    public static void DownloadFileAsync(
        string url, Action<string, byte[]?>? callback, string? postJsonContent = null, int retry = 0, EngineObject? owner = null, int timeout = 0) =>
        DownloadAsync(url, WithBody(callback), postJsonContent, retry, owner, timeout);

    /// <summary>Watches a request that was sent.</summary>
    public static void PostDownloadAsync(
        Request request, WebRequestOperation operation, Action<string, Request?>? callback, string? postJsonContent = null, int retry = 0,
        EngineObject? owner = null)
    {
        string url = request.url;
        // An owner that is destroyed already also ends the download.
        bool hasOwner = owner is not null;
        DeferredActionQueue.PostTask(Watch, -1, 0, DeferredActionQueue.UpdateType.LateUpdate, DeferredActionQueue.TimeType.RealTime);

        bool Watch()
        {
            if (request.isDisposed) return true;
            if (hasOwner && owner == null)
            {
                if (!operation.isDone) ULogFile.Shared.instance.GLog(GroupName, "Request '{0}' aborted: its owner is gone.", url);
                request.Dispose();
                return true;
            }
            if (!operation.isDone) return false;
            using (request) Finish(url, request, callback, postJsonContent, retry, owner);
            return true;
        }
    }

    public static void PostDownloadFileAsync(
        Request request, WebRequestOperation operation, Action<string, byte[]?>? callback, string? postJsonContent = null, int retry = 0,
        EngineObject? owner = null) =>
        PostDownloadAsync(request, operation, WithBody(callback), postJsonContent, retry, owner);

    static void Finish(string url, Request request, Action<string, Request?>? callback, string? postJsonContent, int retry, EngineObject? owner)
    {
        if (request.result == WebRequestResult.Success)
        {
            ULogFile.Shared.instance.GLog(GroupName, "Request '{0}' succeeded.", url);
            Utils.PCall(callback, url, request, GroupName);
            return;
        }
        ULogFile.Shared.instance.GLogWarning(GroupName, "Request '{0}' failed: {1}, {2}, retry = {3}", url, request.result.ToString(), request.error, retry);
        if (retry > 0) DownloadAsync(url, callback, postJsonContent, retry - 1, owner, request.timeout);
        else Utils.PCall(callback, url, null, GroupName);
    }

    static Action<string, Request?> WithBody(Action<string, byte[]?>? callback) => (url, request) => callback?.Invoke(url, request?.downloadHandler?.data);

    // An address can carry a time stamp that leads past old copies on the way. One that gave the right file is kept and used again.

    /// <summary>The digits of the time stamp, or an empty text; and the address without it.</summary>
    public static string ParseTimestampFromURL(string? url, out string originalUrl)
    {
        originalUrl = url ?? "";
        string parameter = originalUrl.Contains(FurtherParameter, StringComparison.Ordinal) ? FurtherParameter : FirstParameter;
        int start = originalUrl.IndexOf(parameter, StringComparison.Ordinal);
        if (start < 0) return "";
        ReadOnlySpan<char> rest = originalUrl.AsSpan(start + parameter.Length);
        int length = rest.IndexOfAnyExceptInRange('0', '9');
        string timestamp = (length < 0 ? rest : rest[..length]).ToString();
        if (timestamp.Length > 0) originalUrl = originalUrl.Replace(parameter + timestamp, "");
        return timestamp;
    }

    public static string GetWebRequestTimestampKey(string? url, out string timestamp) => GetWebRequestTimestampKey(url, out _, out timestamp);

    public static string GetWebRequestTimestampKey(string? url, out string originalUrl, out string timestamp)
    {
        timestamp = ParseTimestampFromURL(url, out originalUrl);
        return originalUrl.Length == 0 ? "" : $"{TimestampKeyPrefix}{originalUrl})";
    }

    public static bool SaveTimestampForURL(string? url, bool withLog = false) => SaveTimestampForURL(url, out _, out _, withLog);

    public static bool SaveTimestampForURL(string? url, out string originalUrl, out string timestamp, bool withLog = false)
    {
        string key = GetWebRequestTimestampKey(url, out originalUrl, out timestamp);
        if (timestamp.Length == 0) return false;
        if (LocalPrefs.GetString(key) != timestamp)
        {
            LocalPrefs.SetString(key, timestamp);
            LocalPrefs.Save();
        }
        if (withLog) ULogFile.Shared.instance.GLog(GroupName, "Save timestamp for url '{0}': '{1}'", originalUrl, timestamp);
        return true;
    }

    public static bool DeleteTimestampForURL(string? url, bool withLog = false) => DeleteTimestampForURL(url, out _, out _, withLog);

    public static bool DeleteTimestampForURL(string? url, out string originalUrl, out string timestamp, bool withLog = false)
    {
        string key = GetWebRequestTimestampKey(url, out originalUrl, out timestamp);
        if (timestamp.Length == 0 || !LocalPrefs.HasKey(key)) return false;
        LocalPrefs.DeleteKey(key);
        LocalPrefs.Save();
        if (withLog) ULogFile.Shared.instance.GLog(GroupName, "Delete timestamp for url '{0}': '{1}'", originalUrl, timestamp);
        return true;
    }

    public static bool TryGetTimestamp(string? url, out string timestamp)
    {
        string key = GetWebRequestTimestampKey(url, out string present);
        UDebug.Ensure(present.Length == 0, "The address has a time stamp already.");
        timestamp = LocalPrefs.GetString(key);
        return timestamp.Length > 0;
    }

    /// <summary>The address with the kept time stamp, or with the present time.</summary>
    public static string ApplyTimestampForURL(string url)
    {
        if (!TryGetTimestamp(url, out string timestamp)) timestamp = Utils.NowUnixTimeMS().ToString();
        return url + (url.Contains('?') ? FurtherParameter : FirstParameter) + timestamp;
    }
}
