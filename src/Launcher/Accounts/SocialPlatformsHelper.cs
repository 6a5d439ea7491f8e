using Morvek.Base;
using Morvek.Services.Authentication;

namespace Morvek.SocialPlatforms;

/// <summary>What this build and device support. None of the foreign sign-in packages is part of it, except the one in the feature table.</summary>
public sealed class SocialPlatformsHelper : SocialPlatformsHelperAPI
{
    static bool HasQuick => ScriptingDefineSymbols.HasSDK("ENABLE_SDKPACKAGE_QUICK_SDK");

    public static void ExportAPIs() => (API_IsSupported_A, API_IsSupported_S) = (IsSupported, IsSupported);

    public static new bool IsSupported(AuthenticationType type) => type switch
    {
        AuthenticationType.Anonymous or AuthenticationType.Local => true,
        AuthenticationType.Quick => HasQuick,
        AuthenticationType.WeChat => EngineAPIWrapper.Application.isWXMiniProgram,
        AuthenticationType.ByteDance => EngineAPIWrapper.Application.isBDMiniProgram,
        AuthenticationType.QuickGame => EngineUtils.buildPlatformGroup == BuildPlatformGroup.iOS && ScriptingDefineSymbols.HasSDK("ENABLE_SDKPACKAGE_QUICK_GAME_SDK"),
        AuthenticationType.Tovar => EngineUtils.buildPlatformGroup == BuildPlatformGroup.Android && ScriptingDefineSymbols.HasSDK("ENABLE_SDKPACKAGE_TOVAR_SDK"),
        _ => false,
    };

    public static new bool IsSupported(SocialPlatformType type) => type switch
    {
        SocialPlatformType.Unknown or SocialPlatformType.Local => true,
        SocialPlatformType.Quick => HasQuick,
        SocialPlatformType.QuickGame => IsSupported(AuthenticationType.QuickGame),
        SocialPlatformType.WeChat => EngineAPIWrapper.Application.isWXMiniProgram,
        SocialPlatformType.ByteDance => EngineAPIWrapper.Application.isBDMiniProgram,
        _ => false,
    };
}
