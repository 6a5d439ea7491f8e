/*
 * Answers on which platform, in which host app and from which channel's build the game runs, and
 * hands these answers to the rest of the game through the delegate fields inherited from
 * PlatformHelperAPI. The answers come from the build target, the application wrapper, the define
 * symbols and the last login. ExportAPIs also links the methods of PlatformAPI, so callers of the
 * base reach both classes in one way.
 */
using Morvek.Base;
using PlumeGame.Login;
using Application = Morvek.Base.EngineAPIWrapper.Application;

namespace PlumeGame;

/// <summary>On what kind of platform and in which channel's build the game runs.</summary>
public class PlatformHelper : PlatformHelperAPI
{
    /// <summary>
    /// Until this has run, the inherited fields do not point here. A method added to this class
    /// needs its own assignment, or callers that go through the fields will not reach it.
    /// </summary>
    public static new void ExportAPIs()
    {
        API_IsIOS = IsIOS;
        API_IsAndroid = IsAndroid;
        API_IsWxPlatform = IsWxPlatform;
        API_IsWxIOS = IsWxIOS;
        API_IsQuickApk = IsQuickApk;
        API_IsBDMiniProgram = IsBDMiniProgram;
        API_IsBDMiniGameAndroid = IsBDMiniGameAndroid;
        API_IsBDMiniGameIOS = IsBDMiniGameIOS;
        API_IsTovarApk = IsTovarApk;
        API_Share = PlatformAPI.Share;
        API_GetSharedPara = PlatformAPI.GetSharedPara;
        API_GetByteDanceLocation = PlatformAPI.GetByteDanceLocation;
        API_GetByteDanceLaunchFrom = PlatformAPI.GetByteDanceLaunchFrom;
        API_GetByteDanceScene = PlatformAPI.GetByteDanceScene;
        API_GetBDRankZoneId = PlatformAPI.GetBDRankZoneId;
    }

    public static new bool IsIOS() => EngineUtils.buildPlatformGroup == BuildPlatformGroup.iOS;
    public static new bool IsAndroid() => EngineUtils.buildPlatformGroup == BuildPlatformGroup.Android;
    public static new bool IsWxPlatform() => Application.isWXMiniProgram;
    public static new bool IsWxIOS() => Application.wxPlatform == EngineAPIWrapperBase.WeChatPlatform.ios;
    public static new bool IsBDMiniProgram() => Application.isBDMiniProgram;
    public static new bool IsBDMiniGameAndroid() => Application.bdPlatform == EngineAPIWrapperBase.ByteDancePlatform.android;
    public static new bool IsBDMiniGameIOS() => Application.bdPlatform == EngineAPIWrapperBase.ByteDancePlatform.ios;
    /// <summary>
    /// Needs both the SDK's define symbol and an Android build; the symbol alone is not enough on
    /// iOS.
    /// </summary>
    public static new bool IsTovarApk() => ScriptingDefineSymbols.HasSDK("ENABLE_SDKPACKAGE_TOVAR_SDK") && IsAndroid();

    /// <summary>Known after the first login on the device.</summary>
    public static new bool IsQuickApk() =>
        LoginFlow.TryGetLastLoginAccountInfo(out GameServerAccountType type, out _, out _) && type == GameServerAccountType.Quick
            && EngineUtils.buildPlatform == BuildPlatform.Android;
}
