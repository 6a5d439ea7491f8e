/*
 * Records the Velka SDK's arguments and result when it serves as a part of the WeChat login. Both
 * are kept in static structs of this class, apart from those of the editions, and passed to
 * VelkaUser under the WeChat prefix. A reset clears the result and the user but leaves the
 * arguments, so the SDK's settings stay known.
 */
using Morvek.Base;
using Morvek.Services.Authentication;
using RuntimePrefs = Morvek.Base.EngineAPIWrapperBase.RuntimePrefsAPI;

namespace Morvek.SDK;

public partial class DistChannelSDKAPI
{
    /// <summary>The SDK as a part of the WeChat login.</summary>
    public class WeChat_Velka_API : Channel<WeChat_Velka_API>
    {
        static readonly string s_prefix = VelkaUser.Prefix("WeChat");

        public static void SaveInitArgs(string? appId, string? gameId, string? gamePath, string? cpId, string? cpSecret)
        {
            // Written directly, since this login has no ad or share id to give to
            // WeChatAPI.SaveInitArgs.
            RuntimePrefs.Set("WX.Init.appId", appId);
            InitArgs.current = new InitArgs { appId = appId, gameId = gameId, gamePath = gamePath, cpId = cpId, cpSecret = cpSecret };
            VelkaUser.PutArgs(s_prefix, appId, gameId, gamePath, cpId, cpSecret);
            ULogFile.Shared.instance.GLog(LogName, "SaveInitArgs -> '{0}'", InitArgs.current);
        }

        public static void ResetInitResult()
        {
            // Leaves null texts, for which IsValid is false.
            InitResult.current = default;
            VelkaUser.Reset<WeChatAPI>(s_prefix);
        }

        public static void SaveInitResult(InitResult result)
        {
            InitResult.current = result;
            // The session key stands in both of the last two places, unlike in the editions, which
            // end with the access token.
            VelkaUser.Save<WeChatAPI>(
                s_prefix, AuthenticationType.WeChat_Velka, result.success, result.openId, result.unionId, result.accessToken, result.sessionKey,
                result.sessionKey);
            ULogFile.Shared.instance.GLog(LogName, "SaveInitResult -> '{0}'", result);
        }

        public struct InitArgs
        {
            public static InitArgs current;

            public string? appId, gameId, gamePath, cpId, cpSecret;

            /// <summary>
            /// cpSecret is left out because this text is logged.
            /// </summary>
            public override readonly string ToString() => $"appId = {appId}, gameId = {gameId}, gamePath = {gamePath}, cpId = {cpId}";
        }

        public struct InitResult
        {
            public static InitResult current;

            public bool success;
            public string? openId, unionId, accessToken, sessionKey;

            /// <summary>
            /// success is a separate matter and isn't tested here.
            /// </summary>
            public readonly bool IsValid() => !string.IsNullOrEmpty(openId) && !string.IsNullOrEmpty(sessionKey);

            /// <summary>
            /// Leaves out both accessToken and sessionKey, as the result is logged when saved.
            /// </summary>
            public override readonly string ToString() => $"success = {success}, openId = {openId}, unionId = {unionId}";
        }
    }
}
