using System;
using System.Collections.Generic;
using Engine;
using Game.UI;
using Launcher;
using Morvek.Base;
using Morvek.Core;
using Morvek.SDK;
using Morvek.SocialPlatforms;
using Network;
using Network.Messages.PlumeGame.Bridge;
using Plugins.AOT.ProjectAPIBridge.DBConfig;
using RuntimePrefs = Morvek.Base.EngineAPIWrapperBase.RuntimePrefsAPI;

namespace PlumeGame.Login;

/// <summary>
/// Carries one player from the first tap into the lobby: through the channel's sign-in (<see cref="ChannelStage"/>), then through that of the game
/// server (<see cref="GameServerStage"/>). A login is one routine, which goes on where the context says.
/// </summary>
public sealed class LoginFlow : LoginFlowBase
{
    const string Key_AutoConnect = "__LOGIN_FLOW_AUTO_CONNECT_TO_GS";
    /// <summary>Seconds of a frame that loading may take while a login waits.</summary>
    const float LoadingSlice = 0.1f;

    /// <summary>For the game: what the server calls an account, and what it is to the player.</summary>
    public static readonly Dictionary<GameServerAccountType, GameServerAccountType> GameServerAccountTypeRemappingTable = new()
    {
        [GameServerAccountType.Quick] = GameServerAccountType.Quick,
        [GameServerAccountType.QuickGame] = GameServerAccountType.Quick,
    };

    /// <summary>The present login, or the last one, which still tells how it ended.</summary>
    LoginRun? _run;
    /// <summary>Null while no login goes on.</summary>
    IEnumerator<float>? _routine;

    internal int errorCode => _run?.ErrorCode ?? 0;
    internal int checkpoint => _run?.Checkpoint ?? 0;

    public static void ExportAPIs()
    {
        API_CreateInstance = static () => new LoginFlow();
        API_DoApplicationNeedToUpdatePrompt = DoApplicationNeedToUpdatePrompt;
        API_IsExclusiveLoginMode = ChannelModes.IsExclusive;
        API_SwitchAuthSocialPlatformForLogin = ChannelModes.SwitchTo;
        SocialPlatformsHelperAPI.activeSocialPlatformExtension = static _ => false;
    }

    public static new void DoApplicationNeedToUpdatePrompt() => UpdatePrompt.Show();
    public static bool TryGetLastLoginAccountInfo(out GameServerAccountType accountType, out string platform, out string subType) =>
        LastLogin.TryGetAccount(out accountType, out platform, out subType);
    public static int GetSupportedSignInAuthTypeMask() => ChannelModes.SupportedMask();
    public static bool IsWeChatKind(LoginMode mode) => ChannelModes.IsWeChatKind(mode);
    public static bool IsWeChatKind(GameServerAccountType type) =>
        type is GameServerAccountType.WeChat or GameServerAccountType.WeChat_Ulvo or GameServerAccountType.WeChat_Velka or GameServerAccountType.Velka_WeChat;

    /// <param name="exclusive">A build with it offers no other way in, except perhaps guests.</param>
    public static bool IsWeChatKind(LoginMode mode, out bool exclusive, out bool supportGuest)
    {
        bool isWeChat = IsWeChatKind(mode);
        (exclusive, supportGuest) = isWeChat ? (DistChannelSDKAPI.WeChatAPI.ExclusiveLoginMode, DistChannelSDKAPI.WeChatAPI.SupportGuest) : (false, true);
        return isWeChat;
    }

    /// <summary>Whether a start can log in with what the last one has left, without asking the channel.</summary>
    public static bool CanUseFastLogin(LoginMode mode) => ChannelModes.CanUseFastLogin(mode);
    public static bool TryGetFastLoginInfo(out FastLoginInfo? fastLoginInfo, out string fastConnectSign) =>
        LastLogin.TryGetRequest(out fastLoginInfo, out fastConnectSign);

    /// <summary>What the game server calls the account of a login with this mode.</summary>
    /// <param name="accountOverwrite">Empty: no mode has an account of its own.</param>
    public static GameServerAccountType GetAccountTypeFromLoginMode(LoginMode mode, out string accountOverwrite)
    {
        accountOverwrite = "";
        return ChannelModes.AccountTypeOf(mode);
    }

