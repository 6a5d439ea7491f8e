/*
 * Checks what the platform helpers report in the headless game and how launch data and role data
 * reach a channel. The helpers are static, so a test plants launch options or sends a show event,
 * reads the helpers, and then takes its data out again.
 */
using System.Collections.Generic;
using Morvek.SDK;
using PlumeGame;
using ByteDance = Morvek.SDK.SharedInterfacesAPI.ByteDanceAPI;

namespace Game.Tests.SDK;

public class PlatformTests
{
    public PlatformTests() => TestHost.Get();

    [Fact]
    public void A_phone_knows_what_it_is_and_no_channel_before_the_first_login()
    {
        Assert.Equal(
            (true, false, false, false),
            (PlatformHelperAPI.IsAndroid(), PlatformHelperAPI.IsIOS(), PlatformHelperAPI.IsQuickApk(), PlatformHelperAPI.IsTovarApk()));
        Assert.Equal("test", PlatformHelperAPI.GetBDRankZoneId());
    }

    [Theory]
    [InlineData("shown")]
    [InlineData(990001)]
    public void How_a_player_came_is_told_by_the_app_first_and_then_by_its_launch(object scene)
    {
        ByteDance.API_GetLaunchOptionsSync = static () => new ByteDance.LaunchOption { Scene = "launched", Extra = new() { ["launch_from"] = "a friend" } };
        Assert.Equal(
            ("launched", "a friend", ""),
            (PlatformHelperAPI.GetByteDanceScene(), PlatformHelperAPI.GetByteDanceLaunchFrom(), PlatformHelperAPI.GetByteDanceLocation()));
        // The show event outranks the launch options: its scene replaces "launched", and the
        // number 990001 comes back as the text "990001". Its launch_from is the number 7, and the
        // answer stays "a friend" from the launch.
        ByteDance.AppLifeCycleAPI.OnShow(new Dictionary<string, object> { ["scene"] = scene, ["launch_from"] = 7, ["location"] = "here" });
        Assert.Equal(
            ($"{scene}", "a friend", "here"),
            (PlatformHelperAPI.GetByteDanceScene(), PlatformHelperAPI.GetByteDanceLaunchFrom(), PlatformHelperAPI.GetByteDanceLocation()));
        // Both places are static and would carry this scene into later tests.
        ByteDance.API_GetLaunchOptionsSync = null;
        ByteDance.AppLifeCycleAPI.firstReceived!.Clear();
    }

    [Fact]
    public void The_channel_gets_a_text_for_every_field_of_a_role()
    {
        Assert.Equal(
            ("Fern", ""), (SDK_APIBridge.QuickSDK.ToQuickSDK(new() { gameRoleName = "Fern" }).gameRoleName, SDK_APIBridge.QuickSDK.ToQuickSDK(null).partyName));
        Assert.False(SDK_APIBridgeBase.IQuickSDK.HasExitDialog());
    }
}
