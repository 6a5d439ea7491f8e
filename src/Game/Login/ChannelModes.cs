/*
 * Holds the per-mode tables of the login: which social platform and provider a mode switches on,
 * what it allows, and which account type the game server is told. SwitchTo comes first, because
 * CurrentAccountType reads the provider in use and AccountTypeOf relies on it for several modes.
 * The other answers depend on the mode, the channel's settings or what the build supports. A new
 * login mode has to be checked against each table, since a missing entry falls to a default
 * without an error.
 */
using System;
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.SDK;
using Morvek.Services.Authentication;
using Morvek.SocialPlatforms;

namespace PlumeGame.Login;

/// <summary>What each login mode means for this build: its social platform, its type of account, and which other modes it allows.</summary>
static class ChannelModes
{
    /// <summary>Activates the mode's social platform and its provider for signing in.</summary>
    internal static void SwitchTo(LoginMode mode)
    {
        // Default reaches the Local platform through the last arm of PlatformOf, so support for
        // both the platform and its provider is checked before either is switched.
        if (mode == LoginMode.Default)
            UDebug.Ensure(SocialPlatformsHelper.IsSupported(SocialPlatformType.Local) && SocialPlatformsHelper.IsSupported(AuthenticationType.Local));
        SocialPlatformsHelper.Active(PlatformOf(mode));
        // This provider is what CurrentAccountType reads back, so the platform and the provider
        // are switched together.
        AuthenticationHelperAPI.SetCurrent(LoginFlowBase.GetAuthenticationTypeFromLoginMode(mode));
    }

    /// <summary>
    /// Modes that have no arm here, such as Guest, Apple, Google and ZarvoLand, run on the Local
    /// platform.
    /// </summary>
    static SocialPlatformType PlatformOf(LoginMode mode) => mode switch
    {
        LoginMode.AppleGameCenter => SocialPlatformType.AppleGameCenter,
        LoginMode.GooglePlay => SocialPlatformType.GooglePlay,
        LoginMode.Facebook => SocialPlatformType.Facebook,
        LoginMode.WeChat or LoginMode.WeChat_Velka or LoginMode.WeChat_Ulvo or LoginMode.Velka_WeChat => SocialPlatformType.WeChat,
        LoginMode.ByteDance or LoginMode.Velka_ByteDance => SocialPlatformType.ByteDance,
        LoginMode.Quick => SocialPlatformType.Quick,
        LoginMode.QuickGame => SocialPlatformType.QuickGame,
        LoginMode.Huawei_QuickApp => SocialPlatformType.Huawei,
        LoginMode.Tovar => SocialPlatformType.Tovar,
        LoginMode.Velka_KuaiShou or LoginMode.KuaiShou => SocialPlatformType.KuaiShou,
        _ => SocialPlatformType.Local,
    };

    /// <summary>Whether a build with this mode offers no other one, except perhaps guests.</summary>
    internal static bool IsExclusive(LoginMode mode, out bool supportGuest)
    {
        (bool isExclusive, supportGuest) = mode switch
        {
            LoginMode.WeChat or LoginMode.Velka_WeChat => (DistChannelSDKAPI.WeChatAPI.ExclusiveLoginMode, DistChannelSDKAPI.WeChatAPI.SupportGuest),
            LoginMode.ZarvoLand => (DistChannelSDKAPI.ZarvoSDK_API.ExclusiveLoginMode, DistChannelSDKAPI.ZarvoSDK_API.SupportGuest),
            LoginMode.ByteDance or LoginMode.Velka_ByteDance =>
                (DistChannelSDKAPI.ByteDanceAPI.ExclusiveLoginMode, DistChannelSDKAPI.ByteDanceAPI.SupportGuest),
            LoginMode.Quick => (DistChannelSDKAPI.QuickAPI.ExclusiveLoginMode, DistChannelSDKAPI.QuickAPI.SupportGuest),
            LoginMode.QuickGame => (DistChannelSDKAPI.QuickGameAPI.ExclusiveLoginMode, DistChannelSDKAPI.QuickGameAPI.SupportGuest),
            LoginMode.Huawei_QuickApp => (DistChannelSDKAPI.Huawei_QuickApp_API.ExclusiveLoginMode, DistChannelSDKAPI.Huawei_QuickApp_API.SupportGuest),
            LoginMode.Tovar => (DistChannelSDKAPI.TovarAPI.ExclusiveLoginMode, DistChannelSDKAPI.TovarAPI.SupportGuest),
            LoginMode.Velka_KuaiShou or LoginMode.KuaiShou => (DistChannelSDKAPI.KuaiShouAPI.ExclusiveLoginMode, DistChannelSDKAPI.KuaiShouAPI.SupportGuest),
            _ => (false, true),
        };
        // A mode without an arm above gets (false, true): other modes may stand beside it, and
        // guests are allowed. WeChat_Velka and WeChat_Ulvo are among these, although PlatformOf
        // puts them on the WeChat platform.
        return isExclusive;
    }

    /// <summary>
    /// Covers the same four modes that PlatformOf maps to WeChat; keep the two lists in step.
    /// </summary>
    internal static bool IsWeChatKind(LoginMode mode) => mode is LoginMode.WeChat or LoginMode.WeChat_Velka or LoginMode.WeChat_Ulvo or LoginMode.Velka_WeChat;

