/*
 * Carries over from one login to the next the server address, the account name, the login mode,
 * the connect sign and the guest binding. Ordinary values go straight to LocalPrefs, while the
 * guest's name, the connect sign and the binding token go through LoginSecrets, so each must be
 * read, written and deleted by the same way. Savers treat an empty account or token as a request
 * to delete it. The account info is apart from this: it sits in RuntimePrefs and is only removed
 * here.
 */
using System;
using System.Globalization;
using Morvek.Base;
using RuntimePrefs = Morvek.Base.EngineAPIWrapperBase.RuntimePrefsAPI;

namespace PlumeGame.Login;

/// <summary>What the next login takes over from the last one.</summary>
public abstract partial class LoginFlowBase
{
    public const string PrefsKey_Login_ID = "LOGIN_SERVER_ID", PrefsKey_Login_IP = "LOGIN_SERVER_IP", PrefsKey_Login_Port = "LOGIN_SERVER_PORT";
    public const string PrefsKey_Login_Account = "LOGIN_SERVER_ACCOUNT", PrefsKey_Login_Guest_Account = "LOGIN_SERVER_GUEST_ACCOUNT";
    public const string PrefsKey_Login_Guest_Agree = "LOGIN_SERVER_GUEST_AGREE", PrefsKey_Login_Mode = "LOGIN_MODE";
    public const string PrefsKey_Login_LastRequestInfo = "^-^LOGIN_LAST_REQUEST_INFO", PrefsKey_Login_ConnectSign = "^-^LOGIN_CONNECT_SIGN";
    public const string PrefsKey_Login_GuestBindingToken = "^-^LOGIN_GUEST_BINDING_TOKEN";
    public const string PrefsKey_Login_GuestBindingAccountType = "^-^LOGIN_GUEST_BINDING_ACCOUNT_TYPE";
    public const string PrefsKey_Login_GuestBindingServerAddress = "^-^LOGIN_GUEST_BINDING_SERVER_ADDRESS";
    /// <summary>
    /// These two stand in for a saved address that is missing and for option text that cannot be
    /// parsed.
    /// </summary>
    public const string Default_Login_IP = "game.plume.test";
    public const int Default_Login_Port = 20000;
    public const bool AutoConnectToGS = false;

    /// <summary>A server for the next start only.</summary>
    public const string PrefsKey_Login_IPOverride = "LOGIN_SERVER_IP_OVERRIDE", PrefsKey_Login_PortOverride = "LOGIN_SERVER_PORT_OVERRIDE";

    /// <summary>With which account the player plays; known for this run only.</summary>
    public const string Key_AccountType = "__LOGIN_FLOW_SERVER_ACCOUNT_TYPE", Key_AccountSubType = "__LOGIN_FLOW_SERVER_ACCOUNT_SUB_TYPE";
    public const string Key_AccountPlatform = "__LOGIN_FLOW_PLATFORM", Key_AccountIsValid = "__LOGIN_FLOW_LOGIN_SUCCESS";

    /// <summary>
    /// Reading can also write: a complete override is used up by this call, so a second call gives
    /// the saved address. An id of -1 means that no server id is known.
    /// </summary>
    public static LoginServerIPAddress GetLoginIPAddressFromPrefs()
    {
        // Both keys must be there. An override with only one of them is passed over and stays
        // stored.
        if (LocalPrefs.HasKey(PrefsKey_Login_IPOverride) && LocalPrefs.HasKey(PrefsKey_Login_PortOverride))
        {
            var overridden = new LoginServerIPAddress { id = -1, ip = LocalPrefs.GetString(PrefsKey_Login_IPOverride), port = LocalPrefs.GetInt(PrefsKey_Login_PortOverride) };
            // The keys go before the values are checked, so an override with port 0 or an empty ip
            // is dropped as well, and the saved address below is used.
            LocalPrefs.DeleteKey(PrefsKey_Login_IPOverride);
            LocalPrefs.DeleteKey(PrefsKey_Login_PortOverride);
            LocalPrefs.Save();
            if (overridden.port > 0 && overridden.ip.Length > 0)
            {
                ULogFile.Shared.instance.Log("Use overrided login ip: '{0}:{1}'", overridden.ip, overridden.port);
                return overridden;
            }
        }
        // Each value falls back on its own: with only an ip saved, the result is id -1, that ip
        // and port 20000.
        return new()
        {
            id = LocalPrefs.GetInt(PrefsKey_Login_ID, -1),
            ip = LocalPrefs.GetString(PrefsKey_Login_IP, Default_Login_IP),
            port = LocalPrefs.GetInt(PrefsKey_Login_Port, Default_Login_Port),
        };
    }

