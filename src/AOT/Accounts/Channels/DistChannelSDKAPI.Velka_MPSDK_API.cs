
/*
 * Holds the current state that the editions of the SDK share: start arguments, start result and
 * account. Each struct carries its own static current value, which begins with empty texts through
 * Init. They are value types, so code that reads current gets a copy, and changes to it have to be
 * assigned back.
 */
namespace Morvek.SDK;

public partial class DistChannelSDKAPI
{
    /// <summary>What all editions of the SDK say about the player.</summary>
    public class Velka_MPSDK_API
    {
        public struct InitArgs
        {
            public static InitArgs current = new InitArgs().Init();

            public string? appId, gameId, gamePath, cpId, cpSecret;

            /// <summary>
            /// Sets the struct it is called on and returns a copy, which lets the field above start
            /// from a new value.
            /// </summary>
            public InitArgs Init() => this = new InitArgs { appId = "", gameId = "", gamePath = "", cpId = "", cpSecret = "" };

            public override readonly string ToString() => $"appId = {appId}, gameId = {gameId}, gamePath = {gamePath}, cpId = {cpId}";
        }

        public struct InitResult
        {
            /// <summary>
            /// Before any result is saved, IsValid is false because the texts are empty.
            /// </summary>
            public static InitResult current = new InitResult().Init();

            public bool success;
            public string? openId, unionId, anonymousOpenId, accessToken, sessionKey;

            public InitResult Init() => this = new InitResult { openId = "", unionId = "", anonymousOpenId = "", accessToken = "", sessionKey = "" };

            /// <summary>
            /// Doesn't look at success or anonymousOpenId.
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
            /// Times not named here become 0, so Init also clears a used account fully.
            /// </summary>
            public Account Init() => this = new Account
            {
                openid = "", unionid = "", sid = "", anonymous_openid = "", sourceType = "", sourceId = "", sourceOpenId = "", sourceDev = "", accessToken = "",
                session_key = "",
            };

            /// <summary>
            /// Works in place because current is a field; through a property it would change a
            /// copy.
            /// </summary>
            public static void Reset() => current.Init();
            public static void Set(Account account) => current = account;

            /// <summary>
            /// An account with an access token but no session_key isn't valid.
            /// </summary>
            public readonly bool IsValid() => !string.IsNullOrEmpty(openid) && !string.IsNullOrEmpty(session_key);

            /// <summary>
            /// Leaves out accessToken, session_key and sid, so printing an account doesn't show
            /// them.
            /// </summary>
            public override readonly string ToString() =>
                $"openid = {openid}, unionid = {unionid}, sourceType = {sourceType}, sourceId = {sourceId}, sourceOpenId = {sourceOpenId}";
        }
    }
}
