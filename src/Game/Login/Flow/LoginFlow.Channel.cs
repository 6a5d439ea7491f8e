/*
 * Runs a login as a coroutine whose yielded floats are waits, and holds its first half, where the
 * channel names the account. LogIn makes a Run with Begin, goes through SignIn and EnterGame, and
 * repeats both if EnterGame sets curAction back to Start. SignIn begins a step only when
 * context.curAction names it, and the step moves curAction on. The channel answers through
 * callbacks into an Answer or the context, which the coroutine polls. Begin must come first, since
 * it sets the m_curTaskId that marks late answers.
 */
using System;
using System.Collections.Generic;
using System.Globalization;
using Engine;
using Launcher;
using Morvek.Base;
using Morvek.Core;
using Morvek.Services.Authentication;
using Plugins.AOT.ProjectAPIBridge.DBConfig;
using ServerStatus = Launcher.ServerListDataHelperAPI.ServerStatus;
using RuntimePrefs = Morvek.Base.EngineAPIWrapperBase.RuntimePrefsAPI;

namespace PlumeGame.Login;

/// <summary>The first half of a login: the channel tells who the player is.</summary>
public sealed partial class LoginFlow
{
    /// <summary>
    /// The first key holds a wish for one login and is removed when read; the second is filled with
    /// the mode, so each mode has its own status.
    /// </summary>
    const string Key_AutoConnect = "__LOGIN_FLOW_AUTO_CONNECT_TO_GS", Key_InitStatus = "__LOGIN_FLOW_CHANNELSDK_{0}_INIT_STATUS_KEY";
    /// <summary>
    /// InitChannel skips the start for a status of Started or higher. TimedOut, at -2, falls below
    /// that, so a later login starts the channel again.
    /// </summary>
    const int InitStatus_Started = 1, InitStatus_Ready = 2, InitStatus_TimedOut = -2;

    /// <summary>
    /// The start of the channel is cut off by whichever limit comes first: 600 frames last ten
    /// seconds at 60 a second, but five at 120.
    /// </summary>
    const int LongestInitFrames = 600, LongestInitSec = 10, LongestAnswerSec = 20, LongestSignInSec = 120;
    const float PauseBetweenRequests = 0.02f;

    /// <summary>What one login knows beside its context.</summary>
    sealed class Run
    {
        internal required ID32 Id;
        internal required LoginMode Mode;
        /// <summary>Goes to the game server without waiting for the player.</summary>
        internal bool ConnectsByItself;
        /// <summary>
        /// IsFast becomes true in Begin alone, for a first login. It falls back to false when the
        /// last login cannot be reused or the game server turns it down.
        /// </summary>
        internal bool IsFirst, IsFast;
        /// <summary>
        /// TakeLastLogin may fill this and FastSign and still reject them, so they count only while
        /// IsFast is true.
        /// </summary>
        internal FastLoginInfo? FastInfo;
        internal string FastSign = "";
        /// <summary>Was signed in to the channel before this login began.</summary>
        internal bool WasSignedIn;
        /// <summary>What is left to load after the start of the game.</summary>
        internal List<(string, Func<bool>)>? Loading;
    }

    /// <summary>A yes or no that comes some time.</summary>
    sealed class Answer
    {
        /// <summary>
        /// Null until the callback comes, which keeps a missing answer apart from a no.
        /// </summary>
        internal bool? Value;

        internal bool HasCome => Value != null;
        internal void Set(bool value) => Value = value;
    }

    IEnumerable<float> LogIn(LoginContext context)
    {
        Run run = Begin(context);
        bool isAgain;
        // A second round follows a fast login that was turned down. EnterGame has cleared
        // run.IsFast by then, so StartChannel cannot take the same shortcut again.
        do
        {
            isAgain = false;
            foreach (float wait in SignIn(context, run)) yield return wait;
            if (context.failed) yield break;
            foreach (float wait in EnterGame(context, run)) yield return wait;
            // The server did not take what was left of the last login: now the channel is asked.
            isAgain = !context.failed && context.curAction == LoginActionId.Start;
        }
        while (isAgain);
        ULogFile.Shared.instance.Log("Coroutine LoginProccessing done.");
    }

