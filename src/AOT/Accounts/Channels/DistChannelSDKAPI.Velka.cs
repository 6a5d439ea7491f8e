/*
 * Records what the Velka SDK was started with and whom it reported as the user, for the WeChat
 * login that includes it and for its editions per platform. Each result goes to four places: a
 * static current struct, the platform's MiniGamePlatform values, the shared values that outlive
 * the run, and runtime prefs under the SDK's prefix. SaveInitArgs, SaveInitResult and
 * ResetInitResult keep these in step by way of the private helpers at the top. The editions share
 * one set of current structs in Velka_MPSDK_API, while WeChat_Velka_API has its own.
 */
using System;
using Morvek.Base;
using Morvek.Services.Authentication;
using InitArgs = Morvek.SDK.DistChannelSDKAPI.Velka_MPSDK_API.InitArgs;
using InitResult = Morvek.SDK.DistChannelSDKAPI.Velka_MPSDK_API.InitResult;
using RuntimePrefs = Morvek.Base.EngineAPIWrapperBase.RuntimePrefsAPI;

namespace Morvek.SDK;

// The Velka SDK stands between the game and the platform that it runs in, and tells who the platform's user is.
public partial class DistChannelSDKAPI
{
    /// <summary>What the names of the SDK's values begin with.</summary>
    static string VelkaPrefix(string platform) => $"VelkaWASM.{platform}.MPSDK.InitForToken";

    /// <summary>
    /// The values go into the runtime prefs as they are, cpSecret included, and nothing is logged
    /// here.
    /// </summary>
    static void PutVelkaArgs(string prefix, string? appId, string? gameId, string? gamePath, string? cpId, string? cpSecret)
    {
        RuntimePrefs.Set($"{prefix}.appId", appId);
        RuntimePrefs.Set($"{prefix}.gameId", gameId);
        RuntimePrefs.Set($"{prefix}.gamePath", gamePath);
        RuntimePrefs.Set($"{prefix}.cpId", cpId);
        RuntimePrefs.Set($"{prefix}.cpSecret", cpSecret);
    }

    /// <summary>Forgets who signed in, in the platform's values too.</summary>
    static void ResetVelkaUser<TPlatform>(string prefix) where TPlatform : IMiniGamePlatform
    {
        // Nulls take the same path as real ids, so the log shows each value being emptied.
        SetUser<TPlatform>(null, null, null);
        ClearOpenID();
        ClearSharedValue(SharedValue_UnionID);
        ClearSharedValue(SharedValue_SessionKey);
        // The four names match the texts that SaveVelkaUser writes; a text added there needs its
        // name here, or it survives a reset.
        foreach (string name in (string[])["openId", "unionId", "accessToken", "sessionKey"]) RuntimePrefs.Remove($"{prefix}.result.{name}");
    }

    /// <param name="lastingKey">What the next run finds as the session's key.</param>
    static void SaveVelkaUser<TPlatform>(
        string prefix, AuthenticationType type, bool success, string? openId, string? unionId, string? accessToken, string? sessionKey, string? lastingKey)
        where TPlatform : IMiniGamePlatform
    {
        // The platform gets the session key of this run, while lastingKey goes into the shared
        // values alone. The two differ for the editions.
        SetUser<TPlatform>(openId, unionId, sessionKey);
        // A null or empty id removes the stored one, so a result without an id also clears the
        // last user's.
        StoreOpenID(type, openId);
        StoreSharedValue(SharedValue_UnionID, type, unionId);
        StoreSharedValue(SharedValue_SessionKey, type, lastingKey);
        RuntimePrefs.Set($"{prefix}.result.openId", openId);
        RuntimePrefs.Set($"{prefix}.result.unionId", unionId);
        RuntimePrefs.Set($"{prefix}.result.accessToken", accessToken);
        RuntimePrefs.Set($"{prefix}.result.sessionKey", sessionKey);
        RuntimePrefs.Set($"{prefix}.result.success", success);
    }

    /// <summary>
    /// Sets the three values together, so that no id of an earlier user stays beside a new one.
    /// </summary>
    static void SetUser<TPlatform>(string? openId, string? unionId, string? sessionKey) where TPlatform : IMiniGamePlatform
    {
        MiniGamePlatform<TPlatform>.SetOpenID(openId);
        MiniGamePlatform<TPlatform>.SetUnionID(unionId);
        MiniGamePlatform<TPlatform>.SetSessionKey(sessionKey);
    }

