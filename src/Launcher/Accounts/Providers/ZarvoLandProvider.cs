/*
 * Answers every sign-in question from the login result that the channel's SDK already holds, so
 * nothing here starts a login. Without a logged-in result SignIn gives Fail, and ids and tokens
 * come back as empty texts.
 */
using System;
using Morvek.SDK;
using LoginResult = Morvek.SDK.DistChannelSDKAPI.ZarvoSDK_API.CallbackData;
using SignInResultCode = Morvek.Services.Authentication.Providers.SignInResultCode;

namespace Morvek.Services.Authentication;

/// <summary>The channel signs the player in before the game begins.</summary>
public sealed class ZarvoLandProvider() : SignInProvider(AuthenticationType.ZarvoLand)
{
    /// <summary>
    /// Null for a missing result and for one that is not logged in, so one null test covers both.
    /// </summary>
    static LoginResult? User => DistChannelSDKAPI.ZarvoSDK_API.GetLoginResult() is { isLoggedIn: true } user ? user : null;

    public override bool IsReady() => base.IsReady() || User != null;
    public override void CheckIsAuthorized(Action<bool>? callback) => Providers.AsyncReturn(callback, User != null);
    public override void RequestUserIdWithAccessToken(Action<string, string, string>? callback) =>
        Providers.AsyncReturn(callback, User?.openId ?? "", User?.access_token ?? "", "");
    public override void SignIn(Action<SignInResultCode, string>? callback) =>
        Providers.AsyncReturn(callback, User == null ? SignInResultCode.Fail : SignInResultCode.OK, User?.access_token ?? "");
}
