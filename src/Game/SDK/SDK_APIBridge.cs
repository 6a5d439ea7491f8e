using System.Threading;
using Engine;
using Morvek.Base;
using Morvek.Core;
using NativeLua;

namespace Morvek.SDK;

/// <summary>
/// The one place through which the game reaches the services of a channel's build. A service that the build does not carry takes everything and does
/// nothing, so that nobody needs to ask first.
/// </summary>
public partial class SDK_APIBridge : SDK_APIBridgeBase
{
    const string AdPackage = "ENABLE_SDKPACKAGE_TRADPLUS", AdScript = "TradplusRewardVideoHandler.lua";

    /// <summary>The account with the network of the videos; a build with it sets these.</summary>
    public static string TradplusSDK_appId = "", TradplusSDK_adUnitId = "", TradplusSDK_sceneId = "";
    /// <summary>Hears what that network tells.</summary>
    public static LuaBehaviour? TradplusRewardVideo_Script;

    static int _PendingRewardVideoEventCount;
    static ThinkingDataImp? _ThinkingDataImp;

    public static new void ExportAPIs() => API_get_ThinkingData = static () => ThinkingData;

    public static IThinkingDataSDK ThinkingData
    {
        get
        {
            if (_ThinkingDataImp != null) return _ThinkingDataImp;
            _ThinkingDataImp = new ThinkingDataImp();
            _ThinkingDataImp.Setup();
            return _ThinkingDataImp;
        }
    }

    public static bool IsRewardVideoEnabled() => SDK_ApplovinMAX.actived;

    /// <summary>True as soon as the script is asked: whether there is a video is left to it.</summary>
    public static bool IsRewardVideoReady()
    {
        if (SDK_ApplovinMAX.actived) return false;
        TradplusSDK_EnsureLuaScript();
        return true;
    }

    public static void LoadRewardVideo()
    {
        if (!SDK_ApplovinMAX.actived) TradplusSDK_EnsureLuaScript();
    }

    public static void ShowRewardVideo()
    {
        if (!SDK_ApplovinMAX.actived) TradplusSDK_EnsureLuaScript();
    }

    /// <summary>Videos whose events are still to be heard; any thread may count them.</summary>
    public static int GetPendingRewardVideoEventCount() => Volatile.Read(ref _PendingRewardVideoEventCount);

    public static void Fix_adUnitId(ref string? adUnitId) => adUnitId = string.IsNullOrEmpty(adUnitId) ? TradplusSDK_adUnitId : adUnitId;
    public static void Fix_sceneId(ref string? sceneId) => sceneId = string.IsNullOrEmpty(sceneId) ? TradplusSDK_sceneId : sceneId;

    /// <summary>For whoever changed the script.</summary>
    public static void ReadVideoScript()
    {
        if (TradplusRewardVideo_Script != null) TradplusRewardVideo_Script.Reload();
        else TradplusSDK_EnsureLuaScript();
    }

    /// <summary>Builds without the network have no such script.</summary>
    public static void TradplusSDK_EnsureLuaScript()
    {
        if (TradplusRewardVideo_Script != null || !hasTradplus || !LuaTasker.hasInitialized) return;
        Utils.PCall(static () =>
        {
            var holder = new GameObject("[TradplusSDK]");
            holder.SetActive(false);
            holder.transform.SetParent(Root.root, false);
            TradplusRewardVideo_Script = holder.AddComponent<LuaBehaviour>();
            TradplusRewardVideo_Script.sourcePath = AdScript;
            holder.SetActive(true);
            ULogFile.Shared.instance.Log("Setup TradplusRewardVideoHandler in lua: {0}", TradplusRewardVideo_Script.GetMethod("TradplusRewardVideo_CallbackHandler") != null);
        });
    }

    internal static bool hasTradplus => ScriptingDefineSymbols.HasSDK(AdPackage);
}
