using System;
using System.Collections.Generic;
using System.Globalization;
using System.IO;
using System.Text;
using Engine;
using Morvek.Base;
using Morvek.Core;
using Morvek.Core.Net;

namespace GOActions;

/// <summary>
/// Sends one request each time it is fired. Its static side sends and watches the requests of the whole program: the callback, the log and
/// the end of a request come in the late update after the answer.
/// </summary>
public sealed class GOA_PostWebRequest : Behaviour
{
    public enum Method { Get = 0, Post = 1, Put = 2, Head = 3 }

    const int LongestLoggedBody = 1 << 20, LongestSilenceMS = 60_000;

    public string url = "";
    public Method method;
    /// <summary>Sends the fields as a JSON object, not as a query or a form.</summary>
    public bool toJson;
    public List<KeyValue<string, string>>? formFields;

    /// <summary>
    /// Sends the request, which goes its way also when the object ends. A PUT sends nothing. Only web servers are asked: the address may have come with any
    /// data, and must not lead to the player's files.
    /// </summary>
    public void Fire()
    {
        if (!Uri.TryCreate(url, UriKind.Absolute, out Uri? address) || address.Scheme is not ("http" or "https"))
        {
            ULogFile.Shared.instance.LogWarning("'{0}' asks nobody: '{1}' is no address of a web server.", name, url);
            return;
        }
        switch (method)
        {
            case Method.Get: FireGet(); break;
            case Method.Post: FirePost(); break;
            case Method.Head: SendWatched(WebRequest.Head(url)); break;
        }
    }

    /// <summary>With a listener it is watched, so that a failure is told.</summary>
    static void SendWatched(WebRequest request) => SendWebRequest(request, static _ => { }, UDebug.enabled, disposeRequest: true);

    void FireGet()
    {
        string query = toJson ? "" : MakeQuery();
        WebRequest request = WebRequest.Get(query.Length > 0 ? $"{url}?{query}" : url);
        if (toJson) SetupJSONData(request, formFields);
        SendWatched(request);
    }

    string MakeQuery()
    {
        if (formFields is not { Count: > 0 }) return "";
        StringBuilder? query = StringBuilderPool.Alloc();
        try
        {
            foreach (KeyValue<string, string> field in formFields)
            {
                if (string.IsNullOrEmpty(field.Key)) continue;
                query.Append(query.Length > 0 ? "&" : "").Append(Uri.EscapeDataString(field.Key)).Append('=').Append(Uri.EscapeDataString(field.Value ?? ""));
            }
            return query.ToString();
        }
        finally
        {
            StringBuilderPool.Free(ref query);
        }
    }

    void FirePost()
    {
        using var fields = GlobalDictionary<string, string>.Get();
        foreach (KeyValue<string, string> field in formFields ?? [])
        {
            if (!string.IsNullOrEmpty(field.Key)) fields[field.Key] = field.Value ?? "";
        }
        WebPost(url, fields, static _ => { }, toJson, UDebug.enabled);
    }

    /// <summary>A request that was sent, and who is told of its end.</summary>
    sealed class Watch
    {
        public required WebRequestOperation op;
        public required WebRequest req;
        public required string url;
        public Action<WebRequestOperation?>? callback;
        public bool withLog, ignoreError, disposeRequest;
        public float progress;
        public int reportProgressIntervalFrame, requestStartTimeInMS, lastMoveInMS;
        public ulong moved;
    }

    /// <summary>
    /// Sends the request and watches it until its end. It is given up when nothing moves for a minute. One without callback, log and report is not watched:
    /// its caller disposes it.
    /// </summary>
    /// <param name="callback">Gets no operation when the request was disposed meanwhile.</param>
    /// <param name="ignoreError">Reports a failure as a warning.</param>
    public static WebRequestOperation? SendWebRequest(
        WebRequest? webRequest, Action<WebRequestOperation?>? callback, bool withLog = false, bool disposeRequest = false,
        int? reportProgressIntervalFrame = null, bool ignoreError = false)
    {
        if (webRequest == null) return null;
        WebRequestOperation operation = webRequest.Send();
        if (withLog) ULogFile.Shared.instance.Log("WebRequest.{0}( '{1}' ) start.", webRequest.method, webRequest.url);
        if (callback == null && disposeRequest && !withLog && reportProgressIntervalFrame is not > 0) return operation;
        var watch = new Watch
        {
            op = operation,
            req = webRequest,
            url = webRequest.url,
            callback = callback,
            withLog = withLog,
            ignoreError = ignoreError,
            disposeRequest = disposeRequest,
            reportProgressIntervalFrame = reportProgressIntervalFrame ?? GetProgressReportIntervalFrame(),
            requestStartTimeInMS = Utils.GetSystemTicksMS(),
            lastMoveInMS = Utils.GetSystemTicksMS(),
        };
        DeferredActionQueue.PostTask(Look, watch, -1, 0, DeferredActionQueue.UpdateType.LateUpdate, DeferredActionQueue.TimeType.RealTime);
        return operation;
    }

    /// <summary>Frames between two reports of a request's progress.</summary>
    public static int GetProgressReportIntervalFrame() => UDebug.enabled ? 120 : 600;

