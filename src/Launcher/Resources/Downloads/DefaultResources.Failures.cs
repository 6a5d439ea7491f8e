using System.Collections.Generic;
using System.IO;
using Engine;
using Morvek.Base;
using Morvek.Core.Net;
using Morvek.Modules.PatchSystem;
using Config = Morvek.Base.ApplicationStreamingAssetsLoader.Config;
using ElementMask = Launcher.SimpleProgressUIBase.ElementMask;
using RuntimePrefs = Morvek.Base.EngineAPIWrapperBase.RuntimePrefsAPI;

namespace Launcher;

// A download that was given up holds the start, so that the player learns of it and can try again.
public sealed partial class DefaultResources
{
    const string Key_DownloadFailed = "LAUNCHER_DOWNLOAD_FAILED";
    const string DownloadFailed = "下载失败：", LoadFailed = "下载的文件无法载入：", TouchToRetry = "部分文件下载失败，请触摸屏幕重试";
    const float LongestHold = 30;

    readonly List<ExpansionDownload> _failedDownloads = [];
    float _holdEnd;

    static int FailedDownloads
    {
        get => RuntimePrefs.TryGetValue(Key_DownloadFailed, out int count) ? count : 0;
        set => RuntimePrefs.Set(Key_DownloadFailed, value);
    }

    static void ReportError_FileLoad(string url, string fileName)
    {
        FailedDownloads++;
        SimpleProgressUIBaseAPI.TryShowTipMessage(LoadingText.Translate(LoadFailed) + AssetsVersionManifest.DetachSuffixHash32(fileName, out _));
        ULogFile.Shared.instance.LogError("Download file load error: '{0}'", url);
    }

    static void ReportError_FileDownload(string url)
    {
        FailedDownloads++;
        string name = AssetsVersionManifest.DetachSuffixHash32(Path.GetFileNameWithoutExtension(url), out _);
        SimpleProgressUIBaseAPI.TryShowTipMessage(LoadingText.Translate(DownloadFailed) + name);
        using (new ULogFile.EnableStackTraceScope(0)) ULogFile.Shared.instance.LogError("Download failed: '{0}'", url);
        ShowPublicAddress(name);
    }

    /// <summary>Helps the support to find out which network a player is in. Only with a service that the settings name.</summary>
    static void ShowPublicAddress(string name)
    {
        string service = Config.builtin["general_settings"]?.Get("addressLookupURL", "") ?? "";
        if (!SimpleDownloader.IsHttpsPrefix(service)) return;
        SimpleDownloader.DownloadAsync(StringUtils.CombinePath(service, "api/index?ip&type=0"), (_, request) =>
        {
            if (request == null || !JsonNode.TryParse(request.downloadHandler!.text, out JsonNode? json, out _) || json.Get("ip", "") is not { Length: > 0 } address) return;
            using (new ULogFile.EnableStackTraceScope(0)) ULogFile.Shared.instance.LogWarning("My-IP Address: '{0}'", address);
            SimpleProgressUIBaseAPI.TryShowTipMessage($"[{address}] {LoadingText.Translate(DownloadFailed)}{name}");
        });
    }

    /// <summary>Asked every frame at the end of the loading. A touch, or half a minute, ends the waiting and starts the downloads again.</summary>
    bool IsHeldByFailedDownloads()
    {
        if (FailedDownloads < 1) return false;
        if (_holdEnd == 0)
        {
            _holdEnd = TimeNow() + LongestHold;
            SimpleProgressUIBaseAPI.TryShowTipMessage(LoadingText.Translate(TouchToRetry));
        }
        if (!Input.anyKey && Input.touchCount == 0 && TimeNow() < _holdEnd) return true;
        SimpleProgressUIBaseAPI.Open(ElementMask.All, SimpleProgressUIBaseAPI.GetProgress(), null, null);
        RetryFailedDownloads();
        return false;
    }

    public void RetryFailedDownloads()
    {
        (FailedDownloads, _holdEnd) = (0, 0);
        ExpansionDownload[] failed = [.. _failedDownloads];
        _failedDownloads.Clear();
        foreach (ExpansionDownload download in failed) download.Restart();
    }
}
