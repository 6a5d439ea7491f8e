/*
 * Posts a beacon for a game action and reports the server's answer as a status code and text. Post
 * wraps _Post and turns exceptions into code 0. _Post either leaves a Running to be polled each
 * late update or blocks until the request ends or its time is up; both ways lead to Finish, which
 * records the action, calls back and disposes the request. Only a polled beacon that runs out of
 * time skips Finish.
 */
using System;
using System.Net;
using System.Threading;
using Engine;
using Morvek.Base;
using Answer = (System.Net.HttpStatusCode, string);
using WebRequest = Engine.WebRequest;

namespace Morvek.Core;

public partial struct WebGamePost
{
    const float LongestWait = 16;

    /// <summary>
    /// Neither comes from a server. Code 0 also answers an address that HttpsOnly refuses.
    /// </summary>
    static readonly Answer s_none = (0, ""), s_onItsWay = (HttpStatusCode.Processing, "");

    /// <summary>Like <see cref="_Post"/>, but a failure to send answers 0 instead of throwing.</summary>
    public readonly Answer Post(ref string? url, int action, bool record, float timeout, bool useWebRequest, object? asyncContext, Action<object?, Answer>? asyncCallback)
    {
        try
        {
            return _Post(ref url, action, record, timeout, useWebRequest, asyncContext, asyncCallback);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            ULogFile.Shared.instance.LogError("[WebGamePost] Exception when post to URL: '{0}'", url);
            return s_none;
        }
    }

    /// <summary>
    /// Sends the beacon. On the main thread the answer can come later, through the callback, and the result is 102 meanwhile; that is
    /// always so with secure addresses. Otherwise the call waits.
    /// </summary>
    public readonly Answer _Post(ref string? url, int action, bool record, float timeout, bool useWebRequest, object? asyncContext, Action<object?, Answer>? asyncCallback)
    {
        // Written back through ref, so the caller learns which address was used.
        url ??= URLDefault;
        bool isSecure = url.StartsWith("https://", StringComparison.Ordinal);
        if (HttpsOnly && !isSecure) return s_none;
        // Off the main thread even a secure address is waited for.
        bool isAsync = (useWebRequest || isSecure) && Utils.CheckForMainThread();
        var request = WebRequest.Post(url, new UploadHandler(MakeBody(action)));
        request.SetRequestHeader("Content-Type", isAsync ? "text/json;charset=utf-8" : "application/json");
        // Rounded up to whole seconds: 2.5 becomes 3.
        if (timeout > 0) request.timeout = (int)MathF.Ceiling(timeout);
        request.Send();
        var post = new Running(request, url, action, record, asyncContext, asyncCallback);
        if (isAsync)
        {
            float duration = timeout > 0 ? timeout : LongestWait;
            DeferredActionQueue.PostTask(static post => post.Poll(), post, -1, 0, DeferredActionQueue.UpdateType.LateUpdate);
            // One second beyond the timeout, so the request's own limit can end it first and
            // Finish can report it. A timeout of 5 gives 6 seconds, none gives 16 + 1 = 17.
            post.GiveUpAt = Time.realtimeSinceStartupAsDouble + duration + 1;
            return s_onItsWay;
        }
        // Without a timeout this wait has no limit.
        long end = timeout > 0 ? Environment.TickCount64 + (long)(timeout * 1000) : long.MaxValue;
        while (!request.isDone && Environment.TickCount64 < end) Thread.Sleep(1);
        if (!request.isDone) request.Abort();
        return post.Finish();
    }

    /// <summary>A beacon on its way.</summary>
    sealed class Running(WebRequest request, string url, int action, bool record, object? context, Action<object?, Answer>? callback)
    {
        /// <summary>
        /// Stays at the maximum until _Post sets it, so an earlier poll cannot give up.
        /// </summary>
        internal double GiveUpAt = double.MaxValue;

        /// <summary>True when it is over. One that nobody answers ends without a call.</summary>
        internal bool Poll()
        {
            if (request.isDone) Finish();
            else if (Time.realtimeSinceStartupAsDouble < GiveUpAt) return false;
            // Needed for a beacon given up, which has not been through Finish.
            request.Dispose();
            return true;
        }

        internal Answer Finish()
        {
            // Only 200 counts: a 204 is not recorded, though its code still reaches the callback.
            bool isTaken = request is { isDone: true, result: WebRequestResult.Success, responseCode: (int)HttpStatusCode.OK };
            Answer answer = ((HttpStatusCode)request.responseCode, request.isDone && request.result == WebRequestResult.Success ? request.downloadHandler?.text ?? "" : "");
            if (isTaken) RecordAction(record, HttpStatusCode.OK, action);
            if (!isTaken) UDebug.Print($"WebGameProgressor[WebRequest].action: {action} ({url}) -> result: {request.result}, code: {request.responseCode}, return: '{answer.Item2}'");
            else if (UDebug.enabled) UDebug.Print($"WebGameProgressor[WebRequest].action: {action} ({url}) -> return: '{answer.Item2}'");
            // A throwing callback must not stop the disposal below or cost a waiting caller the
            // answer.
            try
            {
                callback?.Invoke(context, answer);
            }
            catch (Exception e)
            {
                ULogFile.Shared.instance.LogException(e);
            }
            request.Dispose();
            return answer;
        }
    }
}
