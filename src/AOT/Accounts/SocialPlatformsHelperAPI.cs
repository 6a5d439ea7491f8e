using System;
using System.Collections.Generic;
using Morvek.Base;
using Morvek.Services.Authentication;

namespace Morvek.SocialPlatforms;

/// <summary>Which social platform is in use, and what the build supports.</summary>
public class SocialPlatformsHelperAPI
{
    public const string LogGroupName = "@SocialPlatforms";

    const int InitializedFlag = 1;

    static SocialPlatformType s_active;
    /// <summary>Flags of each platform's package, by the platform's number.</summary>
    static readonly Dictionary<int, int> s_initRecords = [];

    /// <summary>Activates platforms that this program does not know.</summary>
    public static Func<SocialPlatformType, bool>? activeSocialPlatformExtension;

    public static Func<AuthenticationType, bool>? API_IsSupported_A;
    public static Func<SocialPlatformType, bool>? API_IsSupported_S;
    public static Func<SocialPlatformType, bool>? API_Active;
    public static Func<AuthenticationType>? API_GetActiveAuthenticationType;

    static SocialPlatformsHelperAPI() => Utils.PCall(Bind);

    static void Bind() => Facade.Bind(typeof(SocialPlatformsHelperAPI), "Morvek.SocialPlatforms.SocialPlatformsHelper", AssemblyID.Assembly_Host_firstpass);

    public static bool IsCurrent(SocialPlatformType type) => type == s_active;
    public static bool IsReal(SocialPlatformType type) => type > SocialPlatformType.Local;
    public static bool IsSupported(AuthenticationType type) => API_IsSupported_A?.Invoke(type) ?? false;
    public static bool IsSupported(SocialPlatformType type) => API_IsSupported_S?.Invoke(type) ?? false;

    /// <summary>Makes it the platform that friends, achievements and leaderboards come from.</summary>
    public static bool Active(SocialPlatformType type) => API_Active?.Invoke(type) ?? false;

    public static AuthenticationType GetActiveAuthenticationType() => API_GetActiveAuthenticationType?.Invoke() ?? AuthenticationType.Unknown;

    /// <summary>Whether the player can sign in with anything but this device.</summary>
    public static bool HasAnyNonLocalAuthenticationType() =>
        Array.Exists(Enum.GetValues<AuthenticationType>(), static type => type > AuthenticationType.Local && IsSupported(type));

    public static bool CheckSDKInitFlag(SocialPlatformType type) => IsSupported(type) && (s_initRecords.GetValueOrDefault((int)type) & InitializedFlag) != 0;

    public static bool SetSDKInitFlag(SocialPlatformType type, bool bit0)
    {
        if (!IsSupported(type)) return false;
        int others = s_initRecords.GetValueOrDefault((int)type) & ~InitializedFlag;
        s_initRecords[(int)type] = bit0 ? others | InitializedFlag : others;
        return true;
    }

    public static bool SetCurrent(SocialPlatformType type)
    {
        if (!IsSupported(type) || type == s_active) return false;
        ULogFile.Shared.instance.GLog(LogGroupName, "Set SocialPlatform type: '{0}' -> '{1}'", s_active, type);
        s_active = type;
        return true;
    }
}
