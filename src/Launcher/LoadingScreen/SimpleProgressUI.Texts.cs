using Morvek.Base;
using Morvek.Modules.PatchSystem;

namespace Launcher;

public sealed partial class SimpleProgressUI
{
    public static string GetDefaultInstallingText(float? progress) => InstallingText;

    /// <summary>Takes a text of the launcher's table.</summary>
    public static void SetText(string? text)
    {
        if (isOpened) _UI!.Show(LoadingText.PadEnding(LoadingText.Translate(text)));
    }

    public static void SetRawText(string? text)
    {
        if (isOpened) _UI!.Show(LoadingText.ReplaceTextWithEnding(_UI._rawText, text));
    }

    public static string GetRawText() => isOpened ? _UI!._rawText : "";

    public static string AppendRawText(string? text)
    {
        if (!isOpened) return "";
        string shown = LoadingText.TrimEnding(_UI!._rawText);
        if (string.IsNullOrEmpty(text)) return shown;
        _UI.Show(shown + LoadingText.PadEnding(text));
        return shown + text;
    }

    public static void SetVersion(string? appVersion, int resVersion, bool? debugAssetsVersion)
    {
        if (!isOpened || _UI!.version == null) return;
        if (string.IsNullOrEmpty(appVersion)) appVersion = PatchSystem.GetAppVersion();
        string resources = resVersion < 0 ? "" : $"-{resVersion}{(debugAssetsVersion == true ? "*" : "")}";
        string tag = BehaviourEntry.RevisionTag;
        if (!UDebug.enabled) tag = tag[(tag.LastIndexOf('-') + 1)..];
        _UI.version.text = $"Version: {appVersion}{resources} ({BuildbotInfo.sharedInstance?.buildNumber}|{tag})";
    }

    /// <summary>Shows a message alone; everything else is hidden.</summary>
    public static bool TryShowTipMessage(string message) => Utils.PRCall(ShowTip, message, false);

    static bool ShowTip(string message)
    {
        if (!isOpened) Open(ElementMask.Tips, 0, null, null);
        if (!isOpened) return false;
        _UI!.ActiveElements(ElementMask.Tips, GetProgress(), null, null);
        if (_UI.tipsText != null) _UI.tipsText.text = message;
        return true;
    }
}
