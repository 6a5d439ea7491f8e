/*
 * Checks what the platform services do when the phone apps behind them are absent. Text checks and
 * the clipboard answer through callbacks in later frames, so those tests step the host, while the
 * ByteDance and WeChat calls report their failure before they return. The rest covers the helpers
 * for launch parameters, query strings and signatures, which need no frames.
 */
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

    /// <summary>
    /// Hooks up the late update callbacks before each test.
    /// </summary>
    public PlatformServicesTests() => EngineUtils.SetGlobalLateUpdateRegister(LateUpdateProxy.GetRegs());

    [Fact]
    public void Texts_are_checked_and_copied_in_a_later_frame()
    {
        List<string> heard = [];
        SharedInterfacesAPI.CheckTextAsync("hello", passes => heard.Add($"passes: {passes}"), null, null, SharedInterfacesAPI.TextSource.Chat);
        // The copy is requested before the read, and the callbacks arrive in the order of the
        // calls, so the read finds "copied".
        Assert.True(SharedInterfacesAPI.SetClipboardData("copied", (isDone, text) => heard.Add($"{isDone}: {text}")));
        Assert.True(SharedInterfacesAPI.GetClipboardData((_, text) => heard.Add(text)));
        Assert.Empty(heard);
        for (int i = 0; i < 3; i++) _host.Step(0.01);
        Assert.Equal(["passes: True", "True: copied", "copied"], heard);
    }

    [Fact]
    public void Who_asks_for_an_app_that_is_not_there_hears_that()
    {
        List<string> heard = [];
        Assert.False(ByteDance.StartRecord(true, 5, null, (code, text) => heard.Add($"{code} {text}"), null));
        ByteDance.FollowDouYinUserProfile(null, (code, text) => heard.Add($"{code} {text}"), false);
        // A failed call still completes: the failure callback comes first and "complete" after it.
        ByteDance.SideBarAPI.NavigateToScene(default, null, () => heard.Add("complete"), (code, _) => heard.Add($"{code}"));
        Assert.Equal(["-100000 Not Implemented", "-2 CODE_NOT_SUPPORT", "-100000", "complete"], heard);
        heard.Clear();
        ByteDance.StopRecord(null, (code, _) => heard.Add($"stop {code}"), null, false);
        ByteDance.ReportScene(null, (code, _) => heard.Add($"report {code}"), () => heard.Add("reported"), 1);
        ByteDance.StarkRankAPI.SetImRankData(default, "5", 0, null, (isDone, _) => heard.Add($"rank {isDone}"));
        SharedInterfacesAPI.WeChatAPI.SetClipboardData("x", (isDone, _) => heard.Add($"copied {isDone}"));
        Assert.Equal(["stop -100000", "report -100000", "reported", "rank False", "copied False"], heard);
        Assert.Equal(("", false), (ByteDance.GetLaunchFrom(), SharedInterfacesAPI.WeChatAPI.HideGameClubButton()));
    }

    [Fact]
    public void The_first_parameters_of_the_app_are_kept_and_found_by_their_paths()
    {
        // An empty set of parameters does not count as the first. The second call is the one kept,
        // and the third no longer replaces it.
        ByteDance.AppLifeCycleAPI.OnShow([]);
        ByteDance.AppLifeCycleAPI.OnShow(new() { ["a"] = new Dictionary<string, object> { ["b"] = 12 }, ["text"] = "abc" });
        ByteDance.AppLifeCycleAPI.OnShow(new() { ["a"] = 1 });
        Dictionary<string, object>? first = ByteDance.AppLifeCycleAPI.firstReceived;
        // The empty part in "a..b" is skipped, so the path leads to 12, which is converted to the
        // string that was asked for.
        Assert.True(ByteDance.Helper.TryGet(first, "a..b", out string? found, null));
        Assert.Equal("12", found);
        // "abc" is no number, so the result is false and the given default 7. A path that goes on
        // below a text, as "text.b" does, finds nothing.
        Assert.False(ByteDance.Helper.TryGet(first, "text", out int number, 7));
        Assert.Equal((7, false), (number, ByteDance.Helper.Contains(first, "text.b")));
        // A pair with an empty value is left out of the query, name included.
        Assert.Equal("userid=12", ByteDance.ShareData.MakeQueryString(new("userid", "12"), new("sid", "")));
    }

    /// <summary>
    /// The names are added out of order, and two differ only in case, so the expected digest pins
    /// the order in which GenSignature takes them.
    /// </summary>
    [Fact]
    public void Requests_are_signed_over_their_parameters_in_order() =>
        Assert.Equal("e90df234d354e978b74898aaf4170310", TextCheck.GenSignature("key", new() { ["b"] = "2", ["a"] = "1", ["B"] = "3" }));
}
