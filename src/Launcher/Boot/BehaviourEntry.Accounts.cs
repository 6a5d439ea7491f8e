using System;
using System.Collections;
using Assets.Plugins.Launcher;
using Engine;
using GOActions;
using Morvek.Base;
using Morvek.Core;
using Morvek.Modules.PatchSystem;
using Morvek.SDK;
using Morvek.Services.Authentication;
using Morvek.SocialPlatforms;
using PlumeGame;

namespace Launcher;

public partial class BehaviourEntry
{
    /// <summary>Channels that keep a server list of their own are asked for it.</summary>
    static void _WebRequestGameServerList()
    {
        AuthenticationType type = AuthenticationHelperAPI.current;
        string server = ApplicationWorkingEnvAPI.GetCurrent(false).GetApiServerURL();
        if (type == AuthenticationType.Unknown || !AuthenticationHelperAPI.IsSupported(type) || server.Length == 0) return;
        ServerListDataHelperAPI.TrgGetServerChannelIdFromLocalPrefs(out int channel);
        int sdkType = (int)AuthenticationHelperAPI.GetAccountType(type, null, false);
        string version = PatchSystem.GetAppVersion(), url = StringUtils.CombinePath(server, "getServerList");
        string key = $"ServerListData.cache[{url}-{sdkType}-{channel}-{version}]";
        if (EngineAPIWrapper.RuntimePrefs.HasValue(key)) return;
        using var fields = GlobalDictionary<string, string>.Get();
        fields["sdkType"] = sdkType.ToString();
        fields["channel"] = channel.ToString();
        fields["version"] = version;
        GOA_PostWebRequest.WebPost(url, fields, operation =>
        {
            if (operation?.request is { result: WebRequestResult.Success, downloadHandler.text: { Length: > 0 } text }) EngineAPIWrapper.RuntimePrefs.Set(key, text);
        }, toJson: true, withLog: UDebug.enabled);
    }

    /// <summary>A build for one channel signs in through that channel only.</summary>
    static IEnumerator SetupAllSDK()
    {
        WebGameProgressor.Post(GAPoints.Event.BehaviourEntry_SetupAllSDK);
        if (ScriptingDefineSymbols.HasSDK("ENABLE_SDKPACKAGE_QUICK_SDK") && DistChannelSDKAPI.QuickAPI.ExclusiveLoginMode)
        {
            SocialPlatformsHelperAPI.SetCurrent(SocialPlatformType.Quick);
            AuthenticationHelperAPI.SetCurrent(AuthenticationType.Quick);
        }
        if (ScriptingDefineSymbols.HasSDK("ENABLE_SDKPACKAGE_TENJIN") && GetType_SDK_APIBridge() is { } bridge)
        {
            WebGameProgressor.Post(GAPoints.Event.BehaviourEntry_SetupAllSDK_Tenjin);
            Utils.RflxStaticCall(bridge, "TenjinSDK_Connect");
        }
        yield return null;
    }

    /// <summary>Packages of channels that only some builds have are reached through the game's compiled layer.</summary>
    static Type? GetType_SDK_APIBridge() => Utils.FindTypeInAssembly("Morvek.SDK.SDK_APIBridge", EngineUtils.Assembly_Host);
}