    /// <summary>The SDK as a part of the WeChat login.</summary>
    public class WeChat_Velka_API : Channel<WeChat_Velka_API>
    {
        /// <summary>
        /// Becomes "VelkaWASM.WeChat.MPSDK.InitForToken", the same text that Velka_WeChat_API
        /// arrives at, so both use the same runtime names.
        /// </summary>
        static readonly string s_prefix = VelkaPrefix("WeChat");

        public static void SaveInitArgs(string? appId, string? gameId, string? gamePath, string? cpId, string? cpSecret)
        {
            // The same name that WeChatAPI.SaveInitArgs writes its app id to. The ad and share ids
            // are left alone, as this login isn't given them.
            RuntimePrefs.Set("WX.Init.appId", appId);
            // Inside this class InitArgs means the nested struct, not the alias at the top, which
            // belongs to the editions.
            InitArgs.current = new InitArgs { appId = appId, gameId = gameId, gamePath = gamePath, cpId = cpId, cpSecret = cpSecret };
            PutVelkaArgs(s_prefix, appId, gameId, gamePath, cpId, cpSecret);
            ULogFile.Shared.instance.GLog(LogName, "SaveInitArgs -> '{0}'", InitArgs.current);
        }

        public static void ResetInitResult()
        {
            // The texts become null here rather than empty, which IsValid treats alike.
            InitResult.current = default;
            ResetVelkaUser<WeChatAPI>(s_prefix);
        }

        public static void SaveInitResult(InitResult result)
        {
            InitResult.current = result;
            // The session key is passed twice: for this run and as the lasting key.
            SaveVelkaUser<WeChatAPI>(
                s_prefix, AuthenticationType.WeChat_Velka, result.success, result.openId, result.unionId, result.accessToken, result.sessionKey, result.sessionKey);
            ULogFile.Shared.instance.GLog(LogName, "SaveInitResult -> '{0}'", result);
        }

        public struct InitArgs
        {
            public static InitArgs current;

            public string? appId, gameId, gamePath, cpId, cpSecret;

            /// <summary>
            /// Leaves out cpSecret, because SaveInitArgs logs this text.
            /// </summary>
            public override readonly string ToString() => $"appId = {appId}, gameId = {gameId}, gamePath = {gamePath}, cpId = {cpId}";
        }

        public struct InitResult
        {
            public static InitResult current;

            public bool success;
            public string? openId, unionId, accessToken, sessionKey;

            /// <summary>
            /// Looks at the two texts and not at success, so callers that care about the flag have
            /// to test it too.
            /// </summary>
            public readonly bool IsValid() => !string.IsNullOrEmpty(openId) && !string.IsNullOrEmpty(sessionKey);

            /// <summary>
            /// The access token and session key are left out, because SaveInitResult logs this
            /// text.
            /// </summary>
            public override readonly string ToString() => $"success = {success}, openId = {openId}, unionId = {unionId}";
        }
    }

    /// <summary>The SDK as a login of its own, in an edition for each platform.</summary>
    public class VelkaEdition<TSelf, TPlatform> : Channel<TSelf> where TPlatform : IMiniGamePlatform
    {
        /// <summary>
        /// The class name decides the type: Velka_KuaiShou_API gives Velka_KuaiShou. An edition
        /// whose name has no matching enum member fails when its static fields are set up, so class
        /// and member must be renamed together.
        /// </summary>
        static readonly AuthenticationType s_type = Enum.Parse<AuthenticationType>(typeof(TSelf).Name.Replace("_API", ""));
        /// <summary>
        /// Has to stay below s_type, since static fields are set in the order of the text.
        /// Velka_KuaiShou leaves "KuaiShou" for the prefix.
        /// </summary>
        static readonly string s_prefix = VelkaPrefix(s_type.ToString().Replace("Velka_", ""));

        public static void SaveInitArgs(string? appId, string? adId, string? gameId, string? gamePath, string? cpId, string? cpSecret)
        {
            // The ad id goes to the platform's values alone; the SDK's own arguments have no field
            // for it.
            MiniGamePlatform<TPlatform>.SaveInitArgs(appId, adId);
            // This is the alias, so the editions write to one current value and the last call
            // wins.
            InitArgs.current = new InitArgs { appId = appId, gameId = gameId, gamePath = gamePath, cpId = cpId, cpSecret = cpSecret };
            PutVelkaArgs(s_prefix, appId, gameId, gamePath, cpId, cpSecret);
            ULogFile.Shared.instance.GLog(LogName, "SaveInitArgs -> '{0}'", InitArgs.current);
        }

