using System;
using System.Collections.Generic;
using System.Globalization;
using Engine;
using Morvek.Base;
using Morvek.Core.AOT;
using Morvek.Modules.PatchSystem;
using Morvek.Services.Authentication;
using RuntimePrefs = Morvek.Base.EngineAPIWrapperBase.RuntimePrefsAPI;

namespace PlumeGame.Login;

/// <summary>The login as the game sees it. The class above the launcher fills it in.</summary>
public abstract class LoginFlowBase
{
    public const string PrefsKey_Login_ID = "LOGIN_SERVER_ID", PrefsKey_Login_IP = "LOGIN_SERVER_IP", PrefsKey_Login_Port = "LOGIN_SERVER_PORT";
    public const string PrefsKey_Login_Account = "LOGIN_SERVER_ACCOUNT", PrefsKey_Login_Guest_Account = "LOGIN_SERVER_GUEST_ACCOUNT";
    public const string PrefsKey_Login_Guest_Agree = "LOGIN_SERVER_GUEST_AGREE", PrefsKey_Login_Mode = "LOGIN_MODE";
    public const string PrefsKey_Login_LastRequestInfo = "^-^LOGIN_LAST_REQUEST_INFO", PrefsKey_Login_ConnectSign = "^-^LOGIN_CONNECT_SIGN";
    public const string PrefsKey_Login_GuestBindingToken = "^-^LOGIN_GUEST_BINDING_TOKEN";
    public const string PrefsKey_Login_GuestBindingAccountType = "^-^LOGIN_GUEST_BINDING_ACCOUNT_TYPE";
    public const string PrefsKey_Login_GuestBindingServerAddress = "^-^LOGIN_GUEST_BINDING_SERVER_ADDRESS";
    public const string Default_Login_IP = "game.plume.test";
    public const int Default_Login_Port = 20000;
    public const bool AutoConnectToGS = false;

    /// <summary>Names a server for the next start only.</summary>
    public const string PrefsKey_Login_IPOverride = "LOGIN_SERVER_IP_OVERRIDE", PrefsKey_Login_PortOverride = "LOGIN_SERVER_PORT_OVERRIDE";

    /// <summary>With which account the player plays; known for this run only.</summary>
    public const string Key_AccountType = "__LOGIN_FLOW_SERVER_ACCOUNT_TYPE", Key_AccountSubType = "__LOGIN_FLOW_SERVER_ACCOUNT_SUB_TYPE";
    public const string Key_AccountPlatform = "__LOGIN_FLOW_PLATFORM", Key_AccountIsValid = "__LOGIN_FLOW_LOGIN_SUCCESS";

    public static Func<LoginFlowBase>? API_CreateInstance;
    public static Action? API_DoApplicationNeedToUpdatePrompt;
    public static IsExclusiveLoginModeFunc? API_IsExclusiveLoginMode;
    public static Action<LoginMode>? API_SwitchAuthSocialPlatformForLogin;

    /// <summary>While it is set, nobody signs in.</summary>
    public static bool ApplicationShouldBeUpdated;
    /// <summary>True until the first login of this run has begun.</summary>
    public static bool s_isFirstTimeLogin = true;

    /// <summary>What the login screen calls the ways in.</summary>
    public static readonly List<(LoginMode mode, string name)> LoginModeGUINameMapping =
    [
        (LoginMode.Default, "default"),
        (LoginMode.Guest, "guest"),
        (LoginMode.Apple, "apple"),
        (LoginMode.Facebook, "facebook"),
        (LoginMode.Google, "google"),
        (LoginMode.GooglePlay, "googleplay"),
        (LoginMode.WeChat, "wechat"),
        (LoginMode.WeChat_Ulvo, "wechat_ulvo"),
        (LoginMode.WeChat_Velka, "wechat_velka"),
        (LoginMode.ZarvoLand, "zarvoland"),
        (LoginMode.ByteDance, "bytedance"),
        (LoginMode.Quick, "quick"),
        (LoginMode.QuickGame, "quickgame"),
        (LoginMode.Huawei_QuickApp, "huawei_quickapp"),
        (LoginMode.Tovar, "tovar"),
        (LoginMode.Velka_WeChat, "velka_wechat"),
        (LoginMode.Velka_ByteDance, "velka_bytedance"),
        (LoginMode.Velka_KuaiShou, "velka_kuaishou"),
        (LoginMode.KuaiShou, "kuaishou"),
    ];

    protected LoginContext? m_loginContext;
    /// <summary>The number of the waiting indicator that is shown; 0 for none.</summary>
    protected int m_waitingWnd;

