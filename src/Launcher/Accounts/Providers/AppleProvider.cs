/*
 * Keeps a stored Apple credential as JSON and drops it at sign-out. Init reads it from
 * LoginSecrets the first time, and SignOut goes through ResetCredentials, which clears the copy in
 * memory and the stored one together. SignIn stays with the base, which answers Fail.
 */
using System.Text;
using Engine;
using PlumeGame.Login;

namespace Morvek.Services.Authentication;

/// <summary>Keeps the credential of an earlier build; the package itself is not here.</summary>
public sealed class AppleProvider() : SignInProvider(AuthenticationType.Apple, "@Apple")
{
    public const string PrefsKey_Credential = "APPLE_AUTH_CREDENTIAL";

    JsonNode? _lastCredential;

    public override void Init()
    {
        base.Init();
        if (Status != ProviderStatus.None) return;
        Status = ProviderStatus.Initialized;
        // Text that parses to something other than an object is ignored, and no credential is
        // held.
        if (JsonNode.Parse(LoginSecrets.Get(PrefsKey_Credential)) is { IsObject: true } credential) _lastCredential = credential;
    }

    public override void SignOut() => ResetCredentials();

    public override void ResetCredentials()
    {
        _lastCredential?.Release();
        _lastCredential = null;
        DeleteSaveCredentialFromLocalPrefs();
    }

    public static void DeleteSaveCredentialFromLocalPrefs() => LoginSecrets.Delete(PrefsKey_Credential);

    public static string UTF8ToString(byte[]? bytes) => bytes == null ? "" : Encoding.UTF8.GetString(bytes);
}
