using Engine;
using Launcher;
using Morvek.Base;
using Morvek.Core;
using Morvek.GameManager;
using PlumeGame.Login;

namespace PlumeGame;

/// <summary>The clearing in the evening: the player chooses a server and goes in.</summary>
sealed class LoginState(IGameScene scene) : LoginStateBase(scene)
{
    static bool s_hasBegun;

    GameObject? _place;
    LoginWindow? _window;
    /// <summary>True while the list of servers is on its way.</summary>
    Dataset.Value? _isListing;
    bool _startsByItself;

    static bool IsOffline => Application.internetReachability == NetworkReachability.NotReachable;

    /// <summary>How the player left the game decides whether the channel still knows them.</summary>
    public override void OnEnter(StateCue cue)
    {
        WebGameProgressor.Post(GAPoints.Event.LoginState_OnEnter);
        _place = new GameObject("Evening");
        Evening.Fall(_place, Dusk.Sunset).Greet();
        flow!.args.logout = cue.stateEnterArg is LogoutMode logout ? logout : LogoutMode.None;
        _window = GameWindows.Open<LoginWindow>();
        // Somebody who is signed in on the device need not be asked.
        _startsByItself = flow.args.logout == LogoutMode.OnlyLogout || (!s_hasBegun && !IsOffline && Application.channel.SignedIn.Length > 0);
        s_hasBegun = true;
        WebGameProgressor.Post(GAPoints.Event.LoginState_Prepare_DownloadServerList);
        if (IsOffline) ServerListDataHelper.SetDataFromJSON("");
        _isListing = IsOffline ? Dataset.Value.FromPool() : ServerListDataHelper.DownloadServerList(retry: 1);
        Curtain.Raise();
    }

    public override bool OnUpdate(float deltaTime)
    {
        if (_isListing == null || _isListing.Get<bool>()) return true;
        EndListing();
        if (!ServerListDataHelper.isReady) WebGameProgressor.Post(GAPoints.Event.LoginState_Prepare_DownloadServerList_Failed);
        if (_window == null) return true;
        _window.ShowServers();
        if (_startsByItself) _window.Begin();
        return true;
    }

    public override void OnLeave(StateCue cue)
    {
        WebGameProgressor.Post(GAPoints.Event.LoginState_OnLeave);
        EndListing();
        flow!.Stop();
        // Else each later login would sign the player out first.
        flow.args.logout = LogoutMode.None;
        GameWindows.Close<LoginWindow>();
        if (_place != null) EngineObject.Destroy(_place);
        (_place, _window) = (null, null);
    }

    void EndListing()
    {
        _isListing?.Dispose();
        _isListing = null;
    }
}
