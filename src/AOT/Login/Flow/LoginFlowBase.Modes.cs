/*
 * Translates a way of logging in between LoginMode, AuthenticationType and GameServerAccountType,
 * and tells which ways have a token that serves only once. Most translations go through the
 * member's name, turned to text and parsed as the other enum, so the names must stay equal on both
 * sides. Pairs whose names differ, such as Guest and Anonymous, have a case of their own ahead of
 * the parsing.
 */
using System;
using System.Collections.Generic;
using Engine;
using Morvek.Base;
using Morvek.Services.Authentication;

namespace PlumeGame.Login;

public abstract partial class LoginFlowBase
{
    /// <summary>What the login screen calls the ways in.</summary>
    public static readonly List<(LoginMode mode, string name)> LoginModeGUINameMapping =
    [
        (LoginMode.Default, "default"),
        (LoginMode.Guest, "guest"),
        (LoginMode.Apple, "apple"),
        (LoginMode.Facebook, "facebook"),
        (LoginMode.Google, "google"),
        (LoginMode.GooglePlay, "googleplay"),
        (LoginMode.WeChat, "wechat"),
        (LoginMode.WeChat_Ulvo, "wechat_ulvo"),
        (LoginMode.WeChat_Velka, "wechat_velka"),
        (LoginMode.ZarvoLand, "zarvoland"),
        (LoginMode.ByteDance, "bytedance"),
        (LoginMode.Quick, "quick"),
        (LoginMode.QuickGame, "quickgame"),
        (LoginMode.Huawei_QuickApp, "huawei_quickapp"),
        (LoginMode.Tovar, "tovar"),
        (LoginMode.Velka_WeChat, "velka_wechat"),
        (LoginMode.Velka_ByteDance, "velka_bytedance"),
        (LoginMode.Velka_KuaiShou, "velka_kuaishou"),
        (LoginMode.KuaiShou, "kuaishou"),
    ];

    /// <summary>
    /// The range rests on the numeric order of LoginMode. Inside it, a name that AuthenticationType
    /// lacks makes Enum.Parse throw; outside it the result is Local, also for a mode added after
    /// KuaiShou until the range is widened.
    /// </summary>
    public static AuthenticationType GetAuthenticationTypeFromLoginMode(LoginMode mode) => mode switch
    {
        LoginMode.Guest => AuthenticationType.Anonymous,
        // From here on the two have the same names.
        > LoginMode.Guest and <= LoginMode.KuaiShou => Enum.Parse<AuthenticationType>(mode.ToString()),
        _ => AuthenticationType.Local,
    };

    /// <summary>
    /// IsDefined is needed because an undefined value prints as digits, which TryParse accepts: an
    /// undefined 999 would come back as mode 999 and not as Default.
    /// </summary>
    public static LoginMode GetLoginModeFromAuthenticationType(AuthenticationType type) => type switch
    {
        AuthenticationType.Anonymous => LoginMode.Guest,
        _ => Enum.TryParse(type.ToString(), out LoginMode mode) && Enum.IsDefined(type) ? mode : LoginMode.Default,
    };

    /// <summary>Whether the channel's token serves once only. The game server's number of the player is then the account.</summary>
    public static bool IsOneTimeTokenLoginMode(LoginMode mode) => mode is
        LoginMode.WeChat or LoginMode.WeChat_Velka or LoginMode.WeChat_Ulvo or LoginMode.ZarvoLand or LoginMode.ByteDance or
        LoginMode.Huawei_QuickApp or LoginMode.Velka_WeChat or LoginMode.Velka_ByteDance or LoginMode.Velka_KuaiShou or LoginMode.KuaiShou;

    /// <summary>
    /// Matched by name, so an account type whose name no LoginMode shares gives false.
    /// </summary>
    public static bool IsOneTimeTokenLoginMode(GameServerAccountType type) => Enum.TryParse(type.ToString(), out LoginMode mode) && IsOneTimeTokenLoginMode(mode);
    /// <summary>
    /// A type without a matching mode becomes Default on the way, and Anonymous becomes Guest;
    /// neither is in the list, so both give false.
    /// </summary>
    public static bool IsOneTimeTokenLoginMode(AuthenticationType type) => IsOneTimeTokenLoginMode(GetLoginModeFromAuthenticationType(type));

    /// <summary>For the game's own use; a login asks for the account type that its build knows.</summary>
    public static GameServerAccountType ConvertAccountTypeFromLoginMode(LoginMode mode) => (mode, EngineUtils.platform) switch
    {
        (LoginMode.Guest, RuntimePlatform.IPhonePlayer) => GameServerAccountType.Guest_iOS,
        (LoginMode.Guest, RuntimePlatform.Android) => GameServerAccountType.Guest_Android,
        (LoginMode.Facebook, RuntimePlatform.IPhonePlayer) => GameServerAccountType.Facebook_iOS,
        (LoginMode.Facebook, RuntimePlatform.Android) => GameServerAccountType.Facebook_Android,
        (LoginMode.Quick or LoginMode.QuickGame or LoginMode.Huawei_QuickApp or LoginMode.Tovar, _) => GameServerAccountType.None,
        _ => Enum.TryParse(mode.ToString(), out GameServerAccountType type) ? type : GameServerAccountType.None,
    };
}
