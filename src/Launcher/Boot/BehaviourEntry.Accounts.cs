using System;
using System.Collections;
using Morvek.Base;
using Morvek.Core;
using Morvek.SDK;
using Morvek.Services.Authentication;
using Morvek.SocialPlatforms;
using PlumeGame;

namespace Launcher;

public partial class BehaviourEntry
{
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
