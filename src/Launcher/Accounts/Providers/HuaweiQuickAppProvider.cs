/*
 * Answers a sign-in from the login result that the quick app has left in Store. A valid result
 * gives OK with its gameAuthSign; without init arguments or a valid result the base answers Fail.
 */
using System;
using Morvek.Base;
using Morvek.Core;
using Store = Morvek.SDK.DistChannelSDKAPI.Huawei_QuickApp_API;
using SignInResultCode = Morvek.Services.Authentication.Providers.SignInResultCode;

namespace Morvek.Services.Authentication;

/// <summary>The quick app signs the player in before the game begins.</summary>
public sealed class HuaweiQuickAppProvider() : SignInProvider(AuthenticationType.Huawei_QuickApp)
{
    public override void Init() => Status = ProviderStatus.Initialized;

    public override void SignIn(Action<SignInResultCode, string>? callback)
    {
        if (!Store.GetInitArgs(out _, out _))
        {
            base.SignIn(callback);
            return;
        }
        if (Store.GetLoginResult()?.IsValid() == true)
        {
            DeferredActionQueue.PostAction(() => Utils.PCall(() => callback?.Invoke(SignInResultCode.OK, Store.GetLoginResult()?.gameAuthSign ?? "")));
            return;
        }
        // A missing or invalid result is cleared before Fail is queued, so the callback does not
        // meet it.
        Store.ResetLoginResult();
        base.SignIn(callback);
    }
}
