using System.Collections.Generic;
using DistChannelSDK.Netease.Yidun;
using Engine;
using Morvek.Base;
using Morvek.SDK;
using ByteDance = Morvek.SDK.SharedInterfacesAPI.ByteDanceAPI;

namespace Morvek.Tests.Platform;

public class PlatformServicesTests
{
    readonly HeadlessHost _host = TestHost.Get();

    public PlatformServicesTests() => EngineUtils.SetGlobalLateUpdateRegister(LateUpdateProxy.GetRegs());

    [Fact]
    public void TextsAreCheckedAndCopiedInALaterFrame()
    {
        List<string> heard = [];
        SharedInterfacesAPI.CheckTextAsync("hello", passes => heard.Add($"passes: {passes}"), null, null, SharedInterfacesAPI.TextSource.Chat);
        Assert.True(SharedInterfacesAPI.SetClipboardData("copied", null));
        Assert.True(SharedInterfacesAPI.GetClipboardData((_, text) => heard.Add(text)));
        Assert.Empty(heard);
        for (int i = 0; i < 3; i++) _host.Step(0.01);
        Assert.Equal(["passes: True", "copied"], heard);
    }

    [Fact]
    public void WhoAsksForAnAppThatIsNotThereHearsThat()
    {
        List<string> heard = [];
        Assert.False(ByteDance.StartRecord(true, 5, null, (code, text) => heard.Add($"{code} {text}"), null));
        ByteDance.FollowDouYinUserProfile(null, (code, text) => heard.Add($"{code} {text}"), false);
        ByteDance.SideBarAPI.NavigateToScene(default, null, () => heard.Add("complete"), (code, _) => heard.Add($"{code}"));
        Assert.Equal(["-100000 Not Implemented", "-2 CODE_NOT_SUPPORT", "-100000", "complete"], heard);
        Assert.Equal(("", false), (ByteDance.GetLaunchFrom(), SharedInterfacesAPI.WeChatAPI.HideGameClubButton()));
    }

    [Fact]
    public void TheFirstParametersOfTheAppAreKeptAndFoundByTheirPaths()
    {
        ByteDance.AppLifeCycleAPI.OnShow([]);
        ByteDance.AppLifeCycleAPI.OnShow(new() { ["a"] = new Dictionary<string, object> { ["b"] = 12 }, ["text"] = "abc" });
        ByteDance.AppLifeCycleAPI.OnShow(new() { ["a"] = 1 });
        Dictionary<string, object>? first = ByteDance.AppLifeCycleAPI.firstReceived;
        Assert.True(ByteDance.Helper.TryGet(first, "a..b", out string? found, null));
        Assert.Equal("12", found);
        Assert.False(ByteDance.Helper.TryGet(first, "text", out int number, 7));
        Assert.Equal((7, false), (number, ByteDance.Helper.Contains(first, "text.b")));
        Assert.Equal("userid=12", ByteDance.ShareData.MakeQueryString(new("userid", "12"), new("sid", "")));
    }

    [Fact]
    public void RequestsAreSignedOverTheirParametersInOrder() =>
        Assert.Equal("e90df234d354e978b74898aaf4170310", TextCheck.GenSignature("key", new() { ["b"] = "2", ["a"] = "1", ["B"] = "3" }));
}
