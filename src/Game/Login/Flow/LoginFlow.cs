using System;
using System.Collections.Generic;
using Engine;
using Game.UI;
using Morvek.Base;
using Morvek.SocialPlatforms;
using Network;
using Network.Messages.PlumeGame.Bridge;

namespace PlumeGame.Login;

/// <summary>
/// Carries one player from the first tap into the lobby: through the channel's sign-in, then through that of the game server. A login is one
/// routine; each of its stages goes on where the context says.
/// </summary>
public sealed partial class LoginFlow : LoginFlowBase
{
    /// <summary>Numbers of the first and the last checkpoint, between which the log counts its per cents.</summary>
    const int BeginLine = 448, EndLine = 2231;

    /// <summary>Loading steps may take so much of a frame, in seconds; then they rest for some frames.</summary>
    const float LoadingSlice = 0.1f;
    const int LoadingPause = 2;

    const int Error_Routine = -1, Error_Outdated = -1000;

    /// <summary>For the game: what the server calls an account, and what it is to the player.</summary>
    public static readonly Dictionary<GameServerAccountType, GameServerAccountType> GameServerAccountTypeRemappingTable = new()
    {
        [GameServerAccountType.Quick] = GameServerAccountType.Quick,
        [GameServerAccountType.QuickGame] = GameServerAccountType.Quick,
    };

    static ID32Generator s_loginTaskIDGen;

    /// <summary>Answers to an older run are none to this one.</summary>
    ID32 m_curTaskId;
    IEnumerator<float>? m_loginTask;
    readonly List<NetMessageReg> m_msgHandlers = [];
    int m_loginProcessFrame = -1, m_loginProcessLine, m_loginErrorCode;

    /// <summary>Whole seconds, in which all deadlines are.</summary>
    static int Now => Utils.GetSystemTicksMS() / 1000;

    internal int errorCode => m_loginErrorCode;
    internal int checkpoint => m_loginProcessLine;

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

    /// <summary>Whether the game server refuses the account itself, which no other try will change.</summary>
    public static bool CheckLoginFailed_AccountError(G2U_LoginFailed message) => message.m_failed is >= -4 and <= -2;
    public static bool CheckKickout_AccountError(G2U_KickOut message) => message.m_reason is -1 or -2 or -10;

    public override bool Restart(LoginActionId? initActionId, LoginMode? mode)
    {
        Stop();
        if (m_loginContext == null || initActionId is null or LoginActionId.Start or LoginActionId.Finished) m_loginContext = new LoginContext();
        m_loginContext.failed = false;
        m_loginContext.curAction = initActionId ?? LoginActionId.Start;
        ULogFile.Shared.instance.Log("LoginFlow.Restart: curAction = {0}, __LINE__ = {1}", m_loginContext.curAction, m_loginProcessLine);
        ResetProgress();
        if (mode is { } way && m_loginContext.curAction == LoginActionId.Start)
        {
            ChannelModes.SwitchTo(way);
            m_loginContext.mode = way;
            if (way == LoginMode.Default) LoginScreen.Window?.SetUIElements(ILoginWindow.UIElement.None, ILoginWindow.UIElement.LoginMode | ILoginWindow.UIElement.GuestTips);
        }
        // Registered before its first step: an error in that one stops it like in any other.
        IEnumerator<float> task = m_loginTask = Watch(m_loginContext);
        if (!Utils.PRCall(task.MoveNext, false) || m_loginTask != task)
        {
            if (m_loginTask == task) m_loginTask = null;
            Utils.PCall(task.Dispose);
        }
        else Root.coro!.RunCoroutine(task, RoutineSegment.Update);
        return true;
    }

    public override void Stop()
    {
        HideWaitingUI(m_loginProcessLine);
        m_curTaskId = ID32.Zero;
        if (m_loginTask is { } task)
        {
            m_loginTask = null;
            if (m_loginContext is { curAction: not (LoginActionId.EnterGame or LoginActionId.Finished or LoginActionId.Failed) })
            {
                ULogFile.Shared.instance.Log("Current login processing '{0}' has been killed.", m_loginContext.curAction);
            }
            Root.coro?.KillCoroutine(task);
        }
        ClearMessageHandlers();
    }

