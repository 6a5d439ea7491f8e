/*
 * Connects to the game server, asks it to let the player in, and hands over to the guide or the
 * lobby. EnterGame makes one GameServerAttempt per try and runs Reach, AskToGetIn and WaitForGuide
 * on it; the attempt's handlers record what the server says, and the waiting loops here poll that
 * record. After each part _outcome decides whether to go on, try again, go back to the channel or
 * finish. A fast login, for which run.FastInfo is set, sends the saved request instead of a new
 * one and returns to the channel when its sign or the line does not hold.
 */
using System.Collections.Generic;
using Game.UI;
using Launcher;
using Morvek.Base;
using Morvek.Core;
using Network;
using Network.Messages.PlumeGame;
using Network.Messages.PlumeGame.Bridge;
using static PlumeGame.Login.LoginFlowBase;
using At = PlumeGame.Login.LoginCheckpoints;
using ServerStatus = Launcher.ServerListDataHelperAPI.ServerStatus;

namespace PlumeGame.Login;

/// <summary>The second half of a login: the game server lets the player in, at one of up to three attempts.</summary>
sealed class GameServerStage(LoginRun run)
{
    /// <summary>
    /// The growing limit is 8 seconds in the first try, 12 in the second and 16 in the third; the
    /// connect timeout stays the same.
    /// </summary>
    const int ConnectTimeoutMS = 8000, LongestStepSec = 8, MoreSecPerAttempt = 4;
    const float PauseOfQuestion = 0.1f;
    const int Text_Closed = 1010162, Text_BindTitle = 1000755, Text_BindContent = 1000768, Text_BindYes = 1000018, Text_BindNo = 1000084;

    /// <summary>What has come of the present attempt.</summary>
    enum Outcome
    {
        /// <summary>
        /// A failure for good has no value of its own here: the parts rely on run.Fail to end the
        /// routine, since with Open the next part would follow.
        /// </summary>
        Open,
        /// <summary>It failed, and there will be another one.</summary>
        Again,
        /// <summary>The server does not take the last login: the channel has to be asked.</summary>
        Relogin,
        Entered,
    }

    readonly Networker _net = Networker.sharedInstance!;
    GameServerAttempt _attempt = null!;
    Outcome _outcome;
    /// <summary>
    /// Two retries after the first try make three in all; ChannelModes.RetriesAfterKey can give
    /// another number once the key is there.
    /// </summary>
    int _retriesLeft = 2, _attemptsBefore;
    /// <summary>The player wants to go on with the guest's game; null before the question.</summary>
    bool? _binds;

    /// <summary>Later attempts may take longer.</summary>
    int LimitSec => LongestStepSec + MoreSecPerAttempt * _attemptsBefore;
    string NetState => $"net.connected == {_net.isConnected}";

    internal IEnumerable<float> EnterGame()
    {
        run.StopListening();
        if (run.Context.curAction != LoginActionId.ConnectToGS)
        {
            yield return run.Wait(0, At.NothingToConnect, loads: false);
            yield break;
        }
        ShowDebugTips("开始连接游戏服务器...");
        do
        {
            _outcome = Outcome.Open;
            // The test runs when a failure arrives and keeps the attempt from opening its window,
            // as Refuse then sends the login back to the channel.
            _attempt = new GameServerAttempt(run.Context, run.Mode) { IsMinor = message => run.FastInfo != null && IsStaleSign(message) };
            foreach (float wait in Attempt()) yield return wait;
            _attemptsBefore++;
        }
        while (_outcome == Outcome.Again);
        if (_outcome == Outcome.Entered) HandOver();
        if (_outcome != Outcome.Relogin) yield break;
        // Without FastInfo the login starts over in the ordinary way and does not come back with
        // the same stale sign; the account data is emptied because the channel has to give it
        // anew.
        run.FastInfo = null;
        run.Context.curAction = LoginActionId.Start;
        run.Context.loginAccountInfo.Reset();
    }

    /// <summary>Each of its parts leaves the outcome open when the next one may go on.</summary>
    IEnumerable<float> Attempt()
    {
        foreach (float wait in Reach()) yield return wait;
        if (_outcome != Outcome.Open) yield break;
        foreach (float wait in AskToGetIn()) yield return wait;
        if (_outcome != Outcome.Open) yield break;
        foreach (float wait in WaitForGuide()) yield return wait;
    }

