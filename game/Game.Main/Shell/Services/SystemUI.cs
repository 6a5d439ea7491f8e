/*
 * Lends the game's waiting sign and debug tips to the system layer, whose waiting tokens are those
 * of Waiting.
 */
using Morvek.Core.AOT;
using PlumeGame;

namespace Morvek.Core;

/// <summary>The system's waiting indicator is the game's own.</summary>
public static class SystemUI
{
    public static void ExportAPIs()
    {
        SystemUIBaseAPI.API_ShowWaitingUI = static () => Waiting.Start(0);
        SystemUIBaseAPI.API_ShowWaitingUI_withTime = Waiting.Start;
        SystemUIBaseAPI.API_HideWaitingUI = static (ref int token) =>
        {
            bool isStopped = Waiting.Stop(token);
            // Waiting numbers its tokens from 1, so hiding again with the cleared token stops
            // nothing and gives false.
            token = 0;
            return isStopped;
        };
        SystemUIBaseAPI.API_ShowDebugTips = CommonUtils.ShowDebugTips;
    }
}
