using System;
using System.Collections;
using Engine;
using Morvek.Base;
using RuntimePrefs = Morvek.Base.EngineAPIWrapperBase.RuntimePrefsAPI;

namespace Morvek.SDK;

public partial class DistChannelSDKAPI
{
    public class ZarvoSDK_API : LoginChannel<ZarvoSDK_API>
    {
        const string Key_Code = "ZarvoSDK.Login.result.code", Key_OpenID = "ZarvoSDK.Login.result.openId";
        const string Key_AccessToken = "ZarvoSDK.Login.result.access_token", Key_From = "ZarvoSDK.Login.result.from";

        /// <summary>Raised with everything that the SDK tells.</summary>
        public static BetterEvent<CallbackData> callback;

        /// <summary>The result of the last login; null without one.</summary>
        public static CallbackData? GetLoginResult()
        {
            if (!RuntimePrefs.TryGetValue(Key_Code, out int code)) return null;
            RuntimePrefs.TryGetValue(Key_OpenID, out string? openId);
            RuntimePrefs.TryGetValue(Key_AccessToken, out string? token);
            RuntimePrefs.TryGetValue(Key_From, out string? from);
            return new CallbackData { code = code, openId = openId, access_token = token, from = from };
        }

        /// <summary>Saves the result of a login. False when it names no user.</summary>
        public static bool SaveLoginResult(int code, string? openId, string? access_token, string? from)
        {
            RuntimePrefs.Set(Key_Code, code);
            RuntimePrefs.Set(Key_OpenID, openId);
            RuntimePrefs.Set(Key_AccessToken, access_token);
            RuntimePrefs.Set(Key_From, from);
            ULogFile.Shared.instance.GLog(LogName, "Save login result: code = {0}, from = '{1}', openId = '{2}'", code, from, openId);
            return !string.IsNullOrEmpty(openId) && !string.IsNullOrEmpty(access_token);
        }

        public static void ResetLoginResult()
        {
            foreach (string key in (string[])[Key_Code, Key_OpenID, Key_AccessToken, Key_From]) RuntimePrefs.Remove(key);
        }

        /// <summary>Builds with this channel put their own in its place.</summary>
        public static void Quit() { }

        /// <summary>Signs the player in. The result is saved; without the SDK nothing happens.</summary>
        /// <param name="zarvoSDKType">Looked up by its name when there is none.</param>
        /// <param name="quitAtHere">When the SDK asks for a restart of the game, waits for <paramref name="onBeforeQuit"/>. The caller restarts it.</param>
        /// <param name="progressReporter">Hears every answer of the SDK, and can change what comes next.</param>
        public static IEnumerator StartLogin(
            bool withSetup, Type? zarvoSDKType, bool quitAtHere, Action<CallbackData, ProgressCommand>? progressReporter, Func<WaitForSeconds?>? onBeforeQuit)
        {
            ResetLoginResult();
            zarvoSDKType ??= Utils.FindTypeInAssembly("ZarvoLand.ZarvoSDK", EngineUtils.Assembly_Host);
            if (zarvoSDKType != null) yield return new ZarvoLogin(zarvoSDKType, withSetup, quitAtHere, progressReporter, onBeforeQuit).Run();
        }

        /// <summary>What the login will do next. Whoever watches can set other values.</summary>
        public sealed class ProgressCommand
        {
            public int retryCount_ToSetup, retryCount_ToLauncher, retryCount_ToLogin;
            public bool? reLaunch, reLogin, reSetup, reboot;
        }

        public struct InitArgs
        {
            public static InitArgs current;

            public string? adjustToken, serviceClientID;
            public int netWorkType, gameId;
            public long chainId, packageId;
            public bool isLogDebug;

            public override readonly string ToString() =>
                $"serviceClientID = {serviceClientID}, netWorkType = {netWorkType}, gameId = {gameId}, " +
                $"chainId = {chainId}, packageId = {packageId}, isLogDebug = {isLogDebug}";
        }

        public enum InitActionCode
        {
            Invalid = 0,
            LoginSuccess = 200,
            RebootApplicationWithData = 700,
            RebootApplicationWithoutData = 800,
            RebootApplication = 900,
            LoginActivityDestroy = 1002,
        }

        public enum LaunchActionCode { Invalid = 0, Success = 1, LoginRequired = 2, ReLoginRequired = 3, ReInitRequired = 4, NetworkError = 5 }

        public struct CallbackData
        {
            public int code;
            public string? openId, access_token, from;

            public readonly InitActionCode initAction => from != "init" ? InitActionCode.Invalid : code switch
            {
                200 => InitActionCode.LoginSuccess,
                >= 700 and < 800 => InitActionCode.RebootApplicationWithData,
                >= 800 and < 900 => InitActionCode.RebootApplicationWithoutData,
                >= 900 and < 1000 => InitActionCode.RebootApplication,
                _ => InitActionCode.Invalid,
            };

            public readonly LaunchActionCode launchAction => from != "toLauncher" ? LaunchActionCode.Invalid : code switch
            {
                200 => LaunchActionCode.Success,
                401 => LaunchActionCode.ReLoginRequired,
                997 => LaunchActionCode.LoginRequired,
                -3 => LaunchActionCode.NetworkError,
                _ => LaunchActionCode.ReInitRequired,
            };

            public readonly bool isLoggedIn =>
                (launchAction == LaunchActionCode.Success || initAction == InitActionCode.LoginSuccess) && !string.IsNullOrEmpty(openId)
                    && !string.IsNullOrEmpty(access_token);
        }
    }
}
