/*
 * Holds what one try at the game server starts with and what the server answers to it.
 * GameServerStage makes a new object for each try, fills in server, address and account, and then
 * registers the handlers; from there on the handlers write the fields and the stage's waiting
 * loops read them. The fields start afresh with the object, so a kickout or failure of one try
 * does not count against the next. Success and failure also change what outlives the try: the
 * login context, the saved login data, the reconnector and the network line.
 */
using System;
using System.Globalization;
using Game.UI;
using Launcher;
using Morvek.Base;
using Morvek.Core;
using Morvek.SDK;
using Network;
using Network.Messages.PlumeGame;
using Network.Messages.PlumeGame.Bridge;
using ServerInfo = Launcher.ServerListDataHelper.Data.ServerInfo;

namespace PlumeGame.Login;

/// <summary>One connection to the game server during a login, and what the server has said on it.</summary>
sealed class GameServerAttempt(LoginContext context, LoginMode mode)
{
    const int Text_Title = 1000210, Text_Yes = 1000082, Text_Failed = 1010160, Text_Maintenance = 1010162;

    /// <summary>
    /// Null when the address did not come from the server list; GuestServer then has id 0 and an
    /// empty name, and the address alone tells the servers apart.
    /// </summary>
    internal ServerInfo? Server;
    internal string Ip = "", Account = "", GuestToBind = "";
    /// <summary>The device's id in the login request.</summary>
    internal string DeviceId = "";
    internal GameServerAccountType AccountType;
    internal int Port;
    /// <summary>
    /// Zero means not let in: OnSuccess sets it and OnFailure takes it back, so it can return to
    /// zero after a success.
    /// </summary>
    internal long UserId;
    internal bool HasKey, HasGuide;
    /// <summary>Whether the game server knows the account; null before it has said so.</summary>
    internal bool? IsKnownAccount;
    internal G2U_KickOut? KickOut;
    internal G2U_LoginFailed? Failure;
    /// <summary>
    /// Stays true when a failure follows the success, unlike UserId, so that GameServerStage.Refuse
    /// can tell an account that got in from one that did not.
    /// </summary>
    internal bool HasSucceeded;

    /// <summary>A refusal that only means that the channel must be asked again.</summary>
    internal Func<G2U_LoginFailed, bool> IsMinor = static _ => false;

    internal string Address => ServerListDataHelper.IP2Address(Ip, Port);
    internal GuestServer GuestServer => new(Server?.id ?? 0, Server?.name ?? "", Address);

    internal (MessageBaseType, NetMessageHandler)[] Handlers =>
    [
        NetMessageReg.BindProxy<G2U_KickOut>(message => KickOut = message),
        NetMessageReg.BindProxy<G2U_VisitorUid>(OnVisitor),
        NetMessageReg.BindProxy<G2U_LoginFailed>(OnFailure),
        NetMessageReg.BindProxy<G2U_LoginSuccess>(OnSuccess),
        NetMessageReg.BindProxy<G2U_ClientMsgKey>(OnKey),
        NetMessageReg.BindProxy<G2U_ReconectSign>(static message => NetReconnectorAPI.SaveReconnectSign(message.m_sign)),
        NetMessageReg.BindProxy<G2U_GuideInfoList>(_ => HasGuide = true),
    ];

    internal (MessageBaseType, NetMessageHandler) KnownAccountHandler => NetMessageReg.BindProxy<G2U_UserIsExistResult>(message =>
    {
        // The stage empties GuestToBind when it stops waiting, so an answer that comes too late is
        // dropped here.
        if (GuestToBind.Length == 0) return;
        IsKnownAccount = message.m_result == 1;
        if (IsKnownAccount == true) ULogFile.Shared.instance.Log("用户 [{0}] '{1}' 的游戏角色数据已经存在！", mode, Account);
    });

    void OnVisitor(G2U_VisitorUid message)
    {
        WebGameProgressor.Post(GAPoints.Event.LoginFlow_G2U_VisitorUid);
        if (mode == LoginMode.Guest && message.m_uid.Length > 0)
        {
            // Saved under this server, where the stage looks it up with GuestAccounts.Find. The
            // last request was written with the account known at sending, so it gets this one too.
            Account = message.m_uid;
            GuestAccounts.Save(GuestServer, Account);
            LoginFlowBase.SaveLoginAccountToPrefs(Account, save: true, guest: true);
            LastLogin.SetAccountOfRequest(Account);
        }
        ULogFile.Shared.instance.Log("Guest user account: '{0}'", LoginSecrets.Hide(message.m_uid));
    }

    void OnKey(G2U_ClientMsgKey message)
    {
        HasKey = true;
        WebGameProgressor.Post(GAPoints.Event.LoginFlow_G2U_ClientMsgKey);
    }

