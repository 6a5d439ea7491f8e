using Engine;
using Launcher;
using Morvek.Base;
using Morvek.Core;
using Morvek.GameManager;
using Morvek.Modules.Downloader;
using Network;
using Network.Messages.PlumeGame.Bridge;
using PlumeGame.Login;
using ServerType = Launcher.ServerListDataHelperAPI.ServerType;
using VersionStatus = Launcher.ServerListDataHelperAPI.VersionStatus;

namespace PlumeGame;

/// <summary>The player chooses a server, says who plays, and goes in.</summary>
sealed class LoginState(IGameScene scene) : LoginStateBase(scene)
{
    /// <summary>Seconds for which a list of servers counts as new, and for which the player waits for a newer one.</summary>
    const float SecondsNew = 1, MostSecondsToWait = 3;

    static bool s_hasBegun;
    static ServerListDataHelper.Data.ServerInfo? s_namedServer;

    /// <summary>Bears what is behind the window.</summary>
    GameObject? _picture;
    LoginWindow? _window;
    /// <summary>True while a list of servers is on its way; null when there is none to wait for.</summary>
    Dataset.Value? _isListing;
    float _timeOfAsking, _timeOfList;
    /// <summary>The list that the player has while a newer one is on its way. Where that cannot be had, it stays.</summary>
    ServerListDataHelper.Data? _knownList;
    bool _startsByItself;
    /// <summary>Whether the channel has to ask who plays, instead of signing the same player in again. It holds for one login.</summary>
    LogoutMode _logout;
    NetMessageReg? _refusals;

    /// <summary>Why the player has to sign in again, until <see cref="TellReason"/> has told it.</summary>
    internal static string Reason { get; set; } = "";

    static bool IsOffline => Application.internetReachability == NetworkReachability.NotReachable;

    /// <summary>How the player left the game decides whether the channel still knows them.</summary>
    public override void OnEnter(StateCue cue)
    {
        WebGameProgressor.Post(GAPoints.Event.LoginState_OnEnter);
        _picture = new GameObject("Evening");
        GameRules.Own.ShowLogin(_picture);
        _logout = cue.stateEnterArg is LogoutMode logout ? logout : LogoutMode.None;
        _refusals = new NetMessageReg(
            NetMessageReg.BindProxy<G2U_LoginFailed>(message => LeaveAccount(LoginFlow.CheckLoginFailed_AccountError(message))),
            NetMessageReg.BindProxy<G2U_KickOut>(message => LeaveAccount(LoginFlow.CheckKickout_AccountError(message))));
        _window = GameWindows.Open<LoginWindow>();
        TellReason();
        // Somebody who is signed in on the device need not be asked.
        _startsByItself = _logout == LogoutMode.OnlyLogout || (!s_hasBegun && !IsOffline && Application.channel.SignedIn.Length > 0);
        s_hasBegun = true;
        WebGameProgressor.Post(GAPoints.Event.LoginState_Prepare_DownloadServerList);
        _knownList = null;
        if (IsOffline) ServerListDataHelper.SetDataFromJSON("");
        _isListing = IsOffline ? Dataset.Value.FromPool() : ServerListDataHelper.DownloadServerList(retry: Retries.ServerListAtLogin);
        Curtain.Raise();
    }

    public override bool OnUpdate(float deltaTime)
    {
        if (_isListing == null || _isListing.Get<bool>()) return true;
        EndListing();
        if (_knownList != null && ServerListDataHelper.sharedInstance is { data: null or { fallback: true } } list) list.data = _knownList;
        ListNamedServer(isChosen: _knownList == null);
        if (!ServerListDataHelper.isReady) WebGameProgressor.Post(GAPoints.Event.LoginState_Prepare_DownloadServerList_Failed);
        if (_window == null) return true;
        _window.ShowServers();
        if (_startsByItself) _window.Begin();
        _startsByItself = false;
        return true;
    }

    public override void OnLeave(StateCue cue)
    {
        WebGameProgressor.Post(GAPoints.Event.LoginState_OnLeave);
        EndListing();
        NetMessageReg.Destroy(ref _refusals);
        flow!.Stop();
        // Broken off, it must not count as one that goes on when the player comes back.
        if (flow.isLogining) flow.context!.failed = true;
        GameWindows.Close<LoginWindow>();
        if (_picture != null) EngineObject.Destroy(_picture);
        (_picture, _window) = (null, null);
    }

    /// <summary>Whether a login has to wait for a list of servers.</summary>
    internal bool IsListing => _isListing != null && (_knownList == null || Time.unscaledTime - _timeOfAsking < MostSecondsToWait);

    /// <summary>Asks for a new list, unless the present one has just come: servers open, close and move while the player stands at the login.</summary>
    internal void RenewServers()
    {
        if (_isListing != null || Time.unscaledTime - _timeOfList < SecondsNew) return;
        _knownList = ServerListDataHelper.isReady ? ServerListDataHelper.sharedInstance!.data : null;
        _timeOfAsking = Time.unscaledTime;
        _isListing = ServerListDataHelper.DownloadServerList(retry: Retries.ServerListAtLogin);
    }

    internal static void TellReason()
    {
        if (Reason.Length > 0) GameWindows.Find<LoginWindow>()?.ShowServerNote(Reason);
        Reason = "";
    }

    internal void Begin(LoginMode mode)
    {
        (flow!.args.logout, _logout) = (_logout, LogoutMode.None);
        flow.Restart(LoginActionId.Start, mode);
    }

    /// <summary>The server that a developer has named in the console is offered until the game ends, and chosen at each return to the login.</summary>
    static void ListNamedServer(bool isChosen)
    {
        if (!ServerListDataHelper.isReady || ServerListDataHelper.sharedInstance is not { data.serverList: { } servers } list) return;
        if (LocalPrefs.HasKey(LoginFlowBase.PrefsKey_Login_IPOverride) && LoginFlowBase.GetLoginIPAddressFromPrefs() is { ip: { } ip } named)
            s_namedServer = new() { name = ip, ip = ip, port = named.port, order = int.MinValue };
        if (s_namedServer == null) return;
        // A list for reviewers offers no other servers.
        s_namedServer.type = list.data.status == VersionStatus.Verifing ? ServerType.Verify : ServerType.Prod;
        if (!servers.Contains(s_namedServer)) servers.Add(s_namedServer);
        if (isChosen) list.SaveCurrentServerName(s_namedServer.name);
    }

    /// <summary>The channel would only come with the same account again: it has to ask the player.</summary>
    void LeaveAccount(bool isRefused)
    {
        if (isRefused) _logout = LogoutMode.WithLogout;
    }

    void EndListing()
    {
        _isListing?.Dispose();
        (_isListing, _timeOfList) = (null, Time.unscaledTime);
    }
}
