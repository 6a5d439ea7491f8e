/*
 * Serves three apps with one class. The factory methods differ only in the type, the log group and
 * the reset that they pass in, while users are read from the shared InitResult.current. SignIn
 * starts no login: it answers OK from a valid result, and otherwise resets the result and leaves
 * the Fail to the base.
 */
using System;
using Morvek.Base;
using Morvek.Core;
using Morvek.SDK;
using InitArgs = Morvek.SDK.DistChannelSDKAPI.Velka_MPSDK_API.InitArgs;
using InitResult = Morvek.SDK.DistChannelSDKAPI.Velka_MPSDK_API.InitResult;
using SignInResultCode = Morvek.Services.Authentication.Providers.SignInResultCode;

namespace Morvek.Services.Authentication;

/// <summary>One publisher's package in three apps: its start already signs the player in.</summary>
public sealed class VelkaProvider : SignInProvider
{
    readonly string _app;
    readonly Action _reset;

    /// <summary>
    /// The app's name is the type without its prefix, so Velka_WeChat gives "WeChat"; it is used in
    /// the log.
    /// </summary>
    VelkaProvider(AuthenticationType type, string logGroup, Action reset) : base(type, logGroup) =>
        (_app, _reset) = (type.ToString().Replace("Velka_", ""), reset);

    internal static VelkaProvider ForWeChat() =>
        new(AuthenticationType.Velka_WeChat, DistChannelSDKAPI.Velka_WeChat_API.LogName, DistChannelSDKAPI.Velka_WeChat_API.ResetInitResult);
    internal static VelkaProvider ForByteDance() =>
        new(AuthenticationType.Velka_ByteDance, DistChannelSDKAPI.Velka_ByteDance_API.LogName, DistChannelSDKAPI.Velka_ByteDance_API.ResetInitResult);
    internal static VelkaProvider ForKuaiShou() =>
        new(AuthenticationType.Velka_KuaiShou, DistChannelSDKAPI.Velka_KuaiShou_API.LogName, DistChannelSDKAPI.Velka_KuaiShou_API.ResetInitResult);

    /// <summary>In WeChat the package says itself when it is ready.</summary>
    public override void Init()
    {
        // The base only writes to the log and leaves the status alone, so IsReady stays false
        // until the status is set elsewhere.
        if (Authentication == AuthenticationType.Velka_WeChat) base.Init();
        else Status = ProviderStatus.Initialized;
    }

    public override void CheckIsAuthorized(Action<bool>? callback) => Providers.AsyncReturn(callback, InitResult.current.IsValid());

    public override void RequestUserIdWithAccessToken(Action<string, string, string>? callback)
    {
        // Held in a local, so that the check and the three texts come from one read of current.
        InitResult user = InitResult.current;
        if (user.IsValid()) Providers.AsyncReturn(callback, user.openId ?? "", user.accessToken ?? "", user.sessionKey ?? "");
        else base.RequestUserIdWithAccessToken(callback);
    }

    public override void SignIn(Action<SignInResultCode, string>? callback)
    {
        // The doubled braces leave a plain {0} for Log to fill. The arguments go in as a value, so
        // braces in them are not taken for placeholders.
        Log($"VelkaWASM.{_app}.MPSDK.InitForToken( '{{0}}' )", InitArgs.current.ToString());
        if (InitResult.current.IsValid())
        {
            // The token of that moment: the package may renew it until then.
            DeferredActionQueue.PostAction(() => Utils.PCall(() => callback?.Invoke(SignInResultCode.OK, InitResult.current.accessToken ?? "")));
            return;
        }
        // The invalid result is reset before Fail is queued, so the callback runs after the reset.
        _reset();
        base.SignIn(callback);
    }
}