    /// <summary>On a new line, and until the server can be talked to.</summary>
    IEnumerable<float> Reach()
    {
        run.Flow.ShowWaitingUI(At.BeginAttempt);
        // The old line has to be down before a new one is asked for: isConnected would otherwise
        // answer for the old one and end the wait after Connect at once.
        _net.Disconnect(notify: true, clearConnectionInfo: true);
        while (_net.isConnected) yield return run.Wait(0, At.CloseOldLine);
        yield return run.Wait(0, At.OldLineClosed);
        _net.Update(0);
        yield return run.Wait(0, At.NetworkUpdated);

        _attempt.Server = GameServerChoice.Get(run.Context, out _attempt.Ip, out _attempt.Port);
        if (_attempt.Server is { status: ServerStatus.Closed })
        {
            ShowNote(_attempt.Server.name);
            yield return run.Fail(LoginError.ServerClosed);
            yield break;
        }
        if (_attempt.Ip.Length == 0)
        {
            ULogFile.Shared.instance.Log("Please provide game server IPAddress!");
            yield return run.Fail(LoginError.NoServer);
            yield break;
        }
        Connect();
        foreach (float wait in run.WaitFor(() => _net.isConnected, LimitSec, At.Connect)) yield return wait;
        if (!_net.isConnected)
        {
            yield return RetryOrFail(LoginError.NotConnected);
            yield break;
        }
        // Nothing is asked before the key is there. This limit stays at 8 seconds in later tries,
        // and a broken line ends the wait sooner.
        foreach (float wait in run.WaitFor(() => _attempt.HasKey || !_net.isConnected, LongestStepSec, At.WaitForKey)) yield return wait;
        if (!_attempt.HasKey) yield return RetryOrFail(LoginError.NoKey);
    }

    IEnumerable<float> AskToGetIn()
    {
        _retriesLeft = ChannelModes.RetriesAfterKey(run.Mode, _retriesLeft);
        if (run.FastInfo == null && run.Mode != LoginMode.Guest)
        {
            foreach (float wait in ChooseGuestToBind()) yield return wait;
        }
        WebGameProgressor.Post(GAPoints.Event.LoginFlow_RequestLogin);
        _attempt.AccountType = run.FastInfo is { } last
            ? SendFastLogin(last, run.FastSign, out _attempt.DeviceId)
            : GameServerRequest.Send(
                run.Mode, _attempt.Account, run.Context.loginAccountInfo.token ?? "", run.Context.loginAccountInfo.authCode ?? "",
                _attempt.Address, _attempt.GuestToBind, out _attempt.DeviceId);
        WebGameProgressor.Post(GAPoints.Event.LoginFlow_RequestLoginDone);
        ShowDebugTips("等待游戏服登录验证...");
        foreach (float wait in WaitForVerdict()) yield return wait;
        if (_attempt.UserId == 0 || _attempt.Account.Length == 0)
        {
            yield return Refuse();
            yield break;
        }
        WebGameProgressor.Post(GAPoints.Event.LoginFlow_LoginToGS);
        if (run.Mode == LoginMode.Guest)
        {
            run.Context.loginAccountInfo.account = _attempt.Account;
            GuestAccounts.Save(_attempt.GuestServer, _attempt.Account);
        }
        // Kept until the server has let the account in, so that after a failed try the guest's
        // game can still be bound.
        if (_attempt.GuestToBind.Length > 0) DeleteGuestBindingToken();
    }

    /// <summary>What the player has seen of the guide decides how the game begins. From then on the line is the reconnector's.</summary>
    IEnumerable<float> WaitForGuide()
    {
        ShowDebugTips("获取角色引导数据...");
        foreach (float wait in run.WaitFor(() => _attempt.HasGuide || !_net.isConnected, LimitSec, At.WaitForGuide)) yield return wait;
        if (_attempt.HasGuide) yield return run.Wait(0, At.GuideKnown);
        // The server has thought better of it, or somebody has signed in to this account on another device since: the reconnector would leave the player in
        // the game without a line.
        if (_attempt.Failure != null || _attempt.KickOut != null)
        {
            yield return Refuse();
            yield break;
        }
        if (!_attempt.HasGuide)
        {
            yield return RetryOrFail(LoginError.NoGuide, Describe());
            yield break;
        }
        // The line may have broken after the guide came, which still counts as entering;
        // isConnected tells the reconnector in which state it takes over.
        NetReconnectorAPI.SaveConnectionInfo(
            _attempt.DeviceId, _net.ip, _net.port, _net.isConnected, (int)_attempt.AccountType, _attempt.Account, _attempt.UserId);
        NetReconnectorAPI.ResetKickOutState(false);
        run.Flow.HideWaitingUI(At.HandOver);
        _outcome = Outcome.Entered;
    }

