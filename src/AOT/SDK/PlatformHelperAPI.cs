/*
 * Answers questions about the platform and the build through delegate slots, so that callers need
 * no reference to the implementing class. The static constructor starts the binding before a slot
 * is first read, and each method then forwards to its own slot. While a slot is empty, a question
 * gets false, a text gets null and an action does nothing.
 */
using System;
using Morvek.Base;

namespace PlumeGame;

/// <summary>On what kind of platform and in which channel's build the game runs.</summary>
public class PlatformHelperAPI
{
    /// <summary>
    /// False does not prove the opposite: with nothing bound, IsIOS and IsAndroid are both false,
    /// so !IsIOS() must not be read as Android.
    /// </summary>
    public static Func<bool>? API_IsIOS, API_IsAndroid, API_IsWxPlatform, API_IsWxIOS, API_IsQuickApk;
    public static Func<bool>? API_IsBDMiniProgram, API_IsBDMiniGameAndroid, API_IsBDMiniGameIOS, API_IsTovarApk;
    public static Action? API_Share, API_GetSharedPara;
    public static Func<string?>? API_GetByteDanceLocation, API_GetByteDanceLaunchFrom, API_GetByteDanceScene, API_GetBDRankZoneId;

    static PlatformHelperAPI() => Utils.PCall(ExportAPIs);

    public static void ExportAPIs() => Facade.Bind(typeof(PlatformHelperAPI), "PlumeGame.PlatformHelper", AssemblyID.Game_Main, AssemblyID.Assembly_Host);

    public static bool IsIOS() => API_IsIOS?.Invoke() ?? false;
    public static bool IsAndroid() => API_IsAndroid?.Invoke() ?? false;
    public static bool IsWxPlatform() => API_IsWxPlatform?.Invoke() ?? false;
    public static bool IsWxIOS() => API_IsWxIOS?.Invoke() ?? false;
    public static bool IsQuickApk() => API_IsQuickApk?.Invoke() ?? false;
    public static bool IsBDMiniProgram() => API_IsBDMiniProgram?.Invoke() ?? false;
    public static bool IsBDMiniGameAndroid() => API_IsBDMiniGameAndroid?.Invoke() ?? false;
    public static bool IsBDMiniGameIOS() => API_IsBDMiniGameIOS?.Invoke() ?? false;
    public static bool IsTovarApk() => API_IsTovarApk?.Invoke() ?? false;

    public static void Share() => API_Share?.Invoke();
    /// <summary>
    /// Returns nothing in spite of its name, so a caller cannot take the parameters from the call
    /// itself.
    /// </summary>
    public static void GetSharedPara() => API_GetSharedPara?.Invoke();

    public static string? GetByteDanceLocation() => API_GetByteDanceLocation?.Invoke();
    public static string? GetByteDanceLaunchFrom() => API_GetByteDanceLaunchFrom?.Invoke();
    public static string? GetByteDanceScene() => API_GetByteDanceScene?.Invoke();
    public static string? GetBDRankZoneId() => API_GetBDRankZoneId?.Invoke();
}
