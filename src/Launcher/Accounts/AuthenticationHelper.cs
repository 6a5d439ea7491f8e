using Morvek.SocialPlatforms;

namespace Morvek.Services.Authentication;

public sealed class AuthenticationHelper : AuthenticationHelperAPI
{
    public static void ExportAPIs() => API_IsSupported = IsSupported;

    public static new bool IsSupported(AuthenticationType type) => SocialPlatformsHelper.IsSupported(type);
}
