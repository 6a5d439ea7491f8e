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

    /// <summary>Keeps a value for this run. An empty text removes it.</summary>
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

    // Who signed in last, stored as "type:value" for later runs.

    public static void StoreOpenID(AuthenticationType type, string? openId) => StoreSharedValue(SharedValue_OpenID, type, openId);
    public static void ClearOpenID() => ClearSharedValue(SharedValue_OpenID);
    public static bool TryGetOpenID(out AuthenticationType type, out string openId) => TryGetSharedValue(SharedValue_OpenID, out type, out openId);

    public static void ClearSharedValue(string name) => StoreSharedValue(name, AuthenticationType.Unknown, null);

    /// <summary>Stores a value for later runs. An empty one removes it.</summary>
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

    /// <summary>Splits "type:value". A text without a type is all value.</summary>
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
}
