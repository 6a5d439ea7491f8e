using System;
using Morvek.Base;

namespace Morvek.SDK;

/// <summary>The other network of videos for a reward. Its account comes with the builds that carry it.</summary>
public static class SDK_ApplovinMAX
{
    const string LogName = "@ApplovinMAX";

    public static bool actived => ScriptingDefineSymbols.HasSDK("ENABLE_SDKPACKAGE_APPLOVIN_MAX");
    public static bool initialized => false;

    public static bool IsRewardedAdReady() => false;
    public static void LoadRewardVideo() { }
    public static void ShowRewardVideo() { }
    public static void ShowDebuggers() { }

    /// <param name="callback">For a build with the network.</param>
    public static void Start(Action<bool>? callback) => ULogFile.Shared.instance.GLog(LogName, "MAX SDK Start.");
}
