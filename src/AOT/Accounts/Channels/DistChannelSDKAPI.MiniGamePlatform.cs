/*
 * Keeps what a host platform tells about its user: the result of its start, the init ids, the
 * login code and the user's ids. The names of the stored values are built from TSelf.Prefix, so
 * platforms that share this code don't overwrite each other as long as their prefixes differ. A
 * platform class passes itself as TSelf and wraps the protected methods for the login code. The
 * code and its version are separate values, written and removed together by SetVersionedCode and
 * ResetVersionedCode.
 */
using System;
using Engine;
using Morvek.Base;
using RuntimePrefs = Morvek.Base.EngineAPIWrapperBase.RuntimePrefsAPI;

namespace Morvek.SDK;

public partial class DistChannelSDKAPI
{
    /// <summary>
    /// The prefix is static because the base class needs it without an instance, through its type
    /// parameter.
    /// </summary>
    public interface IMiniGamePlatform
    {
        /// <summary>The prefix of the names under which the platform's values are stored.</summary>
        static abstract string Prefix { get; }
    }

    /// <summary>The program runs inside another one, whose user is the player.</summary>
    public class MiniGamePlatform<TSelf> : LoginChannel<TSelf> where TSelf : IMiniGamePlatform
    {
        /// <summary>
        /// With the prefix "KS" this gives "KS.Login.result.code". Changing a prefix changes the
        /// name of each value here.
        /// </summary>
        protected static string Key_LoginCode => $"{TSelf.Prefix}.Login.result.code";
        static string Key_CodeVersion => $"{TSelf.Prefix}.Login.result.codeVersion";
        static string Key_InitCode => $"{TSelf.Prefix}.InitSDK.result.code";

        /// <summary>
        /// Works like the success range of HTTP: 200 and 299 pass, 199 and 300 don't.
        /// </summary>
        public static bool CheckInitOK(int initResultCode) => initResultCode is >= 200 and < 300;

        /// <summary>False before the platform's package has started.</summary>
        public static bool TryGetInitResult(out int resultCode) => RuntimePrefs.TryGetValue(Key_InitCode, out resultCode);

        public static void SaveInitResult(int resultCode)
        {
            RuntimePrefs.Set(Key_InitCode, resultCode);
            ULogFile.Shared.instance.GLog(LogName, "SaveInitResult -> '{0}'", resultCode);
        }

        /// <summary>
        /// Callers without a share id leave it out, and null is then passed to Put for it.
        /// </summary>
        public static void SaveInitArgs(string? appId, string? adId, string? shareId = null)
        {
            Put($"{TSelf.Prefix}.Init.appId", appId);
            Put($"{TSelf.Prefix}.Init.adId", adId);
            Put($"{TSelf.Prefix}.Init.shareId", shareId);
        }

        /// <summary>Empty before the player is signed in.</summary>
        public static string GetLoginCode() => Read(Key_LoginCode, out string code) ? code : "";
        /// <summary>
        /// An empty code and a missing one both count as not signed in.
        /// </summary>
        public static bool HasLoginResultCode() => GetLoginCode().Length > 0;

        public static bool TryGetOpenID(out string openId) => Read($"{TSelf.Prefix}.UserInfo.openId", out openId);
        public static bool TryGetUnionID(out string unionId) => Read($"{TSelf.Prefix}.UserInfo.unionId", out unionId);
        public static bool TryGetSessionKey(out string sessionKey) => Read($"{TSelf.Prefix}.UserInfo.sessionKey", out sessionKey);

        public static void SetOpenID(string? openId) => PutLogged($"{TSelf.Prefix}.UserInfo.openId", openId, false);
        public static void SetUnionID(string? unionId) => PutLogged($"{TSelf.Prefix}.UserInfo.unionId", unionId, false);
        /// <summary>
        /// The last argument keeps the session key out of the log, where "***" stands for it.
        /// </summary>
        public static void SetSessionKey(string? sessionKey) => PutLogged($"{TSelf.Prefix}.UserInfo.sessionKey", sessionKey, true);

        /// <summary>Stores the code of a login, with the time at which it came.</summary>
        protected static void SetVersionedCode(string? code)
        {
            // Has to be read before Put replaces it, or the log could not tell whether the code
            // changed.
            Read(Key_LoginCode, out string previous);
            if (!Put(Key_LoginCode, code))
            {
                ULogFile.Shared.instance.GLog(LogName, "{0} = null", Key_LoginCode);
                return;
            }
            // Local time as text in the current culture's format.
            var version = DateTime.Now.ToString();
            RuntimePrefs.Set(Key_CodeVersion, version);
            ULogFile.Shared.instance.GLog(LogName, "SetLoginResultCode: {0}, changed = {1}, version = '{2}'", Key_LoginCode, code != previous, version);
        }

        protected static void ResetVersionedCode()
        {
            // The version is read before it is removed, so that the log can name the login that
            // was dropped.
            bool hadVersion = Read(Key_CodeVersion, out string version);
            RuntimePrefs.Remove(Key_LoginCode);
            RuntimePrefs.Remove(Key_CodeVersion);
            ULogFile.Shared.instance.GLog(LogName, "ResetLoginResultCode: '{0}'", hadVersion ? version : "null");
        }

        /// <summary>
        /// The outcome of Put picks the log line: the value or its mask when one was stored,
        /// otherwise null.
        /// </summary>
        static void PutLogged(string key, string? value, bool isSecret)
        {
            if (Put(key, value)) ULogFile.Shared.instance.GLog(LogName, "'{0}' = '{1}'", key, isSecret ? "***" : value);
            else ULogFile.Shared.instance.GLog(LogName, "'{0}' = null", key);
        }

        /// <summary>The object for the components of the platform's services. It is made again when something has destroyed it.</summary>
        protected static GameObject Share(ref GameObject? shared, string name)
        {
            // The != comparison is what notices a destroyed object that the field still refers to;
            // "is null" or ?? would bypass an operator of GameObject. The ref parameter puts the
            // new object into the caller's own field.
            if (shared != null) return shared;
            shared = new GameObject(name);
            // Keeps the object when another scene loads, so its components go on running.
            EngineObject.DontDestroyOnLoad(shared);
            return shared;
        }
    }
}
