namespace Morvek.Services.Authentication;

/// <summary>Which way to sign in is in use.</summary>
public partial class AuthenticationHelperAPI
{
    public static AuthenticationType _current;

    public static AuthenticationType current => _current;
}
