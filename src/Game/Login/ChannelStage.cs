/*
 * Runs the channel's half of a login as a chain of iterators whose yielded waits are passed up to
 * whoever drives the login. Context.curAction is the state: Start prepares the channel, InitSDK
 * ends an old session, LoginSDK signs the player in, and ConnectToGS hands over to the game
 * server. A remembered login or a guest takes a shorter path. ChannelSignIn answers through
 * callbacks, which store their result while the iterator waits for it with a time limit. After a
 * step that can fail, Context.failed must be checked before going on.
 */
using System;
using System.Collections.Generic;
using System.Globalization;
using Engine;
using Launcher;
using Morvek.Base;
using Morvek.Core;
using Morvek.Services.Authentication;
using quicksdk;
using static PlumeGame.Login.LoginFlowBase;
using At = PlumeGame.Login.LoginCheckpoints;
using ServerStatus = Launcher.ServerListDataHelperAPI.ServerStatus;
using RuntimePrefs = Morvek.Base.EngineAPIWrapperBase.RuntimePrefsAPI;

namespace PlumeGame.Login;

/// <summary>The first half of a login: the channel tells who the player is.</summary>
sealed class ChannelStage(LoginRun run)
{
    /// <summary>
    /// The login mode fills {0}, so each mode keeps its own status.
    /// </summary>
    const string Key_InitStatus = "__LOGIN_FLOW_CHANNELSDK_{0}_INIT_STATUS_KEY";
    /// <summary>
    /// The sign matters: InitChannel takes a status of 1 or more as already begun, while -2 lets
    /// the next login start the channel again.
    /// </summary>
    const int InitStatus_Started = 1, InitStatus_Ready = 2, InitStatus_TimedOut = -2;

    /// <summary>
    /// Starting a channel ends at whichever limit comes first, the frames or the seconds.
    /// </summary>
    const int LongestInitFrames = 600, LongestInitSec = 10, LongestAnswerSec = 20, LongestSignInSec = 120;
    const float PauseBetweenRequests = 0.02f;

    /// <summary>
    /// Both ends run through EndSession and differ only in their checkpoints and errors, so a
    /// failure still tells which of the two it was.
    /// </summary>
    static readonly SessionEnd s_stop = new(At.AskBeforeStop, LoginError.NoAnswerBeforeStop, At.StopChannel, LoginError.StopUnanswered);
    static readonly SessionEnd s_logOut = new(At.AskBeforeLogOut, LoginError.NoAnswerBeforeLogOut, At.LogOut, LoginError.LogOutUnanswered);

    /// <summary>
    /// Limits the remembered login to one try, so that a return to Start goes to the channel
    /// instead.
    /// </summary>
    bool _hasTriedLastLogin;
    /// <summary>The player was signed in to the channel before this login began.</summary>
    bool _wasSignedIn;

    LoginContext Context => run.Context;
    LoginMode Mode => run.Mode;
    LoginArgs Args => run.Flow.args;

    /// <summary>The two steps of an end, each with the error for want of an answer: whether somebody is signed in, and that it is done.</summary>
    readonly record struct SessionEnd(int Ask, LoginError NoAnswer, int End, LoginError NoEnd);

    /// <summary>A yes or no that comes some time.</summary>
    sealed class Answer
    {
        /// <summary>
        /// Null until the callback has come, which keeps silence apart from a plain no.
        /// </summary>
        internal bool? Value;

        internal bool HasCome => Value != null;
        internal void Set(bool value) => Value = value;
    }

    /// <summary>Ends with the next action of the login, which is to connect when the player is known.</summary>
    internal IEnumerable<float> SignIn()
    {
        // The action is read afresh before each step. One pass can thus run all three, and a login
        // that begins at a later action skips those before it.
        if (Context.curAction == LoginActionId.Start)
        {
            foreach (float wait in StartChannel()) yield return wait;
        }
        if (Context.curAction == LoginActionId.InitSDK)
        {
            foreach (float wait in LogOutIfAsked()) yield return wait;
        }
        // The step before may have ended in failure, or in Idle after a mere logout; neither may
        // open a sign-in.
        if (Context.curAction == LoginActionId.LoginSDK && !Context.failed)
        {
            foreach (float wait in SignInToChannel()) yield return wait;
        }
    }

