using System;
using System.IO;
using System.Net;
using System.Security.Cryptography;
using System.Text;
using System.Threading;
using Engine;
using Morvek.Base;
using Morvek.Core.Net;
using Morvek.Localization;
using Answer = (System.Net.HttpStatusCode, string);
using WebRequest = Engine.WebRequest;

namespace Morvek.Core;

/// <summary>One beacon: what the collector learns of the device, and how it is sent.</summary>
public struct WebGamePost
{
    public const string URLSuffix = "/gather/dot";
    public const string ResultOK = "ok";
    public const string PlayerPrefs_ActionKey = "^-^WebGameProgressor.LastAction";

    /// <summary>Seconds for an answer when the caller sets no limit: on the main thread, where nobody waits, and on a thread that does.</summary>
    const float LongestWait = 16, LongestBlockingWait = 100;

    /// <summary>The developers' own collector; only their network reaches it.</summary>
    public static readonly string URLDefault = "https://collector.plume.test:8443" + URLSuffix, URLDefault2 = "http://collector.plume.test:8080" + URLSuffix;

    public static bool HttpsOnly;

    const int LongestSignedText = 2048;

    static readonly Answer s_none = (0, ""), s_onItsWay = (HttpStatusCode.Processing, "");

    /// <summary>Kept for callers that switch it; beacons are sent all the same.</summary>
    public static bool enabled
    {
        get => true;
        set => ULogFile.Shared.instance.Log("WebGamePost.enabled -> {0}", value);
    }

    public string? DeviceId;
    public Language Language;
    public string? Version;
    public int AccountType;
    public string? SubChannelName;
    public string? DeviceModel;
    public int CPUCount, RAMSize, Rank;
    public string? DeviceModelId;

    /// <summary>Remembers the last step of the funnel that a collector has taken; answers may come in any order. Main thread only; elsewhere nothing happens.</summary>
    public static void RecordAction(bool record, HttpStatusCode code, int action)
    {
        if (action == 0 || code != HttpStatusCode.OK || !record || !Utils.CheckForMainThread() || Application.isEditor) return;
        if (LocalPrefs.GetInt(PlayerPrefs_ActionKey) >= action) return;
        LocalPrefs.SetInt(PlayerPrefs_ActionKey, action);
        LocalPrefs.Save();
    }

    /// <summary>Throws on a text of more than 2048 bytes.</summary>
    public static void _MD5String(ReadOnlySpan<char> text, ref StringBuilder md5Result)
    {
        Span<byte> digest = stackalloc byte[MD5.HashSizeInBytes], bytes = stackalloc byte[LongestSignedText];
        MD5.HashData(bytes[..Encoding.UTF8.GetBytes(text, bytes)], digest);
        md5Result.Append(Convert.ToHexStringLower(digest));
    }

    internal readonly byte[] MakeBody(int action)
    {
        JsonNode json = JsonNode.NewObject();
        json.Add("deviceId", DeviceId ?? "");
        json.Add("language", (int)Language);
        json.Add("version", Version ?? "");
        json.Add("accountType", AccountType);
        json.Add("subPlatformName", SubChannelName ?? "");
        json.Add("model", DeviceModel ?? "");
        json.Add("action", action);
        json.Add("desc", "");
        json.Add("cpu", CPUCount);
        json.Add("memory", RAMSize);
        json.Add("modelLevel", Rank);
        return Encoding.ASCII.GetBytes(Convert.ToBase64String(Encoding.UTF8.GetBytes(json.ToString())));
    }

    /// <summary>Like <see cref="_Post"/>, but a failure to send answers 0 instead of throwing.</summary>
    public readonly Answer Post(
        ref string? url, int action, bool record, float timeout, bool useWebRequest, object? asyncContext, Action<object?, Answer>? asyncCallback)
    {
        try
        {
            return _Post(ref url, action, record, timeout, useWebRequest, asyncContext, asyncCallback);
        }
        catch (TimeoutException)
        {
            ULogFile.Shared.instance.Log("[WebGamePost] Timeout when post to URL: '{0}'", url);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            ULogFile.Shared.instance.LogError("[WebGamePost] Exception when post to URL: '{0}'", url);
        }
        return s_none;
    }

