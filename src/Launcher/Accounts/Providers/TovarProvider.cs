namespace Morvek.Services.Authentication;

/// <summary>The package is not here, so it never gets ready.</summary>
public sealed class TovarProvider() : SignInProvider(AuthenticationType.Tovar, "@DistChannelSDK.Tovar")
{
    public override void Init()
    {
        base.Init();
        Status = ProviderStatus.Initializing;
    }
}
