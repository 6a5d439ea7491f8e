using System;
using Engine;
using Morvek.Base;
using Network.Messages.PlumeGame.Bridge;
using RuntimePrefs = Morvek.Base.EngineAPIWrapperBase.RuntimePrefsAPI;

namespace PlumeGame.Login;

/// <summary>What is kept of a login: for the next start, and for those who ask with which account the player plays.</summary>
static class LastLogin
{
    const string Key_AccountType = "__LOGIN_FLOW_SERVER_ACCOUNT_TYPE", Key_AccountSubType = "__LOGIN_FLOW_SERVER_ACCOUNT_SUB_TYPE";
    const string Key_Platform = "__LOGIN_FLOW_PLATFORM", Key_IsValid = "__LOGIN_FLOW_LOGIN_SUCCESS";

    /// <summary>For a login without the channel. Without an address there will be none.</summary>
    internal static void SaveRequest(LoginBaseInfo? info, string? gameServerAddress)
    {
        if (info == null || string.IsNullOrEmpty(gameServerAddress))
        {
            LoginSecrets.Delete(LoginFlowBase.PrefsKey_Login_LastRequestInfo);
            return;
        }
        JsonNode json = JsonNode.NewObject();
        json.Add(nameof(FastLoginInfo.gameServerAddress), gameServerAddress);
        json.Add(nameof(FastLoginInfo.accountType), (int)info.m_accountType);
        json.Add(nameof(FastLoginInfo.appVersion), info.m_appVersion);
        json.Add(nameof(FastLoginInfo.deviceId), info.m_deviceId);
        json.Add(nameof(FastLoginInfo.uid), info.m_uid);
        LoginSecrets.SetScrambled(LoginFlowBase.PrefsKey_Login_LastRequestInfo, json.ToString(), LoginSecrets.RequestKey);
    }

    /// <summary>True when a login without the channel can be tried.</summary>
    internal static bool TryGetRequest(out FastLoginInfo? info, out string sign)
    {
        sign = LoginSecrets.GetScrambled(LoginFlowBase.PrefsKey_Login_ConnectSign, LoginSecrets.SignKey);
        info = Read(LoginSecrets.GetScrambled(LoginFlowBase.PrefsKey_Login_LastRequestInfo, LoginSecrets.RequestKey));
        return sign.Length > 0 && info is { gameServerAddress.Length: > 0 };
    }

    internal static void SaveAccount(GameServerAccountType accountType, string? platform, string? subType)
    {
        RuntimePrefs.Set(Key_AccountType, (int)accountType);
        RuntimePrefs.Set(Key_AccountSubType, subType ?? "");
        RuntimePrefs.Set(Key_Platform, platform ?? "");
        RuntimePrefs.Set(Key_IsValid, false);
    }

    /// <summary>The game server has accepted it.</summary>
    internal static bool MarkAccountValid()
    {
        if (!RuntimePrefs.HasValue(Key_AccountType) || !RuntimePrefs.TryGetValue(Key_IsValid, out bool isValid) || isValid) return false;
        RuntimePrefs.Set(Key_IsValid, true);
        return true;
    }

    internal static bool TryGetAccount(out GameServerAccountType accountType, out string platform, out string subType)
    {
        (accountType, platform, subType) = (GameServerAccountType.None, "", "");
        if (!RuntimePrefs.TryGetValue(Key_IsValid, out bool isValid) || !isValid) return false;
        bool isAny = RuntimePrefs.TryGetValue(Key_AccountType, out int type);
        isAny |= RuntimePrefs.TryGetValue(Key_Platform, out string? place);
        isAny |= RuntimePrefs.TryGetValue(Key_AccountSubType, out string? kind);
        (accountType, platform, subType) = ((GameServerAccountType)type, place ?? "", kind ?? "");
        return isAny;
    }

    static FastLoginInfo? Read(string text) => text.Length == 0 || JsonNode.Parse(text) is not { IsObject: true } json ? null : new FastLoginInfo
    {
        gameServerAddress = json.Get(nameof(FastLoginInfo.gameServerAddress), ""),
        accountType = (sbyte)json.Get(nameof(FastLoginInfo.accountType), 0),
        appVersion = json.Get(nameof(FastLoginInfo.appVersion), ""),
        deviceId = json.Get(nameof(FastLoginInfo.deviceId), ""),
        uid = json.Get(nameof(FastLoginInfo.uid), ""),
    };
}
