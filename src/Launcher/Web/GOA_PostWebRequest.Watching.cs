/*
 * Sends requests and follows each one to its end from the late update. SendWebRequest starts the
 * request, packs all that is needed later into a Watch and posts Look with it to the deferred
 * queue. Look returns false while the request runs and true once it has ended or was disposed. At
 * the end the callback comes first, then the log, then the disposal, because the first two still
 * read the request.
 */
using System;
using Engine;
using Morvek.Base;
using Morvek.Core;

namespace GOActions;

public sealed partial class GOA_PostWebRequest
{
    /// <summary>A request on its way.</summary>
    sealed class Watch
    {
        public required WebRequestOperation op;
        public required WebRequest req;
        /// <summary>
        /// The address as it read just after sending; LogResult names this one.
        /// </summary>
        public required string url;
        public Action<WebRequestOperation?>? callback;
        public bool withLog, ignoreError, disposeRequest;
        /// <summary>
        /// Starts at 0, so DumpProgress logs nothing until the progress differs from 0.
        /// </summary>
        public float progress;
        public int reportProgressIntervalFrame, requestStartTimeInMS;
    }

    /// <summary>A request that nobody wants to hear of is not watched, and its caller disposes it.</summary>
    /// <param name="callback">Gets no operation when the request was disposed meanwhile.</param>
    /// <param name="ignoreError">Reports a failure as a warning.</param>
    public static WebRequestOperation? SendWebRequest(
        WebRequest? webRequest, Action<WebRequestOperation?>? callback, bool withLog = false, bool disposeRequest = false,
        int? reportProgressIntervalFrame = null, bool ignoreError = false)
    {
        if (webRequest == null) return null;
        WebRequestOperation operation = webRequest.Send();
        if (withLog) ULogFile.Shared.instance.Log("WebRequest.{0}( '{1}' ) start.", webRequest.method, webRequest.url);
        // A null interval counts as no wish for reports here, though a watched request gets the
        // default one. Without disposeRequest the request is watched even if there is no callback,
        // so its failure is still logged.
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
        };
        DeferredActionQueue.PostTask(Look, watch, -1, 0, DeferredActionQueue.UpdateType.LateUpdate, DeferredActionQueue.TimeType.RealTime);
        return operation;
    }

    /// <summary>Frames between two reports of a request's progress.</summary>
    public static int GetProgressReportIntervalFrame() => UDebug.enabled ? 120 : 600;

    static bool Look(Watch watch)
    {
        // Must come before anything else reads the request. Neither a log nor a second disposal
        // follows.
        if (watch.req.isDisposed)
        {
            Utils.PCall(watch.callback, null);
            return true;
        }
        if (!watch.op.isDone)
        {
            // Logs only in frames that the interval divides, such as 120, 240 and 360 for 120.
            if (watch.withLog) DumpProgress(watch.req, watch.reportProgressIntervalFrame, ref watch.progress, watch.requestStartTimeInMS);
            return false;
        }
        // The answer can be read during the callback; with disposeRequest it must not be used
        // afterwards.
        Utils.PCall(watch.callback, watch.op);
        // A failure is logged even when withLog is off.
        if (watch.withLog || watch.req.result != WebRequestResult.Success) LogResult(watch);
        if (watch.disposeRequest) watch.req.Dispose();
        return true;
    }

    static void LogResult(Watch watch)
    {
        WebRequest request = watch.req;
        // Runs to the look that found the end, not to the answer itself: watched from 5000 and
        // seen at 5230 gives 230.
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
}