    Run Begin(LoginContext context)
    {
        Utils.PCall(GameMainAPI.ClearCacheData);
        ClearMessageHandlers();
        // From here on TakeUser ignores accounts that the channel still delivers for an earlier
        // login.
        m_curTaskId = s_loginTaskIDGen.GenerateUUID();
        var run = new Run { Id = m_curTaskId, Mode = context.mode, IsFirst = s_isFirstTimeLogin };
        s_isFirstTimeLogin = false;
        // Later logins keep the defaults: no fast login, no connecting by itself, and a null
        // loading list.
        if (!run.IsFirst) return run;
        WebGameProgressor.Post(GAPoints.Event.LoginFlow_Start);
        run.IsFast = ChannelModes.CanUseFastLogin(run.Mode);
        if (DBAutoLoadList.enabled) LevelLoadingStateBase.GetRemainingDBLoadingTasks(null, run.Loading = []);
        if (RuntimePrefs.TryGetValue(Key_AutoConnect, out bool connectsByItself))
        {
            run.ConnectsByItself = connectsByItself;
            RuntimePrefs.Remove(Key_AutoConnect);
        }
        return run;
    }

    /// <summary>
    /// Separate ifs let one pass go through several steps: Start leads to InitSDK, then LoginSDK,
    /// then ConnectToGS. A login that enters at LoginSDK skips the first two.
    /// </summary>
    IEnumerable<float> SignIn(LoginContext context, Run run)
    {
        if (context.curAction == LoginActionId.Start)
        {
            foreach (float wait in StartChannel(context, run)) yield return wait;
        }
        if (context.curAction == LoginActionId.InitSDK)
        {
            foreach (float wait in LogOutIfAsked(context, run)) yield return wait;
        }
        if (context.curAction == LoginActionId.LoginSDK && !context.failed)
        {
            foreach (float wait in SignInToChannel(context, run)) yield return wait;
        }
    }

    IEnumerable<float> StartChannel(LoginContext context, Run run)
    {
        if (!ChannelSignIn.IsReady(run.Mode))
        {
            foreach (float wait in InitChannel(run.Mode)) yield return wait;
        }
        // The assignment keeps IsFast only if the last login could be taken. Then curAction
        // already stands at ConnectToGS, and SignIn passes over its other steps.
        if (run.IsFast && (run.IsFast = TakeLastLogin(context, run))) yield break;
        ShowWaitingUI(1300);
        // When a logout is asked for, WasSignedIn stays false; EndSession puts the question to the
        // channel itself.
        if (args.logout == LogoutMode.None)
        {
            var answer = new Answer();
            ChannelSignIn.IsLoggedIn(answer.Set, run.Mode);
            // A channel that does not answer has nobody signed in.
            foreach (float wait in WaitFor(() => answer.HasCome, LongestAnswerSec, 1320)) yield return wait;
            run.WasSignedIn = answer.Value == true;
            if (run.WasSignedIn)
            {
                ULogFile.Shared.instance.Log("SDK is already logined.");
                ShowDebugTips("账号系统已登录");
            }
        }
        HideWaitingUI(1330);
        context.curAction = LoginActionId.InitSDK;
    }

    /// <summary>Once in a run of the game. A channel that does not get ready is left to its sign-in.</summary>
    IEnumerable<float> InitChannel(LoginMode mode)
    {
        WebGameProgressor.Post(GAPoints.Event.LoginFlow_InitChannelSDK);
        ShowDebugTips("初始化渠道SDK...");
        string key = string.Format(CultureInfo.InvariantCulture, Key_InitStatus, mode);
        if (RuntimePrefs.TryGetValue(key, out int status) && status >= InitStatus_Started) yield break;
        RuntimePrefs.Set(key, InitStatus_Started);
        ChannelSignIn.Init();
        int firstFrame = Time.frameCount;
        // Decided need not mean ready: it only ends the wait. A channel that has decided but is
        // not ready is stored as TimedOut too.
        Func<bool> isOver = () => ChannelSignIn.IsDecided(mode) || Time.frameCount - firstFrame > LongestInitFrames;
        foreach (float wait in WaitFor(isOver, LongestInitSec, 1275)) yield return wait;
        RuntimePrefs.Set(key, ChannelSignIn.IsReady(mode) ? InitStatus_Ready : InitStatus_TimedOut);
    }

