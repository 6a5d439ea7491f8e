/*
 * Gives KuaiShou its "KS" names, a shared object made on first use, and public access to the
 * versioned login code that the base class stores.
 */
using Engine;

namespace Morvek.SDK;

public partial class DistChannelSDKAPI
{
    public class KuaiShouAPI : MiniGamePlatform<KuaiShouAPI>, IMiniGamePlatform
    {
        public const string APIName_InitSDK = "KS.InitSDK", Result_Login_code_FAKE = "FAKE_KS_LOGIN_RESULT_CODE";

        static GameObject? s_sharedGameObject;

        static string IMiniGamePlatform.Prefix => "KS";

        public static GameObject sharedGameObject => Share(ref s_sharedGameObject, "[KuaiShou]");

        public static void SetLoginResultCode(string? code) => SetVersionedCode(code);
        public static void ResetLoginResultCode() => ResetVersionedCode();
        /// <summary>
        /// An empty code counts as none, though Read has assigned the out value either way.
        /// </summary>
        public static bool TryGetLoginResultCode(out string code) => Read(Key_LoginCode, out code) && code.Length > 0;
    }
}
