/*
 * Takes the account to the game server, in several attempts if need be, and hands the player over
 * to the game. EnterGame repeats Attempt, which goes through Reach, AskToGetIn and WaitForGuide,
 * and calls HandOver once the outcome is Entered. Attempts holds what outlives a retry; a
 * GameServerAttempt is new each time, and its message handlers fill it while the coroutine polls.
 * Again starts another attempt, and Relogin sends the login back to the channel. Nothing is tried
 * unless curAction stands at ConnectToGS.
 */
using System.Collections.Generic;
using Game.UI;
using Launcher;
using Morvek.Base;
using Morvek.Core;
using Network;
using Network.Messages.PlumeGame;
using Network.Messages.PlumeGame.Bridge;
using ServerStatus = Launcher.ServerListDataHelperAPI.ServerStatus;

namespace PlumeGame.Login;

/// <summary>The second half of a login: the game server lets the player in.</summary>
public sealed partial class LoginFlow
{
    /// <summary>
    /// Retries counts the attempts after the first, so 2 allows three, unless RetriesAfterKey
    /// changes the number on the way.
    /// </summary>
    const int ConnectTimeoutMS = 8000, LongestStepSec = 8, MoreSecPerAttempt = 4, Retries = 2;
    const float PauseOfQuestion = 0.1f;
    const int Text_Closed = 1010162, Text_BindTitle = 1000755, Text_BindContent = 1000768, Text_BindYes = 1000018, Text_BindNo = 1000084;

    /// <summary>What the attempts of one login share.</summary>
    sealed class Attempts
    {
        /// <summary>
        /// Index is raised before each attempt, so the first has 0 and a LimitSec of 8 seconds; the
        /// second gets 12 and the third 16.
        /// </summary>
        internal int RetriesLeft = Retries, Index = -1;
        /// <summary>The player wants to go on with the guest's game; null before the question.</summary>
        internal bool? Binds;
        /// <summary>Later ones may take longer.</summary>
        internal int LimitSec => LongestStepSec + MoreSecPerAttempt * Index;
        /// <summary>Of the last one.</summary>
        internal Outcome Outcome;
    }

    /// <summary>
    /// Open lets Attempt go on to its next part; the other three end the attempt, each with its own
    /// way on.
    /// </summary>
    enum Outcome { Open, Again, Relogin, Entered }

    static string NetState => $"net.connected == {(Networker.valid && Networker.sharedInstance!.isConnected)}";

    IEnumerable<float> EnterGame(LoginContext context, Run run)
    {
        ClearMessageHandlers();
        if (context.curAction != LoginActionId.ConnectToGS)
        {
            yield return Wait(0, 2219);
            yield break;
        }
        var attempts = new Attempts();
        ShowDebugTips("开始连接游戏服务器...");
        do
        {
            attempts.Index++;
            // Otherwise the Again of the last attempt would still stand, and this one would stop
            // right after Reach.
            attempts.Outcome = Outcome.Open;
            foreach (float wait in Attempt(context, run, attempts)) yield return wait;
        }
        while (attempts.Outcome == Outcome.Again);
        if (attempts.Outcome != Outcome.Relogin) yield break;
        // Start makes LogIn go round once more, and with IsFast off StartChannel turns to the
        // channel.
        run.IsFast = false;
        context.curAction = LoginActionId.Start;
        context.loginAccountInfo.Reset();
    }

    /// <summary>Each of its parts leaves the outcome open when the next one may go on.</summary>
    IEnumerable<float> Attempt(LoginContext context, Run run, Attempts attempts)
    {
        // The lambda reads run.IsFast when it is called, not now. A stale sign is minor only in a
        // fast login, where Refuse answers it with a new sign-in.
        var attempt = new GameServerAttempt(context, run.Mode) { IsMinor = message => run.IsFast && IsStaleSign(message) };
        Networker net = Networker.sharedInstance!;
        foreach (float wait in Reach(context, run, attempts, attempt, net)) yield return wait;
        if (attempts.Outcome != Outcome.Open) yield break;
        foreach (float wait in AskToGetIn(context, run, attempts, attempt, net)) yield return wait;
        if (attempts.Outcome != Outcome.Open) yield break;
        foreach (float wait in WaitForGuide(run, attempts, attempt, net)) yield return wait;
        if (attempts.Outcome == Outcome.Entered) HandOver(context);
    }

