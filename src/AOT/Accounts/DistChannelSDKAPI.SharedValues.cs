using System;
using Morvek.Base;
using Morvek.Services.Authentication;

namespace Morvek.SDK;

/// <summary>What the login services of the distribution channels have told. Values that last are stored as "type:value".</summary>
public static partial class DistChannelSDKAPI
{
    public const string SharedValue_OpenID = "OPENID";

    const string SharedValuePrefix = "_CHANNEL_SDK_";

    public static bool TryGetOpenID(out AuthenticationType type, out string openId) => TryGetSharedValue(SharedValue_OpenID, out type, out openId);

    public static bool TryGetSharedValue(string name, out AuthenticationType type, out string value)
    {
        string text = LocalPrefs.GetString(SharedValuePrefix + name);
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
}
