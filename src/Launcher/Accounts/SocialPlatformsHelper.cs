/*
 * Decides which sign-in types and social platforms can be used, switches between platforms, and
 * offers console commands for the one in use. Support is worked out from package flags, the kind
 * of mini program that is running, and compile symbols. Active checks that support first, then
 * makes the platform Social.Active and records its type with SetCurrent.
 * GetActiveAuthenticationType goes the other way, from the class of Social.Active to a sign-in
 * type, and falls back on the recorded type only for Google Play. ExportAPIs has to run before
 * callers can reach these methods through the API_ delegates.
 */
using System;
using Engine;
using Morvek.Base;
using Morvek.Services.Authentication;

namespace Morvek.SocialPlatforms;

/// <summary>What this build and device support, and which social platform is in use.</summary>
public sealed class SocialPlatformsHelper : SocialPlatformsHelperAPI
{
    /// <summary>
    /// Passing itself as the type argument gives each package its own static flags. Reading
    /// isAvailable also writes them: with __SDK true and _CheckAPI_SDK still null it answers false
    /// and sets both to false, so a package must set the two before the first question.
    /// </summary>
    public sealed class GooglePlaySDK : SDKAvailability<GooglePlaySDK>;
    public sealed class FacebookSDK : SDKAvailability<FacebookSDK>;

    /// <summary>
    /// IsSupported stands twice on the right because the type of each delegate picks the overload
    /// that fits it.
    /// </summary>
    public static void ExportAPIs()
    {
        (API_IsSupported_A, API_IsSupported_S) = (IsSupported, IsSupported);
        (API_Active, API_GetActiveAuthenticationType) = (Active, GetActiveAuthenticationType);
    }

    /// <summary>
    /// A type without a case is unsupported, Unknown among them, whereas the overload for platforms
    /// accepts its own Unknown. Quick needs only its symbol; QuickGame and Tovar also need the
    /// right build platform. A new sign-in type stays off until it gets a case here.
    /// </summary>
    public static new bool IsSupported(AuthenticationType type) => type switch
    {
        AuthenticationType.Anonymous or AuthenticationType.Local => true,
        AuthenticationType.Google => AuthenticationProvidersSDK.Google.isAvailable,
        AuthenticationType.GooglePlay => GooglePlaySDK.isAvailable,
        AuthenticationType.Apple => AuthenticationProvidersSDK.Apple.isAvailable,
        AuthenticationType.Facebook => FacebookSDK.isAvailable,
        AuthenticationType.WeChat => EngineAPIWrapper.Application.isWXMiniProgram,
        AuthenticationType.WeChat_Velka => AuthenticationProvidersSDK.WeChat_Velka.isAvailable,
        AuthenticationType.WeChat_Ulvo => AuthenticationProvidersSDK.WeChat_Ulvo.isAvailable,
        AuthenticationType.ZarvoLand => AuthenticationProvidersSDK.ZarvoLand.isAvailable,
        AuthenticationType.Huawei_QuickApp => AuthenticationProvidersSDK.Huawei_QuickApp.isAvailable,
        AuthenticationType.Velka_WeChat => AuthenticationProvidersSDK.Velka_WeChat.isAvailable,
        AuthenticationType.Velka_ByteDance => AuthenticationProvidersSDK.Velka_ByteDance.isAvailable,
        AuthenticationType.Velka_KuaiShou => AuthenticationProvidersSDK.Velka_KuaiShou.isAvailable,
        AuthenticationType.KuaiShou => AuthenticationProvidersSDK.KuaiShou.isAvailable,
        AuthenticationType.ByteDance => EngineAPIWrapper.Application.isBDMiniProgram,
        AuthenticationType.Quick => ScriptingDefineSymbols.HasSDK("ENABLE_SDKPACKAGE_QUICK_SDK"),
        AuthenticationType.QuickGame => HasSDK(BuildPlatformGroup.iOS, "ENABLE_SDKPACKAGE_QUICK_GAME_SDK"),
        AuthenticationType.Tovar => HasSDK(BuildPlatformGroup.Android, "ENABLE_SDKPACKAGE_TOVAR_SDK"),
        _ => false,
    };

    /// <summary>
    /// Quick and QuickGame ask the overload above, so that platform and sign-in cannot disagree.
    /// Unknown counts as supported because Active treats it like Local.
    /// </summary>
    public static new bool IsSupported(SocialPlatformType type) => type switch
    {
        SocialPlatformType.Unknown or SocialPlatformType.Local => true,
        SocialPlatformType.GooglePlay => GooglePlaySDK.isAvailable,
        SocialPlatformType.Facebook => FacebookSDK.isAvailable,
        SocialPlatformType.WeChat => EngineAPIWrapper.Application.isWXMiniProgram,
        SocialPlatformType.ByteDance => EngineAPIWrapper.Application.isBDMiniProgram,
        SocialPlatformType.Quick => IsSupported(AuthenticationType.Quick),
        SocialPlatformType.QuickGame => IsSupported(AuthenticationType.QuickGame),
        SocialPlatformType.Huawei => HasSDK(BuildPlatformGroup.WebGL, "ENABLE_SDKPACKAGE_HW_WASM_SDK"),
        SocialPlatformType.KuaiShou => HasSDK(BuildPlatformGroup.WebGL, "ENABLE_SDKPACKAGE_KS_WASM_SDK"),
        _ => false,
    };

