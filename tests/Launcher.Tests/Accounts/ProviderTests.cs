using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.SDK;
using Morvek.Services.Authentication;
using PlumeGame;
using quicksdk;
using KuaiShou = Morvek.SDK.DistChannelSDKAPI.KuaiShouAPI;
using VelkaUser = Morvek.SDK.DistChannelSDKAPI.Velka_MPSDK_API.InitResult;

namespace Launcher.Tests.Accounts;

public sealed class ProviderTests
{
    readonly HeadlessHost _host = TestHost.Get();
    readonly List<string> _heard = [];

    public ProviderTests() => EngineUtils.SetGlobalLateUpdateRegister(LateUpdateProxy.GetRegs());

    [Fact]
    public void An_app_that_starts_late_is_ready_some_frames_later()
    {
        bool isStarted = false;
        Assert.False(Providers.KuaiShou.CheckIsReady(isStarted, AuthenticationType.KuaiShou));
        Providers.KuaiShou.InitSDK(ref isStarted, AuthenticationType.KuaiShou);
        Assert.Equal((true, ProviderStatus.Initializing), (isStarted, Providers.KuaiShou.Status));
        Step();
        Assert.Equal((true, ProviderStatus.Initialized), (KuaiShou.TryGetInitResult(out int code), Providers.KuaiShou.Status));
        Assert.Equal(200, code);
    }

    [Fact]
    public void A_package_that_has_signed_the_player_in_answers_until_its_result_is_no_good()
    {
        DistChannelSDKAPI.Velka_WeChat_API.SaveInitResult(new VelkaUser { openId = "open", accessToken = "token", sessionKey = "session" });
        Providers.Velka_WeChat.SignIn(Hear);
        Providers.Velka_WeChat.RequestUserIdWithAccessToken((account, token, code) => _heard.Add($"{account} {token} {code}"));
        Assert.Empty(_heard);
        Step();
        DistChannelSDKAPI.Velka_WeChat_API.SaveInitResult(new VelkaUser { openId = "open" });
        Providers.Velka_WeChat.SignIn(Hear);
        Step();
        Assert.Equal(["OK token", "open token session", "Fail "], _heard);
        Assert.False(DistChannelSDKAPI.TryGetOpenID(out _, out _));
    }

    /// <summary>The channel's own screens can sign the player in and out at any time.</summary>
    [Fact]
    public void The_channels_listener_answers_one_sign_in_at_a_time_and_knows_who_came_by_itself()
    {
        var channel = new GameObject("channel").AddComponent<QuickProvider.Listener>();
        var user = new UserInfo { uid = "u", token = "first" };
        Assert.True(channel._SignIn(Hear));
        Assert.False(channel._SignIn((_, _) => _heard.Add("never")));
        channel.onLoginSuccess(user);
        channel.onLoginSuccess(new UserInfo { uid = "u", token = "unasked" });
        Assert.Equal(["OK first"], _heard);
        Assert.Equal(("unasked", "unasked"), (channel.currentUser?.token, channel.cachedUser?.token));

        Assert.True(channel._SignIn(Hear));
        channel.onLoginFailed(null);
        channel.onLogoutSuccess();
        Assert.Equal(["OK first", "Fail "], _heard);
        Assert.Null(channel.currentUser);
        EngineObject.DestroyImmediate(channel.gameObject);
    }

    [Fact]
    public void Who_has_agreed_to_a_quit_that_the_game_refuses_is_asked_again_next_time()
    {
        int asked = 0;
        var before = CommonUtilsAPI.API_OpenConfirmWindow;
        Func<bool> refuse = static () => false;
        CommonUtilsAPI.API_OpenConfirmWindow = (_, _, _, _, yes, _, _, _) =>
        {
            asked++;
            yes!();
        };
        Application.wantsToQuit += refuse;
        try
        {
            Providers.Quick.Init();
            for (int i = 0; i < 100 && !Providers.Quick.IsReady(); i++) Step();
            for (int quit = 1; quit <= 2; quit++)
            {
                BehaviourEntry.Quit();
                for (int i = 0; i < 20; i++) Step();
                Assert.Equal((quit, false), (asked, BehaviourEntry.isQuitting));
            }
        }
        finally
        {
            Application.wantsToQuit -= refuse;
            CommonUtilsAPI.API_OpenConfirmWindow = before;
        }
    }

    void Hear(Providers.SignInResultCode code, string text) => _heard.Add($"{code} {text}");

    void Step()
    {
        for (int i = 0; i < 3; i++) _host.Step(0.01);
    }
}