    /// <summary>
    /// The codes of the account itself, -4 to -2, are outside this range, so a fast login refused
    /// with -3 ends in an error and not at the channel.
    /// </summary>
    static bool IsStaleSign(G2U_LoginFailed message) => message.m_failed is >= -10 and <= -7;

    static void ShowNote(string server)
    {
        if (!ServerListDataHelper.sharedInstance!.TryGetCurrentServerNote(out string note, server) || note.Length == 0)
            note = CommonUtilsAPI.GetLocalizedText(Text_Closed);
        if (note.Length > 0) LoginScreen.Ready?.ShowServerNote(note);
    }

    /// <summary>
    /// Starts the connection without waiting for it. The handlers of the try before have to go, or
    /// they would repeat the work of OnSuccess and OnFailure on the old attempt. The account is
    /// settled before the new handlers are registered, since these may replace it.
    /// </summary>
    void Connect()
    {
        WebGameProgressor.Post(GAPoints.Event.LoginFlow_ConnectToGS);
        _net.SetIPAddress(_attempt.Ip, _attempt.Port);
        _net.AsyncConnect(ConnectTimeoutMS);
        run.StopListening();
        if (IsOneTimeTokenLoginMode(run.Mode)) run.Context.loginAccountInfo.account = "";
        // A guest's account belongs to one server, so it is looked up for the server of this try;
        // a fast login takes the one in the context.
        _attempt.Account = run.Mode == LoginMode.Guest && run.FastInfo == null
            ? GuestAccounts.Find(_attempt.GuestServer) : run.Context.loginAccountInfo.account ?? "";
        run.Listen(_attempt.Handlers);
    }

    /// <summary>An account that has a game of its own would lose it to the guest's: then the player decides.</summary>
    IEnumerable<float> ChooseGuestToBind()
    {
        // An empty server address and a negative type set no limit. A token saved with type 3 is
        // left alone in a login of type 5.
        string guest = GetGuestBindingToken(out int type, out string serverAddress);
        GameServerAccountType accountType = ChannelModes.AccountTypeOf(run.Mode);
        // It lets in whoever has it, so no other server gets it: it waits for a login to which it belongs.
        if (guest.Length == 0 || (serverAddress.Length > 0 && serverAddress != _attempt.Address) || (type >= 0 && type != (int)accountType)) yield break;
        _attempt.GuestToBind = guest;
        run.Listen(_attempt.KnownAccountHandler);
        ShowDebugTips("确认玩家账号是否已经存在...");
        U2G_UserIsExist question = U2G_UserIsExist.sharedInstance;
        (question.m_uid, question.m_accountType) = (_attempt.Account, (sbyte)accountType);
        GameServerRequest.Send(question);
        yield return run.Wait(0, At.AskForOwnGame);
        int deadline = LoginRun.Now + LongestStepSec;
        while (_attempt.IsKnownAccount == null && LoginRun.Now <= deadline) yield return run.Wait(PauseOfQuestion, At.WaitForOwnGame);
        if (_attempt.IsKnownAccount == null)
        {
            ULogFile.Shared.instance.LogWarning("The game server does not say whether the account has a game. The guest's game waits for the next login.");
            // Emptied for this try only, while the saved token stays; it also makes the handler
            // drop a late answer.
            _attempt.GuestToBind = "";
            yield break;
        }
        // An account without a game is bound with no question. The answer is kept in _binds from
        // try to try, so the player is not asked twice.
        if (_binds == null && _attempt.IsKnownAccount == true)
        {
            run.Flow.HideWaitingUI(At.ShowBindQuestion);
            CommonUtilsAPI.OpenConfirmWindow(
                CommonUtilsAPI.GetLocalizedText(Text_BindTitle), CommonUtilsAPI.GetLocalizedText(Text_BindContent),
                CommonUtilsAPI.GetLocalizedText(Text_BindYes), CommonUtilsAPI.GetLocalizedText(Text_BindNo),
                () => _binds = true, () => _binds = false, ConfirmType.YesOrNo, null);
            while (_binds == null) yield return run.Wait(0, At.WaitForBindAnswer);
            run.Flow.ShowWaitingUI(At.BindAnswered);
        }
        // Null, for an account without a game, and true both go on to bind. A no also deletes the
        // token, so the guest's game is not offered again.
        if (_binds != false) yield break;
        _attempt.GuestToBind = "";
        DeleteGuestBindingToken();
    }

