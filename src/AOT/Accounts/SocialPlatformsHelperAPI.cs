using System;
using Morvek.Base;
using Morvek.Services.Authentication;

namespace Morvek.SocialPlatforms;

/// <summary>Which social platform is in use, and what the build supports.</summary>
public class SocialPlatformsHelperAPI
{
    public const string LogGroupName = "@SocialPlatforms";

    static SocialPlatformType _active;

    public static Func<AuthenticationType, bool>? API_IsSupported_A;
    public static Func<SocialPlatformType, bool>? API_IsSupported_S;

    static SocialPlatformsHelperAPI() => Utils.PCall(Bind);

    static void Bind() =>
        Utils.RflxStaticCall(Utils.FindTypeInAssembly("Morvek.SocialPlatforms.SocialPlatformsHelper", EngineUtils.Assembly_Host_firstpass), "ExportAPIs");

    public static bool IsCurrent(SocialPlatformType type) => type == _active;
    public static bool IsReal(SocialPlatformType type) => type > SocialPlatformType.Local;
    public static bool IsSupported(AuthenticationType type) => API_IsSupported_A?.Invoke(type) ?? false;
    public static bool IsSupported(SocialPlatformType type) => API_IsSupported_S?.Invoke(type) ?? false;

    public static bool SetCurrent(SocialPlatformType type)
    {
        if (!IsSupported(type) || type == _active) return false;
        ULogFile.Shared.instance.GLog(LogGroupName, "Set SocialPlatform type: '{0}' -> '{1}'", _active, type);
        _active = type;
        return true;
    }
}
