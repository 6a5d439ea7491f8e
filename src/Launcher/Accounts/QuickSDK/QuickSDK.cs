using System;
using Engine;
using Morvek.Core;

namespace quicksdk;

/// <summary>
/// The channel's package, as a computer stands in for it: accounts are those of a web service, and the channel's screens are one sheet.
/// All answers come some frames after the question.
/// </summary>
public sealed class QuickSDK
{
    /// <summary>The message of a login that the player gave up.</summary>
    public const string Cancelled = "cancelled";

    enum State { Off, Starting, Ready, Failed }

    /// <summary>The account that signed in last, and the next time signs in without a question.</summary>
    const string Key_Account = "QUICKSDK_ACCOUNT";

    static readonly QuickSDK s_instance = new();

    QuickSDKListener? _listener;
    State _state;
    bool _isLoginWanted;
    string _userId = "";
    /// <summary>Counts logouts: a login that began before the last one fails.</summary>
    int _session;

    QuickSDK() { }

    static ChannelProfile Channel => Application.channel;

    public static QuickSDK getInstance() => s_instance;

    public void setListener(QuickSDKListener listener) => _listener = listener;

    /// <summary>Empty as soon as a logout was asked for.</summary>
    public string userId() => _userId;

    public bool isChannelHasExitDialog() => Channel.HasExitDialog;

    public void init()
    {
        _state = State.Starting;
        if (Channel.SignedIn.Length > 0) PlayerPrefs.SetString(Key_Account, Channel.SignedIn);
        Answer(EndInit);
    }

    public void reInit() => init();

    /// <summary>Signs the player in; while the package starts, this waits.</summary>
    public void login()
    {
        _isLoginWanted = _state == State.Starting;
        if (_isLoginWanted) return;
        if (_state != State.Ready) Answer(() => _listener?.onLoginFailed(new ErrorMsg { errMsg = "not initialised" }));
        else if (PlayerPrefs.GetString(Key_Account) is { Length: > 0 } name) SignIn(name);
        else AskForAccount();
    }

    public void logout()
    {
        _session++;
        _userId = "";
        PlayerPrefs.DeleteKey(Key_Account);
        Answer(() => _listener?.onLogoutSuccess());
    }

    /// <summary>Asks the player only when the channel has a dialog for it.</summary>
    public void exit()
    {
        if (Channel.HasExitDialog) ChannelSheet.AskForExit(() => _listener?.onExitSuccess());
        else Answer(() => _listener?.onExitSuccess());
    }

    /// <summary>The channel shows its players where their friends play. Nobody looks at it here.</summary>
    public void createRole(GameRoleInfo role) { }
    public void enterGame(GameRoleInfo role) { }
    public void updateRole(GameRoleInfo role) { }

    void EndInit()
    {
        _state = Channel.FailsToStart ? State.Failed : State.Ready;
        if (_state == State.Ready) _listener?.onInitSuccess();
        else _listener?.onInitFailed(new ErrorMsg { errMsg = "the channel does not start on this device" });
        if (_isLoginWanted) login();
    }

    void AskForAccount() => ChannelSheet.AskForAccount(SignIn, () => _listener?.onLoginFailed(new ErrorMsg { errMsg = Cancelled }));

    /// <param name="name">Empty for somebody new.</param>
    void SignIn(string name)
    {
        int session = _session;
        AccountService.SignIn(name, (user, error, isRefused) => Answer(() =>
        {
            if (session != _session) error = "signed out";
            else if (isRefused)
            {
                // The next start would only be refused again.
                PlayerPrefs.DeleteKey(Key_Account);
                AskForAccount();
                return;
            }
            if (error != null || user == null)
            {
                _listener?.onLoginFailed(new ErrorMsg { errMsg = error });
                return;
            }
            _userId = user.uid!;
            PlayerPrefs.SetString(Key_Account, name.Length > 0 ? name : user.userName!);
            PlayerPrefs.Save();
            _listener?.onLoginSuccess(user);
        }));
    }

    static void Answer(Action answer) => DeferredActionQueue.PostAction(answer, Channel.DelayFrames);
}