    /// <summary>
    /// Sends the saved request as it was, with its own device id and app version rather than the
    /// present ones. The device id goes back to the caller, which passes it to the reconnector.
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
    IEnumerable<float> WaitForVerdict()
    {
        int deadline = LoginRun.Now + LimitSec, lastNote = 0;
        while (_attempt.UserId == 0 || _attempt.Account.Length == 0)
        {
            yield return run.Wait(0, At.WaitForVerdict);
            // A guest's account comes in a message of its own, for which there is no limit while the line holds.
            if (_attempt.Failure != null || _attempt.KickOut != null || !_net.isConnected || (_attempt.UserId == 0 && LoginRun.Now > deadline)) yield break;
            // A note for debugging, at most once in a second that divides by 4: at 1000 and then
            // at 1004, however many frames lie between.
            if (!UDebug.enabled || LoginRun.Now % 4 != 0 || LoginRun.Now == lastNote) continue;
            lastNote = LoginRun.Now;
            ULogFile.Shared.instance.Log(
                "LoginFlow: waiting for login results: userId = {0}, account = '{1}', msg_loginSuccess = {2}",
                _attempt.UserId, run.Mode == LoginMode.Guest ? LoginSecrets.Hide(_attempt.Account) : _attempt.Account, _attempt.HasSucceeded);
        }
    }

    /// <summary>
    /// Chooses between the channel, an error and another try. A fast login goes back to the channel
    /// when the server said nothing or refused the sign, as with -8; a refusal with -3 or a kickout
    /// is an error. Other logins fail on a refusal or kickout, and are tried again only when there
    /// was neither.
    /// </summary>
    float Refuse()
    {
        bool isLineOrSign = _attempt.Failure == null ? _attempt.KickOut == null : IsStaleSign(_attempt.Failure);
        if (run.FastInfo != null && isLineOrSign)
        {
            _outcome = Outcome.Relogin;
            return 0;
        }
        // A late failure after a success does not count against the stored guest account, and
        // neither does a code outside -4 to -2.
        if (run.Mode == LoginMode.Guest && run.FastInfo == null && !_attempt.HasSucceeded
            && _attempt.Failure != null && LoginFlow.CheckLoginFailed_AccountError(_attempt.Failure))
            GuestAccounts.Refuse(_attempt.GuestServer, _attempt.Account);
        if (_attempt.Failure != null) return run.Fail(LoginError.Refused, $"{_attempt.Failure.m_failed}", Describe());
        if (_attempt.KickOut != null) return run.Fail(LoginError.KickedOut, $"{_attempt.KickOut.m_reason}", Describe());
        return RetryOrFail(LoginError.NoVerdict, Describe());
    }

    /// <summary>
    /// Takes over extra: run.Fail gets it when no retry is left, otherwise it is disposed here.
    /// Again makes EnterGame begin a new attempt, so callers have to leave their part after
    /// yielding this.
    /// </summary>
    float RetryOrFail(LoginError error, Dataset? extra = null)
    {
        if (_retriesLeft < 1) return run.Fail(error, NetState, extra);
        extra?.Dispose();
        _retriesLeft--;
        ShowDebugTips("重试连接游戏服务器...");
        _outcome = Outcome.Again;
        return 0;
    }

    /// <summary>
    /// The dataset comes from a pool, so whoever gets it has to dispose it, as RetryOrFail and
    /// LoginFlow.RaiseError do.
    /// </summary>
    Dataset Describe()
    {
        Dataset extra = Dataset.FromPool(Dataset.Type.Default);
        extra.Set("msg_kickout", _attempt.KickOut);
        extra.Set("msg_login_failed", _attempt.Failure);
        return extra;
    }

    /// <summary>New players begin with the guide, which leads them into the game itself.</summary>
    void HandOver()
    {
        Utils.PCall(PlatformAPI.GetSharedPara);
        if (IGuideSystem.Static.sharedInstance is { } guide && Utils.PRCall(guide.IsNewPlayer, false))
        {
            // Set before the guide starts: LoginFlow.Stop logs a running login as killed unless
            // its action is EnterGame, Finished or Failed. The same holds for Finished before the
            // change to the lobby.
            run.Context.curAction = LoginActionId.EnterGame;
            Utils.PCall(guide.TriggerNewPlayerGuide);
            return;
        }
        run.Context.curAction = LoginActionId.Finished;
        WebGameProgressor.Post(GAPoints.Event.LoginFlow_EnterGame);
        LevelLoadingStateBase.ChangeState(GameStateId.Lobby, null);
    }
}
