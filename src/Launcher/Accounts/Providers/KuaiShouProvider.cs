/*
 * Signs in with a login code that is kept in KuaiShouAPI, not in this object. SignIn goes through
 * KS_Login, which outside the app queues OK with a fixed code and stores that code;
 * RequestUserIdWithAccessToken hands out the stored one as the token. Signing out resets it.
 */
using System;
using Morvek.Base;
using Morvek.SDK;
using SignInResultCode = Morvek.Services.Authentication.Providers.SignInResultCode;

namespace Morvek.Services.Authentication;

/// <summary>The app's login code is the token, and serves once.</summary>
public sealed class KuaiShouProvider() : MiniGameProvider<DistChannelSDKAPI.KuaiShouAPI>(AuthenticationType.KuaiShou, "快手SDK初始化位置不符合预期（启动即初始化）")
{
    public override void Init() => Status = ProviderStatus.Initialized;

    public override void RequestUserIdWithAccessToken(Action<string, string, string>? callback) =>
        Providers.AsyncReturn(callback, "", KS_GetLoginResultCode(), "");

    /// <summary>
    /// The number is cast straight to the enum, so 1 becomes OK and -1 Fail. A null callback stays
    /// null, and nothing is queued for it.
    /// </summary>
    public override void SignIn(Action<SignInResultCode, string>? callback) =>
        KS_Login(callback == null ? null : (errorCode, code) => callback((SignInResultCode)errorCode, code));

    /// <summary>Outside the app the login gets a code that no server takes.</summary>
    public void KS_Login(Action<int, string>? callback)
    {
        if (EngineAPIWrapper.Application.isKSMiniProgramRuntime) return;
        // This only queues the answer, so the code is already stored when the callback runs and
        // asks for it.
        Providers.AsyncReturn(callback, (int)SignInResultCode.OK, DistChannelSDKAPI.KuaiShouAPI.Result_Login_code_FAKE);
        KS_SetLoginResultCode(DistChannelSDKAPI.KuaiShouAPI.Result_Login_code_FAKE);
    }

    /// <summary>Empty until the app has given one.</summary>
    public string KS_GetLoginResultCode() => DistChannelSDKAPI.KuaiShouAPI.GetLoginCode();
    public void KS_SetLoginResultCode(string? code) => DistChannelSDKAPI.KuaiShouAPI.SetLoginResultCode(code);

    public override void SignOut() => ResetCredentials();
    public override void ResetCredentials() => DistChannelSDKAPI.KuaiShouAPI.ResetLoginResultCode();

    protected override void SaveInitResult(int code) => DistChannelSDKAPI.KuaiShouAPI.SaveInitResult(code);
}
