using System;
using Engine;
using GOActions;
using Morvek.Base;
using Networking.Extensions;
using Request = Engine.WebRequest;

namespace Morvek.Core.Net;

/// <summary>Downloads with retries. Main thread only; the transfers run beside it.</summary>
public static partial class SimpleDownloader
{
    /// <summary>Seconds for small files.</summary>
    public const int DefaultTimeout = 8;
    public const string GroupName = "@SimpleDownloader";

    /// <summary>Shared by all secure requests; makes the platform's standard check.</summary>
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
        return (request, request.SendRequest());
    }

    /// <summary>Frames between two reports of a download's progress.</summary>
    public static int GetProgressReportIntervalFrame() => GOA_PostWebRequest.GetProgressReportIntervalFrame();
}
