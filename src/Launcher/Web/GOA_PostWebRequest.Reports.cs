using System.Collections.Generic;
using System.IO;
using Engine;
using Morvek.Base;
using Morvek.Core.Net;

namespace GOActions;

public sealed partial class GOA_PostWebRequest
{
    const int LongestLoggedBody = 1 << 20;

    /// <summary>Null unless the request succeeded and is not disposed.</summary>
    public static Dictionary<string, string>? GetHeadersFromWebRequest(WebRequest? req) =>
        req is { isDisposed: false, isDone: true, result: WebRequestResult.Success } ? req.GetResponseHeaders() : null;

    public static string GetHeadersAsJSONStringFromWebRequest(WebRequest? req, bool pretty = false, bool sortkeys = false)
    {
        if (GetHeadersFromWebRequest(req) is not { Count: > 0 } headers) return "{}";
        using JsonNode.PoolScope pool = JsonNode.UsePool();
        JsonNode json = JsonNode.NewObject();
        foreach ((string name, string value) in headers) json[name] = value;
        string text = json.ToString(pretty, sortkeys);
        json.Release();
        return text;
    }

    /// <summary>What a log shows of an answer: small texts, and signs for all others.</summary>
    /// <param name="debugOnly">Shows nothing of the answer unless the console log is on.</param>
    public static string? TryGetSummaryTextFromWebRequestContent(WebRequest? req, bool debugOnly = true)
    {
        if (req is not { isDisposed: false, isDone: true, result: WebRequestResult.Success, downloadHandler: { } handler, downloadedBytes: > 0 }) return "";
        if (debugOnly && !UDebug.enabled) return "***";
        SimpleDownloader.ParseTimestampFromURL(req.url, out string url);
        if (Path.GetExtension(url).ToLowerInvariant() is not (".txt" or ".html" or ".htm" or ".js" or ".ts" or ".md" or ".json" or ".css" or ".xml")) return "?";
        return req.downloadedBytes > LongestLoggedBody ? "..." : Utils.PRCall(static handler => handler.text, handler, null!);
    }

    /// <summary>Logs in every so many frames how far a running request is; -1 stands for every call.</summary>
    public static void DumpProgress(WebRequest? request, int intervalFrame, int requestStartTimeInMS = -1)
    {
        float unknown = float.NaN;
        DumpProgress(request, intervalFrame, ref unknown, requestStartTimeInMS);
    }

    /// <inheritdoc cref="DumpProgress(WebRequest, int, int)"/>
    /// <param name="lastProgress">Logged last; the same progress is not logged again.</param>
    public static void DumpProgress(WebRequest? request, int intervalFrame, ref float lastProgress, int requestStartTimeInMS = -1)
    {
        if (!IsDue(Time.frameCount, intervalFrame) || request is not { isDisposed: false, isDone: false }) return;
        (float progress, ulong size) = request.method switch
        {
            "GET" => (request.downloadProgress, request.downloadedBytes),
            "POST" or "PUT" => (request.uploadProgress, request.uploadedBytes),
            _ => (0, 0ul),
        };
        if (progress == lastProgress) return;
        lastProgress = progress;
        ULogFile.Shared.instance.Log(
            "WebRequest.{0}( '{1}' ), timeout: {2}, progress: {3}%, size: {4}, elapsed = {5}/ms",
            request.method, request.url, request.timeout, (int)(progress * 100), StringUtils.FormatMemorySize((long)size), Elapsed(requestStartTimeInMS));
    }

    /// <summary>Logs in every so many seconds how far a download is; -1 stands for every call.</summary>
    public static void DumpProgress(FetchObject? request, int intervalInSec, int requestStartTimeInMS = -1)
    {
        float unknown = float.NaN;
        DumpProgress(request, intervalInSec, ref unknown, requestStartTimeInMS);
    }

    /// <inheritdoc cref="DumpProgress(FetchObject, int, int)"/>
    public static void DumpProgress(FetchObject? request, int intervalInSec, ref float lastProgress, int requestStartTimeInMS = -1)
    {
        if (!IsDue(Utils.GetSystemTicksMS() / 1000, intervalInSec) || request is not { isDone: false } || request.progress == lastProgress) return;
        lastProgress = request.progress;
        ULogFile.Shared.instance.Log(
            "WWW.{0}( '{1}' ), progress: {2}%, size: {3}, elapsed = {4}/ms",
            "GET", request.url, (int)(lastProgress * 100), StringUtils.FormatMemorySize(request.bytesDownloaded), Elapsed(requestStartTimeInMS));
    }

    static bool IsDue(int now, int interval) => interval != 0 && now % interval == 0;

    static int Elapsed(int startTimeInMS) => startTimeInMS < 1 ? -1 : Utils.GetSystemTicksMS() - startTimeInMS;
}