    /// <summary>The same for the provider that is in use.</summary>
    public static GameServerAccountType GetAccountType() => ChannelModes.CurrentAccountType();

    /// <summary>Works on loading steps while a login waits. Gives what is left of the time.</summary>
    public static float ExecuteTaskFromStack(ref int processFrame, List<(string name, Func<bool> isDone)>? taskStack, float time, int skipFrameGap) =>
        LoginStateBase.ExecuteTaskFromStack(ref processFrame, taskStack, time, skipFrameGap, stepMode: false, breakTime: LoadingSlice);

    /// <summary>Null outside of the game's login.</summary>
    public static LoginStateBase? GetLoginState() => LoginStateBase.Get();
    /// <summary>False for an application that is too old to sign in.</summary>
    public static bool CheckLoginProcessUsable() => !ApplicationShouldBeUpdated;
    /// <summary>To which server a login connects; null when the list does not have it.</summary>
    public static ServerListDataHelper.Data.ServerInfo? GetSelectedServerInfo(LoginContext context, out string ip, out int port) =>
        GameServerChoice.Get(context, out ip, out port);

    public static void SetButtonStatus_Show_StartGame_Show_LoginMode() => LoginScreen.ShowStartButtonAndModes();
    public static void SetButtonStatus_Show_StartGame_Hide_LoginMode() => LoginScreen.ShowStartButton();
    public static void ShowInputField_Account(bool show) => LoginScreen.ShowAccountField(show);

    /// <summary>How many retries are left once the server has answered: the channel's code can be used up then.</summary>
    public static int ConnectToGS_RetryCount(LoginMode mode, int count) => ChannelModes.RetriesAfterKey(mode, count);
    /// <summary>For testers, why the game server refuses a player; empty for a code that nobody knows.</summary>
    public static string GetLoginFailedReason(int code) => GameServerAttempt.ReasonOf(code);

    /// <summary>Whether the game server refuses the account itself, which no other try will change.</summary>
    public static bool CheckLoginFailed_AccountError(G2U_LoginFailed message) => message.m_failed is >= -4 and <= -2;
    public static bool CheckKickout_AccountError(G2U_KickOut message) => message.m_reason is -1 or -2 or -10;

    public override bool Restart(LoginActionId? initActionId, LoginMode? mode)
    {
        Stop();
        if (m_loginContext == null || initActionId is null or LoginActionId.Start or LoginActionId.Finished) m_loginContext = new LoginContext();
        m_loginContext.failed = false;
        m_loginContext.curAction = initActionId ?? LoginActionId.Start;
        ULogFile.Shared.instance.Log("LoginFlow.Restart: curAction = {0}, __LINE__ = {1}", m_loginContext.curAction, checkpoint);
        if (mode is { } way && m_loginContext.curAction == LoginActionId.Start)
        {
            ChannelModes.SwitchTo(way);
            m_loginContext.mode = way;
            if (way == LoginMode.Default)
                LoginScreen.Open()?.SetUIElements(ILoginWindow.UIElement.None, ILoginWindow.UIElement.LoginMode | ILoginWindow.UIElement.GuestTips);
        }
        _run = new LoginRun(this, m_loginContext);
        // Registered before its first step: an error in that one stops it like in any other.
        IEnumerator<float> routine = _routine = Watch(_run);
        if (!Utils.PRCall(routine.MoveNext, false) || _routine != routine)
        {
            if (_routine == routine) _routine = null;
            Utils.PCall(routine.Dispose);
        }
        else Root.coro!.RunCoroutine(routine, RoutineSegment.Update);
        return true;
    }

    public override void Stop()
    {
        HideWaitingUI(checkpoint);
        if (_routine is { } routine)
        {
            _routine = null;
            if (m_loginContext is { curAction: not (LoginActionId.EnterGame or LoginActionId.Finished or LoginActionId.Failed) })
            {
                ULogFile.Shared.instance.Log("Current login processing '{0}' has been killed.", m_loginContext.curAction);
            }
            Root.coro?.KillCoroutine(routine);
        }
        _run?.End();
    }

