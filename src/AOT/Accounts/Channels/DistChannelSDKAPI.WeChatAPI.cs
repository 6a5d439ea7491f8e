/*
 * Gives WeChat its "WX" names, a shared object made on first use, and a login code stored without
 * the version that SetVersionedCode would add.
 */
using Engine;
using Morvek.Base;

namespace Morvek.SDK;

public partial class DistChannelSDKAPI
{
    public class WeChatAPI : MiniGamePlatform<WeChatAPI>, IMiniGamePlatform
    {
        public const string APIName_InitSDK = "WX.InitSDK", Result_Login_code_FAKE = "FAKE_WX_LOGIN_RESULT_CODE";

        /// <summary>
        /// Share fills this through a ref, and again after the object was destroyed.
        /// </summary>
        static GameObject? s_sharedGameObject;

        static string IMiniGamePlatform.Prefix => "WX";

        public static GameObject sharedGameObject => Share(ref s_sharedGameObject, "[WeChat]");

        /// <param name="errMsg">Goes into the log only.</param>
        public static void SetLoginResultCode(string? code, string? errMsg) =>
            ULogFile.Shared.instance.GLog(
                LogName, Put(Key_LoginCode, code) ? "{0} = ***, error = '{1}'" : "{0} = null, error = '{1}'", Key_LoginCode, errMsg ?? "");
    }
}
