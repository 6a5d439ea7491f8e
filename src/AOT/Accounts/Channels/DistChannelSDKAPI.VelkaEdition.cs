/*
 * Runs the Velka SDK as a login of its own on a given platform. The subclass supplies its type and
 * prefix through its class name, and TPlatform says whose values to fill. Arguments and results go
 * into the current structs of Velka_MPSDK_API, which the editions share, and from there on to
 * VelkaUser.
 */
using System;
using Morvek.Base;
using Morvek.Services.Authentication;
using InitArgs = Morvek.SDK.DistChannelSDKAPI.Velka_MPSDK_API.InitArgs;
using InitResult = Morvek.SDK.DistChannelSDKAPI.Velka_MPSDK_API.InitResult;

namespace Morvek.SDK;

public partial class DistChannelSDKAPI
{
    /// <summary>The SDK as a login of its own, in an edition for each platform.</summary>
    public class VelkaEdition<TSelf, TPlatform> : Channel<TSelf> where TPlatform : IMiniGamePlatform
    {
        /// <summary>
        /// Velka_WeChat_API gives Velka_WeChat. Without an enum member of that name the static
        /// setup throws, so both names must change together.
        /// </summary>
        static readonly AuthenticationType s_type = Enum.Parse<AuthenticationType>(typeof(TSelf).Name.Replace("_API", ""));
        /// <summary>
        /// Needs s_type, so it must stay below it. Velka_WeChat is cut to "WeChat".
        /// </summary>
        static readonly string s_prefix = VelkaUser.Prefix(s_type.ToString().Replace("Velka_", ""));

        public static void SaveInitArgs(string? appId, string? adId, string? gameId, string? gamePath, string? cpId, string? cpSecret)
        {
            MiniGamePlatform<TPlatform>.SaveInitArgs(appId, adId);
            InitArgs.current = new InitArgs { appId = appId, gameId = gameId, gamePath = gamePath, cpId = cpId, cpSecret = cpSecret };
            VelkaUser.PutArgs(s_prefix, appId, gameId, gamePath, cpId, cpSecret);
            ULogFile.Shared.instance.GLog(LogName, "SaveInitArgs -> '{0}'", InitArgs.current);
        }

        public static void ResetInitResult()
        {
            InitResult.current = default;
            // The account is dropped with the result, or it would still describe the old user.
            Velka_MPSDK_API.Account.current = default;
            VelkaUser.Reset<TPlatform>(s_prefix);
        }

        /// <summary>Saves what the SDK said about the player. The next run finds the access token as the key of the session.</summary>
        public static void SaveInitResult(InitResult result)
        {
            InitResult.current = result;
            // The last argument is the access token where WeChat_Velka_API passes the session key.
            VelkaUser.Save<TPlatform>(
                s_prefix, s_type, result.success, result.openId, result.unionId, result.accessToken, result.sessionKey, result.accessToken);
            ULogFile.Shared.instance.GLog(LogName, "SaveInitResult -> '{0}'", result);
        }

        /// <summary>
        /// The name has to match the one under which the open id is saved for this prefix.
        /// </summary>
        public static bool TryGetOpenID(out string openId) => Read($"{s_prefix}.result.openId", out openId);
    }

    public class Velka_WeChat_API : VelkaEdition<Velka_WeChat_API, WeChatAPI>;

    public class Velka_ByteDance_API : VelkaEdition<Velka_ByteDance_API, ByteDanceAPI>;

    public class Velka_KuaiShou_API : VelkaEdition<Velka_KuaiShou_API, KuaiShouAPI>;
}
