using System;
using System.Collections.Generic;
using System.Net;
using Assets.Plugins.Launcher;
using Engine;
using Morvek.Base;
using Morvek.Localization;
using PlumeGame;
using Answer = (System.Net.HttpStatusCode, string);

namespace Morvek.Core;

/// <summary>
/// Tells a collector how far the device gets with start and login. A step of the funnel is sent once in the life of an installation.
/// </summary>
public static partial class WebGameProgressor
{
    public const string PlayerPrefs_ActionKey = WebGamePost.PlayerPrefs_ActionKey;
    public const string ResultOK = WebGamePost.ResultOK;
    const float GateTimeout = 5;

    public static readonly string URLDefault = WebGamePost.URLDefault;
    public static int AccountType;
    public static string SubChannelName = "";

    /// <summary>In the order in which they are asked.</summary>
    internal static readonly List<string> _URLs = [];

    static WebGameProgressor() => Setup();

    public static bool HttpsOnly => WebGamePost.HttpsOnly;

    public static void ExportAPIs()
    {
        WebGameProgressorAPI.API_RPost = RPost;
        WebGameProgressorAPI.API_Post = Post;
        WebGameProgressorAPI.API_SetDeviceId = SetDeviceId;
    }

    public static void Post(GAPoints.Event value) => Post((int)value, null, true, true);
    public static void Post(int action, string? urlOverwrite, bool record, bool useWebRequest) => RPost(action, 0, urlOverwrite, record, useWebRequest, null, null);

    /// <summary>
    /// Posts to the collectors in turn until one takes the beacon. With a time-out the call waits for the answer, except on the main
    /// thread with a web request, where the callback gets it.
    /// </summary>
    public static Answer RPost(int action, float timeout, string? urlOverwrite, bool record, bool useWebRequest, object? asyncContext, Action<object?, Answer>? asyncCallback)
    {
        if (action != 0)
        {
            if (DeviceId.Length == 0)
            {
                ULogFile.Shared.instance.Log("WebGameProgressor.Post skip: {0} since the deviceId is empty.", action);
                return (0, "");
            }
            if (record && !Application.isEditor && !IsNewStep(action))
            {
                if (UDebug.enabled) ULogFile.Shared.instance.Log("WebGameProgressor.Post skip: {0}", action);
                return (0, "");
            }
        }
        if (UDebug.enabled) ULogFile.Shared.instance.Log("WebGameProgressor.Post: {0}", action);
        bool isDirect = useWebRequest && Utils.CheckForMainThread();
        Answer Send() => SendInTurn(action, timeout, urlOverwrite, record, isDirect, asyncContext, asyncCallback);
        if (isDirect) return Send();
        WorkerTask<Answer> task = WorkerPool.Shared.Queue(Send);
        if (timeout <= 0 || !task.Wait(timeout * Math.Max(1, _URLs.Count) + 0.001f)) return (0, "");
        WebGamePost.RecordAction(record, task.result.Item1, action);
        return task.result;
    }

    /// <summary>Preferences belong to the main thread. When that does not answer in time, the beacon goes out.</summary>
    static bool IsNewStep(int action)
    {
        bool Test() => LocalPrefs.GetInt(PlayerPrefs_ActionKey) is var last && (last < 1 || last < action);
        if (Utils.CheckForMainThread()) return Test();
        WorkerTask<bool> question = MainDispatcher.Queue(Test);
        return !question.Wait(GateTimeout) || question.result;
    }

    /// <summary>Answers that come later are not waited for: then every collector gets the beacon.</summary>
    static Answer SendInTurn(int action, float timeout, string? urlOverwrite, bool record, bool isDirect, object? context, Action<object?, Answer>? callback)
    {
        bool isGiven = !string.IsNullOrEmpty(urlOverwrite);
        string[] urls;
        lock (_URLs) urls = isGiven ? [urlOverwrite!] : [.. _URLs];
        Answer answer = (0, "");
        int answering = -1;
        for (int i = 0; i < urls.Length && answer.Item1 != HttpStatusCode.OK; i++)
        {
            string? url = urls[i];
            try
            {
                answer = MakePost()._Post(ref url, action, record, timeout, isDirect, context, callback);
                answering = i;
            }
            catch (Exception e)
            {
                if (i < urls.Length - 1) continue;
                ULogFile.Shared.instance.LogError("WebGameProgressor.RPost( url: \"{0}\", action: {1} ) raise an exception: {2}", url, action, e.Message);
            }
        }
        if (!isGiven && answering > 0) MoveToFront(urls[answering]);
        return answer;
    }

    /// <summary>The collector that answered is the first to be asked next time.</summary>
    static void MoveToFront(string url)
    {
        lock (_URLs)
        {
            int at = _URLs.IndexOf(url);
            if (at > 0) (_URLs[0], _URLs[at]) = (_URLs[at], _URLs[0]);
        }
    }

    static WebGamePost MakePost() => new()
    {
        DeviceId = DeviceId,
        Language = Locale.curLanguage,
        Version = Version,
        AccountType = AccountType,
        SubChannelName = SubChannelName,
        DeviceModel = DeviceModel,
        CPUCount = CPUCount,
        RAMSize = RAMSize,
        Rank = Rank,
        DeviceModelId = DeviceModelId,
    };

    /// <summary>Reads the collectors from the current environment. Developers' builds fall back to their own.</summary>
    public static void Reload()
    {
        lock (_URLs)
        {
            _URLs.Clear();
            if (ApplicationWorkingEnvAPI.TryGetCurrent(false)?.GetWebURL() is { Length: > 0 } url) _URLs.Add(url);
            if (_URLs.Count == 0 && (UDebug.enabled || EngineUtils.isDebugBuild)) _URLs.AddRange([WebGamePost.URLDefault, WebGamePost.URLDefault2]);
            if (_URLs.Count == 0) WebGamePost.enabled = false;
        }
    }
}
