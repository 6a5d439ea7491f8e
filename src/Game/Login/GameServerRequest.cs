/*
 * Builds the login message for the game server out of what the channel's sign-in gave, and sends
 * it. The long Send picks the account type from the mode, works out the device id, saves the
 * request as the last login, and then makes either a plain login or one that binds a guest's game.
 * ParametersOf turns the type into three proof fields, whose meaning differs from type to type,
 * and LogIn puts them into the message. The short Send is the way out for these messages and for
 * those that GameServerStage builds itself. The messages are shared instances, filled anew for
 * each use.
 */
using System.Globalization;
using Morvek.Base;
using Morvek.Core;
using Morvek.SDK;
using Network;
using Network.Messages.PlumeGame.Bridge;
using Config = Morvek.Base.ApplicationStreamingAssetsLoader.Config;
using INetReconnector = Network.Messages.PlumeGame.INetReconnector;

namespace PlumeGame.Login;

/// <summary>Asks the game server to let the player in, with what the channel gave.</summary>
static class GameServerRequest
{
    /// <summary>The fields with which the type of account proves who it is. Null is an empty one.</summary>
    readonly record struct Parameters(string? First, string? Second = null, string? Third = null);

    /// <summary>Nothing is sent without a connection.</summary>
    /// <param name="guestToBind">Lets the account go on with a guest's game.</param>
    internal static GameServerAccountType Send(
        LoginMode mode, string account, string token, string authCode, string serverAddress, string guestToBind, out string deviceId)
    {
        // Returned even when nothing is sent; the device id is then empty, and the caller learns
        // of the lost line from its own wait for the verdict.
        GameServerAccountType type = ChannelModes.AccountTypeOf(mode);
        deviceId = "";
        if (!Networker.sharedInstance!.isConnected)
        {
            ULogFile.Shared.instance.Log("服务器未链接");
            return type;
        }
        WebGameProgressor.AccountType = (int)type;
        // When the token is the very code of ByteDance's login result and no other code came with
        // it, that result's anonymous code goes along as the second field.
        if (type == GameServerAccountType.ByteDance && token.Length > 0 && authCode.Length == 0
            && DistChannelSDKAPI.ByteDanceAPI.TryGetLoginResultCode(out string code, out string anonymousCode) && code == token) authCode = anonymousCode;
        deviceId = DeviceIdOf(type);
        // The type travels as a signed byte, so its number has to stay within -128 to 127.
        var info = new LoginBaseInfo { m_accountType = (sbyte)type, m_appVersion = LoginFlowBase.appVersion, m_deviceId = deviceId, m_uid = account };
        // Written before the server's verdict is known, so a refusal has to take it back;
        // GameServerAttempt.OnFailure calls DeleteLastLoginRequestInfo for that.
        LastLogin.SaveRequest(info, serverAddress);

        string platform = MiniGamePlatformOf(type), product = ProductIdOf(type);
        LastLogin.SaveAccount(type, platform, product);
        // Tokens, codes and signs let others in: they are in no log.
        ULogFile.Shared.instance.Log(
            "RequestLogin: \nuid = '{0}'\ndeviceId = '{1}'\nappVersion = '{2}'\ntype = {3}\nplatform = '{4}', product = '{5}'",
            Describe(account, type), deviceId, info.m_appVersion, type, platform, product);
        // Binding sends token and code as they came, with the platform for three mini-game types;
        // what ParametersOf works out, such as Quick's device and product, belongs to a plain
        // login.
        BaseMessage request = guestToBind.Length > 0
            ? Bind(
                info, token, authCode,
                type is GameServerAccountType.WeChat or GameServerAccountType.KuaiShou or GameServerAccountType.ByteDance ? platform : "", guestToBind)
            : LogIn(info, ParametersOf(type, token, authCode, platform, product));
        // ParametersOf reads some of the channel's results directly, so the request has to be
        // complete before the credentials are reset.
        if (LoginFlowBase.IsOneTimeTokenLoginMode(type)) ChannelSignIn.ResetCredentials();
        Send(request);
        return type;
    }