    void OnSuccess(G2U_LoginSuccess message)
    {
        HasSucceeded = true;
        LastLogin.MarkAccountValid();
        LoginFlowBase.SaveLoginIPAddressToPrefs(Ip, Port, mode, Server?.id ?? -1);
        if (Server != null) ServerListDataHelper.sharedInstance!.Keep(Server);
        UserId = message.m_userId;
        if (LoginFlowBase.IsOneTimeTokenLoginMode(mode))
        {
            // In these modes the stage connects with an empty account, and its wait for the
            // verdict goes on until there is one; the user id fills it, for example 1234 as
            // "1234".
            context.loginAccountInfo.account = Account = UserId.ToString(CultureInfo.InvariantCulture);
            LoginFlowBase.SaveLoginAccountToPrefs(Account, save: true);
        }
        WebGameProgressor.Post(GAPoints.Event.LoginFlow_OnNetMsg_LoginSuccess);
        ULogFile.Shared.instance.Log(
            "Login successed.\n  userId = {0}, timeZone = {1}, utcTime = {2}", UserId, message.m_timeZone, ToLocalTime(message.m_utcTime));
        GameTimeAPI.m_TimeZone = message.m_timeZone;
        GameTimeAPI.SetServerTime(message.m_utcTime);
        NetReconnectorAPI.SetEnable(true, "游戏服务器登录成功，开启完整的重连重发机制", INetReconnector.Status.Established, disconnectNetworkWhenDisable: false);
        context.loginResult.m_userId = UserId;
        if (message.m_newAccount) SDK_APIBridge.SendEvent(SDK_APIBridgeBase.BaseEventNames.COMPLETE_REGISTRATION);
        SDK_APIBridge.SendEvent(SDK_APIBridgeBase.BaseEventNames.LOGIN);
        if (ScriptingDefineSymbols.HasSDK("ENABLE_SDKPACKAGE_GRAVITYENGINE"))
            SDK_APIBridge.GravityEngine_InitSDK(UserId.ToString(CultureInfo.InvariantCulture));
        if (mode == LoginMode.ZarvoLand) NetReconnectorAPI.SendAdjustSDKParams();
    }

    void OnFailure(G2U_LoginFailed message)
    {
        Failure = message;
        LoginFlowBase.DeleteLoginAccountInfo();
        LoginFlowBase.DeleteLastLoginRequestInfo();
        UserId = 0;
        if (LoginFlowBase.IsOneTimeTokenLoginMode(mode)) context.loginAccountInfo.account = Account = "";
        // The wait for the guide looks at the line and not at Failure, so closing the line is what
        // ends it early.
        if (Networker.valid) Networker.sharedInstance!.Disconnect(notify: true, clearConnectionInfo: true);
        WebGameProgressor.Post(GAPoints.Event.LoginFlow_OnNetMsg_LoginFailed);
        context.loginResult.Reset();
        ULogFile.Shared.instance.Log("Login failed: '{0}'\n  time = {1}, failed = {2}", message.m_reason, ToLocalTime(message.m_time), message.m_failed);
        // The stage sets this test for a fast login refused with -10 to -7, which goes back to the
        // channel by itself, so the player gets no window.
        if (IsMinor(message)) return;
        CommonUtilsAPI.OpenConfirmWindow(
            CommonUtilsAPI.GetLocalizedText(Text_Title), Explain(message), CommonUtilsAPI.GetLocalizedText(Text_Yes), "",
            static () => ULogFile.Shared.instance.Log("Close confirm window for login failed."), null, ConfirmType.Yes, null);
    }

    /// <summary>
    /// Code -5 shows the server's own reason if there is one, and otherwise falls through to the
    /// general text with the code in it. With UDebug.enabled, -3 gives that text followed by
    /// &lt;验证错误&gt;; -9 has no entry in ReasonOf and gives the text alone.
    /// </summary>
    internal static string Explain(G2U_LoginFailed message)
    {
        if (message.m_failed == -6) return CommonUtilsAPI.GetLocalizedText(Text_Maintenance);
        if (message.m_failed == -5 && !string.IsNullOrEmpty(message.m_reason)) return message.m_reason;
        string text = StringUtils.FormatFast(CommonUtilsAPI.GetLocalizedText(Text_Failed), message.m_failed), reason = ReasonOf(message.m_failed);
        return UDebug.enabled && reason.Length > 0 ? $"{text} <{reason}>" : text;
    }

    /// <summary>For testers.</summary>
    internal static string ReasonOf(int code) => code switch
    {
        -6 => "服务器维护未开放",
        -5 => "账号被屏蔽了",
        -4 => "创建账号失败",
        -3 => "验证错误",
        -2 => "错误的账号标识",
        -1 => "状态错误",
        _ => "",
    };

    static DateTime ToLocalTime(int seconds) => DateTimeOffset.FromUnixTimeSeconds(seconds).LocalDateTime;
}
