using System;
using Assets.Plugins.Launcher;
using Engine;
using Game.UI;
using Launcher;
using Morvek.Base;
using Morvek.Core;
using Morvek.Localization;
using Morvek.SDK;
using Network.Messages.PlumeGame;
using PlumeGame;
using PlumeGame.Login;
using quicksdk;
using Config = Morvek.Base.ApplicationStreamingAssetsLoader.Config;
using SignInResultCode = Morvek.Services.Authentication.Providers.SignInResultCode;

namespace Morvek.Services.Authentication;

/// <summary>Signs in through the channel that this build comes from, which also has a say in the end of the game.</summary>
public sealed class QuickProvider() : SignInProvider(AuthenticationType.Quick, DistChannelSDKAPI.QuickAPI.LogName)
{
    Listener? _listener;

    static QuickSDK SDK => QuickSDK.getInstance();

    public override void Init()
    {
        base.Init();
        if (Status != ProviderStatus.None) return;
        BehaviourEntry.onQuit += AgreeToQuit;
        var place = new GameObject("[QuickSDKListener]");
        place.transform.SetParent(Root.root, false);
        _listener = place.AddComponent<Listener>();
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

    /// <summary>Hears the channel, and knows who is signed in.</summary>
    public sealed class Listener : QuickSDKListener
    {
        /// <summary>Of the last sign-in.</summary>
        internal UserInfo? currentUser;
        /// <summary>Who signed in on the channel's own screens, while the game had not asked for it.</summary>
        internal UserInfo? cachedUser;
        Action<SignInResultCode, string>? currentSignInCallback;

        static bool IsPlaying => IGameSceneManagerAPI.Static.curStateId is GameStateId.Lobby or GameStateId.World;

        public override void onInitSuccess()
        {
            Providers.Quick.Status = ProviderStatus.Initialized;
            Log("onInitSuccess");
        }

        public override void onInitFailed(ErrorMsg? message)
        {
            Providers.Quick.Status = ProviderStatus.Error;
            Log($"onInitFailed -> '{message?.errMsg}'");
        }

        /// <summary>False when the last one has not been answered yet: then this callback never is.</summary>
        internal bool _SignIn(Action<SignInResultCode, string>? callback)
        {
            if (currentSignInCallback != null)
            {
                Log("SignIn is not finish yet, ignore.");
                return false;
            }
            currentSignInCallback = callback;
            if (IsUsable(currentUser))
            {
                Log("_SignIn: currentUser");
                DeferredActionQueue.PostAction(() => onLoginSuccess(currentUser));
            }
            else if (!string.IsNullOrEmpty(cachedUser?.uid) && cachedUser.uid == SDK.userId())
            {
                Log("_SignIn: cachedUser");
                DeferredActionQueue.PostAction(() => onLoginSuccess(cachedUser));
            }
            else
            {
                Log("_SignIn: quicksdk.QuickSDK.login");
                SDK.login();
            }
            return true;
        }

        public override void onLoginSuccess(UserInfo? user)
        {
            SetUser(user);
            // Signed out again, since the answer was posted.
            if (user == null) Answer(SignInResultCode.Fail, "", "onLoginSuccess -> userInfo = {0}, withCallback = {1}", ToString(user));
            else Answer(SignInResultCode.OK, user.token ?? "", "onLoginSuccess -> userInfo = {0}, withCallback = {1}", ToString(user));
        }

        public override void onLoginFailed(ErrorMsg? error)
        {
            currentUser = cachedUser = null;
            Answer(SignInResultCode.Fail, error?.errMsg ?? "", "onLoginFailed -> '{0}', withCallback = {1}", error?.errMsg);
        }

        /// <summary>The player changed the account on the channel's own screens.</summary>
        public override void onSwitchAccountSuccess(UserInfo user)
        {
            SetUser(user);
            Log($"onSwitchAccountSuccess -> userInfo = {ToString(user)}, withCallback = {currentSignInCallback != null}");
            if (IsPlaying) NetReconnectorAPI.TryReturnToLoginState("QuickSDK.onSwitchAccountSuccess", LogoutMode.None);
        }

        public override void onLogoutSuccess()
        {
            currentUser = cachedUser = null;
            Log("onLogoutSuccess");
            if (!IsPlaying) return;
            string? tag = null;
            bool staysSignedIn = Config.TryReadValue(Config.builtin, "product_settings.product_tag", ref tag, pathSplitters: "./") && tag == "quick-nv";
            NetReconnectorAPI.TryReturnToLoginState("QuickSDK.onLogoutSuccess", staysSignedIn ? LogoutMode.None : LogoutMode.WithLogout);
        }

        public override void onSucceed(string? infos) => Log($"onSucceed -> '{infos}'");
        public override void onFailed(string? message) => Log($"onFailed -> '{message}'");

        public override void onExitSuccess()
        {
            Log("onExitSuccess");
            Providers.Quick.ConfirmExit();
        }

        public override void onPrivaceAgree()
        {
            Log("onPrivaceAgree");
            SDK.reInit();
        }

        public override void onPrivaceRefuse() => Log("onPrivaceRefuse");

        /// <summary>The token shows only its length.</summary>
        public static string ToString(UserInfo? user) =>
            $"quicksdk.UserInfo: uid = '{user?.uid}', userName = '{user?.userName}', token = '{new string('*', user?.token?.Length ?? 0)}', errMsg = '{user?.errMsg}'";

        public static string ToString(GameRoleInfo? role) =>
            $"quicksdk.GameRoleInfo: serverID = '{role?.serverID}', serverName = '{role?.serverName}', gameRoleID = '{role?.gameRoleID}', " +
            $"gameRoleName = '{role?.gameRoleName}', vipLevel = '{role?.vipLevel}', gameRoleLevel = '{role?.gameRoleLevel}'";

        void SetUser(UserInfo? user)
        {
            currentUser = user;
            if (currentSignInCallback == null) cachedUser = user;
        }

        void Answer(SignInResultCode code, string text, string message, string? subject)
        {
            Action<SignInResultCode, string>? callback = currentSignInCallback;
            currentSignInCallback = null;
            try
            {
                callback?.Invoke(code, text);
            }
            finally
            {
                ULogFile.Shared.instance.GLog(DistChannelSDKAPI.QuickAPI.LogName, message, subject, callback != null);
            }
        }

        static void Log(string text) => ULogFile.Shared.instance.GLog(DistChannelSDKAPI.QuickAPI.LogName, text);
    }

    // The player is asked before the game ends, by the channel or else by the game.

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