        public static void ResetInitResult()
        {
            InitResult.current = default;
            // The account belongs to the same user, so it goes together with the result.
            Velka_MPSDK_API.Account.current = default;
            ResetVelkaUser<TPlatform>(s_prefix);
        }

        /// <summary>The next run finds the access token as the session's key.</summary>
        public static void SaveInitResult(InitResult result)
        {
            InitResult.current = result;
            // The access token comes last, as the lasting key, while the platform still gets the
            // real session key for this run.
            SaveVelkaUser<TPlatform>(s_prefix, s_type, result.success, result.openId, result.unionId, result.accessToken, result.sessionKey, result.accessToken);
            ULogFile.Shared.instance.GLog(LogName, "SaveInitResult -> '{0}'", result);
        }

        /// <summary>
        /// Reads the id under the SDK's prefix from this run's values. The outer method of the same
        /// name reads the lasting one.
        /// </summary>
        public static bool TryGetOpenID(out string openId) => Read($"{s_prefix}.result.openId", out openId);
    }

    /// <summary>
    /// An edition passes itself as TSelf, which gives it static fields of its own, and its name
    /// supplies the type and the prefix.
    /// </summary>
    public class Velka_WeChat_API : VelkaEdition<Velka_WeChat_API, WeChatAPI>;

    public class Velka_ByteDance_API : VelkaEdition<Velka_ByteDance_API, ByteDanceAPI>;

    public class Velka_KuaiShou_API : VelkaEdition<Velka_KuaiShou_API, KuaiShouAPI>;

    /// <summary>What all editions tell.</summary>
    public class Velka_MPSDK_API
    {
        public struct InitArgs
        {
            /// <summary>
            /// Init makes the texts empty instead of null for readers that come before
            /// SaveInitArgs.
            /// </summary>
            public static InitArgs current = new InitArgs().Init();

            public string? appId, gameId, gamePath, cpId, cpSecret;

            /// <summary>
            /// Replaces the whole struct and returns a copy, so it works both on a field in place
            /// and on a new value.
            /// </summary>
            public InitArgs Init() => this = new InitArgs { appId = "", gameId = "", gamePath = "", cpId = "", cpSecret = "" };

            public override readonly string ToString() => $"appId = {appId}, gameId = {gameId}, gamePath = {gamePath}, cpId = {cpId}";
        }

        public struct InitResult
        {
            public static InitResult current = new InitResult().Init();

            public bool success;
            public string? openId, unionId, anonymousOpenId, accessToken, sessionKey;

            public InitResult Init() => this = new InitResult { openId = "", unionId = "", anonymousOpenId = "", accessToken = "", sessionKey = "" };

            /// <summary>
            /// An anonymousOpenId doesn't make up for a missing openId.
            /// </summary>
            public readonly bool IsValid() => !string.IsNullOrEmpty(openId) && !string.IsNullOrEmpty(sessionKey);

            public override readonly string ToString() => $"success = {success}, openId = {openId}, unionId = {unionId}, anonymousOpenId = {anonymousOpenId}";
        }

        /// <summary>The player's account with the SDK's maker. The names are those of its answers.</summary>
        public struct Account
        {
            public static Account current = new Account().Init();

            public string? openid, unionid;
            public long lastLoginTime, createTime, shareTime;
            public string? sid, anonymous_openid, sourceType, sourceId, sourceOpenId, sourceDev, accessToken, session_key;

            /// <summary>
            /// The three times aren't named here and so become 0.
            /// </summary>
            public Account Init() => this = new Account
            {
                openid = "", unionid = "", sid = "", anonymous_openid = "", sourceType = "", sourceId = "", sourceOpenId = "", sourceDev = "", accessToken = "", session_key = "",
            };

            /// <summary>
            /// Changes the static field in place. If current became a property, Init would work on
            /// a copy and the reset would be lost.
            /// </summary>
            public static void Reset() => current.Init();
            public static void Set(Account account) => current = account;

            /// <summary>
            /// Tests openid and session_key; the access token and the times don't count.
            /// </summary>
            public readonly bool IsValid() => !string.IsNullOrEmpty(openid) && !string.IsNullOrEmpty(session_key);

            /// <summary>
            /// The tokens, sid and anonymous_openid are left out of the text.
            /// </summary>
            public override readonly string ToString() =>
                $"openid = {openid}, unionid = {unionid}, sourceType = {sourceType}, sourceId = {sourceId}, sourceOpenId = {sourceOpenId}";
        }
    }
}
