using System;
using Morvek.Base;
using Morvek.Services.Authentication;
using PlumeGame.Login;
using RuntimePrefs = Morvek.Base.EngineAPIWrapperBase.RuntimePrefsAPI;

namespace Morvek.SDK;

/// <summary>
/// Where the login services of the distribution channels leave what they have told, for the login to find. Most of it lasts for the run only.
/// Secrets never get into the log.
/// </summary>
public partial class DistChannelSDKAPI
{
    public const string LogName = "@DistChannelSDK";

    public const string SharedValue_OpenID = "OPENID", SharedValue_UnionID = "UNIONID", SharedValue_SessionKey = "SESSIONKEY";

    const string SharedValuePrefix = "_CHANNEL_SDK_";

    /// <summary>An empty text removes the value.</summary>
    static bool Put(string key, string? value)
    {
        if (string.IsNullOrEmpty(value)) RuntimePrefs.Remove(key);
        else RuntimePrefs.Set(key, value);
        return !string.IsNullOrEmpty(value);
    }

    static bool Read(string key, out string value)
    {
        bool isThere = RuntimePrefs.TryGetValue(key, out string? text);
        value = text ?? "";
        return isThere;
    }

    public class Channel<TSelf>
    {
        /// <summary>The channel's group in the log: its class without "API".</summary>
        public static readonly string LogName = $"{DistChannelSDKAPI.LogName}.{typeof(TSelf).Name.Replace("API", "").TrimEnd('_')}";
    }

    /// <summary>A channel that a build can sign in through.</summary>
    public class LoginChannel<TSelf> : Channel<TSelf>
    {
        public static bool SupportGuest;
        /// <summary>Builds with this channel sign in through it alone.</summary>
        public static bool ExclusiveLoginMode = true;
    }

    public class QuickAPI : LoginChannel<QuickAPI>;

    public class QuickGameAPI : LoginChannel<QuickGameAPI>;

    public class TovarAPI : LoginChannel<TovarAPI>;

    // What outlives the run: who signed in last, stored as "type:value".

    public static void StoreOpenID(AuthenticationType type, string? openId) => StoreSharedValue(SharedValue_OpenID, type, openId);
    public static void ClearOpenID() => ClearSharedValue(SharedValue_OpenID);
    public static bool TryGetOpenID(out AuthenticationType type, out string openId) => TryGetSharedValue(SharedValue_OpenID, out type, out openId);

    public static void ClearSharedValue(string name) => StoreSharedValue(name, AuthenticationType.Unknown, null);

    /// <summary>Nothing in place of a value removes it.</summary>
    public static void StoreSharedValue(string name, AuthenticationType type, string? value)
    {
        string text = string.IsNullOrEmpty(value) ? "" : $"{type}:{value}";
        if (text != ReadSharedText(name))
        {
            WriteSharedText(name, text);
            if (text.Length > 0) ULogFile.Shared.instance.GLog(LogName, "Store shared value {0}: '{1}'", name, IsSecret(name) ? "***" : text);
        }
        if (text.Length == 0) ULogFile.Shared.instance.GLog(LogName, "Remove shared value {0}: '{1}'", name, "");
    }

    public static bool TryGetSharedValue(string name, out AuthenticationType type, out string value)
    {
        string text = ReadSharedText(name);
        value = ParseSharedValue(text, out type);
        if (text.IndexOf(':') > 0) return true;
        value = "";
        return false;
    }

    /// <summary>A text without a type in front is all value.</summary>
    public static string ParseSharedValue(string? text, out AuthenticationType type)
    {
        type = AuthenticationType.Unknown;
        text ??= "";
        int colon = text.IndexOf(':');
        if (colon <= 0) return text;
        EnumInt32<AuthenticationType>.TryParse(text[..colon].Trim(), out type, StringComparison.Ordinal);
        return text[(colon + 1)..].Trim();
    }

    static bool IsSecret(string name) => name == SharedValue_SessionKey;

    static string ReadSharedText(string name) => IsSecret(name) ? LoginSecrets.Get(SharedValuePrefix + name) : LocalPrefs.GetString(SharedValuePrefix + name);

    static void WriteSharedText(string name, string text)
    {
        string key = SharedValuePrefix + name;
        if (IsSecret(name))
        {
            if (text.Length == 0) LoginSecrets.Delete(key);
            else LoginSecrets.Set(key, text);
            return;
        }
        if (text.Length == 0) LocalPrefs.DeleteKey(key);
        else LocalPrefs.SetString(key, text);
        LocalPrefs.Save();
    }

    public class Huawei_QuickApp_API : LoginChannel<Huawei_QuickApp_API>
    {
        const string Key_AppId = "Huawei_QuickApp.Init_appId", Key_AdId = "Huawei_QuickApp.Init.adId";

        static LoginSuccessResult? loginResult;

        public static void SaveInitArgs(string? appId, string? adId)
        {
            Put(Key_AppId, appId);
            Put(Key_AdId, adId);
        }

        /// <summary>True when one of them is there.</summary>
        public static bool GetInitArgs(out string appId, out string adId) => Read(Key_AppId, out appId) | Read(Key_AdId, out adId);

        public static LoginSuccessResult? GetLoginResult() => loginResult;

        public static void SetLoginResult(LoginSuccessResult? result)
        {
            loginResult = result;
            ULogFile.Shared.instance.GLog(LogName, "SetLoginResult: playerId = '{0}'", result?.playerId ?? "");
        }

        public static void ResetLoginResult()
        {
            loginResult = null;
            ULogFile.Shared.instance.GLog(LogName, "ResetLoginResult");
        }

        public sealed class LoginSuccessResult
        {
            public string? playerId, displayName;
            public int playerLevel, isAuth;
            public string? ts, gameAuthSign, hiResImageUri, imageUri;

            public bool IsValid() => !string.IsNullOrEmpty(playerId) && !string.IsNullOrEmpty(gameAuthSign);

            public override string ToString() => $"playerId = {playerId}, isAuth = {isAuth}, playerLevel = {playerLevel}";
        }
    }
}