    public override void Release()
    {
        Stop();
        (m_loginContext, _run) = (null, null);
    }

    // The channel, for those parts of the game that ask it outside of a login. A mode that is not in use gets the answers of a developer's account.

    public static void ChannelSDK_Init() => ChannelSignIn.Init();
    public static void ChannelSDK_ResetCredentials() => ChannelSignIn.ResetCredentials();
    public static bool ChannelSDK_IsReady(LoginMode? mode) => ChannelSignIn.IsReady(mode);
    public static void ChannelSDK_IsLoggedIn(Action<bool> callback, LoginMode? mode) => ChannelSignIn.IsLoggedIn(callback, mode);
    /// <summary>Answers a code, below 0 for a failure, and the token.</summary>
    public static void ChannelSDK_Login(Action<int, string> callback, LoginMode? mode) => ChannelSignIn.LogIn(callback, mode);
    /// <summary>Answers account, token and authorisation code.</summary>
    /// <param name="count">How often the caller has asked before.</param>
    public static void ChannelSDK_RequestUserIdWithAccessToken(Action<string, string, string> callback, LoginMode? mode, int count) =>
        ChannelSignIn.RequestUser(callback, mode, count);
    public static void ChannelSDK_LogOut(Action<bool> callback, LoginMode? mode) => ChannelSignIn.LogOut(callback, mode);
    public static void ChannelSDK_Stop(Action<bool> callback, LoginMode? mode) => ChannelSignIn.Stop(callback);

    /// <summary>Where this login connects unless the player has chosen a server from the list.</summary>
    public void SetIPAddress(string ip, int port)
    {
        if (m_loginContext != null) m_loginContext.loginServerInfo = new() { ip = ip, port = port };
        if (Networker.valid) Networker.sharedInstance!.SetIPAddress(ip, port);
    }

    /// <summary>Ends the login when the application turns out to be too old, and when the routine fails.</summary>
    IEnumerator<float> Watch(LoginRun run)
    {
        if (ApplicationShouldBeUpdated)
        {
            DoApplicationNeedToUpdatePrompt();
            yield break;
        }
        using IEnumerator<float> login = LogIn(run).GetEnumerator();
        while (Step(run, login))
        {
            if (ApplicationShouldBeUpdated)
            {
                yield return run.Fail(LoginError.Outdated);
                yield break;
            }
            yield return login.Current;
        }
        _routine = null;
    }

    static bool Step(LoginRun run, IEnumerator<float> login)
    {
        try
        {
            return login.MoveNext();
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            run.Fail(LoginError.Broken(e.Message, run.Checkpoint));
            return false;
        }
    }

    static IEnumerable<float> LogIn(LoginRun run)
    {
        Prepare(run);
        var channel = new ChannelStage(run);
        bool isAgain;
        do
        {
            foreach (float wait in channel.SignIn()) yield return wait;
            if (run.Context.failed) yield break;
            foreach (float wait in new GameServerStage(run).EnterGame()) yield return wait;
            // The server did not take what was left of the last login: now the channel is asked.
            isAgain = !run.Context.failed && run.Context.curAction == LoginActionId.Start;
        }
        while (isAgain);
        ULogFile.Shared.instance.Log("Coroutine LoginProccessing done.");
    }

    static void Prepare(LoginRun run)
    {
        Utils.PCall(GameMainAPI.ClearCacheData);
        (run.IsFirst, s_isFirstTimeLogin) = (s_isFirstTimeLogin, false);
        if (!run.IsFirst) return;
        WebGameProgressor.Post(GAPoints.Event.LoginFlow_Start);
        if (DBAutoLoadList.enabled) LevelLoadingStateBase.GetRemainingDBLoadingTasks(null, run.Loading = []);
        if (!RuntimePrefs.TryGetValue(Key_AutoConnect, out bool connectsByItself)) return;
        run.ConnectsByItself = connectsByItself;
        RuntimePrefs.Remove(Key_AutoConnect);
    }
}