    public override void Release()
    {
        Stop();
        m_loginContext = null;
        ResetProgress();
    }

    /// <summary>Where this login connects unless the player has chosen a server from the list.</summary>
    public void SetIPAddress(string ip, int port)
    {
        if (m_loginContext != null) m_loginContext.loginServerInfo = new() { ip = ip, port = port };
        if (Networker.valid) Networker.sharedInstance!.SetIPAddress(ip, port);
    }

    void ResetProgress() => (m_loginErrorCode, m_loginProcessFrame, m_loginProcessLine) = (0, -1, 0);

    /// <summary>Ends the login when the application turns out to be too old, and when the routine fails.</summary>
    IEnumerator<float> Watch(LoginContext context)
    {
        if (ApplicationShouldBeUpdated)
        {
            DoApplicationNeedToUpdatePrompt();
            yield break;
        }
        using IEnumerator<float> login = LogIn(context).GetEnumerator();
        while (Step(login))
        {
            if (ApplicationShouldBeUpdated)
            {
                yield return RaiseError(Error_Outdated, "应用需要更新，终止登录流程", 1100);
                yield break;
            }
            yield return login.Current;
        }
        m_loginTask = null;
    }

    bool Step(IEnumerator<float> login)
    {
        try
        {
            return login.MoveNext();
        }
        catch (Exception e)
        {
            ULogFile.Shared.instance.LogException(e);
            RaiseError(Error_Routine, e.Message, m_loginProcessLine);
            return false;
        }
    }

    /// <summary>Every pause of the routine: it notes how far the login is, and lets loading steps use the time.</summary>
    float Wait(float seconds, int checkpoint, List<(string, Func<bool>)>? loading = null)
    {
        if (checkpoint != m_loginProcessLine)
        {
            m_loginProcessLine = checkpoint;
            ULogFile.Shared.instance.Log("LoginProcess: {0}%, __LINE__ = {1}", (int)((checkpoint - BeginLine) / (float)(EndLine - BeginLine) * 100), checkpoint);
        }
        return LoginStateBase.ExecuteTaskFromStack(ref m_loginProcessFrame, loading, seconds, LoadingPause, false, LoadingSlice);
    }

    /// <summary>Goes on when it is so, or when the time is up; the caller looks which.</summary>
    IEnumerable<float> WaitFor(Func<bool> isSo, int limitInSec, int checkpoint, List<(string, Func<bool>)>? loading = null)
    {
        for (int deadline = Now + limitInSec; !isSo() && Now <= deadline;) yield return Wait(0, checkpoint, loading);
    }

    /// <summary>Ends the login. To be yielded, as the last thing that the routine does.</summary>
    /// <param name="extra">Goes into the log, and is disposed.</param>
    float RaiseError(int code, string message, int checkpoint, Dataset? extra = null)
    {
        ULogFile.Shared.instance.LogError("Login flow error: {0}, message: '{1}', at: {2}, extra: '{3}'", code, message, checkpoint, extra?.ToString() ?? "");
        (m_loginProcessFrame, m_loginProcessLine, m_loginErrorCode) = (Time.frameCount, checkpoint, code);
        if (m_loginContext != null) m_loginContext.failed = true;
        DeleteLoginMode();
        if (extra != null) Utils.PCall(extra.Dispose);
        LoginScreen.Window?.ResetUIElements();
        Stop();
        return 0;
    }

    void AddMessageHandlers(params (MessageBaseType, NetMessageHandler)[] pairs) => m_msgHandlers.Add(new NetMessageReg(pairs));

    void ClearMessageHandlers()
    {
        foreach (NetMessageReg handlers in m_msgHandlers) handlers.Dispose();
        m_msgHandlers.Clear();
    }
}
