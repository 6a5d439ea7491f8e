/*
 * Keeps the two codes of a ByteDance login in stored values whose names begin with "BD": the
 * versioned code, which the base class handles, and an anonymous code beside it. Setting and
 * resetting handle both, and a login result counts as present when neither is empty.
 */
using Morvek.Base;
using RuntimePrefs = Morvek.Base.EngineAPIWrapperBase.RuntimePrefsAPI;

namespace Morvek.SDK;

public partial class DistChannelSDKAPI
{
    public class ByteDanceAPI : MiniGamePlatform<ByteDanceAPI>, IMiniGamePlatform
    {
        const string Key_AnonymousCode = "BD.Login.result.anonymousCode";

        static string IMiniGamePlatform.Prefix => "BD";

        public static void SetLoginResultCode(string? code, string? anonymousCode)
        {
            SetVersionedCode(code);
            // The store happens inside this call's arguments, so taking the log line out would
            // also stop the anonymous code from being kept.
            ULogFile.Shared.instance.GLog(
                LogName, Put(Key_AnonymousCode, anonymousCode) ? "SetLoginResultCode: {0} = ***" : "SetLoginResultCode: {0} = null", Key_AnonymousCode);
        }

        public static void ResetLoginResultCode()
        {
            RuntimePrefs.Remove(Key_AnonymousCode);
            ResetVersionedCode();
        }

        public static bool TryGetLoginResultCode(out string code, out string anonymousCode)
        {
            Read(Key_LoginCode, out code);
            Read(Key_AnonymousCode, out anonymousCode);
            return code.Length > 0 && anonymousCode.Length > 0;
        }
    }
}
