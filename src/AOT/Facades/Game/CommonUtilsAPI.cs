/*
 * Forwards calls from lower layers to PlumeGame.CommonUtils through delegate fields, which that
 * class's ExportAPIs is to fill when Facade.Bind calls it at the first use. While a field is null,
 * its method does nothing or answers with a fallback. ShowTips with a value does its own work: it
 * formats the localized text here and opens the tips window itself. PauseApp with ResumeApp, and
 * StartWaiting with StopWaiting, work in pairs joined by a token.
 */
using System;
using System.Collections.Generic;
using Engine;
using Game.UI;
using Morvek.Base;

namespace PlumeGame;

/// <summary>Texts, tips, dialogs and waiting indicators of the game-logic module.</summary>
public class CommonUtilsAPI
{
    /// <summary>
    /// The token goes by ref, which Func cannot express, so the bound function can change the
    /// caller's variable.
    /// </summary>
    public delegate bool ResumeAppFunc(ref int token, bool resumeBattle);

    const string TipsWindow = "RollUpTipsWindow";

    public static Func<List<UiWindowId>?>? API_GetAllWindowIDs;
    public static Action<string?>? API_ShowDebugTips, API_ShowTips;
    public static Action<int, bool>? API_ShowTipsWithLog;
    public static Func<int, string?>? API_GetLocalizedText;
    /// <summary>Title, content, the two buttons with what they do, the dialog's kind, and what its check box does.</summary>
    public static Action<string?, string?, string?, string?, Action?, Action?, ConfirmType, Action<bool>?>? API_OpenConfirmWindow;
    /// <summary>For the game's own use.</summary>
    public static Action? API_CloseOpenConfirmWindow;
    public static Func<string?, int, string?>? API_GetPlayerNameWithCode;
    public static Func<string?, string?>? API_GetPlayerName;
    public static Func<int, int>? API_GetItemNum;
    public static ResumeAppFunc? API_ResumeApp;
    public static Func<int, float, int>? API_StartWaiting_WithType;
    public static Func<float, int>? API_StartWaiting;
    public static Func<int, bool>? API_StopWaiting;
    public static Func<(int token, bool paused)>? API_PauseApp;

    static CommonUtilsAPI() => Utils.PCall(ExportAPIs);

    /// <summary>
    /// The order of the modules counts: a class found in Game_Main wins, and Assembly_Host serves
    /// only if Game_Main has none.
    /// </summary>
    public static void ExportAPIs() => Facade.Bind(typeof(CommonUtilsAPI), "PlumeGame.CommonUtils", AssemblyID.Game_Main, AssemblyID.Assembly_Host);

    public static List<UiWindowId>? GetAllWindowIDs() => API_GetAllWindowIDs?.Invoke();
    public static string GetLocalizedText(int textId) => API_GetLocalizedText?.Invoke(textId) ?? "";
    public static string GetPlayerName(string? name, int code) => API_GetPlayerNameWithCode?.Invoke(name, code) ?? "";
    public static string GetPlayerName(string? name) => API_GetPlayerName?.Invoke(name) ?? "";
    /// <summary>
    /// Zero can also mean that nothing is bound, so it does not prove that the player lacks the
    /// item.
    /// </summary>
    public static int GetItemNum(int itemId) => API_GetItemNum?.Invoke(itemId) ?? 0;

    public static void ShowDebugTips(string? text) => API_ShowDebugTips?.Invoke(text);
    public static void ShowTips(string? text) => API_ShowTips?.Invoke(text);
    public static void ShowTips(int textId, bool log) => API_ShowTipsWithLog?.Invoke(textId, log);
    public static void ShowTips<TEnum>(TEnum textId, bool log) where TEnum : struct, Enum => ShowTips(ToInt(textId), log);
    public static void ShowTips<TEnum, TArg>(TEnum textId, TArg val, bool log) where TEnum : struct, Enum => ShowTips(ToInt(textId), val, log);

    /// <summary>Puts the value into the text and lets it roll up the screen.</summary>
    public static void ShowTips<T>(int textId, T val, bool log)
    {
        string format = GetLocalizedText(textId);
        // The id gave no text, or nothing is bound: then no window opens and nothing is logged,
        // even with log set.
        if (format.Length == 0) return;
        string text = StringUtils.FormatFast(format, val);
        // The pooled dataset is disposed at the end of this block, so the window has to be asked
        // for inside it.
        using (Dataset properties = Dataset.FromPool(Dataset.Type.Default))
        {
            properties.Set(0, text);
            WindowIDsStaticCache.TryGetOrOpenWindow(WindowIDsStaticCache.GetID(TipsWindow), properties.MakeRef());
        }
        if (log) ULogFile.Shared.instance.Log(text);
    }

    public static void OpenConfirmWindow(
        string? title, string? content, string? yes, string? no, Action? yesCallback, Action? noCallback, ConfirmType type, Action<bool>? toggleCallback) =>
        API_OpenConfirmWindow?.Invoke(title, content, yes, no, yesCallback, noCallback, type, toggleCallback);

    /// <summary>Pauses the game. The caller lets it go on with the token.</summary>
    public static (int token, bool paused) PauseApp() => API_PauseApp?.Invoke() ?? (0, false);
    /// <summary>
    /// Unbound, this answers false and leaves the token as it was; PauseApp then gives (0, false).
    /// </summary>
    public static bool ResumeApp(ref int token, bool resumeBattle) => API_ResumeApp?.Invoke(ref token, resumeBattle) ?? false;

    /// <summary>
    /// Unbound, both overloads give token 0, and StopWaiting answers false for whatever it gets.
    /// </summary>
    public static int StartWaiting(int messageType, float timeout) => API_StartWaiting_WithType?.Invoke(messageType, timeout) ?? 0;
    public static int StartWaiting(float timeout) => API_StartWaiting?.Invoke(timeout) ?? 0;
    public static bool StopWaiting(int token) => API_StopWaiting?.Invoke(token) ?? false;

    static int ToInt<TEnum>(TEnum value) where TEnum : struct, Enum => EnumInt32<TEnum>.ToInt32(value);
}
