using Morvek.Services.Authentication;
using static Morvek.SDK.DistChannelSDKAPI;
using RuntimePrefs = Morvek.Base.EngineAPIWrapperBase.RuntimePrefsAPI;

namespace Morvek.SDK;

/// <summary>
/// What the login stores about a player who came through the Velka SDK. The SDK stands between the game and the platform that it runs in, and tells
/// who the platform's user is.
/// </summary>
static class VelkaUser
{
    /// <summary>The prefix of the names under which the SDK's values are stored.</summary>
    internal static string Prefix(string platform) => $"VelkaWASM.{platform}.MPSDK.InitForToken";

    internal static void PutArgs(string prefix, string? appId, string? gameId, string? gamePath, string? cpId, string? cpSecret)
    {
        RuntimePrefs.Set($"{prefix}.appId", appId);
        RuntimePrefs.Set($"{prefix}.gameId", gameId);
        RuntimePrefs.Set($"{prefix}.gamePath", gamePath);
        RuntimePrefs.Set($"{prefix}.cpId", cpId);
        RuntimePrefs.Set($"{prefix}.cpSecret", cpSecret);
    }

    /// <summary>Forgets who signed in, in the platform's values too.</summary>
    internal static void Reset<TPlatform>(string prefix) where TPlatform : IMiniGamePlatform
    {
        SetUser<TPlatform>(null, null, null);
        ClearOpenID();
        ClearSharedValue(SharedValue_UnionID);
        ClearSharedValue(SharedValue_SessionKey);
        foreach (string name in (string[])["openId", "unionId", "accessToken", "sessionKey"]) RuntimePrefs.Remove($"{prefix}.result.{name}");
    }

    /// <param name="lastingKey">What the next run finds as the session's key.</param>
    internal static void Save<TPlatform>(
        string prefix, AuthenticationType type, bool success, string? openId, string? unionId, string? accessToken, string? sessionKey, string? lastingKey)
        where TPlatform : IMiniGamePlatform
    {
        SetUser<TPlatform>(openId, unionId, sessionKey);
        StoreOpenID(type, openId);
        StoreSharedValue(SharedValue_UnionID, type, unionId);
        StoreSharedValue(SharedValue_SessionKey, type, lastingKey);
        RuntimePrefs.Set($"{prefix}.result.openId", openId);
        RuntimePrefs.Set($"{prefix}.result.unionId", unionId);
        RuntimePrefs.Set($"{prefix}.result.accessToken", accessToken);
        RuntimePrefs.Set($"{prefix}.result.sessionKey", sessionKey);
        RuntimePrefs.Set($"{prefix}.result.success", success);
    }

    static void SetUser<TPlatform>(string? openId, string? unionId, string? sessionKey) where TPlatform : IMiniGamePlatform
    {
        MiniGamePlatform<TPlatform>.SetOpenID(openId);
        MiniGamePlatform<TPlatform>.SetUnionID(unionId);
        MiniGamePlatform<TPlatform>.SetSessionKey(sessionKey);
    }
}
