/*
 * Keeps the way to sign in that is in use and the status of each way, and translates ways into the
 * server's account types. Whether a way is supported is decided by the delegate API_IsSupported,
 * which is set from outside. SetCurrent asks it before it changes the current way and raises the
 * event. The statuses are separate from that: they only rise, and an error stays until
 * ForgetProviderError removes it. All state is static and has no locks.
 */
using System;
using System.Collections.Generic;
using Morvek.Base;
using Status = Morvek.Services.Authentication.ProviderStatus;

namespace Morvek.Services.Authentication;

/// <summary>Which way to sign in is in use, and which the build supports.</summary>
public class AuthenticationHelperAPI
{
    public const string LogGroupName = "@AuthenticationService";

    public static AuthenticationType _current;
    public static Func<AuthenticationType, bool>? API_IsSupported;

    static BetterEvent<AuthenticationType> s_onAuthenticationChanged;

    static readonly Dictionary<int, int> s_providerStatusStorage = [];

    /// <summary>
    /// Runs once, before the first static field or method of the class is used. An exception that
    /// left it would make later uses fail with TypeInitializationException.
    /// </summary>
    static AuthenticationHelperAPI() => Utils.PCall(Bind);

    static void Bind() =>
        Facade.Bind(typeof(AuthenticationHelperAPI), "Morvek.Services.Authentication.AuthenticationHelper", AssemblyID.Assembly_Host_firstpass);

    public static event Action<AuthenticationType> onAuthenticationChanged
    {
        add => s_onAuthenticationChanged += value;
        remove => s_onAuthenticationChanged -= value;
    }

    public static AuthenticationType current => _current;

    /// <summary>
    /// True when at least one of the types is the current one; with no types it is false.
    /// </summary>
    public static bool IsCurrent(params ReadOnlySpan<AuthenticationType> types) => types.Contains(_current);

    public static bool IsCurrentWeChatKind() =>
        IsCurrent(AuthenticationType.WeChat, AuthenticationType.WeChat_Velka, AuthenticationType.WeChat_Ulvo, AuthenticationType.Velka_WeChat);

    /// <summary>Whether the player can sign in with anything but this device.</summary>
    public static bool HasAnySocialAuthSupported() =>
        Array.Exists(Enum.GetValues<AuthenticationType>(), static type => type > AuthenticationType.Local && IsSupported(type));

    /// <summary>
    /// As long as no delegate is set nothing counts as supported, so SetCurrent refuses each type
    /// until then.
    /// </summary>
    public static bool IsSupported(AuthenticationType type) => API_IsSupported?.Invoke(type) ?? false;

    public static bool SetCurrent(AuthenticationType type)
    {
        // False has two meanings here: the type is not supported, or it is already in use. In both
        // cases no handler is called.
        if (!IsSupported(type) || type == _current) return false;
        ULogFile.Shared.instance.GLog(LogGroupName, "Set Authentication type: '{0}' -> '{1}'", _current, type);
        // Set before the event is raised, so handlers that read current already see the new type.
        _current = type;
        s_onAuthenticationChanged.Invoke(type);
        return true;
    }

    /// <summary>What the game server calls the account of a sign-in; none where it knows no such account.</summary>
    public static ServerAccountType GetAccountType(AuthenticationType authType, BuildPlatformGroup? runtimePlatform = null, bool? isEditor = null)
    {
        // The optional arguments replace what the engine reports, so a caller can ask for another
        // platform. In the editor the answer is None whatever the type.
        if (isEditor ?? EngineUtils.isEditor) return ServerAccountType.None;
        BuildPlatformGroup platform = runtimePlatform ?? EngineUtils.buildPlatformGroup;
        // Leaves three platforms for the table below, so its "_" means Android, iOS or WebGL, and
        // "not WebGL" means Android or iOS.
        if (platform is not (BuildPlatformGroup.Android or BuildPlatformGroup.iOS or BuildPlatformGroup.WebGL)) return ServerAccountType.None;
        // Facebook has an account type for each platform: on Android it gives Facebook_Android, on
        // iOS Facebook_iOS, and on WebGL it falls through to None.
        return (authType, platform) switch
        {
            (AuthenticationType.Google, BuildPlatformGroup.Android) => ServerAccountType.Google,
            (AuthenticationType.GooglePlay, BuildPlatformGroup.Android) => ServerAccountType.GooglePlay,
            (AuthenticationType.Facebook, BuildPlatformGroup.Android) => ServerAccountType.Facebook_Android,
            (AuthenticationType.Facebook, BuildPlatformGroup.iOS) => ServerAccountType.Facebook_iOS,
            (AuthenticationType.Apple, BuildPlatformGroup.iOS) => ServerAccountType.Apple,
            (AuthenticationType.AppleGameCenter, BuildPlatformGroup.iOS) => ServerAccountType.AppleGameCenter,
            (AuthenticationType.WeChat, BuildPlatformGroup.WebGL) => ServerAccountType.WeChat,
            (AuthenticationType.WeChat_Velka, BuildPlatformGroup.WebGL) => ServerAccountType.WeChat_Velka,
            (AuthenticationType.WeChat_Ulvo, BuildPlatformGroup.WebGL) => ServerAccountType.WeChat_Ulvo,
            (AuthenticationType.Huawei_QuickApp, BuildPlatformGroup.WebGL) => ServerAccountType.Huawei_QuickApp,
            (AuthenticationType.Velka_WeChat, BuildPlatformGroup.WebGL) => ServerAccountType.Velka_WeChat,
            (AuthenticationType.Velka_ByteDance, BuildPlatformGroup.WebGL) => ServerAccountType.Velka_ByteDance,
            (AuthenticationType.Velka_KuaiShou, BuildPlatformGroup.WebGL) => ServerAccountType.Velka_KuaiShou,
            (AuthenticationType.ZarvoLand, not BuildPlatformGroup.WebGL) => ServerAccountType.ZarvoLand,
            (AuthenticationType.ByteDance, _) => ServerAccountType.ByteDance,
            (AuthenticationType.Quick, _) => ServerAccountType.Quick,
            (AuthenticationType.QuickGame, _) => ServerAccountType.QuickGame,
            (AuthenticationType.Tovar, _) => ServerAccountType.Tovar,
            (AuthenticationType.KuaiShou, _) => ServerAccountType.KuaiShou,
            _ => ServerAccountType.None,
        };
    }

    /// <summary>Raises the status of a way to sign in. False when it is not above the present one; an error stays until it is forgotten.</summary>
    public static bool ProviderStatus(AuthenticationType type, Status status)
    {
        // Compares the numbers of the statuses, so their order in the enum decides what counts as
        // higher. The same status a second time gives false, so of several callers that report it
        // only the first gets true. A type without an entry takes any status.
        if (s_providerStatusStorage.TryGetValue((int)type, out int present) && (present == (int)Status.Error || present >= (int)status)) return false;
        s_providerStatusStorage[(int)type] = (int)status;
        return true;
    }

    /// <summary>After an error, the way to sign in may start once more.</summary>
    public static void ForgetProviderError(AuthenticationType type)
    {
        // Removes the entry instead of lowering it, as ProviderStatus refuses each step after an
        // error. Any other status is left alone.
        if (GetProviderStatus(type) == Status.Error) s_providerStatusStorage.Remove((int)type);
    }

    /// <summary>
    /// A type without an entry gives the status with the number 0.
    /// </summary>
    public static Status GetProviderStatus(AuthenticationType type) => (Status)s_providerStatusStorage.GetValueOrDefault((int)type);
}
