using System;
using Engine;
using Morvek.Base;
using ElementMask = Launcher.SimpleProgressUIBase.ElementMask;

namespace Launcher;

/// <summary>The loading screen, as the layers below and the game see it. Without one nothing happens.</summary>
public static class SimpleProgressUIBaseAPI
{
    public static Func<bool>? API_get_isOpened;
    public static Func<SimpleProgressUIBase?>? API_get_sharedInstance;
    public static Action? API_Close, API_Reset;
    public static Action<string?, int, bool?>? API_SetVersion;
    public static Action<string?>? API_SetText, API_SetRawText;
    public static Func<string?>? API_GetRawText;
    public static Func<string?, string?>? API_AppendRawText;
    public static Func<float>? API_GetProgress;
    public static Action<float, bool>? API_SetProgress;
    public static Func<string, bool>? API_TryShowTipMessage;
    public static Action<ElementMask, float, string?, Color?>? API_Open;
    public static Func<float?, string?>? API_GetDefaultInstallingText;

    static SimpleProgressUIBaseAPI() => Utils.PCall(ExportAPIs);

    public static void ExportAPIs()
    {
        Dataset exports = Dataset.FromPool(Dataset.Type.HashTable);
        try
        {
            using (var arguments = GlobalBufferManager.MakeTempArray(exports))
                Utils.RflxStaticCall(Utils.FindTypeInAssembly("Launcher.SimpleProgressUI", EngineUtils.Assembly_Host_firstpass), nameof(ExportAPIs), arguments);
            Take(exports, nameof(API_get_sharedInstance), ref API_get_sharedInstance);
            Take(exports, nameof(API_get_isOpened), ref API_get_isOpened);
            Take(exports, nameof(API_Close), ref API_Close);
            Take(exports, nameof(API_Reset), ref API_Reset);
            Take(exports, nameof(API_SetVersion), ref API_SetVersion);
            Take(exports, nameof(API_SetText), ref API_SetText);
            Take(exports, nameof(API_SetRawText), ref API_SetRawText);
            Take(exports, nameof(API_GetRawText), ref API_GetRawText);
            Take(exports, nameof(API_AppendRawText), ref API_AppendRawText);
            Take(exports, nameof(API_GetProgress), ref API_GetProgress);
            Take(exports, nameof(API_SetProgress), ref API_SetProgress);
            Take(exports, nameof(API_TryShowTipMessage), ref API_TryShowTipMessage);
            Take(exports, nameof(API_Open), ref API_Open);
            Take(exports, nameof(API_GetDefaultInstallingText), ref API_GetDefaultInstallingText);
        }
        finally
        {
            exports.Dispose();
        }
    }

    static void Take<T>(Dataset exports, string name, ref T? slot) where T : Delegate =>
        UDebug.Ensure(exports.TryGetValue(name, out slot), $"The loading screen exports no {name}", nameof(ExportAPIs));

    public static SimpleProgressUIBase? sharedInstance => API_get_sharedInstance?.Invoke();
    public static bool isOpened => API_get_isOpened?.Invoke() ?? false;
    public static void Close() => API_Close?.Invoke();
    public static void Reset() => API_Reset?.Invoke();
    public static void SetVersion(string? appVersion, int resVersion, bool? debugAssetsVersion) => API_SetVersion?.Invoke(appVersion, resVersion, debugAssetsVersion);
    public static void SetText(string? text) => API_SetText?.Invoke(text);
    public static void SetRawText(string? text) => API_SetRawText?.Invoke(text);
    public static string GetRawText() => API_GetRawText?.Invoke() ?? "";
    public static string AppendRawText(string? text) => (API_AppendRawText == null ? text : API_AppendRawText(text)) ?? "";
    public static float GetProgress() => API_GetProgress?.Invoke() ?? 0;
    public static void SetProgress(float value, bool advanceCheck) => API_SetProgress?.Invoke(value, advanceCheck);
    public static bool TryShowTipMessage(string message) => API_TryShowTipMessage?.Invoke(message) ?? false;
    public static void Open(ElementMask mask, float progress, string? textOverride, Color? barColor) => API_Open?.Invoke(mask, progress, textOverride, barColor);
    public static string GetDefaultInstallingText(float? progress) => API_GetDefaultInstallingText?.Invoke(progress) ?? "";
}