    /// <summary>An account as the log may tell it.</summary>
    internal static string Describe(string account, GameServerAccountType type) =>
        type is GameServerAccountType.Guest_Android or GameServerAccountType.Guest_iOS ? LoginSecrets.Hide(account) : account;

    /// <summary>The reconnector must not take a failure for a lost connection.</summary>
    internal static void Send(BaseMessage message)
    {
        using var scope = INetReconnector.DisableScope.New();
        Networker.sharedInstance!.SendMessage(message, resetAfterSent: true);
    }

    static U2G_RequestLogin LogIn(LoginBaseInfo info, Parameters parameters)
    {
        U2G_RequestLogin request = U2G_RequestLogin.sharedInstance;
        (request.m_info, request.m_language) = (info, (sbyte)IGameSettings.GetLanguage());
        // The message still has what the last login sent.
        (request.m_parm1, request.m_parm2, request.m_parm3) = (parameters.First ?? "", parameters.Second ?? "", parameters.Third ?? "");
        return request;
    }

    /// <summary>
    /// Unlike LogIn this does not replace null, so it relies on getting real strings;
    /// GameServerStage turns a missing token or code into an empty one.
    /// </summary>
    static U2G_RequestLoginAndBind Bind(LoginBaseInfo info, string token, string authCode, string platform, string guestToBind)
    {
        U2G_RequestLoginAndBind request = U2G_RequestLoginAndBind.sharedInstance;
        (request.m_info, request.m_language) = (info, (sbyte)IGameSettings.GetLanguage());
        (request.m_parm1, request.m_parm2, request.m_parm3, request.m_bindToken) = (token, authCode, platform, guestToBind);
        return request;
    }

    static Parameters ParametersOf(GameServerAccountType type, string token, string authCode, string platform, string product)
    {
        switch (type)
        {
            case GameServerAccountType.WeChat_Ulvo:
                // The token passed in is not used here: the fields are login time, sign, and user
                // with platform, so user 42 on platform X gives "42_X".
                DistChannelSDKAPI.WeChat_Ulvo_API.LoginResult ulvo = DistChannelSDKAPI.WeChat_Ulvo_API.LoginResult.current;
                return new(ulvo.loginTime.ToString(CultureInfo.InvariantCulture), ulvo.sign ?? "", $"{ulvo.channelUserId}_{platform}");
            case GameServerAccountType.ZarvoLand:
                // Without a finished login the three fields are empty, and the request still goes
                // out.
                if (DistChannelSDKAPI.ZarvoSDK_API.GetLoginResult() is not { isLoggedIn: true } zarvo) return default;
                DistChannelSDKAPI.ZarvoSDK_API.InitArgs build = DistChannelSDKAPI.ZarvoSDK_API.InitArgs.current;
                return new(zarvo.access_token ?? "", build.netWorkType != 0 ? "1" : "0", build.packageId.ToString(CultureInfo.InvariantCulture));
            case GameServerAccountType.Quick or GameServerAccountType.QuickGame:
                // Whatever is neither Android nor iOS counts as "editor".
                string device =
                    EngineUtils.buildPlatformGroup switch { BuildPlatformGroup.Android => "android", BuildPlatformGroup.iOS => "ios", _ => "editor" };
                return new(token, device, product);
            case GameServerAccountType.Huawei_QuickApp:
                var huawei = DistChannelSDKAPI.Huawei_QuickApp_API.GetLoginResult();
                UDebug.Ensure(huawei?.IsValid() == true && token == huawei.gameAuthSign);
                // The sign is taken from the channel's result and not from the token, which the
                // check above expects to be the same; without a result all three fields are empty.
                return huawei == null ? default : new(huawei.gameAuthSign ?? "", huawei.playerLevel.ToString(CultureInfo.InvariantCulture), huawei.ts ?? "");
            case GameServerAccountType.Tovar:
                return new(token, null, product);
            case GameServerAccountType.Velka_WeChat or GameServerAccountType.Velka_ByteDance or GameServerAccountType.Velka_KuaiShou:
                DistChannelSDKAPI.Velka_MPSDK_API.InitResult velka = DistChannelSDKAPI.Velka_MPSDK_API.InitResult.current;
                UDebug.Ensure(token == velka.accessToken);
                return new(token, velka.sessionKey ?? "");
            case GameServerAccountType.ByteDance or GameServerAccountType.KuaiShou or GameServerAccountType.WeChat:
                return new(token, authCode, platform);
            default:
                return new(token, authCode);
        }
    }