    IEnumerable<float> StartChannel()
    {
        if (!ChannelSignIn.IsReady(Mode))
        {
            foreach (float wait in InitChannel()) yield return wait;
        }
        if (!_hasTriedLastLogin && run.IsFirst && ChannelModes.CanUseFastLogin(Mode))
        {
            _hasTriedLastLogin = true;
            // The action is now ConnectToGS, so SignIn skips both the logout and the sign-in.
            if (TakeLastLogin()) yield break;
        }
        run.Flow.ShowWaitingUI(At.StartChannel);
        // When a logout is asked for, EndSession puts this question itself, and _wasSignedIn is
        // not needed.
        if (Args.logout == LogoutMode.None)
        {
            var answer = new Answer();
            ChannelSignIn.IsLoggedIn(answer.Set, Mode);
            // A channel that does not answer has nobody signed in.
            foreach (float wait in run.WaitFor(() => answer.HasCome, LongestAnswerSec, At.AskWhetherSignedIn, loads: false)) yield return wait;
            // Null == true is false, so a timeout counts as not signed in.
            _wasSignedIn = answer.Value == true;
            if (_wasSignedIn)
            {
                ULogFile.Shared.instance.Log("SDK is already logined.");
                ShowDebugTips("账号系统已登录");
            }
        }
        run.Flow.HideWaitingUI(At.ChannelStarted);
        Context.curAction = LoginActionId.InitSDK;
    }

    /// <summary>Once in a run of the game, and again after a failure. A channel that does not get ready is left to its sign-in.</summary>
    IEnumerable<float> InitChannel()
    {
        WebGameProgressor.Post(GAPoints.Event.LoginFlow_InitChannelSDK);
        ShowDebugTips("初始化渠道SDK...");
        string key = string.Format(CultureInfo.InvariantCulture, Key_InitStatus, Mode);
        // Started and Ready both skip a second Init, unless the provider reports an error. With
        // -2, or with nothing stored, the channel is started.
        if (RuntimePrefs.TryGetValue(key, out int status) && status >= InitStatus_Started && !ChannelSignIn.HasFailed(Mode)) yield break;
        RuntimePrefs.Set(key, InitStatus_Started);
        ChannelSignIn.Init();
        int firstFrame = Time.frameCount;
        // A channel that has failed is decided too, so the wait does not run on to its limit.
        Func<bool> isOver = () => ChannelSignIn.IsDecided(Mode) || Time.frameCount - firstFrame > LongestInitFrames;
        foreach (float wait in run.WaitFor(isOver, LongestInitSec, At.InitChannel, loads: false)) yield return wait;
        // Only readiness is tested, so a failure is stored as InitStatus_TimedOut as well and
        // leads to a new attempt.
        RuntimePrefs.Set(key, ChannelSignIn.IsReady(Mode) ? InitStatus_Ready : InitStatus_TimedOut);
    }

    /// <summary>The same player on the same server needs no channel. Who chooses another way in is another player.</summary>
    bool TakeLastLogin()
    {
        // Nothing in the context changes until all four checks have passed, so a refusal leaves
        // the login free to go on with the channel.
        if (!LastLogin.TryGetRequest(out FastLoginInfo? last, out string sign)) return false;
        // Comparing account types turns down a login that was remembered under another way in.
        if ((GameServerAccountType)last!.accountType != ChannelModes.AccountTypeOf(Mode)) return false;
        // The pattern also fails on null, so a missing, disabled or not normal server ends the
        // short cut.
        if (GameServerChoice.Get(Context, out string ip, out int port) is not { enable: true, status: ServerStatus.Normal }) return false;
        if (!ServerListDataHelper.IP2Address(ip, port).Equals(last.gameServerAddress, StringComparison.OrdinalIgnoreCase)) return false;
        Context.loginAccountInfo.Reset();
        Context.loginAccountInfo.account = last.uid;
        (run.FastInfo, run.FastSign) = (last, sign);
        Context.curAction = LoginActionId.ConnectToGS;
        return true;
    }

