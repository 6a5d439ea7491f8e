/*
 * Puts its own support check into the inherited API_IsSupported slot, so code that knows just the
 * base API can ask it. The check passes to SocialPlatformsHelper, and stands there once ExportAPIs
 * has run.
 */
using Morvek.Base;
using Morvek.SocialPlatforms;

namespace Morvek.Services.Authentication;

public sealed class AuthenticationHelper : AuthenticationHelperAPI
{
    public static void ExportAPIs() => API_IsSupported = IsSupported;

    public static void Setup() { }

    public static new bool IsSupported(AuthenticationType type) => SocialPlatformsHelper.IsSupported(type);

    public static string GetCurrentPlayerIdOrName() => "";

    /// <summary>Reports the call, as each provider ends its own sessions.</summary>
    public static bool SignOut(bool clearCredentials)
    {
        UDebug.Ensure(false);
        return true;
    }
}
