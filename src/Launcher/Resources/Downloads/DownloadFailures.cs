using System.IO;
using Engine;
using Morvek.Base;
using Morvek.Core.Net;
using Morvek.Modules.PatchSystem;
using Config = Morvek.Base.ApplicationStreamingAssetsLoader.Config;
using RuntimePrefs = Morvek.Base.EngineAPIWrapperBase.RuntimePrefsAPI;

namespace Launcher;

/// <summary>Tells the player and the log of downloads that were given up, and counts them for this run.</summary>
static class DownloadFailures
{
    const string Key_DownloadFailed = "LAUNCHER_DOWNLOAD_FAILED";
    const string DownloadFailed = "下载失败：", LoadFailed = "下载的文件无法载入：";

    internal static int Count
    {
        get => RuntimePrefs.TryGetValue(Key_DownloadFailed, out int count) ? count : 0;
        set => RuntimePrefs.Set(Key_DownloadFailed, value);
    }

    internal static void ReportError_FileLoad(string url, string fileName)
    {
        Count++;
        SimpleProgressUIBaseAPI.TryShowTipMessage(LoadingText.Translate(LoadFailed) + AssetsVersionManifest.DetachSuffixHash32(fileName, out _));
        ULogFile.Shared.instance.LogError("Download file load error: '{0}'", url);
    }

    internal static void ReportError_FileDownload(string url)
    {
        Count++;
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
            if (request == null || !JsonNode.TryParse(request.downloadHandler!.text, out JsonNode? json, out _)
                || json.Get("ip", "") is not { Length: > 0 } address) return;
            using (new ULogFile.EnableStackTraceScope(0)) ULogFile.Shared.instance.LogWarning("My-IP Address: '{0}'", address);
            SimpleProgressUIBaseAPI.TryShowTipMessage($"[{address}] {LoadingText.Translate(DownloadFailed)}{name}");
        });
    }
}