    /// <summary>An app's player is the same on all devices.</summary>
    static string DeviceIdOf(GameServerAccountType type)
    {
        string id = "";
        switch (type)
        {
            case GameServerAccountType.WeChat or GameServerAccountType.WeChat_Ulvo or GameServerAccountType.WeChat_Velka:
                // Plain WeChat and WeChat_Velka look here first too; the open id is asked for only
                // if there is no user id.
                id = DistChannelSDKAPI.WeChat_Ulvo_API.LoginResult.current.userId ?? "";
                if (id.Length == 0) DistChannelSDKAPI.WeChatAPI.TryGetOpenID(out id);
                break;
            case GameServerAccountType.ByteDance or GameServerAccountType.Velka_ByteDance:
                DistChannelSDKAPI.ByteDanceAPI.TryGetOpenID(out id);
                break;
            case GameServerAccountType.Velka_WeChat:
                DistChannelSDKAPI.Velka_WeChat_API.TryGetOpenID(out id);
                break;
            case GameServerAccountType.Velka_KuaiShou or GameServerAccountType.KuaiShou:
                DistChannelSDKAPI.KuaiShouAPI.TryGetOpenID(out id);
                break;
        }
        // A type not listed above, or a channel that gives no id, falls back to the id of the
        // device.
        return string.IsNullOrEmpty(id) ? EngineAPIWrapper.SystemInfo.deviceUniqueIdentifier : id;
    }

    static string MiniGamePlatformOf(GameServerAccountType type) => type switch
    {
        GameServerAccountType.WeChat_Ulvo or GameServerAccountType.WeChat => EngineAPIWrapper.Application.wxPlatform.ToString(),
        GameServerAccountType.ByteDance => EngineAPIWrapper.Application.bdPlatform.ToString(),
        GameServerAccountType.KuaiShou => EngineAPIWrapper.Application.ksPlatform.ToString(),
        _ => "",
    };

    /// <summary>The channel's number for this game, when the package was made for that channel.</summary>
    static string ProductIdOf(GameServerAccountType type)
    {
        (string symbol, string group) = type switch
        {
            GameServerAccountType.Quick => ("ENABLE_SDKPACKAGE_QUICK_SDK", DistChannelSDKAPI.QuickAPI.LogName),
            GameServerAccountType.QuickGame => ("ENABLE_SDKPACKAGE_QUICK_GAME_SDK", DistChannelSDKAPI.QuickGameAPI.LogName),
            GameServerAccountType.Tovar => ("ENABLE_SDKPACKAGE_TOVAR_SDK", DistChannelSDKAPI.TovarAPI.LogName),
            _ => ("", ""),
        };
        // All three have to hold: the package has the channel's symbol, the built-in settings are
        // an object, and their type names that same symbol. Settings made for Tovar therefore give
        // an empty product to a Quick login.
        if (!ScriptingDefineSymbols.HasSDK(symbol) || Config.builtin["product_settings"] is not { IsObject: true } settings
            || settings.Get("type", "") != symbol)
            return "";
        ULogFile.Shared.instance.GLog(group, "builtin.product_settings = {0}", settings.ToString());
        string? id = "";
        Config.TryReadValue(settings, "id", ref id, compat: true);
        return id!;
    }
}
