/*
 * Holds the start arguments and login result of the Ulvo SDK for the WeChat login. SaveInitArgs
 * copies the arguments to WeChatAPI, to the static current value and to runtime prefs under the
 * SDK's own names. FromJSON turns the SDK's answer into a LoginResult but doesn't make it current;
 * that is left to the caller.
 */
using System;
using Engine;
using Morvek.Base;
using RuntimePrefs = Morvek.Base.EngineAPIWrapperBase.RuntimePrefsAPI;

namespace Morvek.SDK;

public partial class DistChannelSDKAPI
{
    public class WeChat_Ulvo_API : Channel<WeChat_Ulvo_API>
    {
        public static void SaveInitArgs(string? appId, string? gameId, string? channelId, string? subChannelId, string? wxAdUnitId, string? appKey)
        {
            // WeChatAPI receives the ad unit id as its ad id, so both sets of stored names hold
            // it.
            WeChatAPI.SaveInitArgs(appId, wxAdUnitId);
            InitArgs.current = new InitArgs
            {
                appId = appId, gameId = gameId, channelId = channelId, subChannelId = subChannelId, adUnitId = wxAdUnitId, appKey = appKey,
            };
            RuntimePrefs.Set("UlvoSDKClient.Init.appId", appId);
            RuntimePrefs.Set("UlvoSDKClient.Init.gameId", gameId);
            RuntimePrefs.Set("UlvoSDKClient.Init.channelId", channelId);
            RuntimePrefs.Set("UlvoSDKClient.Init.subChannelId", subChannelId);
            RuntimePrefs.Set("UlvoSDKClient.Init.wxAdUnitId", wxAdUnitId);
            RuntimePrefs.Set("UlvoSDKClient.Init.appKey", appKey);
            // The text that is logged has neither appKey nor subChannelId.
            ULogFile.Shared.instance.GLog(LogName, "SaveInitArgs -> '{0}'", InitArgs.current);
        }

        /// <summary>Builds with this channel put their own in its place.</summary>
        public static void SaveLoginResult(ref LoginResult result, Action? sessionLostCallback) { }

        /// <summary>
        /// Afterwards the texts are null and errorCode is 0, so test IsValid, not the code, to
        /// learn whether someone is signed in.
        /// </summary>
        public static void ResetLoginResult() => LoginResult.current = default;

        public struct InitArgs
        {
            public static InitArgs current;

            public string? appId, gameId, channelId, subChannelId, adUnitId, appKey;

            public override readonly string ToString() => $"appId = {appId}, gameId = {gameId}, channelId = {channelId}, adUnitId = {adUnitId}";
        }

        public struct LoginResult
        {
            public static LoginResult current;

            public long loginTime;
            public int errorCode;
            public string? errorMessage, sign, channelId, userId, channelUserId, subChannelId, sessionKey, unionId;

            /// <summary>
            /// A signature and a user id are needed. errorCode isn't looked at.
            /// </summary>
            public readonly bool IsValid() => !string.IsNullOrEmpty(sign) && !string.IsNullOrEmpty(userId);

            /// <summary>The SDK puts the values beside the error code or into an object of their own.</summary>
            public static LoginResult FromJSON(JsonNode? json)
            {
                // Null or anything but an object gives the default result, whose errorCode is 0.
                // An object without an errorCode gives -1 instead.
                if (json is not { IsObject: true }) return default;
                // For {"errorCode":0,"data":{"qelUserId":"7"}} the user id comes from the inner
                // object. The error code and message are read from the outer one in both cases.
                JsonNode data = json["data"] is { IsObject: true } inner ? inner : json;
                return new LoginResult
                {
                    errorCode = json.Get("errorCode", -1),
                    errorMessage = json.Get("errorMessage", ""),
                    loginTime = data.Get("qelLoginTime", 0L),
                    sign = data.Get("qelSign", ""),
                    channelId = data.Get("qelChannel", ""),
                    userId = data.Get("qelUserId", ""),
                    channelUserId = data.Get("qelChannelUserId", ""),
                    subChannelId = data.Get("qelSubChannel", ""),
                    unionId = data.Get("unionid", ""),
                    sessionKey = ReadSessionKey(data.Get("qelExtend", "")),
                };
            }

            /// <summary>
            /// The extension is JSON inside a text, with its escapes decoded before it is parsed.
            /// Slashes that are still escaped afterwards are restored, so a\/b becomes a/b. An
            /// empty extension, a null parse or a missing key gives an empty session key.
            /// </summary>
            static string ReadSessionKey(string extension) =>
                extension.Length > 0 && JsonNode.Parse(StringUtils.DecodeEscape(extension)) is { } json ? json.Get("session_key", "").Replace("\\/", "/") : "";

            /// <summary>
            /// Leaves out sign and sessionKey, so they don't reach a log that prints the result.
            /// </summary>
            public override readonly string ToString() =>
                $"loginTime = {loginTime}, errorCode = {errorCode}, errorMessage = {errorMessage}, channelId = {channelId}, userId = {userId}, " +
                $"channelUserId = {channelUserId}, subChannelId = {subChannelId}, unionId = {unionId}";
        }
    }
}
