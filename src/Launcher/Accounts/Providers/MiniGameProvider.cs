using Morvek.Base;
using Morvek.Core;
using RuntimePrefs = Morvek.Base.EngineAPIWrapperBase.RuntimePrefsAPI;

namespace Morvek.Services.Authentication;

/// <summary>Signs in through the app that a mini-game runs in. Its package starts before the game, and leaves its result in the run-time preferences.</summary>
public abstract class MiniGameProvider(AuthenticationType type, string logGroup, string prefix, string lateStartMessage) : SignInProvider(type, logGroup)
{
    const int StartedNow = 200;

    string Key_InitCode => $"{prefix}.InitSDK.result.code";

    protected string LoginCode => RuntimePrefs.TryGetValue($"{prefix}.Login.result.code", out string? code) ? code ?? "" : "";

    /// <summary>For the other providers that live in this app, too.</summary>
    /// <param name="inited">Of the provider that starts.</param>
    public void InitSDK(ref bool inited, AuthenticationType authType)
    {
        inited = true;
        if (RuntimePrefs.TryGetValue(Key_InitCode, out int code))
        {
            EndInit(code, authType);
            return;
        }
        UDebug.Ensure(false, lateStartMessage);
        RuntimePrefs.Set(Key_InitCode, 0);
        AuthenticationHelperAPI.ProviderStatus(authType, ProviderStatus.Initializing);
        DeferredActionQueue.PostAction(EndInit, StartedNow, authType);
    }

    /// <summary>True once it was started: a failure is in the log, and shows again at the sign-in.</summary>
    public bool CheckIsReady(bool inited, AuthenticationType authType)
    {
        if (!inited) return false;
        RuntimePrefs.TryGetValue(Key_InitCode, out int code);
        if (UDebug.Ensure(IsStarted(code))) AuthenticationHelperAPI.ProviderStatus(authType, ProviderStatus.Initialized);
        return true;
    }

    protected virtual void SaveInitResult(int code) { }

    void EndInit(int code, AuthenticationType authType)
    {
        SaveInitResult(code);
        AuthenticationHelperAPI.ProviderStatus(authType, IsStarted(code) ? ProviderStatus.Initialized : ProviderStatus.Error);
    }

    static bool IsStarted(int code) => code is >= 200 and < 300;
}