    /// <summary>On a new line, and until the server can be talked to.</summary>
    IEnumerable<float> Reach(LoginContext context, Run run, Attempts attempts, GameServerAttempt attempt, Networker net)
    {
        ShowWaitingUI(1790);
        // The old line must be down first: the wait after Connect tests only isConnected, and a
        // line still up would pass for the new one. The wait for this has no limit.
        net.Disconnect(notify: true, clearConnectionInfo: true);
        while (net.isConnected) yield return Wait(0, 1798, run.Loading);
        yield return Wait(0, 1801, run.Loading);
        net.Update(0);
        yield return Wait(0, 1804, run.Loading);

        attempt.Server = GameServerChoice.Get(context, out attempt.Ip, out attempt.Port);
        // A closed server is reported at once, without a retry. A null server does not match and
        // is left to the address check.
        if (attempt.Server is { status: ServerStatus.Closed })
        {
            ShowNote(attempt.Server.name);
            yield return RaiseError(-201, "服务器已关闭，登录失败，详细信息请查看服务器公告", 1818);
            yield break;
        }
        if (attempt.Ip.Length == 0)
        {
            ULogFile.Shared.instance.Log("Please provide game server IPAddress!");
            yield return RaiseError(-60, "游戏服务器地址未指定，无法登录", 1822);
            yield break;
        }
        Connect(context, run, attempt, net);
        // AsyncConnect gets the same 8000 ms in each attempt, while this limit grows with the
        // attempts.
        foreach (float wait in WaitFor(() => net.isConnected, attempts.LimitSec, 1956, run.Loading)) yield return wait;
        if (!net.isConnected)
        {
            yield return RetryOrFail(attempts, -4, $"客户端连接服务器超时: {NetState}", 1963);
            yield break;
        }
        // A dropped line ends the wait early. Timeout and drop are treated alike: another attempt,
        // or error -5.
        foreach (float wait in WaitFor(() => attempt.HasKey || !net.isConnected, LongestStepSec, 1971, run.Loading)) yield return wait;
        if (!attempt.HasKey) yield return RetryOrFail(attempts, -5, $"客户端与服务器建立完整通讯超时: {NetState}", 1978);
    }

    IEnumerable<float> AskToGetIn(LoginContext context, Run run, Attempts attempts, GameServerAttempt attempt, Networker net)
    {
        attempts.RetriesLeft = ChannelModes.RetriesAfterKey(run.Mode, attempts.RetriesLeft);
        if (!run.IsFast && run.Mode != LoginMode.Guest)
        {
            foreach (float wait in ChooseGuestToBind(run, attempts, attempt)) yield return wait;
        }
        WebGameProgressor.Post(GAPoints.Event.LoginFlow_RequestLogin);
        // The fast request needs both the flag and the stored info; otherwise the full one goes
        // out. Either way the attempt keeps account type and device id, which WaitForGuide saves
        // for the reconnector.
        attempt.AccountType = run is { IsFast: true, FastInfo: { } last }
            ? SendFastLogin(last, run.FastSign, out attempt.DeviceId)
            : GameServerRequest.Send(
                run.Mode, attempt.Account, context.loginAccountInfo.token ?? "", context.loginAccountInfo.authCode ?? "", attempt.Address, attempt.GuestToBind, out attempt.DeviceId);
        WebGameProgressor.Post(GAPoints.Event.LoginFlow_RequestLoginDone);
        ShowDebugTips("等待游戏服登录验证...");
        foreach (float wait in WaitForVerdict(run, attempts, attempt, net)) yield return wait;
        // WaitForVerdict returns no result: a missing number or account shows that it gave up, and
        // Refuse finds out why.
        if (attempt.UserId == 0 || attempt.Account.Length == 0)
        {
            yield return Refuse(run, attempts, attempt);
            yield break;
        }
        WebGameProgressor.Post(GAPoints.Event.LoginFlow_LoginToGS);
        if (run.Mode == LoginMode.Guest && string.IsNullOrEmpty(context.loginAccountInfo.account)) context.loginAccountInfo.account = attempt.Account;
        // Deleted only after the server has let the player in, so an attempt that fails at the
        // verdict leaves the token for the next.
        if (attempt.GuestToBind.Length > 0) DeleteGuestBindingToken();
    }