    /// <summary>
    /// An empty ip or a negative port leaves all stored values as they were. A null mode keeps the
    /// stored mode, but a missing server id does remove the old one.
    /// </summary>
    public static void SaveLoginIPAddressToPrefs(string? ip, int port, LoginMode? mode = null, int serverId = -1)
    {
        if (string.IsNullOrEmpty(ip) || port < 0) return;
        LocalPrefs.SetString(PrefsKey_Login_IP, ip);
        LocalPrefs.SetInt(PrefsKey_Login_Port, port);
        // Without the deletion, the new address would be read back together with the id of the
        // server saved before it.
        if (serverId >= 1) LocalPrefs.SetInt(PrefsKey_Login_ID, serverId);
        else LocalPrefs.DeleteKey(PrefsKey_Login_ID);
        // Stored by name, which GetLoginModeType turns back into the enum; renaming a member makes
        // the stored text unreadable, and the mode is then Default.
        if (mode != null) LocalPrefs.SetString(PrefsKey_Login_Mode, mode.Value.ToString());
        LocalPrefs.Save();
        ULogFile.Shared.instance.Log("Save Login IPAddress:\nip = '{0}'\nport = {1}\nmode = {2}\nserverId = {3}", ip, port, mode?.ToString() ?? "null", serverId);
    }

    // A guest has no token: whoever knows the account's name gets in.

    public static string GetLoginAccountFromPrefs(string? fallback = null, bool guest = false)
    {
        string account = guest ? LoginSecrets.Get(PrefsKey_Login_Guest_Account) : LocalPrefs.GetString(PrefsKey_Login_Account);
        return account.Length > 0 ? account : fallback ?? "";
    }

    public static bool TryGetLoginAccountFromPrefs(out string name, string? fallback = null, bool guest = false)
    {
        // Asks without the fallback, so that a stored name can be told from a substitute: with
        // nothing stored and the fallback "abc", name is "abc" and the result false.
        name = GetLoginAccountFromPrefs(null, guest);
        if (name.Length > 0) return true;
        name = fallback ?? "";
        return false;
    }

    /// <summary>
    /// The save flag counts only for the ordinary account; the guest's branch leaves the work to
    /// LoginSecrets.
    /// </summary>
    public static bool DeleteLoginAccountFromPrefs(bool save, bool guest = false) =>
        guest ? LoginSecrets.Delete(PrefsKey_Login_Guest_Account) : Delete(save, PrefsKey_Login_Account);

    /// <summary>True when it is another account than before.</summary>
    public static bool SaveLoginAccountToPrefs(string? account, bool save, bool guest = false)
    {
        ULogFile.Shared.instance.Log("Save Login account: '{0}', guest: {1}", account == null ? "<null>" : guest ? LoginSecrets.Hide(account) : account, guest);
        string trimmed = account?.Trim() ?? "";
        // A null or blank account deletes the stored one, and the result then tells whether there
        // was one to delete.
        if (trimmed.Length == 0) return DeleteLoginAccountFromPrefs(save, guest);
        // Compares the trimmed text, so " bob " after "bob" is no change and nothing is written.
        if (GetLoginAccountFromPrefs(null, guest) == trimmed) return false;
        if (guest) LoginSecrets.Set(PrefsKey_Login_Guest_Account, trimmed);
        else LocalPrefs.SetString(PrefsKey_Login_Account, trimmed);
        if (save) LocalPrefs.Save();
        return true;
    }

    public static string GetLoginMode() => LocalPrefs.GetString(PrefsKey_Login_Mode);
    /// <summary>
    /// TryParse also accepts digits, so the parsed mode must print as the stored text: the number
    /// of a defined mode gives Default, as does missing text.
    /// </summary>
    public static LoginMode GetLoginModeType() => Enum.TryParse(GetLoginMode(), out LoginMode mode) && mode.ToString() == GetLoginMode() ? mode : LoginMode.Default;
    public static void DeleteLoginMode() => Delete(true, PrefsKey_Login_Mode);

