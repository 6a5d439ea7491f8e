using System;
using System.Collections.Generic;
using System.Net;
using System.Runtime.CompilerServices;
using System.Text;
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
public static class WebGameProgressor
{
    public const string PlayerPrefs_ActionKey = WebGamePost.PlayerPrefs_ActionKey;
    public const string ResultOK = WebGamePost.ResultOK;

    /// <summary>Seconds for which a worker thread waits for the main thread, which alone reads the preferences.</summary>
    const float GateTimeout = 5;

    public static readonly string URLDefault = WebGamePost.URLDefault;

    // What every beacon tells about the player and the device.
    public static int AccountType;
    public static string SubChannelName = "";
    public static string DeviceId = "", Version = "", DeviceModel = "", Platform = "", DeviceModelId = "", DeviceFeatures = "";
    public static int CPUCount = 1, RAMSize = -1, Rank;

    /// <summary>The addresses of the collectors, in the order in which they are asked.</summary>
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
    public static void Post(int action, string? urlOverwrite, bool record, bool useWebRequest) =>
        RPost(action, 0, urlOverwrite, record, useWebRequest, null, null);

    /// <summary>
    /// Posts to the collectors in turn until one takes the beacon. With a time-out the call waits for the answer, except on the main
    /// thread with a web request, where the callback gets it.
    /// </summary>
    public static Answer RPost(
        int action, float timeout, string? urlOverwrite, bool record, bool useWebRequest, object? asyncContext, Action<object?, Answer>? asyncCallback)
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

    /// <summary>When answers come through the callback, nothing is known yet of the first collector: then every one gets the beacon.</summary>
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

    /// <summary>Describes the device anew, and reads the collectors.</summary>
    public static void Setup(
        [CallerMemberName] string memberName = "", [CallerFilePath] string sourceFilePath = "", [CallerLineNumber] int sourceLineNumber = 0)
    {
        LogFile log = ULogFile.Shared.instance;
        log.Log("WebGameProgressor.Setup\n\tWebGameProgressor[{0}] : ({1})\n\t{2}\n", memberName, sourceLineNumber, sourceFilePath);
        if (Platform.Length > 0) log.Log("WebGameProgressor has been already initialized. Now reset the content.");
        try
        {
            DeviceModel = GetDeviceModel();
            Platform = Application.platform.ToString();
            DeviceId = EngineAPIWrapper.SystemInfo.deviceUniqueIdentifier;
            DeviceModelId = DeviceId + DeviceModel;
            string rank = DeviceRankInfo.GetDeviceRank(SystemInfo.deviceModel, SystemInfo.graphicsDeviceName);
            Rank = rank.Length == 0 ? DeviceRankInfo.Default_DeviceLevelValue : DeviceRankInfo.LevelNameToValue(rank, DeviceRankInfo.Default_DeviceLevelValue);
            DeviceFeatures = DescribeFeatures(rank);
        }
        catch (Exception e)
        {
            log.LogException(e);
        }
        try
        {
            Version = EngineAPIWrapper.Application.version;
            (CPUCount, RAMSize) = (SystemInfo.processorCount, SystemInfo.systemMemorySize / 1024);
            Reload();
            log.Log("WebGameProgressor URL list:\n{0}", string.Join('\n', _URLs));
        }
        catch (Exception e)
        {
            log.LogException(e);
        }
    }

    public static string GetDeviceUniqueIdentifier() => EngineAPIWrapper.SystemInfo.deviceUniqueIdentifier;

    /// <summary>An id that the login gave the device for this run.</summary>
    public static void SetDeviceId(string deviceId)
    {
        bool isGiven = UDebug.Ensure(!string.IsNullOrEmpty(deviceId), memberName: nameof(SetDeviceId));
        if (isGiven) EngineAPIWrapper.RuntimePrefs.Set(EngineAPIWrapper.SystemInfo.RuntimeIdKey, deviceId);
        else deviceId = GetDeviceUniqueIdentifier();
        if (DeviceModel.Length == 0) DeviceModel = GetDeviceModel();
        (DeviceId, DeviceModelId) = (deviceId, deviceId + DeviceModel);
        ULogFile.Shared.instance.Log("WebGameProgressor.SetDeviceId( '{0}' )", deviceId);
    }

    /// <summary>The model without "," and ";", which separate fields in the collector's format.</summary>
    static string GetDeviceModel()
    {
        string? model = SystemInfo.deviceModel;
        StringUtils.ToLower(ref model);
        return StringUtils.Replace(ref model, ",;", ' ')!;
    }

    static string DescribeFeatures(string rank)
    {
        string memory = StringUtils.FormatMemorySize((long)SystemInfo.systemMemorySize * 1024 * 1024);
        (TextureFormat Format, int Code)[] blocks =
        [
            (TextureFormat.ASTC_12x12, 16), (TextureFormat.ASTC_10x10, 8), (TextureFormat.ASTC_6x6, 4), (TextureFormat.ASTC_5x5, 2),
            (TextureFormat.ASTC_4x4, 1),
        ];
        (TextureFormat Format, int Code)[] crunched = [(TextureFormat.DXT5Crunched, 2), (TextureFormat.DXT1Crunched, 1)];
        return $"<model={SystemInfo.deviceModel},platform={Platform},cpu={SystemInfo.processorCount},gpu={SystemInfo.graphicsDeviceName}," +
            $"ram={memory},rank={rank}>" +
            $"<astc={FirstSupported(blocks):x},crunched={FirstSupported(crunched):x}>";
    }

    static int FirstSupported((TextureFormat Format, int Code)[] formats) =>
        Array.Find(formats, format => SystemInfo.SupportsTextureFormat(format.Format)).Code;

    /// <summary>Signs templates; the collector knows the same text. Read from the built-in settings.</summary>
    static string DefaultMix => ApplicationStreamingAssetsLoader.Config.builtin.Get("beacon_mix", "");

    /// <summary>A signed beacon for callers that post it themselves; empty when it cannot be made.</summary>
    public static string GetTemplateJSON(int action)
    {
        try
        {
            long time = DateTime.Now.ToFileTime();
            string mix = DefaultMix;
            var sign = new StringBuilder();
            WebGamePost._MD5String($"{DeviceModelId}{action}{time}{mix}", ref sign);
            JsonNode meta = JsonNode.NewObject();
            lock (_URLs) meta.Add("url", _URLs.Count > 0 ? _URLs[0] : "");
            meta.Add("mix", mix);
            JsonNode json = JsonNode.NewObject();
            json.Add("__meta", meta);
            json.Add("sign", sign.ToString());
            json.Add("features", DeviceFeatures);
            json.Add("time", time);
            json.Add("deviceId", DeviceId);
            json.Add("version", Version);
            json.Add("accountType", AccountType);
            json.Add("subPlatformName", SubChannelName);
            json.Add("model", DeviceModel);
            json.Add("action", action);
            json.Add("desc", "");
            json.Add("cpu", CPUCount);
            json.Add("memory", RAMSize);
            json.Add("modelLevel", Rank);
            return json.ToString(pretty: true);
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            return "";
        }
    }
}
