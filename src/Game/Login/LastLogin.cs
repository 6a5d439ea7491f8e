using Engine;
using Network.Messages.PlumeGame.Bridge;
using static PlumeGame.Login.LoginFlowBase;
using RuntimePrefs = Morvek.Base.EngineAPIWrapperBase.RuntimePrefsAPI;

namespace PlumeGame.Login;

/// <summary>Stores the data of the last login: for a faster login at the next start, and for those who ask for the player's account.</summary>
static class LastLogin
{
    /// <summary>Stores what a login without the channel needs. Without an address, the stored data is deleted.</summary>
    internal static void SaveRequest(LoginBaseInfo? info, string? gameServerAddress)
    {
        if (info == null || string.IsNullOrEmpty(gameServerAddress))
        {
            LoginSecrets.Delete(PrefsKey_Login_LastRequestInfo);
            return;
        }
        JsonNode json = JsonNode.NewObject();
        json.Add(nameof(FastLoginInfo.gameServerAddress), gameServerAddress);
        json.Add(nameof(FastLoginInfo.accountType), (int)info.m_accountType);
        json.Add(nameof(FastLoginInfo.appVersion), info.m_appVersion);
        json.Add(nameof(FastLoginInfo.deviceId), info.m_deviceId);
        json.Add(nameof(FastLoginInfo.uid), info.m_uid);
        LoginSecrets.SetScrambled(PrefsKey_Login_LastRequestInfo, json.ToString(), LoginSecrets.RequestKey);
    }

    /// <summary>A new guest has no account yet when the request is sent: it comes with the answer, and the next login needs it.</summary>
    internal static void SetAccountOfRequest(string uid)
    {
        if (ReadRequest() is not { } last || last.uid == uid) return;
        var info = new LoginBaseInfo { m_accountType = last.accountType, m_appVersion = last.appVersion, m_deviceId = last.deviceId, m_uid = uid };
        SaveRequest(info, last.gameServerAddress);
    }

    /// <summary>True when a login without the channel can be tried.</summary>
    internal static bool TryGetRequest(out FastLoginInfo? info, out string sign)
    {
        sign = LoginSecrets.GetScrambled(PrefsKey_Login_ConnectSign, LoginSecrets.SignKey);
        info = ReadRequest();
        return sign.Length > 0 && info is { gameServerAddress.Length: > 0 };
    }

    internal static void SaveAccount(GameServerAccountType accountType, string? platform, string? subType)
    {
        RuntimePrefs.Set(Key_AccountType, (int)accountType);
        RuntimePrefs.Set(Key_AccountSubType, subType ?? "");
        RuntimePrefs.Set(Key_AccountPlatform, platform ?? "");
        RuntimePrefs.Set(Key_AccountIsValid, false);
    }

    /// <summary>Marks the stored account as one that the game server has accepted.</summary>
    internal static bool MarkAccountValid()
    {
        if (!RuntimePrefs.HasValue(Key_AccountType) || !RuntimePrefs.TryGetValue(Key_AccountIsValid, out bool isValid) || isValid) return false;
        RuntimePrefs.Set(Key_AccountIsValid, true);
        return true;
    }

    internal static bool TryGetAccount(out GameServerAccountType accountType, out string platform, out string subType)
    {
        (accountType, platform, subType) = (GameServerAccountType.None, "", "");
        if (!RuntimePrefs.TryGetValue(Key_AccountIsValid, out bool isValid) || !isValid) return false;
        bool isAny = RuntimePrefs.TryGetValue(Key_AccountType, out int type);
        isAny |= RuntimePrefs.TryGetValue(Key_AccountPlatform, out string? place);
        isAny |= RuntimePrefs.TryGetValue(Key_AccountSubType, out string? kind);
        (accountType, platform, subType) = ((GameServerAccountType)type, place ?? "", kind ?? "");
        return isAny;
    }

    static FastLoginInfo? ReadRequest() => Read(LoginSecrets.GetScrambled(PrefsKey_Login_LastRequestInfo, LoginSecrets.RequestKey));

    static FastLoginInfo? Read(string text) => text.Length == 0 || JsonNode.Parse(text) is not { IsObject: true } json ? null : new FastLoginInfo
    {
        gameServerAddress = json.Get(nameof(FastLoginInfo.gameServerAddress), ""),
        accountType = (sbyte)json.Get(nameof(FastLoginInfo.accountType), 0),
        appVersion = json.Get(nameof(FastLoginInfo.appVersion), ""),
        deviceId = json.Get(nameof(FastLoginInfo.deviceId), ""),
        uid = json.Get(nameof(FastLoginInfo.uid), ""),
    };
}
