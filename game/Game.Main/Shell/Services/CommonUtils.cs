/*
 * Fills the slots of CommonUtilsAPI, through which code that does not know the game reaches its
 * windows, texts, pauses and waiting sign. ExportAPIs only assigns delegates; the work happens
 * when a slot is called, in GameWindows, DBHelper, Pauses or Waiting. Tips from the slots all end
 * in ShowTips, which opens the window that shows them.
 */
using DBConfig;
using Morvek.Base;

namespace PlumeGame;

/// <summary>Texts, tips, dialogs and pauses for the layers below.</summary>
public static class CommonUtils
{
    public static void ExportAPIs()
    {
        CommonUtilsAPI.API_GetAllWindowIDs = static () => [.. GameWindows.Manager.ids];
        CommonUtilsAPI.API_GetLocalizedText = DBHelper.GetText;
        CommonUtilsAPI.API_ShowTips = ShowTips;
        CommonUtilsAPI.API_ShowDebugTips = ShowDebugTips;
        CommonUtilsAPI.API_ShowTipsWithLog = static (textId, log) =>
        {
            string text = CommonUtilsAPI.GetLocalizedText(textId);
            ShowTips(text);
            // An empty text gives neither a tip nor a log entry.
            if (log && text.Length > 0) ULogFile.Shared.instance.Log(text);
        };
        CommonUtilsAPI.API_OpenConfirmWindow = static (title, content, yes, no, onYes, onNo, type, _) =>
            GameWindows.Open<ConfirmWindow>(new ConfirmWindow.Question(title, content, yes, no, onYes, onNo, type));
        CommonUtilsAPI.API_CloseOpenConfirmWindow = static () => GameWindows.Find<ConfirmWindow>()?.Withdraw();
        CommonUtilsAPI.API_GetPlayerName = static name => name;
        // Pads the code to at least four digits: 7 gives "name#0007", while 12345 stays whole.
        CommonUtilsAPI.API_GetPlayerNameWithCode = static (name, code) => $"{name}#{code:0000}";
        CommonUtilsAPI.API_PauseApp = Pauses.Begin;
        // Pauses.End sets the caller's token to 0, and time runs again only when the last token is
        // gone.
        CommonUtilsAPI.API_ResumeApp = static (ref int token, bool _) => Pauses.End(ref token);
        CommonUtilsAPI.API_StartWaiting = Waiting.Start;
        CommonUtilsAPI.API_StartWaiting_WithType = static (_, timeout) => Waiting.Start(timeout);
        CommonUtilsAPI.API_StopWaiting = Waiting.Stop;
    }

    public static void ShowTips(string? text)
    {
        if (string.IsNullOrEmpty(text)) return;
        using Dataset properties = Dataset.FromPool(Dataset.Type.Default);
        // The text travels in slot 0 of a pooled dataset, which the window receives as its
        // argument.
        properties.Set(0, text);
        GameWindows.Open<RollUpTipsWindow>(properties.MakeRef());
    }

    /// <summary>Only testers see these.</summary>
    internal static void ShowDebugTips(string? text)
    {
        if (UDebug.enabled) ShowTips(text);
    }
}
