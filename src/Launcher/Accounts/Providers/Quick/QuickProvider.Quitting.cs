using Engine;
using Game.UI;
using Launcher;
using Morvek.Base;
using Morvek.Localization;
using PlumeGame;

namespace Morvek.Services.Authentication;

/// <summary>The player is asked before the game ends, by the channel or else by the game.</summary>
public sealed partial class QuickProvider
{
    /// <summary>A channel that has not answered by then will not ask anybody.</summary>
    const int LongestInitMS = 10000;

    const int Text_Title = 1000210, Text_Yes = 1000082, Text_No = 1000084;

    int _initTimeMS;
    bool _isExitConfirmed;

    /// <summary>The engine's own quit is put off, and the game's begun instead, until that has been agreed to.</summary>
    public bool OnApplicationWantsToQuit()
    {
        if (!BehaviourEntry.isQuitting) BehaviourEntry.Quit();
        return BehaviourEntry.isQuitting;
    }

    internal void ConfirmExit()
    {
        _isExitConfirmed = true;
        BehaviourEntry.Quit();
    }

    bool AgreeToQuit()
    {
        if (_isExitConfirmed || Status == ProviderStatus.Error) return true;
        if (Status != ProviderStatus.Initialized) return Utils.GetSystemTicksMS() - _initTimeMS > LongestInitMS;
        if (SDK.isChannelHasExitDialog())
        {
            SDK.exit();
            return false;
        }
        // Before the game's own code is there, no window can ask.
        if (CommonUtilsAPI.API_OpenConfirmWindow == null) return true;
        CommonUtilsAPI.OpenConfirmWindow(
            CommonUtilsAPI.GetLocalizedText(Text_Title), Locale.curLanguage == Language.zh ? "确定退出吗?" : "Exit Game?",
            CommonUtilsAPI.GetLocalizedText(Text_Yes), CommonUtilsAPI.GetLocalizedText(Text_No), SDK.exit, null, ConfirmType.YesOrNo, null);
        return false;
    }
}
