/*
 * Passes calls for the loading screen to "Launcher.SimpleProgressUI", with a delegate for each
 * operation. The static constructor runs ExportAPIs before the first static member is used; that
 * method asks for the exports and moves them into the fields. The methods below then call their
 * delegate, or fall back to a neutral result while it is null. The slots are independent, so one
 * can be missing while the others work.
 */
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

    /// <summary>
    /// An exception that escaped a static constructor would make later uses of the class throw
    /// TypeInitializationException, so a failed binding must not get past this call.
    /// </summary>
    static SimpleProgressUIBaseAPI() => Utils.PCall(ExportAPIs);

    public static void ExportAPIs()
    {
        using Dataset exports = Dataset.FromPool(Dataset.Type.HashTable);
        // This has to come before the Take calls, which read from the same dataset. The dataset
        // comes from a pool and is disposed when the method ends, even if a Take throws.
        exports.AskFor(typeof(SimpleProgressUIBaseAPI), "Launcher.SimpleProgressUI", AssemblyID.Assembly_Host_firstpass);
        // Take receives the field by reference and can so fill it directly. A new slot needs its
        // own line here; otherwise it stays null and its method quietly gives the fallback.
        exports.Take(ref API_get_sharedInstance);
        exports.Take(ref API_get_isOpened);
        exports.Take(ref API_Close);
        exports.Take(ref API_Reset);
        exports.Take(ref API_SetVersion);
        exports.Take(ref API_SetText);
        exports.Take(ref API_SetRawText);
        exports.Take(ref API_GetRawText);
        exports.Take(ref API_AppendRawText);
        exports.Take(ref API_GetProgress);
        exports.Take(ref API_SetProgress);
        exports.Take(ref API_TryShowTipMessage);
        exports.Take(ref API_Open);
        exports.Take(ref API_GetDefaultInstallingText);
    }

    public static SimpleProgressUIBase? sharedInstance => API_get_sharedInstance?.Invoke();
    public static bool isOpened => API_get_isOpened?.Invoke() ?? false;
    public static void Close() => API_Close?.Invoke();
    public static void Reset() => API_Reset?.Invoke();
    public static void SetVersion(string? appVersion, int resVersion, bool? debugAssetsVersion) =>
        API_SetVersion?.Invoke(appVersion, resVersion, debugAssetsVersion);
    public static void SetText(string? text) => API_SetText?.Invoke(text);
    public static void SetRawText(string? text) => API_SetRawText?.Invoke(text);
    public static string GetRawText() => API_GetRawText?.Invoke() ?? "";
    /// <summary>
    /// Without an implementation the caller's text comes back unchanged. The last fallback covers
    /// both branches, so the result is not null even if the text or the implementation's answer is.
    /// </summary>
    public static string AppendRawText(string? text) => (API_AppendRawText == null ? text : API_AppendRawText(text)) ?? "";
    /// <summary>
    /// 0 can mean that no screen is there or that progress has not begun; isOpened helps to tell
    /// them apart.
    /// </summary>
    public static float GetProgress() => API_GetProgress?.Invoke() ?? 0;
    public static void SetProgress(float value, bool advanceCheck) => API_SetProgress?.Invoke(value, advanceCheck);
    public static bool TryShowTipMessage(string message) => API_TryShowTipMessage?.Invoke(message) ?? false;
    public static void Open(ElementMask mask, float progress, string? textOverride, Color? barColor) =>
        API_Open?.Invoke(mask, progress, textOverride, barColor);
    public static string GetDefaultInstallingText(float? progress) => API_GetDefaultInstallingText?.Invoke(progress) ?? "";
}