    public delegate bool IsExclusiveLoginModeFunc(LoginMode mode, out bool supportGuest);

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
            // The log gets the text below.
        }
        ULogFile.Shared.instance.Log("LoginFlow debug tips: '{0}'", text);
    }

    // What the next login takes over from the last one.

    public static LoginServerIPAddress GetLoginIPAddressFromPrefs()
    {
        if (LocalPrefs.HasKey(PrefsKey_Login_IPOverride) && LocalPrefs.HasKey(PrefsKey_Login_PortOverride))
        {
            var overridden = new LoginServerIPAddress
            {
                id = -1, ip = LocalPrefs.GetString(PrefsKey_Login_IPOverride), port = LocalPrefs.GetInt(PrefsKey_Login_PortOverride),
            };
            LocalPrefs.DeleteKey(PrefsKey_Login_IPOverride);
            LocalPrefs.DeleteKey(PrefsKey_Login_PortOverride);
            LocalPrefs.Save();
            if (overridden.port > 0 && overridden.ip.Length > 0)
            {
                ULogFile.Shared.instance.Log("Use overrided login ip: '{0}:{1}'", overridden.ip, overridden.port);
                return overridden;
            }
        }
        return new()
        {
            id = LocalPrefs.GetInt(PrefsKey_Login_ID, -1),
            ip = LocalPrefs.GetString(PrefsKey_Login_IP, Default_Login_IP),
            port = LocalPrefs.GetInt(PrefsKey_Login_Port, Default_Login_Port),
        };
    }

    public static void SaveLoginIPAddressToPrefs(string? ip, int port, LoginMode? mode = null, int serverId = -1)
    {
        if (string.IsNullOrEmpty(ip) || port < 0) return;
        LocalPrefs.SetString(PrefsKey_Login_IP, ip);
        LocalPrefs.SetInt(PrefsKey_Login_Port, port);
        if (serverId >= 1) LocalPrefs.SetInt(PrefsKey_Login_ID, serverId);
        else LocalPrefs.DeleteKey(PrefsKey_Login_ID);
        if (mode != null) LocalPrefs.SetString(PrefsKey_Login_Mode, mode.Value.ToString());
        LocalPrefs.Save();
        ULogFile.Shared.instance.Log(
            "Save Login IPAddress:\nip = '{0}'\nport = {1}\nmode = {2}\nserverId = {3}", ip, port, mode?.ToString() ?? "null", serverId);
    }

    // A guest has no token: whoever knows the account's name gets in. Here is only the last one; GuestAccounts has one for each server.

    public static string GetLoginAccountFromPrefs(string? fallback = null, bool guest = false)
    {
        string account = guest ? LoginSecrets.Get(PrefsKey_Login_Guest_Account) : LocalPrefs.GetString(PrefsKey_Login_Account);
        return account.Length > 0 ? account : fallback ?? "";
    }

    public static bool TryGetLoginAccountFromPrefs(out string name, string? fallback = null, bool guest = false)
    {
        name = GetLoginAccountFromPrefs(null, guest);
        if (name.Length > 0) return true;
        name = fallback ?? "";
        return false;
    }

    public static bool DeleteLoginAccountFromPrefs(bool save, bool guest = false)
    {
        if (!guest) return Delete(save, PrefsKey_Login_Account);
        string account = GetLoginAccountFromPrefs(null, guest);
        if (!LoginSecrets.Delete(PrefsKey_Login_Guest_Account)) return false;
        GuestAccounts.Forget(account);
        return true;
    }

    /// <summary>True when it is another account than before.</summary>
    public static bool SaveLoginAccountToPrefs(string? account, bool save, bool guest = false)
    {
        ULogFile.Shared.instance.Log("Save Login account: '{0}', guest: {1}", account == null ? "<null>" : guest ? LoginSecrets.Hide(account) : account, guest);
        string trimmed = account?.Trim() ?? "";
        if (trimmed.Length == 0) return DeleteLoginAccountFromPrefs(save, guest);
        if (GetLoginAccountFromPrefs(null, guest) == trimmed) return false;
        if (guest) LoginSecrets.Set(PrefsKey_Login_Guest_Account, trimmed);
        else LocalPrefs.SetString(PrefsKey_Login_Account, trimmed);
        if (save) LocalPrefs.Save();
        return true;
    }

    public static string GetLoginMode() => LocalPrefs.GetString(PrefsKey_Login_Mode);
    public static LoginMode GetLoginModeType() =>
        Enum.TryParse(GetLoginMode(), out LoginMode mode) && mode.ToString() == GetLoginMode() ? mode : LoginMode.Default;
    public static void DeleteLoginMode() => Delete(true, PrefsKey_Login_Mode);

    public static void DeleteLastLoginRequestInfo() => LoginSecrets.Delete(PrefsKey_Login_LastRequestInfo, PrefsKey_Login_ConnectSign);

    /// <summary>With it the next start signs in without the channel.</summary>
    public static void SaveConnectSign(string? connectSign) =>
        LoginSecrets.SetScrambled(PrefsKey_Login_ConnectSign, connectSign, LoginSecrets.SignKey);

    /// <summary>With it the player can go on with a guest's game under an account.</summary>
    public static void SaveGuestBindingToken(string? token, int accountType, string? serverAddress)
    {
        if (string.IsNullOrEmpty(token))
        {
            DeleteGuestBindingToken();
            return;
        }
        LoginSecrets.Set(PrefsKey_Login_GuestBindingToken, token);
        LocalPrefs.SetInt(PrefsKey_Login_GuestBindingAccountType, accountType);
        LocalPrefs.SetString(PrefsKey_Login_GuestBindingServerAddress, serverAddress ?? "");
        LocalPrefs.Save();
    }

    public static bool DeleteGuestBindingToken()
    {
        if (!LoginSecrets.Delete(PrefsKey_Login_GuestBindingToken)) return false;
        Delete(true, PrefsKey_Login_GuestBindingAccountType, PrefsKey_Login_GuestBindingServerAddress);
        return true;
    }

    /// <param name="accountType">-1 when it is unknown.</param>
    public static string GetGuestBindingToken(out int accountType, out string serverAddress)
    {
        accountType = LocalPrefs.GetInt(PrefsKey_Login_GuestBindingAccountType, -1);
        if (!Enum.IsDefined((GameServerAccountType)accountType)) accountType = -1;
        serverAddress = LocalPrefs.GetString(PrefsKey_Login_GuestBindingServerAddress);
        return LoginSecrets.Get(PrefsKey_Login_GuestBindingToken);
    }

    /// <summary>Takes "name:ip:port", as the login screen lists the servers.</summary>
    public static bool ParseIPPortFromUIOptionText(string? text, out string ip, out int port)
    {
        (ip, port) = (Default_Login_IP, Default_Login_Port);
        string[] parts = (text ?? "").Split(':', StringSplitOptions.RemoveEmptyEntries);
        if (parts.Length < 3 || !int.TryParse(parts[2], NumberStyles.Integer, CultureInfo.InvariantCulture, out int number)) return false;
        (ip, port) = (parts[1], number);
        return true;
    }

    /// <summary>Until the next login nobody can tell with which account the player plays.</summary>
    public static void DeleteLoginAccountInfo()
    {
        RuntimePrefs.Remove(Key_AccountType);
        RuntimePrefs.Remove(Key_AccountSubType);
        RuntimePrefs.Remove(Key_AccountPlatform);
        RuntimePrefs.Remove(Key_AccountIsValid);
    }

    /// <summary>Deletes preferences, and tells whether there was any of them.</summary>
    static bool Delete(bool save, params ReadOnlySpan<string> keys)
    {
        bool isAny = false;
        foreach (string key in keys)
        {
            if (!LocalPrefs.HasKey(key)) continue;
            LocalPrefs.DeleteKey(key);
            isAny = true;
        }
        if (isAny && save) LocalPrefs.Save();
        return isAny;
    }

    public static AuthenticationType GetAuthenticationTypeFromLoginMode(LoginMode mode) => mode switch
    {
        LoginMode.Guest => AuthenticationType.Anonymous,
        // From here on the two have the same names.
        > LoginMode.Guest and <= LoginMode.KuaiShou => Enum.Parse<AuthenticationType>(mode.ToString()),
        _ => AuthenticationType.Local,
    };

    public static LoginMode GetLoginModeFromAuthenticationType(AuthenticationType type) => type switch
    {
        AuthenticationType.Anonymous => LoginMode.Guest,
        _ => Enum.TryParse(type.ToString(), out LoginMode mode) && Enum.IsDefined(type) ? mode : LoginMode.Default,
    };

    /// <summary>Whether the channel's token serves once only. The game server's number of the player is then the account.</summary>
    public static bool IsOneTimeTokenLoginMode(LoginMode mode) => mode is
        LoginMode.WeChat or LoginMode.WeChat_Velka or LoginMode.WeChat_Ulvo or LoginMode.ZarvoLand or LoginMode.ByteDance or
        LoginMode.Huawei_QuickApp or LoginMode.Velka_WeChat or LoginMode.Velka_ByteDance or LoginMode.Velka_KuaiShou or LoginMode.KuaiShou;

    public static bool IsOneTimeTokenLoginMode(GameServerAccountType type) =>
        Enum.TryParse(type.ToString(), out LoginMode mode) && IsOneTimeTokenLoginMode(mode);
    public static bool IsOneTimeTokenLoginMode(AuthenticationType type) => IsOneTimeTokenLoginMode(GetLoginModeFromAuthenticationType(type));

    /// <summary>For the game's own use; a login asks for the account type that its build knows.</summary>
    public static GameServerAccountType ConvertAccountTypeFromLoginMode(LoginMode mode) => (mode, EngineUtils.platform) switch
    {
        (LoginMode.Guest, RuntimePlatform.IPhonePlayer) => GameServerAccountType.Guest_iOS,
        (LoginMode.Guest, RuntimePlatform.Android) => GameServerAccountType.Guest_Android,
        (LoginMode.Facebook, RuntimePlatform.IPhonePlayer) => GameServerAccountType.Facebook_iOS,
        (LoginMode.Facebook, RuntimePlatform.Android) => GameServerAccountType.Facebook_Android,
        (LoginMode.Quick or LoginMode.QuickGame or LoginMode.Huawei_QuickApp or LoginMode.Tovar, _) => GameServerAccountType.None,
        _ => Enum.TryParse(mode.ToString(), out GameServerAccountType type) ? type : GameServerAccountType.None,
    };
}