    /// <summary>The same player on the same server needs no channel. Who chooses another way in is another player.</summary>
    static bool TakeLastLogin(LoginContext context, Run run)
    {
        // Any failed test sends the login to the channel. A null server fails the third one as
        // well, since the pattern does not match null.
        if (!LastLogin.TryGetRequest(out run.FastInfo, out run.FastSign)) return false;
        if ((GameServerAccountType)run.FastInfo!.accountType != ChannelModes.AccountTypeOf(run.Mode)) return false;
        if (GameServerChoice.Get(context, out string ip, out int port) is not { enable: true, status: ServerStatus.Normal }) return false;
        if (!ServerListDataHelper.IP2Address(ip, port).Equals(run.FastInfo!.gameServerAddress, StringComparison.OrdinalIgnoreCase)) return false;
        context.loginAccountInfo.Reset();
        // The stored uid takes the place of an account named by the channel; the fast request
        // brings the stored sign instead of a token.
        context.loginAccountInfo.account = run.FastInfo.uid;
        context.curAction = LoginActionId.ConnectToGS;
        return true;
    }

    /// <summary>
    /// A signed-in player with no logout asked for keeps the session and the saved data. Otherwise
    /// the saved data is deleted and the channel logged out, after a Stop if a logout was asked
    /// for.
    /// </summary>
    IEnumerable<float> LogOutIfAsked(LoginContext context, Run run)
    {
        bool isAsked = args.logout != LogoutMode.None;
        if (isAsked && ChannelSignIn.IsReady(run.Mode))
        {
            // In the order of SessionEnd: no answer to the first question gives error -81, no end
            // gives -82. The logout below uses -91 and -92.
            foreach (float wait in EndSession(run, ChannelSignIn.Stop, "sdk.Stop", new(1349, -81, 1352, 1361, -82, 1364))) yield return wait;
            if (context.failed) yield break;
        }
        if (run.WasSignedIn && !isAsked)
        {
            context.curAction = LoginActionId.LoginSDK;
            yield break;
        }
        DeleteLoginAccountInfo();
        DeleteLastLoginRequestInfo();
        if (ChannelSignIn.IsReady(run.Mode))
        {
            Action<Action<bool>> logOut = done => ChannelSignIn.LogOut(isDone =>
            {
                ShowDebugTips("退登录成功！");
                done(isDone);
            }, run.Mode);
            foreach (float wait in EndSession(run, logOut, "sdk.Logout", new(1390, -91, 1394, 1403, -92, 1407))) yield return wait;
            if (context.failed) yield break;
        }
        if (args.logout == LogoutMode.OnlyLogout)
        {
            // Cleared so that these args do not ask for a logout again. Idle matches no further
            // step, so EnterGame returns after one wait.
            args.logout = LogoutMode.None;
            context.curAction = LoginActionId.Idle;
            LoginScreen.ShowStartButtonAndModes();
        }
        else context.curAction = LoginActionId.LoginSDK;
    }

    /// <summary>Checkpoints and error codes of the two answers: whether somebody is signed in, and that it is done.</summary>
    readonly record struct SessionEnd(int AskLine, int NoAnswer, int NoAnswerLine, int EndLine, int NoEnd, int NoEndLine);

    /// <summary>
    /// Calls end only if the channel says that somebody is signed in. Each answer has its own 20
    /// seconds, and a false from end is logged but does not fail the login.
    /// </summary>
    IEnumerable<float> EndSession(Run run, Action<Action<bool>> end, string name, SessionEnd at)
    {
        ShowWaitingUI(at.AskLine);
        Answer isSignedIn = new(), isDone = new();
        ChannelSignIn.IsLoggedIn(isSignedIn.Set, run.Mode);
        foreach (float wait in WaitFor(() => isSignedIn.HasCome, LongestAnswerSec, at.AskLine, run.Loading)) yield return wait;
        if (!isSignedIn.HasCome)
        {
            yield return RaiseError(at.NoAnswer, "", at.NoAnswerLine);
            yield break;
        }
        if (isSignedIn.Value == true)
        {
            ULogFile.Shared.instance.Log(name);
            end(isDone.Set);
            foreach (float wait in WaitFor(() => isDone.HasCome, LongestAnswerSec, at.EndLine, run.Loading)) yield return wait;
            if (!isDone.HasCome)
            {
                yield return RaiseError(at.NoEnd, "", at.NoEndLine);
                yield break;
            }
            ULogFile.Shared.instance.Log("{0} done: {1}", name, isDone.Value!.Value);
        }
        HideWaitingUI(at.EndLine);
    }

