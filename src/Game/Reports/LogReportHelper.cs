using System;
using System.Collections.Generic;
using System.Linq;
using Assets.Plugins.Launcher;
using Engine;
using Morvek.Base;
using Morvek.SDK;
using Morvek.Services.Authentication;
using ZUVovadar;

/// <summary>The queue of logs and crash reports for the log server, and the events that fill it. Main thread.</summary>
public partial class LogReportHelper : LogReportHelperAPI
{
    /// <summary>Address for reports when the game's own servers take none. Empty unless a game sets it.</summary>
    public static string DefaultURL = "";

    static readonly Queue<Item> s_reports = [];
    /// <summary>Crash reports of earlier runs that are queued. The engine keeps them until the server has them.</summary>
    static readonly HashSet<CrashReport> s_queuedCrashes = [];
    static bool s_checkCrashReport = true;
    static string? s_deviceId;

    public sealed class Item
    {
        /// <summary>Time of the report, as a file time.</summary>
        public long id;
        public string url = "";
        /// <summary>"Crash", or the name of a log entry's type.</summary>
        public string type = "";
        /// <summary>Folder and name of a log file.</summary>
        public string path = "";
        public DateTime date;
        public string content = "";
        public object? extra;

        public bool isCrash => extra is CrashReport;
    }

    public static int Count => s_reports.Count;

    public static new void ExportAPIs() => API_UploadLogFiles = UploadLogFiles;

    public static Queue<Item> GetReportQueue() => s_reports;
    public static void Clear() => s_reports.Clear();

    public static string? SetDeviceId(string? deviceId)
    {
        string? previous = s_deviceId;
        if (!string.IsNullOrEmpty(deviceId)) s_deviceId = deviceId;
        return previous;
    }

    /// <summary>The id that the game has set, else the player's id in the channel, else that of the device.</summary>
    public static string GetDeviceId()
    {
        if (!string.IsNullOrEmpty(s_deviceId)) return s_deviceId;
        // Asked each time: somebody else may have signed in.
        return DistChannelSDKAPI.TryGetOpenID(out AuthenticationType type, out string openId) && AuthenticationHelperAPI.IsCurrent(type) && openId.Length > 0
            ? openId : EngineAPIWrapper.SystemInfo.deviceUniqueIdentifier;
    }

    /// <summary>Whether the device is in the developers' network.</summary>
    public static bool IsDevEnv() => EngineAPIWrapper.Application.isInternalEnv;

    /// <summary>The address for reports; empty when nobody takes any.</summary>
    public static string GetURL()
    {
        if (ApplicationWorkingEnvAPI.TryGetCurrent(false)?.GetLogUploadURL() is { Length: > 0 } url) return url;
        string developers = ApplicationStreamingAssetsLoader.Config.builtin["log_upload"]?.Get("dev_host", "") ?? "";
        bool isDeveloper = Application.isEditor || EngineUtils.isDebugBuild || UDebug.enabled || IsDevEnv();
        return developers.Length > 0 && isDeveloper ? $"http://{developers}:8080/Trailspire/api/log/up" : DefaultURL;
    }

    public static void PushCustomReport(long id, LogType type, string? path, string? content, DateTime date, object? extra, string? url) =>
        Push(id, type.ToString(), path, content, date, extra, url);

    public static bool CrashReportExists() => CrashReports.All.Any(static report => report.text.Length > 0);

    /// <summary>Gives the number of queued reports.</summary>
    public static int PushAllEngineCrashReports(string? url)
    {
        int before = Count;
        foreach (CrashReport report in CrashReports.All)
        {
            if (report.text.Length == 0) CrashReports.Remove(report);
            else if (s_queuedCrashes.Add(report)) Push(report.time.ToFileTimeUtc(), "Crash", null, report.text, report.time, report, url);
        }
        return Count - before;
    }

    public static int PushAllLogs()
    {
        int crashes = PushAllEngineCrashReports(null);
        LogFileCollector.PushLogs(out int count, true);
        return crashes + count;
    }

    public static void PushLogsFromLastTime() => LogFileCollector.PushLogs(out _, false);

    public static new void UploadLogFiles() => Utils.PCall(static () =>
    {
        PushLogsFromLastTime();
        GOU_CrashReportUploader.sharedInstance?.Upload();
    });

    /// <summary>
    /// Once a frame. Queues reports when the run before has crashed, or when a finger was held still for five seconds; gives how many then, else -1.
    /// The caller has them sent.
    /// </summary>
    public static int TickReportUploadingTrigger()
    {
        if (GetURL().Length == 0) return -1;
        bool isFirst = s_checkCrashReport;
        s_checkCrashReport = false;
        int count;
        if (isFirst && CrashReportExists()) LogFileCollector.PushLogs(out count, false);
        else if (!LogFileCollector.TickLogUploadingTrigger(out count)) return -1;
        return count + PushAllEngineCrashReports(null);
    }

    /// <param name="activeInGameConsole">False: only the developers' tools open a console with the report.</param>
    public static int TickReportUploadingTrigger(out bool activeInGameConsole)
    {
        activeInGameConsole = false;
        return TickReportUploadingTrigger();
    }

    /// <summary>Only the developers' tools know the authors of assets.</summary>
    public static string GetAssetAuthorName(string? assetPath, string? fallbackAuthorName) =>
        string.IsNullOrEmpty(fallbackAuthorName) ? "<unknown>" : fallbackAuthorName;
    public static void GetAssetAuthorNameAsync(string? assetPath, Action<string>? asyncCallback, string? fallbackAuthorName) =>
        Utils.PCall(asyncCallback, GetAssetAuthorName(assetPath, fallbackAuthorName));

    /// <summary>Keeps reports that did not arrive for the next upload.</summary>
    internal static void OnUploaded(List<Item> failed)
    {
        foreach (Item report in failed)
        {
            if (report.path.Length == 0 || !s_reports.Any(other => other.path == report.path)) s_reports.Enqueue(report);
        }
        LogFileCollector.NoteQueued();
    }

    static void Push(long id, string type, string? path, string? content, DateTime date, object? extra, string? url)
    {
        var report = new Item { id = id, url = url ?? GetURL(), type = type, path = path ?? "", date = date, content = content ?? "", extra = extra };
        // On the server the last one that comes replaces the others of its name, so an older state of the log must not follow a newer one.
        for (int i = report.path.Length == 0 ? 0 : s_reports.Count; i > 0; i--)
        {
            Item other = s_reports.Dequeue();
            if (other.path != report.path) s_reports.Enqueue(other);
        }
        s_reports.Enqueue(report);
    }
}