    /// <summary>What the player has seen of the guide decides how the game begins. From then on the line is the reconnector's.</summary>
    IEnumerable<float> WaitForGuide(Run run, Attempts attempts, GameServerAttempt attempt, Networker net)
    {
        ShowDebugTips("获取角色引导数据...");
        foreach (float wait in WaitFor(() => attempt.HasGuide || !net.isConnected, attempts.LimitSec, 2185, run.Loading)) yield return wait;
        // Guide data counts even if the line has dropped meanwhile; only its absence leads to a
        // retry or error -7.
        if (!attempt.HasGuide)
        {
            yield return RetryOrFail(attempts, -7, $"获取玩家引导流程信息超时: {NetState}", 2192, Describe(attempt));
            yield break;
        }
        yield return Wait(0, 2198, run.Loading);
        // Saved only when key, verdict and guide have all come, so an attempt that fails earlier
        // leaves nothing here for a reconnect.
        NetReconnectorAPI.SaveConnectionInfo(attempt.DeviceId, net.ip, net.port, net.isConnected, (int)attempt.AccountType, attempt.Account, attempt.UserId);
        NetReconnectorAPI.ResetKickOutState(false);
        HideWaitingUI(2200);
        attempts.Outcome = Outcome.Entered;
    }

    /// <summary>
    /// Both ends belong to the range: -7 and -10 are stale, -6 and -11 are not.
    /// </summary>
    static bool IsStaleSign(G2U_LoginFailed message) => message.m_failed is >= -10 and <= -7;

    static void ShowNote(string server)
    {
        // The server's own note goes first, then a general text. If that is empty too, or
        // LoginScreen.Ready is null, nothing is shown.
        if (!ServerListDataHelper.sharedInstance!.TryGetCurrentServerNote(out string note, server) || note.Length == 0) note = CommonUtilsAPI.GetLocalizedText(Text_Closed);
        if (note.Length > 0) LoginScreen.Ready?.ShowServerNote(note);
    }

    /// <summary>
    /// Nothing here yields, so the new handlers are in place before the coroutine first waits for
    /// the line. Clearing comes before adding, or it would remove them again.
    /// </summary>
    void Connect(LoginContext context, Run run, GameServerAttempt attempt, Networker net)
    {
        WebGameProgressor.Post(GAPoints.Event.LoginFlow_ConnectToGS);
        net.SetIPAddress(attempt.Ip, attempt.Port);
        net.AsyncConnect(ConnectTimeoutMS);
        ClearMessageHandlers();
        if (IsOneTimeTokenLoginMode(run.Mode)) context.loginAccountInfo.account = "";
        attempt.Account = context.loginAccountInfo.account ?? "";
        // A saved guest account goes before the one in the context. Without either the account is
        // empty, and WaitForVerdict goes on until one has come.
        if (run.Mode == LoginMode.Guest && GetLoginAccountFromPrefs(null, guest: true) is { Length: > 0 } guest) attempt.Account = guest;
        AddMessageHandlers(attempt.Handlers);
    }