    IEnumerable<float> LogOutIfAsked()
    {
        bool isAsked = Args.logout != LogoutMode.None;
        // An asked logout goes through two ends, first Stop and then LogOut, and a failure in the
        // first prevents the second.
        if (isAsked && ChannelSignIn.IsReady(Mode))
        {
            foreach (float wait in EndSession(ChannelSignIn.Stop, "sdk.Stop", s_stop)) yield return wait;
            if (Context.failed) yield break;
        }
        // A player who is still signed in and wants no logout keeps the stored login; the
        // deletions below are not reached.
        if (_wasSignedIn && !isAsked)
        {
            Context.curAction = LoginActionId.LoginSDK;
            yield break;
        }
        // The stored data goes before the channel is asked, so it is gone even if the channel's
        // logout fails.
        DeleteLoginAccountInfo();
        DeleteLastLoginRequestInfo();
        if (ChannelSignIn.IsReady(Mode))
        {
            // Binds the mode and adds the tip, so that LogOut has the one-callback shape that
            // EndSession takes.
            Action<Action<bool>> logOut = done => ChannelSignIn.LogOut(isDone =>
            {
                ShowDebugTips("退登录成功！");
                done(isDone);
            }, Mode);
            foreach (float wait in EndSession(logOut, "sdk.Logout", s_logOut)) yield return wait;
            if (Context.failed) yield break;
        }
        // Clearing the request keeps the next start from being a mere logout again. Idle makes
        // SignIn skip its last step, and the player goes on from the start button.
        if (Args.logout == LogoutMode.OnlyLogout)
        {
            Args.logout = LogoutMode.None;
            Context.curAction = LoginActionId.Idle;
            LoginScreen.ShowStartButtonAndModes();
        }
        else Context.curAction = LoginActionId.LoginSDK;
    }

    /// <summary>
    /// Asks first whether somebody is signed in and calls end only then. With nobody signed in
    /// there is nothing to end, and that counts as success.
    /// </summary>
    IEnumerable<float> EndSession(Action<Action<bool>> end, string name, SessionEnd steps)
    {
        run.Flow.ShowWaitingUI(steps.Ask);
        Answer isSignedIn = new(), isDone = new();
        ChannelSignIn.IsLoggedIn(isSignedIn.Set, Mode);
        foreach (float wait in run.WaitFor(() => isSignedIn.HasCome, LongestAnswerSec, steps.Ask)) yield return wait;
        if (!isSignedIn.HasCome)
        {
            yield return run.Fail(steps.NoAnswer);
            yield break;
        }
        if (isSignedIn.Value == true)
        {
            ULogFile.Shared.instance.Log(name);
            end(isDone.Set);
            foreach (float wait in run.WaitFor(() => isDone.HasCome, LongestAnswerSec, steps.End)) yield return wait;
            if (!isDone.HasCome)
            {
                yield return run.Fail(steps.NoEnd);
                yield break;
            }
            // Only a missing answer fails the login; a false one is logged and the flow goes on.
            ULogFile.Shared.instance.Log("{0} done: {1}", name, isDone.Value!.Value);
        }
        run.Flow.HideWaitingUI(steps.End);
    }

    IEnumerable<float> SignInToChannel()
    {
        WebGameProgressor.Post(GAPoints.Event.LoginFlow_LoginSDK);
        if (Mode == LoginMode.Guest)
        {
            // The game server gives guests their accounts.
            Context.curAction = LoginActionId.ConnectToGS;
            yield break;
        }
        foreach (float wait in AskForUser()) yield return wait;
        if (Context.failed) yield break;
        // Not null here: AskForUser ends either in failure, which has just been handled, or with
        // an account that is not empty.
        string user = Context.loginAccountInfo.account!;
        WebGameProgressor.Post(GAPoints.Event.LoginFlow_ChannelSDK_Login_OK);
        ShowDebugTips($"渠道登录成功，账号：'{user}'");
        SaveLoginAccountToPrefs(user, save: true);
        // In these three cases the login goes straight to the game server; otherwise ConfirmSignIn
        // asks the channel once more.
        if (run.ConnectsByItself || Mode == LoginMode.Default || AuthenticationHelperAPI.HasAnySocialAuthSupported())
        {
            Context.curAction = LoginActionId.ConnectToGS;
            yield break;
        }
        ShowDebugTips("等待用户登录游戏服务器...");
        foreach (float wait in ConfirmSignIn()) yield return wait;
    }

