using System;
using Assets.Plugins.Launcher;
using Engine;
using Game.UI;
using Launcher;
using Morvek.Base;
using Morvek.Localization;
using Morvek.SDK;
using PlumeGame;
using quicksdk;
using SignInResultCode = Morvek.Services.Authentication.Providers.SignInResultCode;

namespace Morvek.Services.Authentication;

/// <summary>Signs in through the channel that this build comes from, which also has a say in the end of the game.</summary>
public sealed partial class QuickProvider() : SignInProvider(AuthenticationType.Quick, DistChannelSDKAPI.QuickAPI.LogName)
{
    /// <summary>After so many milliseconds without an answer of the channel, the game quits without its question.</summary>
    const int LongestInitMS = 10000;

    const int Text_Title = 1000210, Text_Yes = 1000082, Text_No = 1000084;

    Listener? _listener;
    int _initTimeMS;
    /// <summary>Whether the player is being asked about the quit. A second request to quit counts as a yes.</summary>
    bool _isAsking;
    bool _isExitConfirmed;

    static QuickSDK SDK => QuickSDK.getInstance();

    /// <summary>A channel that could not start, as without a network, is started again.</summary>
    public override void Init()
    {
        base.Init();
        AuthenticationHelperAPI.ForgetProviderError(Authentication);
        if (Status != ProviderStatus.None) return;
        if (_listener == null)
        {
            BehaviourEntry.onQuit += AgreeToQuit;
            var place = new GameObject("[QuickSDKListener]");
            place.transform.SetParent(Root.root, false);
            _listener = place.AddComponent<Listener>();
        }
        _initTimeMS = Utils.GetSystemTicksMS();
        SDK.init();
        SDK.setListener(_listener);
        Application.wantsToQuit -= OnApplicationWantsToQuit;
        Application.wantsToQuit += OnApplicationWantsToQuit;
        Status = ProviderStatus.Initializing;
    }

    public override void CheckIsAuthorized(Action<bool>? callback) => Providers.AsyncReturn(
        callback, HasListener && !string.IsNullOrEmpty(_listener!.currentUser?.uid) && (ApplicationWorkingEnv.isEditor || SDK.userId().Length > 0));

    public override void RequestUserIdWithAccessToken(Action<string, string, string>? callback)
    {
        UserInfo? user = HasListener ? _listener!.currentUser : null;
        if (user != null) UDebug.Ensure(ApplicationWorkingEnv.isEditor || SDK.userId() == user.uid);
        Providers.AsyncReturn(callback, user?.uid ?? "", user?.token ?? "", "");
    }

    /// <summary>A second call before the answer to the first is dropped.</summary>
    public override void SignIn(Action<SignInResultCode, string>? callback)
    {
        if (!HasListener) return;
        if (!IsUsable(_listener!.currentUser)) ResetCredentials();
        _listener._SignIn(callback);
    }

    public override void SignOut()
    {
        UDebug.Ensure(HasListener);
        SDK.logout();
    }

    public override void ResetCredentials()
    {
        if (_listener != null) _listener.currentUser = null;
    }

    bool HasListener => UDebug.Ensure(_listener != null);

    /// <summary>The channel may have changed the user by itself.</summary>
    static bool IsUsable(UserInfo? user) => !string.IsNullOrEmpty(user?.uid) && (ApplicationWorkingEnv.isEditor || SDK.userId() == user.uid);

    // The player is asked before the game ends, by the channel or else by the game.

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
        bool isAgreed = _isExitConfirmed || _isAsking;
        // It holds for this quit: should somebody else refuse it, the player is asked again next time.
        _isExitConfirmed = _isAsking = false;
        if (isAgreed || Status == ProviderStatus.Error) return true;
        if (Status != ProviderStatus.Initialized) return Utils.GetSystemTicksMS() - _initTimeMS > LongestInitMS;
        if (SDK.isChannelHasExitDialog())
        {
            SDK.exit();
            return false;
        }
        // Before the game's own code is there, no window can ask.
        if (CommonUtilsAPI.API_OpenConfirmWindow == null) return true;
        _isAsking = true;
        CommonUtilsAPI.OpenConfirmWindow(
            CommonUtilsAPI.GetLocalizedText(Text_Title), Locale.curLanguage == Language.zh ? "确定退出吗?" : "Exit Game?",
            CommonUtilsAPI.GetLocalizedText(Text_Yes), CommonUtilsAPI.GetLocalizedText(Text_No), SDK.exit, () => _isAsking = false, ConfirmType.YesOrNo, null);
        return false;
    }
}