    /// <summary>
    /// True means that the platform is in use and its type recorded; after false the recorded type
    /// is still the former one.
    /// </summary>
    public static new bool Active(SocialPlatformType type)
    {
        // Google Play is turned away even when its package is available, so the switch below has
        // no case for it.
        if (!IsSupported(type) || type == SocialPlatformType.GooglePlay) return false;
        // Unknown and Local put the engine's own platform back, and the assignment yields that
        // platform. The other cases return the shared instance that Activate has just made
        // Social.Active.
        SocialPlatform? platform = type switch
        {
            SocialPlatformType.Unknown or SocialPlatformType.Local => Social.Active = Social.Local,
            SocialPlatformType.AppleGameCenter => AppleGameCenterPlatform.Activate(),
            SocialPlatformType.Facebook => FacebookPlatform.Activate(),
            SocialPlatformType.WeChat => WeChatPlatform.Activate(),
            SocialPlatformType.ByteDance => ByteDancePlatform.Activate(),
            SocialPlatformType.Quick => QuickPlatform.Activate(),
            SocialPlatformType.QuickGame => QuickGamePlatform.Activate(),
            SocialPlatformType.Huawei => HuaweiPlatform.Activate(),
            SocialPlatformType.KuaiShou => KuaiShouPlatform.Activate(),
            _ => null,
        };
        if (platform == null && !UDebug.Ensure(activeSocialPlatformExtension?.Invoke(type) == true)) return false;
        // Comes after every early return, so a refused type does not replace the recorded one.
        SetCurrent(type);
        return true;
    }

    /// <summary>The way to sign in that goes with the platform in use.</summary>
    public static new AuthenticationType GetActiveAuthenticationType() => Social.Active switch
    {
        FacebookPlatform => AuthenticationType.Facebook,
        WeChatPlatform => AuthenticationType.WeChat,
        AppleGameCenterPlatform => AuthenticationType.AppleGameCenter,
        ByteDancePlatform => AuthenticationType.ByteDance,
        QuickPlatform => AuthenticationType.Quick,
        QuickGamePlatform => AuthenticationType.QuickGame,
        TovarPlatform => AuthenticationType.Tovar,
        HuaweiPlatform => AuthenticationType.Huawei_QuickApp,
        KuaiShouPlatform => AuthenticationType.KuaiShou,
        _ => IsCurrent(SocialPlatformType.GooglePlay) ? AuthenticationType.GooglePlay : AuthenticationType.Unknown,
    };

    /// <summary>
    /// Both conditions must hold: with Tovar's symbol defined in an iOS build the answer is still
    /// false.
    /// </summary>
    static bool HasSDK(BuildPlatformGroup platform, string symbol) => EngineUtils.buildPlatformGroup == platform && ScriptingDefineSymbols.HasSDK(symbol);

    public static class ConsoleCommands
    {
        public const string NameSpace = "app.social";

        [ConsoleMethod(NameSpace + ".localUser")]
        public static void ShowLocalUser()
        {
            LocalUser user = Social.localUser;
            // Describe covers what any profile has; the two fields added next exist for the local
            // user only, so friends go without them.
            JsonNode json = Describe(user);
            json.Add("authenticated", user.authenticated);
            json.Add("underage", user.underage);
            JsonNode friends = JsonNode.NewArray();
            foreach (UserProfile friend in user.friends) friends.Add(Describe(friend));
            json.Add("friends", friends);
            ULogFile.Shared.instance.Log("app.social.localUser -> {0}", json.ToString(pretty: true));
        }

        /// <summary>
        /// Logs from the callback, so the line appears when the platform answers, not necessarily
        /// when the command returns.
        /// </summary>
        [ConsoleMethod(NameSpace + ".localUser.Authenticate")]
        public static void Authenticate() =>
            Social.localUser.Authenticate(
                static (isDone, message) => ULogFile.Shared.instance.Log("app.social.localUser.Authenticate -> ({0}, {1})", isDone, message));

        [ConsoleMethod(NameSpace + ".localUser.LoadFriends")]
        public static void LoadFriends() =>
            Social.localUser.LoadFriends(static isDone => ULogFile.Shared.instance.Log("app.social.localUser.LoadFriends -> {0}", isDone));

        /// <summary>Takes several ids in one text.</summary>
        [ConsoleMethod(NameSpace + ".LoadUsers")]
        public static void LoadUsers(string userIds)
        {
            // Takes any mix of these separators and drops empty pieces, so "7; 8,,9" asks for 7, 8
            // and 9, and a text of separators alone asks for an empty list.
            string[] ids = userIds.Split(['|', ',', ';', ' ', '\0', '\n'], StringSplitOptions.RemoveEmptyEntries);
            Social.Active.LoadUsers(ids, static profiles =>
            {
                // One log line for each profile, so an empty result logs nothing.
                foreach (UserProfile profile in profiles) ULogFile.Shared.instance.Log("app.social.LoadUsers -> {0}", Describe(profile).ToString());
            });
        }

        [ConsoleMethod(NameSpace + ".ShowAchievementsUI")]
        public static void ShowAchievementsUI() => Social.Active.ShowAchievementsUI();

        [ConsoleMethod(NameSpace + ".ShowLeaderboardUI")]
        public static void ShowLeaderboardUI() => Social.Active.ShowLeaderboardUI();

        /// <summary>
        /// Shared by the local user, the friends and the loaded users, so a field added here shows
        /// up in all three outputs.
        /// </summary>
        static JsonNode Describe(UserProfile? profile)
        {
            JsonNode json = JsonNode.NewObject();
            // Null gives an empty object, which keeps one missing profile from ending the whole
            // listing.
            if (profile == null) return json;
            json.Add("userName", profile.userName);
            json.Add("id", profile.id);
            json.Add("isFriend", profile.isFriend);
            json.Add("state", profile.state.ToString());
            return json;
        }
    }
}
