using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Services.Authentication;
using Morvek.SocialPlatforms;

namespace Launcher.Tests.Accounts;

public sealed class SocialPlatformTests : IDisposable
{
    public SocialPlatformTests() => TestHost.Get();

    public void Dispose()
    {
        SocialPlatformsHelperAPI.Active(SocialPlatformType.Local);
        AuthenticationHelperAPI._current = AuthenticationType.Unknown;
    }

    [Fact]
    public void The_platform_in_use_decides_how_players_sign_in()
    {
        Assert.True(SocialPlatformsHelperAPI.Active(SocialPlatformType.Quick));
        Assert.Same(QuickPlatform.Instance, Social.Active);
        Assert.True(SocialPlatformsHelperAPI.IsCurrent(SocialPlatformType.Quick));
        Assert.Equal(AuthenticationType.Quick, SocialPlatformsHelperAPI.GetActiveAuthenticationType());

        Assert.False(SocialPlatformsHelperAPI.Active(SocialPlatformType.WeChat));
        Assert.Same(QuickPlatform.Instance, Social.Active);
        Assert.True(SocialPlatformsHelperAPI.Active(SocialPlatformType.Local));
        Assert.True(SocialPlatformsHelperAPI.Active(SocialPlatformType.Local));
        Assert.Same(Social.Local, Social.Active);
        Assert.Equal(AuthenticationType.Unknown, SocialPlatformsHelperAPI.GetActiveAuthenticationType());
    }

    [Fact]
    public void Only_what_the_build_carries_is_initialised()
    {
        Assert.False(SocialPlatformsHelperAPI.SetSDKInitFlag(SocialPlatformType.WeChat, true));
        Assert.True(SocialPlatformsHelperAPI.SetSDKInitFlag(SocialPlatformType.Quick, true));
        Assert.True(SocialPlatformsHelperAPI.CheckSDKInitFlag(SocialPlatformType.Quick));
        Assert.True(SocialPlatformsHelperAPI.SetSDKInitFlag(SocialPlatformType.Quick, false));
        Assert.False(SocialPlatformsHelperAPI.CheckSDKInitFlag(SocialPlatformType.Quick));

        (SocialPlatformsHelper.GooglePlaySDK.__SDK, SocialPlatformsHelper.GooglePlaySDK._CheckAPI_SDK) = (true, true);
        Assert.True(SocialPlatformsHelperAPI.IsSupported(SocialPlatformType.GooglePlay));
        Assert.False(SocialPlatformsHelperAPI.Active(SocialPlatformType.GooglePlay));
        SocialPlatformsHelper.GooglePlaySDK._CheckAPI_SDK = null;
        Assert.False(SocialPlatformsHelperAPI.IsSupported(SocialPlatformType.GooglePlay));
    }

    [Fact]
    public void A_change_of_the_way_to_sign_in_is_told_once()
    {
        var heard = new List<AuthenticationType>();
        Action<AuthenticationType> listener = heard.Add, failing = static _ => throw new InvalidOperationException();
        AuthenticationHelperAPI.onAuthenticationChanged += failing;
        AuthenticationHelperAPI.onAuthenticationChanged += listener;
        Assert.True(AuthenticationHelperAPI.SetCurrent(AuthenticationType.Quick));
        Assert.False(AuthenticationHelperAPI.SetCurrent(AuthenticationType.Quick));
        Assert.False(AuthenticationHelperAPI.SetCurrent(AuthenticationType.Tovar));
        AuthenticationHelperAPI.onAuthenticationChanged -= failing;
        AuthenticationHelperAPI.onAuthenticationChanged -= listener;
        Assert.Equal([AuthenticationType.Quick], heard);
    }

    [Fact]
    public void A_provider_never_goes_back()
    {
        bool Set(ProviderStatus status) => AuthenticationHelperAPI.ProviderStatus(AuthenticationType.Steam, status);

        Assert.Equal(ProviderStatus.None, AuthenticationHelperAPI.GetProviderStatus(AuthenticationType.Steam));
        Assert.Equal([true, false, false, true, false], [Set(ProviderStatus.Initialized),
            Set(ProviderStatus.Initialized), Set(ProviderStatus.Initializing), Set(ProviderStatus.Error), Set(ProviderStatus.Error)]);
        Assert.Equal(ProviderStatus.Error, AuthenticationHelperAPI.GetProviderStatus(AuthenticationType.Steam));
    }

    [Theory]
    [InlineData(AuthenticationType.Facebook, BuildPlatformGroup.Android, ServerAccountType.Facebook_Android)]
    [InlineData(AuthenticationType.Facebook, BuildPlatformGroup.iOS, ServerAccountType.Facebook_iOS)]
    [InlineData(AuthenticationType.Facebook, BuildPlatformGroup.WebGL, ServerAccountType.None)]
    [InlineData(AuthenticationType.Google, BuildPlatformGroup.iOS, ServerAccountType.None)]
    [InlineData(AuthenticationType.ZarvoLand, BuildPlatformGroup.iOS, ServerAccountType.ZarvoLand)]
    [InlineData(AuthenticationType.Quick, BuildPlatformGroup.Standalone, ServerAccountType.None)]
    public void The_game_server_has_its_own_kinds_of_account(AuthenticationType type, BuildPlatformGroup platform, ServerAccountType expected)
    {
        Assert.Equal(expected, AuthenticationHelperAPI.GetAccountType(type, platform, false));
        Assert.Equal(ServerAccountType.None, AuthenticationHelperAPI.GetAccountType(type, platform, true));
    }

    [Fact]
    public void The_console_asks_for_several_players()
    {
        var platform = new Listening();
        Social.Active = platform;
        CommandRunner.isAllowed = true;
        Assert.Equal("", CommandRunner.Run("app.social.LoadUsers \"a,,b c\""));
        Assert.Equal("", CommandRunner.Run("app.social.localUser"));
        Assert.Equal(["a", "b", "c"], platform.Asked);
    }

    sealed class Listening : SocialPlatform
    {
        internal IReadOnlyCollection<string> Asked = [];

        public override void LoadUsers(IReadOnlyCollection<string> ids, Action<UserProfile[]> callback)
        {
            Asked = ids;
            callback([new UserProfile()]);
        }
    }
}
