/*
 * Checks how logins of several channel SDKs are stored, read back, kept apart and cleared, and how
 * their codes and answers are understood. The calls under test are static and write to stores
 * shared by the whole process. The constructor therefore hooks the log, and Dispose unhooks it and
 * empties both stores; xUnit makes a new instance for each case, so none starts with another's
 * values. The collected log lines serve as evidence in two of the tests.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.SDK;
using Morvek.Services.Authentication;
using InitActionCode = Morvek.SDK.DistChannelSDKAPI.ZarvoSDK_API.InitActionCode;
using LaunchActionCode = Morvek.SDK.DistChannelSDKAPI.ZarvoSDK_API.LaunchActionCode;
using RuntimePrefs = Morvek.Base.EngineAPIWrapperBase.RuntimePrefsAPI;

namespace Morvek.Tests.Accounts;

public sealed class ChannelStoreTests : IDisposable
{
    readonly List<string> _log = [];

    public ChannelStoreTests()
    {
        // The host is fetched before the hook is set, so lines logged by that call are not in
        // _log.
        TestHost.Get();
        LogFile.logHook += Note;
    }

    public void Dispose()
    {
        LogFile.logHook -= Note;
        LocalPrefs.DeleteAll();
        SecureStore.DeleteAll();
    }

    void Note(LogFile.EngineLogArgs args) => _log.Add(args.message ?? "");

    [Fact]
    public void A_login_outlives_the_run_and_its_secrets_are_in_no_log_and_in_no_plain_file()
    {
        // As earlier builds left it.
        LocalPrefs.SetString("_CHANNEL_SDK_SESSIONKEY", "WeChat:SECRET-0");
        // The stored text is type, colon, value; the reader must still accept this older plain
        // entry and strip its prefix.
        Assert.True(DistChannelSDKAPI.TryGetSharedValue("SESSIONKEY", out _, out string oldKey) && oldKey == "SECRET-0");

        DistChannelSDKAPI.Velka_KuaiShou_API.SaveInitArgs("app", "ad", "game", "path", "cp", "SECRET-1");
        DistChannelSDKAPI.Velka_KuaiShou_API.SaveInitResult(new()
        {
            success = true, openId = "open:1", unionId = "union", accessToken = "SECRET-2", sessionKey = "SECRET-3",
        });
        DistChannelSDKAPI.KuaiShouAPI.SetLoginResultCode("SECRET-4");
        DistChannelSDKAPI.ByteDanceAPI.SetLoginResultCode("SECRET-5", "SECRET-6");
        DistChannelSDKAPI.ZarvoSDK_API.SaveLoginResult(200, "open", "SECRET-7", "init");

        // The KuaiShou login must survive the saves for other platforms that came after it. The
        // colon in "open:1" also shows that the id comes back whole.
        Assert.True(DistChannelSDKAPI.TryGetOpenID(out AuthenticationType type, out string openId));
        Assert.Equal((AuthenticationType.Velka_KuaiShou, "open:1"), (type, openId));
        Assert.True(DistChannelSDKAPI.TryGetSharedValue("SESSIONKEY", out _, out string lastingKey));
        Assert.True(DistChannelSDKAPI.KuaiShouAPI.TryGetSessionKey(out string sessionKey));
        // The two readers give different fields of one result: the shared value is the access
        // token, KuaiShou's own is the session key.
        Assert.Equal(("SECRET-2", "SECRET-3"), (lastingKey, sessionKey));
        Assert.True(RuntimePrefs.TryGetValue("VelkaWASM.KuaiShou.MPSDK.InitForToken.result.success", out bool success) && success);
        // Without this, an empty log would let the next check pass without proving anything.
        Assert.NotEmpty(_log);
        Assert.DoesNotContain(_log, static line => line.Contains("SECRET"));
        // Covers SECRET-0 as well, so the older plain entry may not remain in a file here either.
        Assert.DoesNotContain(Directory.GetFiles(Application.persistentDataPath), static file => File.ReadAllText(file).Contains("SECRET"));

        // One reset has to clear the shared values as well as the platform's own.
        DistChannelSDKAPI.Velka_KuaiShou_API.ResetInitResult();
        Assert.False(DistChannelSDKAPI.TryGetOpenID(out _, out _));
        Assert.False(DistChannelSDKAPI.TryGetSharedValue("SESSIONKEY", out _, out _));
        Assert.False(DistChannelSDKAPI.KuaiShouAPI.TryGetSessionKey(out _));
        Assert.False(DistChannelSDKAPI.Velka_KuaiShou_API.TryGetOpenID(out _));
    }

    /// <summary>
    /// The text is split at the first colon and both halves are trimmed, so "WeChat:a:b" keeps
    /// "a:b". Names are case-sensitive: "wechat" is cut off but gives Unknown. With nothing before
    /// the colon the text stays whole, and null gives an empty value.
    /// </summary>
    [Theory]
    [InlineData("WeChat:a:b", AuthenticationType.WeChat, "a:b")]
    [InlineData(" WeChat : a ", AuthenticationType.WeChat, "a")]
    [InlineData("wechat:a", AuthenticationType.Unknown, "a")]
    [InlineData(":a", AuthenticationType.Unknown, ":a")]
    [InlineData("a", AuthenticationType.Unknown, "a")]
    [InlineData(null, AuthenticationType.Unknown, "")]
    public void A_device_id_can_name_its_login(string? text, AuthenticationType type, string value)
    {
        Assert.Equal(value, DistChannelSDKAPI.ParseSharedValue(text, out AuthenticationType parsed));
        Assert.Equal(type, parsed);
    }

    [Fact]
    public void The_same_value_is_not_stored_twice()
    {
        DistChannelSDKAPI.StoreOpenID(AuthenticationType.WeChat, "x");
        // Cleared between the calls, so any line found afterwards comes from the second one.
        _log.Clear();
        DistChannelSDKAPI.StoreOpenID(AuthenticationType.WeChat, "x");
        Assert.Empty(_log);
    }

    [Fact]
    public void Each_mini_game_platform_has_values_of_its_own()
    {
        DistChannelSDKAPI.WeChatAPI.SaveInitArgs("w", "");
        DistChannelSDKAPI.KuaiShouAPI.SaveInitArgs("k", "ad", "share");
        DistChannelSDKAPI.WeChatAPI.SaveInitResult(200);
        // The prefixes WX and KS keep equal names apart: WeChat's adId reads as null although
        // KuaiShou's is set.
        Assert.Equal(["w", null, "k", "ad", "share"],
            ((string[])["WX.Init.appId", "WX.Init.adId", "KS.Init.appId", "KS.Init.adId", "KS.Init.shareId"]).Select(Read));
        // Success is 200 to 299, tested at both borders.
        Assert.Equal([false, true, true, false, false], ((int[])[199, 200, 299, 300, -200]).Select(DistChannelSDKAPI.WeChatAPI.CheckInitOK));
        Assert.False(RuntimePrefs.HasValue("KS.InitSDK.result.code"));
        Assert.Equal("@DistChannelSDK.WeChat_Velka", DistChannelSDKAPI.WeChat_Velka_API.LogName);
        GameObject shared = DistChannelSDKAPI.WeChatAPI.sharedGameObject;
        Assert.Same(shared, DistChannelSDKAPI.WeChatAPI.sharedGameObject);
        // Destroyed at once, not at the end of the frame, so the next read must notice it and make
        // a new object.
        EngineObject.DestroyImmediate(shared);
        Assert.Equal("[WeChat]", DistChannelSDKAPI.WeChatAPI.sharedGameObject.name);
    }

    static string? Read(string key) => RuntimePrefs.TryGetValue(key, out string? value) ? value : null;

    /// <summary>
    /// The origin decides which of the two actions is filled, and the other stays Invalid. Code 200
    /// means a login from "init" and "toLauncher", but not from an unknown origin.
    /// </summary>
    [Theory]
    [InlineData("init", 200, InitActionCode.LoginSuccess, LaunchActionCode.Invalid, true)]
    [InlineData("init", 799, InitActionCode.RebootApplicationWithData, LaunchActionCode.Invalid, false)]
    [InlineData("init", 1002, InitActionCode.Invalid, LaunchActionCode.Invalid, false)]
    [InlineData("toLauncher", 200, InitActionCode.Invalid, LaunchActionCode.Success, true)]
    [InlineData("toLauncher", -3, InitActionCode.Invalid, LaunchActionCode.NetworkError, false)]
    [InlineData("toLauncher", 5, InitActionCode.Invalid, LaunchActionCode.ReInitRequired, false)]
    [InlineData("other", 200, InitActionCode.Invalid, LaunchActionCode.Invalid, false)]
    public void Codes_of_the_SDK_ask_for_an_action(string from, int code, InitActionCode init, LaunchActionCode launch, bool isLoggedIn)
    {
        DistChannelSDKAPI.ZarvoSDK_API.SaveLoginResult(code, "id", "token", from);
        DistChannelSDKAPI.ZarvoSDK_API.CallbackData data = DistChannelSDKAPI.ZarvoSDK_API.GetLoginResult()!.Value;
        Assert.Equal((init, launch, isLoggedIn), (data.initAction, data.launchAction, data.isLoggedIn));
        DistChannelSDKAPI.ZarvoSDK_API.ResetLoginResult();
        Assert.Null(DistChannelSDKAPI.ZarvoSDK_API.GetLoginResult());
    }

    /// <summary>
    /// An object without errorCode gives -1, whereas an answer that is no object gives 0 and null
    /// values. In the second row qelExtend is escaped twice: parsing the answer leaves
    /// \"session_key\", which must be unescaped again before it can be read, and a\\/b ends as a/b.
    /// That row has no sign and is not valid, while the first has one and is valid with errorCode
    /// 1.
    /// </summary>
    [Theory]
    [InlineData("""{"errorCode":1,"qelSign":"s","qelUserId":"u"}""", 1, "u", "", true)]
    [InlineData("""{"data":{"qelUserId":"u","qelExtend":"{\\\"session_key\\\":\\\"a\\\\/b\\\"}"}}""", -1, "u", "a/b", false)]
    [InlineData("[]", 0, null, null, false)]
    public void An_answer_of_the_SDK_may_hold_its_values_in_an_object_of_their_own(string json, int errorCode, string? userId, string? sessionKey, bool isValid)
    {
        var result = DistChannelSDKAPI.WeChat_Ulvo_API.LoginResult.FromJSON(JsonNode.Parse(json));
        Assert.Equal((errorCode, userId, sessionKey, isValid), (result.errorCode, result.userId, result.sessionKey, result.IsValid()));
    }
}