    /// <summary>Whether the next start can log in without asking the channel.</summary>
    internal static bool CanUseFastLogin(LoginMode mode) => mode is LoginMode.Guest or LoginMode.Apple or LoginMode.Google or LoginMode.Facebook;

    /// <summary>
    /// The number of retries that are left once the server has answered: in some modes the channel's code is used up then, and a retry useless.
    /// </summary>
    internal static int RetriesAfterKey(LoginMode mode, int retries) => mode is
        LoginMode.WeChat or LoginMode.WeChat_Velka or LoginMode.WeChat_Ulvo or LoginMode.ByteDance or LoginMode.Huawei_QuickApp or
        LoginMode.Velka_WeChat or LoginMode.Velka_ByteDance ? 0 : retries;

    /// <summary>A bit for each login mode that the build supports.</summary>
    internal static int SupportedMask()
    {
        // Each supported provider sets the bit whose position is its login mode's number: modes 0
        // and 3 give 1 | 8 = 9. Providers that share a mode share a bit. An int shift uses only
        // the low five bits of its count, so the numbers must stay between 0 and 31.
        int mask = Enum.GetValues<AuthenticationType>().Where(SocialPlatformsHelper.IsSupported)
            .Aggregate(0, static (bits, type) => bits | 1 << (int)LoginFlowBase.GetLoginModeFromAuthenticationType(type));
        // An empty mask would mean a build in which nobody can log in.
        UDebug.Ensure(mask != 0);
        return mask;
    }

    /// <summary>What the game server calls the account.</summary>
    internal static GameServerAccountType AccountTypeOf(LoginMode mode)
    {
        // The type is found in one of three ways: guests by build platform, the second group by
        // the provider in use, and the rest by a member of the same name.
        switch (mode)
        {
            case LoginMode.Guest:
                BuildPlatformGroup platform = EngineUtils.buildPlatformGroup;
                if (platform == BuildPlatformGroup.iOS) return GameServerAccountType.Guest_iOS;
                // Past the iOS case only Android is expected; the check names any other platform
                // in its message.
                UDebug.Ensure(platform == BuildPlatformGroup.Android, $"Undefine GameServerAccountType for '{platform}'");
                return GameServerAccountType.Guest_Android;
            // The answer for these modes comes from the provider in use and not from the argument,
            // so it fits the mode only after SwitchTo has activated it.
            case LoginMode.Default or LoginMode.Apple or LoginMode.AppleGameCenter or LoginMode.Google or LoginMode.GooglePlay or LoginMode.Facebook:
                return CurrentAccountType();
            default:
                // Matches by exact name, so LoginMode.Tovar needs a member spelled Tovar. A mode
                // without a namesake gives None, and renaming a member on either side changes the
                // result without a compile error.
                return Enum.TryParse(mode.ToString(), out GameServerAccountType type) ? type : GameServerAccountType.None;
        }
    }

    /// <summary>The account type for this device and the present provider.</summary>
    internal static GameServerAccountType CurrentAccountType()
    {
        AuthenticationType current = AuthenticationHelperAPI.current;
        // In the editor the type is None. Facebook has one type for each mobile platform; the
        // other listed pairs take the type named like the provider, and Enum.Parse throws if there
        // is none. A pair that is not listed, such as Apple on Android, gives None.
        GameServerAccountType type = EngineUtils.isEditor ? GameServerAccountType.None : (EngineUtils.platform, current) switch
        {
            (RuntimePlatform.Android, AuthenticationType.Facebook) => GameServerAccountType.Facebook_Android,
            (RuntimePlatform.IPhonePlayer, AuthenticationType.Facebook) => GameServerAccountType.Facebook_iOS,
            (RuntimePlatform.Android, AuthenticationType.Google or AuthenticationType.GooglePlay) or
            (RuntimePlatform.IPhonePlayer, AuthenticationType.Apple or AuthenticationType.AppleGameCenter) or
            (RuntimePlatform.Android or RuntimePlatform.IPhonePlayer, AuthenticationType.ZarvoLand) or
            (RuntimePlatform.WebGLPlayer, AuthenticationType.WeChat or AuthenticationType.WeChat_Ulvo or AuthenticationType.WeChat_Velka or
                AuthenticationType.Velka_WeChat or AuthenticationType.Velka_ByteDance or AuthenticationType.Velka_KuaiShou or
                AuthenticationType.Huawei_QuickApp) or
            (RuntimePlatform.Android or RuntimePlatform.IPhonePlayer or RuntimePlatform.WebGLPlayer,
                AuthenticationType.ByteDance or AuthenticationType.Quick or AuthenticationType.QuickGame or AuthenticationType.Tovar or
                AuthenticationType.KuaiShou) =>
                Enum.Parse<GameServerAccountType>(current.ToString()),
            _ => GameServerAccountType.None,
        };
        // Compares this table with the one behind AuthenticationHelperAPI by name, so a change to
        // one needs the same change to the other. The editor is exempt, because the type is None
        // there.
        UDebug.Ensure(
            EngineUtils.isEditor || type.ToString() == AuthenticationHelperAPI.GetAccountType(current, EngineUtils.buildPlatformGroup, false).ToString());
        return type;
    }
}