    public static void DeleteLastLoginRequestInfo() => LoginSecrets.Delete(PrefsKey_Login_LastRequestInfo, PrefsKey_Login_ConnectSign);

    /// <summary>With it the next start signs in without the channel.</summary>
    public static void SaveConnectSign(string? connectSign) => LoginSecrets.SetScrambled(PrefsKey_Login_ConnectSign, connectSign, LoginSecrets.SignKey);

    /// <summary>With it the player can go on with a guest's game under an account.</summary>
    public static void SaveGuestBindingToken(string? token, int accountType, string? serverAddress)
    {
        if (string.IsNullOrEmpty(token))
        {
            DeleteGuestBindingToken();
            return;
        }
        // The account type and the server address describe this token, so the three are replaced
        // together; a null address is stored as empty text.
        LoginSecrets.Set(PrefsKey_Login_GuestBindingToken, token);
        LocalPrefs.SetInt(PrefsKey_Login_GuestBindingAccountType, accountType);
        LocalPrefs.SetString(PrefsKey_Login_GuestBindingServerAddress, serverAddress ?? "");
        LocalPrefs.Save();
    }

    public static bool DeleteGuestBindingToken()
    {
        // The token decides: when LoginSecrets reports none deleted, the type and the address are
        // left alone.
        if (!LoginSecrets.Delete(PrefsKey_Login_GuestBindingToken)) return false;
        Delete(true, PrefsKey_Login_GuestBindingAccountType, PrefsKey_Login_GuestBindingServerAddress);
        return true;
    }

    /// <param name="accountType">-1 when it is unknown.</param>
    public static string GetGuestBindingToken(out int accountType, out string serverAddress)
    {
        accountType = LocalPrefs.GetInt(PrefsKey_Login_GuestBindingAccountType, -1);
        // A stored number that the enum does not define is reported as -1 too, so callers have one
        // value to check. Both out values are filled whether or not there is a token.
        if (!Enum.IsDefined((GameServerAccountType)accountType)) accountType = -1;
        serverAddress = LocalPrefs.GetString(PrefsKey_Login_GuestBindingServerAddress);
        return LoginSecrets.Get(PrefsKey_Login_GuestBindingToken);
    }

    /// <summary>Takes "name:ip:port", as the login screen lists the servers.</summary>
    public static bool ParseIPPortFromUIOptionText(string? text, out string ip, out int port)
    {
        (ip, port) = (Default_Login_IP, Default_Login_Port);
        // Empty pieces are dropped before counting: "s1:host:7000" gives "host" and 7000, but
        // ":host:7000" has only two pieces and fails. Pieces after the third are ignored.
        string[] parts = (text ?? "").Split(':', StringSplitOptions.RemoveEmptyEntries);
        // On failure the out values keep the defaults set above, so a caller that ignores the
        // result still gets an address.
        if (parts.Length < 3 || !int.TryParse(parts[2], NumberStyles.Integer, CultureInfo.InvariantCulture, out int number)) return false;
        (ip, port) = (parts[1], number);
        return true;
    }

    /// <summary>Until the next login nobody can tell with which account the player plays.</summary>
    public static void DeleteLoginAccountInfo()
    {
        // These keys are in RuntimePrefs, so Delete, which works on LocalPrefs, cannot serve here
        // and nothing needs saving.
        RuntimePrefs.Remove(Key_AccountType);
        RuntimePrefs.Remove(Key_AccountSubType);
        RuntimePrefs.Remove(Key_AccountPlatform);
        RuntimePrefs.Remove(Key_AccountIsValid);
    }

    /// <summary>Whether there was any of them.</summary>
    static bool Delete(bool save, params ReadOnlySpan<string> keys)
    {
        bool isAny = false;
        foreach (string key in keys)
        {
            // Checked first because the result and the save depend on it: one present key out of
            // two gives true and a single save, none gives false and no save.
            if (!LocalPrefs.HasKey(key)) continue;
            LocalPrefs.DeleteKey(key);
            isAny = true;
        }
        if (isAny && save) LocalPrefs.Save();
        return isAny;
    }
}
