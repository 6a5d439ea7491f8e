using System;
using Morvek.Base;
using Morvek.SDK;
using SignInResultCode = Morvek.Services.Authentication.Providers.SignInResultCode;

namespace Morvek.Services.Authentication;

/// <summary>The app's login code is the token; the game server turns it into an account.</summary>
public sealed class WeChatProvider() : MiniGameProvider<DistChannelSDKAPI.WeChatAPI>(AuthenticationType.WeChat, "微信SDK初始化位置不符合预期（启动即初始化）")
{
    public override void RequestUserIdWithAccessToken(Action<string, string, string>? callback) =>
        Providers.AsyncReturn(callback, "", WX_GetLoginResultCode(), "");

    public override void SignIn(Action<SignInResultCode, string>? callback) =>
        WX_Login(callback == null ? null : (errorCode, code) => callback((SignInResultCode)errorCode, code));

    /// <summary>Outside the app the login gets a code that no server takes.</summary>
    public void WX_Login(Action<int, string>? callback)
    {
        if (!EngineAPIWrapper.Application.isWXMiniProgramRuntime)
            Providers.AsyncReturn(callback, (int)SignInResultCode.OK, DistChannelSDKAPI.WeChatAPI.Result_Login_code_FAKE);
    }

    /// <summary>Empty until the app has given one.</summary>
    public string WX_GetLoginResultCode() => DistChannelSDKAPI.WeChatAPI.GetLoginCode();
}

/// <summary>The edition of another publisher, whose package is not here.</summary>
public sealed class WeChatUlvoProvider() : SignInProvider(AuthenticationType.WeChat_Ulvo, DistChannelSDKAPI.WeChat_Ulvo_API.LogName)
{
    bool _inited;

    public void InitSDK() => Providers.WeChat.InitSDK(ref _inited, Authentication);

    public override bool IsReady() => base.IsReady() || Providers.WeChat.CheckIsReady(_inited, Authentication);
}
