using System;
using Morvek.Base;
using Morvek.Core.AOT;
using Morvek.Modules.PatchSystem;

namespace PlumeGame.Login;

/// <summary>The login as the game sees it. The class above the launcher fills it in.</summary>
public abstract partial class LoginFlowBase
{
    public delegate bool IsExclusiveLoginModeFunc(LoginMode mode, out bool supportGuest);

    public static Func<LoginFlowBase>? API_CreateInstance;
    public static Action? API_DoApplicationNeedToUpdatePrompt;
    public static IsExclusiveLoginModeFunc? API_IsExclusiveLoginMode;
    public static Action<LoginMode>? API_SwitchAuthSocialPlatformForLogin;

    /// <summary>While it is set, nobody signs in.</summary>
    public static bool ApplicationShouldBeUpdated;
    /// <summary>Until the first login of this run has begun.</summary>
    public static bool s_isFirstTimeLogin = true;

    protected LoginContext? m_loginContext;
    /// <summary>Of the waiting indicator; 0 for none.</summary>
    protected int m_waitingWnd;

    static LoginFlowBase() => Utils.PCall(Bind);

    static void Bind() => Facade.Bind(typeof(LoginFlowBase), "PlumeGame.Login.LoginFlow", AssemblyID.Assembly_Host);

    public static string appVersion => PatchSystem.GetAppVersion();

    public LoginArgs args { get; set; } = new();
    public LoginContext? context => m_loginContext;
    public bool isLogining => m_loginContext is { failed: false, curAction: LoginActionId.Start or LoginActionId.InitSDK or LoginActionId.LoginSDK };

    public static LoginFlowBase? CreateInstance() => API_CreateInstance?.Invoke();
    public static void DoApplicationNeedToUpdatePrompt() => API_DoApplicationNeedToUpdatePrompt?.Invoke();
    public static void SwitchAuthSocialPlatformForLogin(LoginMode mode) => API_SwitchAuthSocialPlatformForLogin?.Invoke(mode);

    /// <summary>Whether a build with this way in offers no other.</summary>
    public static bool IsExclusiveLoginMode(LoginMode mode, out bool supportGuest)
    {
        supportGuest = false;
        return API_IsExclusiveLoginMode?.Invoke(mode, out supportGuest) ?? false;
    }

    /// <summary>Ends the present login and begins another.</summary>
    /// <param name="initActionId">Where it begins; with a later stage than the start, what is known of the player is kept.</param>
    /// <param name="mode">Null keeps the way in.</param>
    public abstract bool Restart(LoginActionId? initActionId, LoginMode? mode);

    public abstract void Stop();

    /// <summary>Also forgets what is known of the player.</summary>
    public abstract void Release();

    /// <param name="checkpoint">Where the login stands, for the log.</param>
    public void ShowWaitingUI(int checkpoint)
    {
        if (m_waitingWnd <= 0) m_waitingWnd = SystemUIBaseAPI.ShowWaitingUI();
        ULogFile.Shared.instance.Log("LoginFlow.ShowWaitingUI( {0} )", checkpoint);
    }

    public void HideWaitingUI(int checkpoint)
    {
        if (m_waitingWnd > 0) SystemUIBaseAPI.HideWaitingUI(ref m_waitingWnd);
        ULogFile.Shared.instance.Log("LoginFlow.HideWaitingUI( {0} )", checkpoint);
    }

    public static void ShowTips(string text)
    {
        ULogFile.Shared.instance.Log("LoginFlow tips: {0}", text);
        try
        {
            CommonUtilsAPI.ShowTips(text);
        }
        catch
        {
            // The log has the text; a login does not end for a tip.
        }
    }

    public static void ShowDebugTips(string text)
    {
        try
        {
            if (UDebug.enabled || EngineUtils.isEditor) CommonUtilsAPI.ShowDebugTips(text);
        }
        catch
        {
            // As above.
        }
        ULogFile.Shared.instance.Log("LoginFlow debug tips: '{0}'", text);
    }
}
