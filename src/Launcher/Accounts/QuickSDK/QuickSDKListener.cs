/*
 * Receives the answers of QuickSDK, which keeps one listener, the last given to setListener.
 */
using Engine;

namespace quicksdk;

/// <summary>Hears what the channel answers. Main thread.</summary>
public abstract class QuickSDKListener : Behaviour
{
    public abstract void onInitSuccess();
    public abstract void onInitFailed(ErrorMsg? message);
    public abstract void onLoginSuccess(UserInfo user);
    public abstract void onSwitchAccountSuccess(UserInfo user);
    /// <summary>
    /// Also called when the player gives up the login; errMsg is then QuickSDK.Cancelled.
    /// </summary>
    public abstract void onLoginFailed(ErrorMsg? error);
    public abstract void onLogoutSuccess();
    public abstract void onSucceed(string? infos);
    public abstract void onFailed(string? message);
    public abstract void onExitSuccess();
    public abstract void onPrivaceAgree();
    public abstract void onPrivaceRefuse();
}
