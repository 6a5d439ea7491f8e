/*
 * Keeps the ids and the login result of a Huawei quick app. The app and ad ids go through Put and
 * Read under fixed names, and either can be present without the other. The login result stays in a
 * static field, so it is gone when the process ends, and a new one replaces the last.
 */
using Morvek.Base;

namespace Morvek.SDK;

public partial class DistChannelSDKAPI
{
    public class Huawei_QuickApp_API : LoginChannel<Huawei_QuickApp_API>
    {
        const string Key_AppId = "Huawei_QuickApp.Init_appId", Key_AdId = "Huawei_QuickApp.Init.adId";

        static LoginSuccessResult? s_loginResult;

        public static void SaveInitArgs(string? appId, string? adId)
        {
            Put(Key_AppId, appId);
            Put(Key_AdId, adId);
        }

        /// <summary>Reads the ids that were saved. True when there is one.</summary>
        public static bool GetInitArgs(out string appId, out string adId) => Read(Key_AppId, out appId) | Read(Key_AdId, out adId);

        public static LoginSuccessResult? GetLoginResult() => s_loginResult;

        public static void SetLoginResult(LoginSuccessResult? result)
        {
            s_loginResult = result;
            // A null result is accepted and shows in the log as an empty player id.
            ULogFile.Shared.instance.GLog(LogName, "SetLoginResult: playerId = '{0}'", result?.playerId ?? "");
        }

        public static void ResetLoginResult()
        {
            s_loginResult = null;
            ULogFile.Shared.instance.GLog(LogName, "ResetLoginResult");
        }

        public sealed class LoginSuccessResult
        {
            public string? playerId, displayName;
            public int playerLevel, isAuth;
            public string? ts, gameAuthSign, hiResImageUri, imageUri;

            /// <summary>
            /// Needs the player id and the signature; isAuth and playerLevel play no part.
            /// </summary>
            public bool IsValid() => !string.IsNullOrEmpty(playerId) && !string.IsNullOrEmpty(gameAuthSign);

            /// <summary>
            /// Leaves out gameAuthSign, which keeps the signature out of any log that prints the
            /// result.
            /// </summary>
            public override string ToString() => $"playerId = {playerId}, isAuth = {isAuth}, playerLevel = {playerLevel}";
        }
    }
}