    /// <summary>An account that has a game of its own would lose it to the guest's: then the player decides.</summary>
    IEnumerable<float> ChooseGuestToBind(Run run, Attempts attempts, GameServerAttempt attempt)
    {
        attempt.GuestToBind = GetGuestBindingToken(out int type, out string serverAddress);
        GameServerAccountType accountType = ChannelModes.AccountTypeOf(run.Mode);
        if (attempt.GuestToBind.Length == 0 || serverAddress != attempt.Address || type != (int)accountType) yield break;
        // Added before the question is sent, so that the answer finds its handler.
        AddMessageHandlers(attempt.KnownAccountHandler);
        ShowDebugTips("确认玩家账号是否已经存在...");
        U2G_UserIsExist question = U2G_UserIsExist.sharedInstance;
        (question.m_uid, question.m_accountType) = (attempt.Account, (sbyte)accountType);
        GameServerRequest.Send(question);
        yield return Wait(0, 2010, run.Loading);
        for (int deadline = Now + LongestStepSec; attempt.IsKnownAccount == null && Now <= deadline;) yield return Wait(PauseOfQuestion, 2018, run.Loading);
        // Without an answer it is unknown whether the account has a game to lose, so the login
        // goes on without the guest.
        if (attempt.IsKnownAccount == null)
        {
            ForgetGuest(attempt);
            yield break;
        }
        // Binds outlives the attempt, so a retry does not ask the player twice. For an account the
        // server does not know, Binds stays null and the guest is bound without a question.
        if (attempts.Binds == null && attempt.IsKnownAccount == true)
        {
            HideWaitingUI(2025);
            // Either button sets Binds, and the loop below waits for that without a limit.
            CommonUtilsAPI.OpenConfirmWindow(
                CommonUtilsAPI.GetLocalizedText(Text_BindTitle), CommonUtilsAPI.GetLocalizedText(Text_BindContent),
                CommonUtilsAPI.GetLocalizedText(Text_BindYes), CommonUtilsAPI.GetLocalizedText(Text_BindNo),
                () => attempts.Binds = true, () => attempts.Binds = false, ConfirmType.YesOrNo, null);
            while (attempts.Binds == null) yield return Wait(0, 2034, run.Loading);
            ShowWaitingUI(2036);
        }
        if (attempts.Binds == false) ForgetGuest(attempt);
    }

    /// <summary>
    /// Clears both the copy that this attempt would send and the saved one that a retry would read
    /// again.
    /// </summary>
    static void ForgetGuest(GameServerAttempt attempt)
    {
        attempt.GuestToBind = "";
        DeleteGuestBindingToken();
    }

    /// <summary>
    /// Repeats the stored account type, app version, device id and uid beside the stored sign, and
    /// gives the device id back for the attempt to keep.
    /// </summary>
    static GameServerAccountType SendFastLogin(FastLoginInfo last, string sign, out string deviceId)
    {
        deviceId = last.deviceId;
        U2G_LoginFast request = U2G_LoginFast.sharedInstance;
        request.m_sign = sign;
        request.m_info = new LoginBaseInfo { m_accountType = last.accountType, m_appVersion = last.appVersion, m_deviceId = last.deviceId, m_uid = last.uid };
        GameServerRequest.Send(request);
        var type = (GameServerAccountType)last.accountType;
        ULogFile.Shared.instance.Log("Fast Login: userId = '{0}', type = {1}", GameServerRequest.Describe(last.uid, type), type);
        return type;
    }

