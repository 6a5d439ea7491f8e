/*
 * Builds and sends the invitation by which a player calls friends to a server, reads such an
 * invitation back at launch, and tells where the ByteDance app says the player came from. Share
 * writes the "userid" into the query of the message, and GetSharedPara looks for that same key in
 * the launch options, so the two must change together. The getters for location, launch source and
 * scene try one source after another, take the first text that is not empty, and give an empty
 * text when none has one.
 */
using System.Collections.Generic;
using System.Globalization;
using Launcher;
using Morvek.Base;
using Network.Messages.PlumeGame;
using ByteDance = Morvek.SDK.SharedInterfacesAPI.ByteDanceAPI;

namespace PlumeGame;

/// <summary>Invitations that players send each other, and how a player came into the game. Only inside the ByteDance apps there is something to tell.</summary>
public static class PlatformAPI
{
    /// <summary>Invites a friend to the player's server.</summary>
    public static void Share()
    {
        UDebug.Print("Do Share");
        // 0 when any link of the login chain is still missing; the user below is treated the same
        // way, so Share also runs before login.
        int server = LoginStateBase.Get()?.flow?.context?.loginServerInfo.id ?? 0;
        long user = INetPlayer.Static.sharedInstance?.GetPlayerData()?.uid ?? 0;
        ULogFile.Shared.instance.Log("OnSharedMessage: uid = {0},serverId = {1}", user, server);
        // The ids are logged on every platform, but only inside the ByteDance app is a message
        // built.
        if (!EngineAPIWrapper.Application.isBDMiniProgram) return;
        string picture = DBConfig.Global.GetStringValue("WeChatGameClub_inviteBG");
        int text = DBConfig.Global.GetIntValue("WeChatGameClub_inviteTips");
        ULogFile.Shared.instance.Log("Share: url = {0},languageid = {1}", picture, text);
        var message = new ByteDance.ShareData
        {
            imageUrl = picture, title = CommonUtilsAPI.GetLocalizedText(text),
            query = ByteDance.ShareData.MakeQueryString(new("userid", $"{user}"), new("sid", $"{server}")),
        };
        ByteDance.ShareAppMessage(
            message, static _ => ULogFile.Shared.instance.Log("抖音分享成功!"), CommonUtilsAPI.ShowTips, static () => ULogFile.Shared.instance.Log("取消抖音分享!"));
    }

    /// <summary>Follows an invitation, when one led here.</summary>
    public static void GetSharedPara()
    {
        ULogFile.Shared.instance.Log("GetSharedPara");
        // Past this line launch is not null, though its Query still may be.
        if (!EngineAPIWrapper.Application.isBDMiniProgram || ByteDance.GetLaunchOptionsSync() is not { } launch) return;
        if (launch.Query == null)
        {
            ULogFile.Shared.instance.LogError("query  is null");
            return;
        }
        foreach ((string name, string value) in launch.Query) ULogFile.Shared.instance.Log("wx shared data : k:{0},v:{1}", name, value);
        // A missing or non-numeric "userid" is ignored quietly: "userid=42" asks for the
        // invitation of player 42, "userid=abc" for none.
        if (launch.Query.TryGetValue("userid", out string? id) && long.TryParse(id, CultureInfo.InvariantCulture, out long user))
            INetWeGame.Static.sharedInstance?.RequestWeGameInvite(user);
    }

    public static string? GetByteDanceLocation() => ByteDance.GetLocation() is { Length: > 0 } location ? location : First("location");

    public static string? GetByteDanceLaunchFrom()
    {
        // Order matters: the app's direct answer wins, then what it told first, and last the Extra
        // of the launch options.
        if (ByteDance.GetLaunchFrom() is { Length: > 0 } told) return told;
        string first = First("launch_from");
        ULogFile.Shared.instance.Log("firstReceived:launchFrom={0}", first);
        if (first.Length > 0) return first;
        string launched = ByteDance.GetLaunchOptionsSync()?.Extra?.GetValueOrDefault("launch_from") ?? "";
        ULogFile.Shared.instance.Log("GetLaunchOptionsSync:launchFrom={0}", launched);
        return launched;
    }

    public static string? GetByteDanceScene()
    {
        // Some versions of the app tell it as a number.
        string first = ByteDance.Helper.TryGet(ByteDance.AppLifeCycleAPI.firstReceived, "scene", out string? scene, null) ? scene ?? "" : "";
        ULogFile.Shared.instance.Log("firstReceived:sceneId={0}", first);
        if (first.Length > 0) return first;
        string launched = ByteDance.GetLaunchOptionsSync()?.Scene ?? "";
        ULogFile.Shared.instance.Log("GetLaunchOptionsSync:sceneId={0}", launched);
        return launched;
    }

    /// <summary>Players of the real servers are ranked among themselves.</summary>
    public static string GetBDRankZoneId() =>
        ServerListDataHelperAPI.CurrentServer()?.GetServerType() == ServerListDataHelperAPI.ServerType.Prod ? "fight" : "test";

    /// <summary>A text of what the app told when the game came to the front for the first time.</summary>
    static string First(string name)
    {
        Dictionary<string, object>? told = ByteDance.AppLifeCycleAPI.firstReceived;
        // Contains asks for a string first, so First suits only values told as text;
        // GetByteDanceScene leaves that check out because its value may be a number.
        return ByteDance.Helper.Contains<string>(told, name) && ByteDance.Helper.TryGet(told, name, out string? text, null) ? text ?? "" : "";
    }
}