    IEnumerable<float> SignInToChannel(LoginContext context, Run run)
    {
        WebGameProgressor.Post(GAPoints.Event.LoginFlow_LoginSDK);
        if (run.Mode == LoginMode.Guest)
        {
            // The game server gives guests their accounts.
            context.curAction = LoginActionId.ConnectToGS;
            yield break;
        }
        foreach (float wait in AskForUser(context, run)) yield return wait;
        if (context.failed) yield break;
        string user = context.loginAccountInfo.account!;
        WebGameProgressor.Post(GAPoints.Event.LoginFlow_ChannelSDK_Login_OK);
        ShowDebugTips($"渠道登录成功，账号：'{user}'");
        SaveLoginAccountToPrefs(user, save: true);
        if (run.ConnectsByItself || run.Mode == LoginMode.Default || AuthenticationHelperAPI.HasAnySocialAuthSupported())
        {
            context.curAction = LoginActionId.ConnectToGS;
            yield break;
        }
        ShowDebugTips("等待用户登录游戏服务器...");
        foreach (float wait in ConfirmSignIn(context, run)) yield return wait;
    }

    /// <summary>Until the channel has named an account, or the player has typed one.</summary>
    IEnumerable<float> AskForUser(LoginContext context, Run run)
    {
        // The loop below runs while the account is empty, so one left from an earlier login would
        // pass for the new one.
        context.loginAccountInfo.Reset();
        ShowWaitingUI(1650);
        yield return Wait(0, 1659, run.Loading);
        int? result = null;
        WebGameProgressor.Post(GAPoints.Event.LoginFlow_ChannelSDK_Login);
        // Only a negative code ends the loop. Success takes more than a code: an account has to
        // come through RequestUser.
        ChannelSignIn.LogIn((code, _) =>
        {
            result = code;
            WebGameProgressor.Post(GAPoints.Event.LoginFlow_ChannelSDK_Login_Return);
        }, run.Mode);
        ShowDebugTips("等待账号登录...");
        int deadline = Now + LongestSignInSec;
        // Asked again and again while the player types or chooses.
        Action<string, string, string> takeUser = (account, token, authCode) => TakeUser(context, run, account, token, authCode);
        for (int count = 0; string.IsNullOrEmpty(context.loginAccountInfo.account); count++)
        {
            ChannelSignIn.RequestUser(takeUser, run.Mode, count);
            // Until a code has come, result is null and the comparison false, so the deadline
            // alone counts. If both hold, the channel's failure is reported.
            if (result < 0 || Now > deadline)
            {
                WebGameProgressor.Post(GAPoints.Event.LoginFlow_ChannelSDK_Login_Fail);
                yield return result < 0 ? RaiseError(-70, "登录失败", 1700) : RaiseError(-71, "登录失败-超时", 1704);
                yield break;
            }
            yield return Wait(PauseBetweenRequests, 1706, run.Loading);
            // Only a Default login that connects by itself and still has no account gets the
            // made-up name. It contains the day, so logins on one day share it.
            if (!run.ConnectsByItself || run.Mode != LoginMode.Default || !string.IsNullOrEmpty(context.loginAccountInfo.account)) continue;
            LoginScreen.ShowAccountField(false);
            context.loginAccountInfo.account = $"fake_userName_{DateTime.Now.ToString("yyyy-MM-dd", CultureInfo.InvariantCulture)}";
        }
    }

    /// <summary>
    /// May be called long after the request, hence the check of the id. An empty account is ignored
    /// and the loop asks again. Replacing the whole info keeps an old token from staying beside a
    /// new account.
    /// </summary>
    void TakeUser(LoginContext context, Run run, string account, string token, string authCode)
    {
        if (m_curTaskId != run.Id || string.IsNullOrEmpty(account)) return;
        context.loginAccountInfo = new() { account = account, token = token, authCode = authCode };
        WebGameProgressor.Post(GAPoints.Event.LoginFlow_ChannelSDK_Login_AccessToken);
    }

    /// <summary>
    /// A no from the channel ends in error -100 and silence in -101; a yes moves curAction to
    /// ConnectToGS.
    /// </summary>
    IEnumerable<float> ConfirmSignIn(LoginContext context, Run run)
    {
        if (!ChannelSignIn.IsReady(run.Mode)) yield break;
        var isSignedIn = new Answer();
        ChannelSignIn.IsLoggedIn(isSignedIn.Set, run.Mode);
        foreach (float wait in WaitFor(() => isSignedIn.HasCome, LongestAnswerSec, 1735, run.Loading)) yield return wait;
        if (isSignedIn.Value != true)
        {
            yield return isSignedIn.HasCome ? RaiseError(-100, "", 1766) : RaiseError(-101, "", 1737);
            yield break;
        }
        if (context.curAction < LoginActionId.Idle) context.curAction = LoginActionId.LoginSDKFinished;
        context.curAction = LoginActionId.ConnectToGS;
        yield return Wait(0, 1753);
    }
}