    static bool Look(Watch watch)
    {
        if (watch.req.isDisposed)
        {
            Utils.PCall(watch.callback, null);
            return true;
        }
        if (!watch.op.isDone)
        {
            if (watch.withLog) DumpProgress(watch.req, watch.reportProgressIntervalFrame, ref watch.progress, watch.requestStartTimeInMS);
            GiveUpSilent(watch);
            return false;
        }
        Utils.PCall(watch.callback, watch.op);
        if (watch.withLog || watch.req.result != WebRequestResult.Success) LogResult(watch);
        if (watch.disposeRequest) watch.req.Dispose();
        return true;
    }

    static void GiveUpSilent(Watch watch)
    {
        ulong moved = watch.req.uploadedBytes + watch.req.downloadedBytes;
        int now = Utils.GetSystemTicksMS();
        if (moved != watch.moved) (watch.moved, watch.lastMoveInMS) = (moved, now);
        else if (now - watch.lastMoveInMS > LongestSilenceMS) watch.req.Abort();
    }

    static void LogResult(Watch watch)
    {
        WebRequest request = watch.req;
        int elapsed = Utils.GetSystemTicksMS() - watch.requestStartTimeInMS;
        string line = $"WebRequest.{request.method}( '{watch.url}' ) -> result = '{request.result}', error = '{request.error}', elapsed = {elapsed}/ms";
        if (request.result == WebRequestResult.Success)
        {
            ULogFile.Shared.instance.Log($"{line}, text = '{TryGetSummaryTextFromWebRequestContent(request)}'");
            return;
        }
        using var scope = new ULogFile.EnableStackTraceScope(0);
        if (watch.ignoreError) ULogFile.Shared.instance.LogWarning(line);
        else ULogFile.Shared.instance.LogError(line);
    }

    /// <summary>Sends fields as a form or as a JSON object; null without an address.</summary>
    public static WebRequestOperation? WebPost(
        string? url, Dictionary<string, string>? formFields, Action<WebRequestOperation?>? callback, bool toJson = false, bool withLog = false)
    {
        if (string.IsNullOrEmpty(url)) return null;
        bool hasFields = formFields is { Count: > 0 };
        WebRequest request = hasFields && !toJson ? WebRequest.Post(url, formFields!) : WebRequest.Post(url, (UploadHandler?)null);
        request.sizeLimit = SimpleDownloader.LargestFile;
        if (hasFields && toJson)
        {
            using JsonNode.PoolScope pool = JsonNode.UsePool();
            JsonNode json = JsonNode.NewObject();
            foreach ((string name, string value) in formFields!) _SetJSONField(json, name, value);
            SetupJSONData(request, json);
            json.Release();
        }
        return SendWebRequest(request, callback, withLog, disposeRequest: true);
    }

    /// <summary>The length of the body in bytes; 0 for an empty text, which changes nothing.</summary>
    public static int SetupJSONData(WebRequest webRequest, string? jsonContent)
    {
        if (string.IsNullOrEmpty(jsonContent)) return 0;
        byte[] body = Encoding.UTF8.GetBytes(jsonContent);
        webRequest.uploadHandler = new UploadHandler(body, "application/json");
        return body.Length;
    }

    public static int SetupJSONData(WebRequest webRequest, JsonNode? jsonObject) =>
        jsonObject is { Count: > 0 } ? SetupJSONData(webRequest, jsonObject.ToString()) : 0;

    public static int SetupJSONData(WebRequest webRequest, List<KeyValue<string, string>>? jsonObjectFields)
    {
        if (jsonObjectFields is not { Count: > 0 }) return 0;
        using JsonNode.PoolScope pool = JsonNode.UsePool();
        JsonNode json = JsonNode.NewObject();
        foreach (KeyValue<string, string> field in jsonObjectFields) _SetJSONField(json, field.Key ?? "", field.Value);
        int length = SetupJSONData(webRequest, json);
        json.Release();
        return length;
    }

    /// <summary>
    /// Gives a text that reads as a boolean or a number that kind, where the number says the same: "007" and long ids stay texts, as does what begins with a
    /// quote.
    /// </summary>
    public static void _SetJSONField(JsonNode json, string name, string? value)
    {
        if (string.IsNullOrEmpty(value) || value[0] == '"') json[name] = value ?? "";
        else if (bool.TryParse(value, out bool flag)) json[name] = flag;
        else if (long.TryParse(value, NumberStyles.Integer, CultureInfo.InvariantCulture, out long integer) && IsWritten(integer, value)) json[name] = integer;
        else if (double.TryParse(value, CultureInfo.InvariantCulture, out double number) && double.IsFinite(number) && IsWritten(number, value)) json[name] = number;
        else json[name] = value;

        static bool IsWritten(IFormattable number, string text) => number.ToString(null, CultureInfo.InvariantCulture) == text;
    }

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
        if (Path.GetExtension(url).ToLowerInvariant() is not (".txt" or ".html" or ".htm" or ".js" or ".ts" or ".md" or ".json" or ".css" or ".xml"))
            return "?";
        return req.downloadedBytes > LongestLoggedBody ? "..." : Utils.PRCall(static handler => handler.text, handler, null!);
    }

    /// <summary>Logs in every so many frames how far a running request is; -1 stands for every call.</summary>
    public static void DumpProgress(WebRequest? request, int intervalFrame, int requestStartTimeInMS = -1)
    {
        float unknown = float.NaN;
        DumpProgress(request, intervalFrame, ref unknown, requestStartTimeInMS);
    }

    /// <inheritdoc cref="DumpProgress(WebRequest, int, int)"/>
    /// <param name="lastProgress">The progress that was logged last; it is not logged again.</param>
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
