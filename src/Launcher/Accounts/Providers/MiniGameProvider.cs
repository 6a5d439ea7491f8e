using Morvek.Base;
using Morvek.Core;
using Morvek.SDK;

namespace Morvek.Services.Authentication;

/// <summary>
/// Signs in through the app that a mini-game runs in. Its package starts before the game, and leaves its result where the channel's values are.
/// </summary>
public abstract class MiniGameProvider<TPlatform>(AuthenticationType type, string lateStartMessage)
    : SignInProvider(type, DistChannelSDKAPI.MiniGamePlatform<TPlatform>.LogName)
    where TPlatform : DistChannelSDKAPI.IMiniGamePlatform
{
    const int StartedNow = 200;

    /// <summary>For the other providers that live in this app, too.</summary>
    /// <param name="inited">Of the provider that starts.</param>
    public void InitSDK(ref bool inited, AuthenticationType authType)
    {
        inited = true;
        if (DistChannelSDKAPI.MiniGamePlatform<TPlatform>.TryGetInitResult(out int code))
        {
            EndInit(code, authType);
            return;
        }
        UDebug.Ensure(false, lateStartMessage);
        DistChannelSDKAPI.MiniGamePlatform<TPlatform>.SaveInitResult(0);
        AuthenticationHelperAPI.ProviderStatus(authType, ProviderStatus.Initializing);
        DeferredActionQueue.PostAction(EndInit, StartedNow, authType);
    }

    /// <summary>True once it was started: a failure is in the log, and shows again at the sign-in.</summary>
    public bool CheckIsReady(bool inited, AuthenticationType authType)
    {
        if (!inited) return false;
        DistChannelSDKAPI.MiniGamePlatform<TPlatform>.TryGetInitResult(out int code);
        if (UDebug.Ensure(DistChannelSDKAPI.MiniGamePlatform<TPlatform>.CheckInitOK(code)))
            AuthenticationHelperAPI.ProviderStatus(authType, ProviderStatus.Initialized);
        return true;
    }

    protected virtual void SaveInitResult(int code) { }

    void EndInit(int code, AuthenticationType authType)
    {
        SaveInitResult(code);
        bool isStarted = DistChannelSDKAPI.MiniGamePlatform<TPlatform>.CheckInitOK(code);
        AuthenticationHelperAPI.ProviderStatus(authType, isStarted ? ProviderStatus.Initialized : ProviderStatus.Error);
    }
}