    /// <summary>Until the channel has named an account, or the player has typed one.</summary>
    IEnumerable<float> AskForUser()
    {
        // Clears the account of an earlier attempt, which would otherwise end the loop below
        // before the player was asked.
        Context.loginAccountInfo.Reset();
        run.Flow.ShowWaitingUI(At.ShowSignIn);
        yield return run.Wait(0, At.SignIn);
        // Null means that the channel has not answered yet. Null < 0 is false, so only a real
        // failure code ends the loop.
        int? result = null;
        string reason = "";
        WebGameProgressor.Post(GAPoints.Event.LoginFlow_ChannelSDK_Login);
        ChannelSignIn.LogIn((code, text) =>
        {
            // With a good code the text is the token, which no log may hold.
            (result, reason) = (code, code < 0 ? text : "");
            WebGameProgressor.Post(GAPoints.Event.LoginFlow_ChannelSDK_Login_Return);
        }, Mode);
        ShowDebugTips("等待账号登录...");
        int deadline = LoginRun.Now + LongestSignInSec;
        // Asked again and again while the player types or chooses.
        Action<string, string, string> takeUser = TakeUser;
        // The account ends this loop, not the sign-in's code: a code of 0 or more only means that
        // asking may go on. The count lets RequestUser show the account field on the first round
        // alone.
        for (int count = 0; string.IsNullOrEmpty(Context.loginAccountInfo.account); count++)
        {
            ChannelSignIn.RequestUser(takeUser, Mode, count);
            // An account that arrived during the pause ends the loop before this check, even when
            // the deadline has passed.
            if (result < 0 || LoginRun.Now > deadline)
            {
                WebGameProgressor.Post(GAPoints.Event.LoginFlow_ChannelSDK_Login_Fail);
                yield return result < 0 ? FailSignIn(reason) : run.Fail(LoginError.SignInTimedOut);
                yield break;
            }
            yield return run.Wait(PauseBetweenRequests, At.AskForUser);
            // Only a login that connects by itself in Default mode goes on to the made-up name,
            // after one round without an account. The others ask again.
            if (!run.ConnectsByItself || Mode != LoginMode.Default || !string.IsNullOrEmpty(Context.loginAccountInfo.account)) continue;
            LoginScreen.ShowAccountField(false);
            Context.loginAccountInfo.account = $"fake_userName_{DateTime.Now.ToString("yyyy-MM-dd", CultureInfo.InvariantCulture)}";
        }
    }

    /// <param name="reason">As the channel gives it.</param>
    float FailSignIn(string reason)
    {
        // Giving up is the player's own choice, so it has its own error and shows no note.
        if (reason == QuickSDK.Cancelled) return run.Fail(LoginError.SignInGivenUp);
        LoginScreen.Ready?.ShowServerNote(Words.Choose("The sign-in did not work. Please try again in a moment.", "登录未成功，请稍后再试。"));
        Dataset extra = Dataset.FromPool(Dataset.Type.Default);
        extra.Set("reason", reason);
        return run.Fail(LoginError.SignInFailed, extra: extra);
    }

    void TakeUser(string account, string token, string authCode)
    {
        // An empty account means "not yet", and the loop asks again. An answer that comes after
        // the login is over must not touch the context.
        if (run.IsOver || string.IsNullOrEmpty(account)) return;
        // A new object replaces the old one, so account, token and code come from the same answer.
        Context.loginAccountInfo = new() { account = account, token = token, authCode = authCode };
        WebGameProgressor.Post(GAPoints.Event.LoginFlow_ChannelSDK_Login_AccessToken);
    }

    IEnumerable<float> ConfirmSignIn()
    {
        if (!ChannelSignIn.IsReady(Mode)) yield break;
        var isSignedIn = new Answer();
        ChannelSignIn.IsLoggedIn(isSignedIn.Set, Mode);
        foreach (float wait in run.WaitFor(() => isSignedIn.HasCome, LongestAnswerSec, At.ConfirmSignIn)) yield return wait;
        // A no and a missing answer both fail here, and HasCome picks the error that tells them
        // apart.
        if (isSignedIn.Value != true)
        {
            yield return run.Fail(isSignedIn.HasCome ? LoginError.SignInDenied : LoginError.SignInUnconfirmed);
            yield break;
        }
        if (Context.curAction < LoginActionId.Idle) Context.curAction = LoginActionId.LoginSDKFinished;
        Context.curAction = LoginActionId.ConnectToGS;
        yield return run.Wait(0, At.SignInConfirmed, loads: false);
    }
}
