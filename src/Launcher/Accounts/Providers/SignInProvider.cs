using System;
using Morvek.Base;
using SignInResultCode = Morvek.Services.Authentication.Providers.SignInResultCode;

namespace Morvek.Services.Authentication;

/// <summary>
/// Signs players in through one channel. As it stands here it is a channel whose package this build does not carry: nobody is signed in, and nobody can be.
/// </summary>
public class SignInProvider(AuthenticationType type, string? logGroup = null)
{
    public AuthenticationType Authentication => type;

    /// <summary>Only ever moves forward, unless the start fails and is tried again.</summary>
    public ProviderStatus Status
    {
        get => AuthenticationHelperAPI.GetProviderStatus(type);
        protected set => AuthenticationHelperAPI.ProviderStatus(type, value);
    }

    /// <summary>Starts the channel's package. Any number of times.</summary>
    public virtual void Init()
    {
        if (logGroup != null) Log("Init");
    }

    /// <summary>Whether a player can sign in now.</summary>
    public virtual bool IsReady() => Status == ProviderStatus.Initialized;

    public virtual void CheckIsAuthorized(Action<bool>? callback) => Providers.AsyncReturn(callback, false);

    /// <summary>Answers account, token and authorisation code; empty texts while nobody is signed in.</summary>
    public virtual void RequestUserIdWithAccessToken(Action<string, string, string>? callback) => Providers.AsyncReturn(callback, "", "", "");

    /// <summary>Answers the channel's token, or what went wrong.</summary>
    public virtual void SignIn(Action<SignInResultCode, string>? callback) => Providers.AsyncReturn(callback, SignInResultCode.Fail, "");

    public virtual void SignOut() { }

    /// <summary>Forgets the player, who stays signed in to the channel.</summary>
    public virtual void ResetCredentials() { }

    protected void Log(string text) => ULogFile.Shared.instance.GLog(logGroup, text);
    protected void Log<T>(string format, T value) => ULogFile.Shared.instance.GLog(logGroup, format, value);
    protected void Log<T1, T2>(string format, T1 first, T2 second) => ULogFile.Shared.instance.GLog(logGroup, format, first, second);
}
