/*
 * Receives the channel's callbacks and turns them into the provider's status, the known user and
 * the answer to a waiting sign-in. _SignIn stores one callback, then either queues onLoginSuccess
 * for a user it already knows or opens the channel's login. onLoginSuccess and onLoginFailed take
 * that callback out again through Answer. A change of account or a logout during play also sends
 * the player back to the login state.
 */
using System;
using Morvek.Base;
using Morvek.Core;
using Morvek.SDK;
using Network.Messages.PlumeGame;
using PlumeGame;
using PlumeGame.Login;
using quicksdk;
using Config = Morvek.Base.ApplicationStreamingAssetsLoader.Config;
using SignInResultCode = Morvek.Services.Authentication.Providers.SignInResultCode;

namespace Morvek.Services.Authentication;

partial class QuickProvider
{
    /// <summary>Hears the channel, and knows who is signed in.</summary>
    [Engine.InstalledOnly]
    public sealed class Listener : QuickSDKListener
    {
        /// <summary>The user of the last sign-in.</summary>
        internal UserInfo? currentUser;
        /// <summary>Who signed in on the channel's own screens, while the game had not asked for it.</summary>
        internal UserInfo? cachedUser;
        /// <summary>
        /// Null means that no sign-in is waiting; _SignIn and SetUser both go by this.
        /// </summary>
        Action<SignInResultCode, string>? _currentSignInCallback;

        static bool IsPlaying => IGameSceneManagerAPI.Static.curStateId is GameStateId.Lobby or GameStateId.World;

        public override void onInitSuccess()
        {
            Providers.Quick.Status = ProviderStatus.Initialized;
            Log("onInitSuccess");
        }

        public override void onInitFailed(ErrorMsg? message)
        {
            // In this state AgreeToQuit lets the game end without a question, and the next Init
            // may start the channel again.
            Providers.Quick.Status = ProviderStatus.Error;
            Log($"onInitFailed -> '{message?.errMsg}'");
        }

        /// <summary>False when the last one has not been answered yet: then this callback never is.</summary>
        internal bool _SignIn(Action<SignInResultCode, string>? callback)
        {
            if (_currentSignInCallback != null)
            {
                Log("SignIn is not finish yet, ignore.");
                return false;
            }
            _currentSignInCallback = callback;
            if (IsUsable(currentUser))
            {
                Log("_SignIn: currentUser");
                // The field is read when the queued action runs, not now, so a logout in between
                // arrives as null and is answered with Fail.
                DeferredActionQueue.PostAction(() => onLoginSuccess(currentUser));
            }
            else if (!string.IsNullOrEmpty(cachedUser?.uid) && cachedUser.uid == SDK.userId())
            {
                // ResetCredentials clears only currentUser, so a player who signed in on the
                // channel's screens is still found here and need not log in twice.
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
            // This has to come before Answer, which empties the callback field that SetUser looks
            // at. The callback can also ask for the user's id and token at once, and finds them in
            // currentUser.
            SetUser(user);
            // The player has signed out again since this call was queued.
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
            // The new user is stored before the return to the login state, so the next sign-in can
            // use it without opening the channel's login.
            SetUser(user);
            Log($"onSwitchAccountSuccess -> userInfo = {ToString(user)}, withCallback = {_currentSignInCallback != null}");
            if (IsPlaying) NetReconnectorAPI.TryReturnToLoginState("QuickSDK.onSwitchAccountSuccess", LogoutMode.None);
        }

        public override void onLogoutSuccess()
        {
            // With both gone, the next sign-in has to go through the channel's login.
            currentUser = cachedUser = null;
            Log("onLogoutSuccess");
            if (!IsPlaying) return;
            string? tag = null;
            // A tag that cannot be read counts like any other tag: only "quick-nv" gives
            // LogoutMode.None.
            bool staysSignedIn = Config.TryReadValue(Config.builtin, "product_settings.product_tag", ref tag, pathSplitters: "./") && tag == "quick-nv";
            NetReconnectorAPI.TryReturnToLoginState("QuickSDK.onLogoutSuccess", staysSignedIn ? LogoutMode.None : LogoutMode.WithLogout);
        }

        public override void onSucceed(string? infos) => Log($"onSucceed -> '{infos}'");
        public override void onFailed(string? message) => Log($"onFailed -> '{message}'");

        public override void onExitSuccess()
        {
            Log("onExitSuccess");
            // AgreeToQuit refused the quit when it called the channel's exit, or left that call to
            // the game's window. The player's consent arrives here, and ConfirmExit begins the
            // quit again, this time agreed.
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
            $"quicksdk.UserInfo: uid = '{user?.uid}', userName = '{user?.userName}', " +
            $"token = '{new string('*', user?.token?.Length ?? 0)}', errMsg = '{user?.errMsg}'";

        public static string ToString(GameRoleInfo? role) =>
            $"quicksdk.GameRoleInfo: serverID = '{role?.serverID}', serverName = '{role?.serverName}', gameRoleID = '{role?.gameRoleID}', " +
            $"gameRoleName = '{role?.gameRoleName}', vipLevel = '{role?.vipLevel}', gameRoleLevel = '{role?.gameRoleLevel}'";

        void SetUser(UserInfo? user)
        {
            currentUser = user;
            // Without a waiting sign-in the user came unasked and is cached as well. While one is
            // waiting, cachedUser stays as it was.
            if (_currentSignInCallback == null) cachedUser = user;
        }

        void Answer(SignInResultCode code, string text, string message, string? subject)
        {
            Action<SignInResultCode, string>? callback = _currentSignInCallback;
            // Emptied before the callback runs, so the callback may begin a new sign-in at once.
            // Emptied afterwards, it would wipe out the new one's callback.
            _currentSignInCallback = null;
            try
            {
                callback?.Invoke(code, text);
            }
            finally
            {
                // The log line is written even when the callback throws, and the exception still
                // goes on to the caller.
                ULogFile.Shared.instance.GLog(DistChannelSDKAPI.QuickAPI.LogName, message, subject, callback != null);
            }
        }

        static void Log(string text) => ULogFile.Shared.instance.GLog(DistChannelSDKAPI.QuickAPI.LogName, text);
    }
}