    /// <summary>
    /// Sends the beacon. On the main thread the answer can come later, through the callback, and the result is 102 meanwhile; that is
    /// always so with secure addresses. Otherwise the call waits, and throws when the beacon could not be sent.
    /// </summary>
    public readonly Answer _Post(
        ref string? url, int action, bool record, float timeout, bool useWebRequest, object? asyncContext, Action<object?, Answer>? asyncCallback)
    {
        url ??= URLDefault;
        bool isSecure = url.StartsWith("https://", StringComparison.Ordinal);
        if (HttpsOnly && !isSecure) return s_none;
        bool isAsync = (useWebRequest || isSecure) && Utils.CheckForMainThread();
        var request = WebRequest.Post(url, new UploadHandler(MakeBody(action)));
        request.sizeLimit = SimpleDownloader.LargestFile;
        request.SetRequestHeader("Content-Type", isAsync ? "text/json;charset=utf-8" : "application/json");
        if (timeout > 0) request.timeout = (int)MathF.Ceiling(timeout);
        request.Send();
        var post = new Running(request, url, action, record, asyncContext, asyncCallback);
        if (!isAsync) return post.Await(timeout > 0 ? timeout : LongestBlockingWait);
        post.GiveUpAt = Time.realtimeSinceStartupAsDouble + (timeout > 0 ? timeout : LongestWait) + 1;
        DeferredActionQueue.PostTask(static post => post.Poll(), post, -1, 0, DeferredActionQueue.UpdateType.LateUpdate);
        return s_onItsWay;
    }

    /// <summary>A beacon that was sent and waits for its answer.</summary>
    sealed class Running(WebRequest request, string url, int action, bool record, object? context, Action<object?, Answer>? callback)
    {
        internal double GiveUpAt;

        /// <summary>Looks for the answer, once per frame. True at the end; without an answer in time nobody is called.</summary>
        internal bool Poll()
        {
            if (!request.isDone && Time.realtimeSinceStartupAsDouble < GiveUpAt) return false;
            using WebRequest finished = request;
            if (!request.isDone || request.isDisposed) return true;
            var code = (HttpStatusCode)request.responseCode;
            bool isTaken = request.result == WebRequestResult.Success && code == HttpStatusCode.OK;
            string text = request.result == WebRequestResult.Success ? request.downloadHandler!.text : "";
            if (isTaken) RecordAction(record, code, action);
            // Not on the console: a collector that cannot be reached is nothing that a player could mend.
            if (!isTaken)
                ULogFile.Shared.instance.Log(
                    $"WebGameProgressor[WebRequest].action: {action} ({url}) -> result: {request.result}, code: {(int)code}, return: '{text}'");
            else if (UDebug.enabled) UDebug.Print("WebGameProgressor[WebRequest].action: {0} ({1}) -> return: '{2}'", action, url, text);
            Tell((code, text));
            return true;
        }

        internal Answer Await(float seconds)
        {
            using WebRequest finished = request;
            long end = Environment.TickCount64 + (long)(seconds * 1000);
            bool isMainThread = Utils.CheckForMainThread();
            while (!request.isDone && Environment.TickCount64 < end)
            {
                Thread.Sleep(1);
                if (isMainThread) EngineHost.Current?.KeepWindowAlive();
            }
            bool isInTime = request.isDone;
            if (request.responseCode == 0 && request.uploadedBytes < (ulong)request.uploadHandler!.data.Length)
                throw isInTime ? new IOException(request.error) : new TimeoutException($"The beacon could not be sent within {seconds} s");
            Answer answer = s_none;
            if (isInTime && request.responseCode > 0) answer = ((HttpStatusCode)request.responseCode, request.downloadHandler!.text);
            else ULogFile.Shared.instance.LogException(new IOException(isInTime ? request.error : $"No answer from '{url}' within {seconds} s"));
            if (answer.Item1 > 0) Report(answer);
            Tell(answer);
            return answer;
        }

        void Report(Answer answer)
        {
            (HttpStatusCode code, string text) = answer;
            RecordAction(record, code, action);
            bool isTaken = code == HttpStatusCode.OK;
            if (isTaken && !UDebug.enabled) return;
            using var color = UDebug.ChangeColor(isTaken ? ColorIndex.Green : ColorIndex.Red);
            if (isTaken) UDebug.Print("WebGameProgressor.action: {0} ({1}) -> result: '{2}'", action, url, text);
            else UDebug.Print("WebGameProgressor.action: {0} ({1}) -> status: {2}, result: '{3}'", action, url, (int)code, text);
        }

        void Tell(Answer answer) => Utils.PCall(callback, context, answer);
    }
}
