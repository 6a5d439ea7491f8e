/*
 * Stores, clears and reads one text for each name, built from the sign-in type and the value.
 * Clearing is a store without a value, and both end in WriteSharedText. The session key goes to
 * LoginSecrets and the other names to LocalPrefs; IsSecret makes that choice for reading, writing
 * and logging alike, so a new secret name has to be added there.
 */
using System;
using Morvek.Base;
using Morvek.Services.Authentication;
using PlumeGame.Login;

namespace Morvek.SDK;

// What outlives the run: who signed in last, stored as "type:value".
public partial class DistChannelSDKAPI
{
    public const string SharedValue_OpenID = "OPENID", SharedValue_UnionID = "UNIONID", SharedValue_SessionKey = "SESSIONKEY";

    const string SharedValuePrefix = "_CHANNEL_SDK_";

    public static void StoreOpenID(AuthenticationType type, string? openId) => StoreSharedValue(SharedValue_OpenID, type, openId);
    public static void ClearOpenID() => ClearSharedValue(SharedValue_OpenID);
    public static bool TryGetOpenID(out AuthenticationType type, out string openId) => TryGetSharedValue(SharedValue_OpenID, out type, out openId);

    public static void ClearSharedValue(string name) => StoreSharedValue(name, AuthenticationType.Unknown, null);

    /// <summary>Nothing in place of a value removes it.</summary>
    public static void StoreSharedValue(string name, AuthenticationType type, string? value)
    {
        // WeChat_Velka with "abc" becomes "WeChat_Velka:abc". Without a value the type is dropped
        // too.
        string text = string.IsNullOrEmpty(value) ? "" : $"{type}:{value}";
        // An unchanged text is not written again, which spares a save.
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
        // Stricter than ParseSharedValue: "abc" and ":abc" have no type in front, so the caller
        // gets false and an empty value.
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
        // The outcome isn't checked, so a type name that doesn't parse still gives back the value.
        EnumInt32<AuthenticationType>.TryParse(text[..colon].Trim(), out type, StringComparison.Ordinal);
        // The split is at the first colon, so "WeChat_Velka:a:b" gives the value "a:b".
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
            // Secrets leave here, before the LocalPrefs.Save below.
            return;
        }
        if (text.Length == 0) LocalPrefs.DeleteKey(key);
        else LocalPrefs.SetString(key, text);
        LocalPrefs.Save();
    }
}
