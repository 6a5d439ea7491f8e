using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Network.Messages.PlumeGame.Bridge;
using NetProto;
using PlumeGame;
using PlumeGame.Login;
using static Network.Messages.PlumeGame.INetReconnector;

namespace Network.Messages.PlumeGame;

/// <summary>Brings a lost line back while the player plays on, or else the player back to the login.</summary>
public sealed class NetReconnector : INetReconnector
{
    /// <summary>They take some 45 seconds, with <see cref="AnswerSec"/> for each and growing pauses between them. Then the player sees the login.</summary>
    const int Attempts = 6;
    const int ConnectTimeoutMS = 5000, Accepted = 0;
    const float AnswerSec = 6, FirstPauseSec = 0.5f;

    static readonly NetReconnector s_instance = new();

    NetMessageReg? _handlers;
    IEnumerator<float>? _task;
    Status _status;
    bool _isEnabled, _hasKey;
    /// <summary>What the server says to the player who comes back; null before it has.</summary>
    sbyte? _verdict;
    string _sign = "", _ip = "";
    int _port;
    /// <summary>0 until a login has handed the line over: while it goes on, it mends its line itself.</summary>
    long _userId;

    public static void ExportAPIs()
    {
        NetReconnectorAPI.API_get_valid = static () => true;
        NetReconnectorAPI.API_get_sharedInstance = static () => s_instance;
        NetReconnectorAPI.API_TryReturnToLoginState = s_instance.ReturnToLogin;
        NetReconnectorAPI.API_SetEnable = s_instance.SetEnable;
        NetReconnectorAPI.API_SaveReconnectSign = s_instance.SaveSign;
        NetReconnectorAPI.API_SaveConnectionInfo = (_, ip, port, connected, _, _, userId) => s_instance.TakeLine(ip ?? "", port, connected, userId);
        s_instance.Listen();
    }

    void Listen()
    {
        if (_handlers != null) return;
        _handlers = new NetMessageReg(
            NetMessageReg.BindProxy<G2U_ClientMsgKey>(_ => _hasKey = true),
            NetMessageReg.BindProxy<G2U_ReconectResult>(message => _verdict = message.m_result),
            NetMessageReg.BindProxy<G2U_KickOut>(message => OnKickOut(message)));
        Networker.sharedInstance!.onStateChanged += OnLine;
    }

    void SetEnable(bool enable, string? reason, Status? status, bool disconnectNetworkWhenDisable)
    {
        ULogFile.Shared.instance.Log("Reconnector: enable = {0}, '{1}'", enable, reason);
        _isEnabled = enable;
        _status = status ?? (enable ? _status : Status.Disabled);
        if (enable) return;
        _userId = 0;
        Stop();
        if (disconnectNetworkWhenDisable) Networker.sharedInstance!.Disconnect(notify: true, clearConnectionInfo: true);
    }

    /// <summary>With it the player comes back on a new line, and signs in at the next start.</summary>
    void SaveSign(string? sign)
    {
        _sign = sign ?? "";
        LoginFlowBase.SaveConnectSign(sign);
    }

    void TakeLine(string ip, int port, bool isConnected, long userId)
    {
        (_ip, _port, _userId) = (ip, port, userId);
        // It may have broken since the server's last word.
        if (!isConnected) OnLine(SocketClient.Status.Disconnected);
    }

    void OnLine(SocketClient.Status status)
    {
        bool isLost = status is SocketClient.Status.Disconnected or SocketClient.Status.ConnectingTimeout;
        if (!isLost || !_isEnabled || _userId == 0 || _status != Status.Established || _task != null || DisableScope._Disable > 0) return;
        _task = Root.coro!.RunCoroutine(Reconnect(), RoutineSegment.Update);
    }

    /// <summary>Somebody else plays with this account now.</summary>
    void OnKickOut(G2U_KickOut message)
    {
        if (_status != Status.Established) return;
        LoginState.Reason = Words.Choose("This account plays on another device now.", "这个账号已在其他设备上登录。");
        ReturnToLogin($"kicked out: {message.m_reason}", LoginFlow.CheckKickout_AccountError(message) ? LogoutMode.WithLogout : LogoutMode.None);
    }

    IEnumerator<float> Reconnect()
    {
        _status = Status.Connecting;
        int waiting = CommonUtilsAPI.StartWaiting(0);
        try
        {
            for (int i = 0; i < Attempts; i++)
            {
                yield return FirstPauseSec * i;
                (_hasKey, _verdict) = (false, null);
                Networker client = Networker.sharedInstance!;
                client.SetIPAddress(_ip, _port);
                client.AsyncConnect(ConnectTimeoutMS);
                for (float end = Time.realtimeSinceStartup + AnswerSec; !_hasKey && Time.realtimeSinceStartup < end;) yield return 0;
                if (!_hasKey) continue;
                SendSign(client);
                float last = Time.realtimeSinceStartup + AnswerSec;
                while (_verdict == null && client.isConnected && Time.realtimeSinceStartup < last) yield return 0;
                // The new line may be lost again by now.
                if (_verdict == null || _verdict == Accepted && !client.isConnected) continue;
                if (_verdict == Accepted) _status = Status.Established;
                break;
            }
        }
        finally
        {
            CommonUtilsAPI.StopWaiting(waiting);
            _task = null;
        }
        if (_status == Status.Established) yield break;
        // Refused is who has signed in on another device since.
        LoginState.Reason = _verdict is null or Accepted
            ? Words.Choose("The game server does not answer. Please try again.", "无法连接游戏服务器，请稍后再试。")
            : Words.Choose("Your sign-in has run out. Please sign in again.", "登录已失效，请重新登录。");
        ReturnToLogin($"no way back to the game server: {_verdict}", LogoutMode.None);
    }

    void SendSign(Networker client)
    {
        FormMessage message = FormMessage.Create("U2G_Reconect");
        message.Fields.Set("m_userId", _userId);
        message.Fields.Set("m_sign", _sign);
        client.SendMessage(message);
    }

    /// <summary>False when the player is there already.</summary>
    bool ReturnToLogin(string? reason, LogoutMode logout)
    {
        ULogFile.Shared.instance.Log("Back to the login: '{0}', {1}", reason, logout);
        SetEnable(false, reason, null, disconnectNetworkWhenDisable: true);
        bool isThere = IGameSceneManagerAPI.Static.curStateId == GameStateId.Login && !LevelLoadingState.IsUnderWay;
        if (isThere) LoginState.TellReason();
        if (IGameSceneManagerAPI.Static.curScene == null || isThere) return false;
        LevelLoadingState.Go(GameStateId.Login, logout);
        return true;
    }

    void Stop()
    {
        if (_task is { } task) Root.coro?.KillCoroutine(task);
        _task = null;
    }
}
