using Morvek.SDK;

namespace Morvek.Services.Authentication;

/// <summary>The app signs the player in by itself; there is only its code to forget.</summary>
public sealed class ByteDanceProvider() : SignInProvider(AuthenticationType.ByteDance)
{
    public override void Init() => Status = ProviderStatus.Initialized;

    public override void SignOut() => ResetCredentials();
    public override void ResetCredentials() => DistChannelSDKAPI.ByteDanceAPI.ResetLoginResultCode();
}