    /// <summary>Ends with the player's number and account, or without one of them.</summary>
    IEnumerable<float> WaitForVerdict(Run run, Attempts attempts, GameServerAttempt attempt, Networker net)
    {
        int deadline = Now + attempts.LimitSec, lastNote = 0;
        while (attempt.UserId == 0 || attempt.Account.Length == 0)
        {
            yield return Wait(0, 2093, run.Loading);
            // A guest's account comes in a message of its own, for which there is no limit while the line holds.
            if (attempt.Failure != null || attempt.KickOut != null || !net.isConnected || (attempt.UserId == 0 && Now > deadline)) yield break;
            // Logs once in each second divisible by four: at 1000 a single time, however many
            // frames fall into it, then at 1004.
            if (!UDebug.enabled || Now % 4 != 0 || Now == lastNote) continue;
            lastNote = Now;
            ULogFile.Shared.instance.Log(
                "LoginFlow: waiting for login results: userId = {0}, account = '{1}', msg_loginSuccess = {2}",
                attempt.UserId, run.Mode == LoginMode.Guest ? LoginSecrets.Hide(attempt.Account) : attempt.Account, attempt.HasSucceeded);
        }
    }

    /// <summary>
    /// A fast login that met a stale sign, a lost line or silence goes back to the channel and
    /// spends no retry. Otherwise a refusal gives -200 and a kick -300 at once, and only a lost
    /// line or silence is tried again. A code of -8 thus means Relogin in a fast login, but error
    /// -200 in another.
    /// </summary>
    float Refuse(Run run, Attempts attempts, GameServerAttempt attempt)
    {
        // A refusal is judged by its code alone, even if a kick came as well.
        bool isLineOrSign = attempt.Failure == null ? attempt.KickOut == null : IsStaleSign(attempt.Failure);
        if (run.IsFast && isLineOrSign)
        {
            attempts.Outcome = Outcome.Relogin;
            return 0;
        }
        if (attempt.Failure != null) return RaiseError(-200, $"游戏服登录失败！原因码：{attempt.Failure.m_failed}", 2101, Describe(attempt));
        if (attempt.KickOut != null) return RaiseError(-300, $"被服务器踢下线，原因码：{attempt.KickOut.m_reason}", 2103, Describe(attempt));
        return RetryOrFail(attempts, -6, $"客户端登录服务器验证超时: {NetState}", 2118, Describe(attempt));
    }

    /// <summary>
    /// With two retries left, the first two failures count down to 1 and 0 and set Again; the third
    /// raises the error. Callers yield the returned float as a wait.
    /// </summary>
    float RetryOrFail(Attempts attempts, int code, string message, int checkpoint, Dataset? extra = null)
    {
        if (attempts.RetriesLeft < 1) return RaiseError(code, message, checkpoint, extra);
        // The dataset is from a pool. On a retry no one else receives it, so it is given back
        // here; otherwise it goes on to RaiseError.
        extra?.Dispose();
        attempts.RetriesLeft--;
        ShowDebugTips("重试连接游戏服务器...");
        attempts.Outcome = Outcome.Again;
        return 0;
    }

    /// <summary>
    /// Either message may be null. The caller has to pass the dataset on or dispose of it.
    /// </summary>
    static Dataset Describe(GameServerAttempt attempt)
    {
        Dataset extra = Dataset.FromPool(Dataset.Type.Default);
        extra.Set("msg_kickout", attempt.KickOut);
        extra.Set("msg_login_failed", attempt.Failure);
        return extra;
    }

    /// <summary>New players begin with the guide, which leads them into the game itself.</summary>
    void HandOver(LoginContext context)
    {
        Utils.PCall(PlatformAPI.GetSharedPara);
        if (IGuideSystem.Static.sharedInstance is { } guide && Utils.PRCall(guide.IsNewPlayer, false))
        {
            // Set before the guide is triggered, so that code run by the guide finds the new
            // state. This path does not change to the lobby itself.
            context.curAction = LoginActionId.EnterGame;
            Utils.PCall(guide.TriggerNewPlayerGuide);
            return;
        }
        context.curAction = LoginActionId.Finished;
        WebGameProgressor.Post(GAPoints.Event.LoginFlow_EnterGame);
        LevelLoadingStateBase.ChangeState(GameStateId.Lobby, null);
    }
}
