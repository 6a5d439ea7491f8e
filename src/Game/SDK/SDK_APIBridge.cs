/*
 * Gives the game one static entry to the services of a channel's build: analytics, reward videos,
 * sign-in and event reports. Calls into foreign packages go through Utils.PCall or Utils.PRCall,
 * so a failure there costs only that call. Reward videos are left to a Lua script, which
 * TradplusSDK_EnsureLuaScript creates once when the package is in the build and Lua is running,
 * and which is skipped while the MAX network is active. The QuickSDK_ methods convert the role and
 * hand it to the channel. ThinkingData is made on first use, and the report methods near the end
 * are mostly empty.
 */
using System;
using System.Collections.Generic;
using System.Threading;
using Engine;
using Morvek.Base;
using Morvek.Core;
using NativeLua;
using Channel = quicksdk.QuickSDK;

namespace Morvek.SDK;

/// <summary>
/// The one place through which the game reaches the services of a channel's build. A service that the build does not carry takes everything and does
/// nothing, so that nobody needs to ask first.
/// </summary>
public partial class SDK_APIBridge : SDK_APIBridgeBase
{
    /// <summary>
    /// The first is the build symbol that hasTradplus looks for, the second the path of the Lua
    /// script that handles the videos. Both must match names outside this class.
    /// </summary>
    const string AdPackage = "ENABLE_SDKPACKAGE_TRADPLUS", AdScript = "TradplusRewardVideoHandler.lua";

    /// <summary>The account with the network of the videos; a build with it sets these.</summary>
    public static string TradplusSDK_appId = "", TradplusSDK_adUnitId = "", TradplusSDK_sceneId = "";
    /// <summary>Hears what that network tells.</summary>
    public static LuaBehaviour? TradplusRewardVideo_Script;

    /// <summary>Videos whose events are still to be heard. The network's package counts them, on any thread.</summary>
    public static int _PendingRewardVideoEventCount;

    /// <summary>
    /// Null until ThinkingData is first read, then kept for good.
    /// </summary>
    static ThinkingDataImp? s_thinkingData;

    /// <summary>
    /// Hands over a function rather than the object, so that exporting does not yet create and set
    /// up the analytics.
    /// </summary>
    public static new void ExportAPIs() => API_get_ThinkingData = static () => ThinkingData;

    internal static bool hasTradplus => ScriptingDefineSymbols.HasSDK(AdPackage);

    public static IThinkingDataSDK ThinkingData
    {
        get
        {
            // The object is stored before Setup runs. Should anything within Setup read this
            // property, it gets the same object instead of starting a second setup.
            if (s_thinkingData != null) return s_thinkingData;
            s_thinkingData = new ThinkingDataImp();
            s_thinkingData.Setup();
            return s_thinkingData;
        }
    }

    // Calls into packages of others, whose failures end nothing but the call: they are logged, and the answer is the type's empty value.

    public static void PCall(Action? action) => Utils.PCall(action);
    /// <summary>
    /// The context comes first here, but Utils.PCall wants the action first. Passing it separately
    /// lets callers use static lambdas that capture nothing.
    /// </summary>
    public static void PCall<TContext>(TContext ctx, Action<TContext>? action) => Utils.PCall(action, ctx);
    /// <summary>
    /// Two arguments are packed into a closure. A null action simply does nothing.
    /// </summary>
    public static void PCall<TContext, TArg>(TContext ctx, TArg arg, Action<TContext, TArg>? action) => Utils.PCall(() => action?.Invoke(ctx, arg));
    /// <summary>
    /// The fallback is the default of TResult: null for a class, 0 for an int, false for a bool. A
    /// caller cannot tell it from a function that really returned that value.
    /// </summary>
    public static TResult? PCall<TResult>(Func<TResult?>? func) => Utils.PRCall(func, default);
    public static TResult? PCall<TContext, TResult>(TContext ctx, Func<TContext, TResult?>? func) => Utils.PRCall(func, ctx, default);
    /// <summary>
    /// A null func is checked inside the guarded call and gives the default without raising an
    /// exception.
    /// </summary>
    public static TResult? PCall<TContext, TArg, TResult>(TContext ctx, TArg arg, Func<TContext, TArg, TResult?>? func) =>
        Utils.PRCall(() => func == null ? default : func(ctx, arg), default);

    /// <summary>Whether anybody could show a video: one of the networks, or a script that the game has set.</summary>
    internal static bool hasVideos => hasTradplus || SDK_ApplovinMAX.actived || TradplusRewardVideo_Script != null;

    /// <summary>
    /// Tells only of the MAX network. A build with just the Lua script answers false here, though
    /// hasVideos is true for it.
    /// </summary>
    public static bool IsRewardVideoEnabled() => SDK_ApplovinMAX.actived;

    /// <summary>True as soon as the script is asked: whether there is a video is left to it.</summary>
    public static bool IsRewardVideoReady()
    {
        // With the MAX network active the answer is false, and the Lua script is not created.
        if (SDK_ApplovinMAX.actived) return false;
        TradplusSDK_EnsureLuaScript();
        return true;
    }

    public static void LoadRewardVideo()
    {
        // Loading here means no more than making sure that the script exists; what it loads is its
        // own affair.
        if (!SDK_ApplovinMAX.actived) TradplusSDK_EnsureLuaScript();
    }

    public static void ShowRewardVideo()
    {
        // Also covers a show without an earlier load, as the script is created now if it could not
        // be before.
        if (!SDK_ApplovinMAX.actived) TradplusSDK_EnsureLuaScript();
    }

    /// <summary>
    /// The counter changes on other threads, so the volatile read keeps this one from working with
    /// a stale copy. It only looks, and leaves the count as it is.
    /// </summary>
    public static int GetPendingRewardVideoEventCount() => Volatile.Read(ref _PendingRewardVideoEventCount);

    /// <summary>
    /// An id of the caller's own wins; null or an empty text is replaced by the account's. So "abc"
    /// stays "abc".
    /// </summary>
    public static void Fix_adUnitId(ref string? adUnitId) => adUnitId = string.IsNullOrEmpty(adUnitId) ? TradplusSDK_adUnitId : adUnitId;
    /// <summary>
    /// Works like Fix_adUnitId, with the scene of the account as the replacement.
    /// </summary>
    public static void Fix_sceneId(ref string? sceneId) => sceneId = string.IsNullOrEmpty(sceneId) ? TradplusSDK_sceneId : sceneId;

    /// <summary>Reads the script that decides about videos again, after it has changed.</summary>
    public static void ReadVideoScript()
    {
        // An existing script is reloaded in place, which keeps its object and the reference in
        // TradplusRewardVideo_Script. Without one, the first creation reads the current script
        // anyway.
        if (TradplusRewardVideo_Script != null) TradplusRewardVideo_Script.Reload();
        else TradplusSDK_EnsureLuaScript();
    }

    /// <summary>Builds without the network have no such script.</summary>
    public static void TradplusSDK_EnsureLuaScript()
    {
        // Callers may come here as often as they like. A script that exists is kept, including one
        // set by the game. If Lua is not running yet, nothing is stored, so a later call tries
        // again.
        if (TradplusRewardVideo_Script != null || !hasTradplus || !LuaTasker.hasInitialized) return;
        Utils.PCall(static () =>
        {
            var holder = new GameObject("[TradplusSDK]");
            // The holder stays inactive until sourcePath is set. Were it active when the component
            // is added, the component could start without knowing its script.
            holder.SetActive(false);
            holder.transform.SetParent(Root.root, false);
            // From here on the field is set, so further calls stop at the first check.
            TradplusRewardVideo_Script = holder.AddComponent<LuaBehaviour>();
            TradplusRewardVideo_Script.sourcePath = AdScript;
            // Only now does the component start, with its path in place. The log below comes after
            // this, as it asks the script for a method.
            holder.SetActive(true);
            // Logs True or False for whether the script defines the callback handler, which helps
            // to spot a script that did not load.
            ULogFile.Shared.instance.Log(
                "Setup TradplusRewardVideoHandler in lua: {0}", TradplusRewardVideo_Script.GetMethod("TradplusRewardVideo_CallbackHandler") != null);
        });
    }

    /// <summary>
    /// If the channel throws, the answer is false, and the game acts as if the channel had no exit
    /// dialog of its own.
    /// </summary>
    public static bool QuickSDK_HasExitDialog() => Utils.PRCall(static () => Channel.getInstance().isChannelHasExitDialog(), false);
    public static void QuickSDK_Exit() => Utils.PCall(static () => Channel.getInstance().exit());
    /// <summary>
    /// The role is converted before the guarded call and passed as its context. Inside the lambda,
    /// role is therefore the channel's GameRoleInfo and not the SDKRoleInfo of the parameter, which
    /// lets the lambda be static. A null role arrives as one with empty texts.
    /// </summary>
    public static void QuickSDK_CreateRole(SDKRoleInfo? role) => Utils.PCall(static role => Channel.getInstance().createRole(role), QuickSDK.ToQuickSDK(role));
    public static void QuickSDK_EnterGame(SDKRoleInfo? role) => Utils.PCall(static role => Channel.getInstance().enterGame(role), QuickSDK.ToQuickSDK(role));
    public static void QuickSDK_UpdateRole(SDKRoleInfo? role) => Utils.PCall(static role => Channel.getInstance().updateRole(role), QuickSDK.ToQuickSDK(role));

    // What the game reports to services of other channels. No build here carries them: the game calls, and nothing happens.

    public class EventNames : BaseEventNames
    {
        /// <summary>
        /// Sets the inherited names to empty texts, so they are ready only after this has run.
        /// </summary>
        public static void ExportAPIs() => TUTORIAL_COMPLETION = COMPLETE_REGISTRATION = LOGIN = AD_VIEW = PURCHASE = "";
    }

    public class FB_EventNames
    {
        /// <summary>
        /// Has no base class and no export step; the names can be read at any time.
        /// </summary>
        public static readonly string LOGIN = "", AD_VIEW = "", PURCHASE = "";
    }

    public class TovarSDK : ITovarSDK
    {
        /// <summary>
        /// Kept callable so that start-up code can treat this service like the others.
        /// </summary>
        public static void ExportAPIs() { }
    }

    public class MPSDK : IMPSDK
    {
        /// <summary>
        /// Leaves the state of IMPSDK untouched.
        /// </summary>
        public static void ExportAPIs() { }
    }

    public class GravityEngineSDK : IGravityEngineSDK
    {
        /// <summary>
        /// Leaves the state of IGravityEngineSDK untouched.
        /// </summary>
        public static void ExportAPIs() { }
    }

    /// <summary>Asked at the start by builds with the attribution service.</summary>
    public static bool TenjinSDK_Connect() => true;
    /// <summary>
    /// Quantity and unitPrice are separate, so a caller passes the price of one piece and not the
    /// total.
    /// </summary>
    public static void TJ_SendEvent_CompletedPurchase(
        string? productId, string? currencyCode, int quantity, double unitPrice, string? transactionId, string? receipt, string? signature) { }
    public static void TJ_SendEvent_CompletedPurchase_Android(
        string? productId, string? currencyCode, int quantity, double unitPrice, string? receipt, string? signature) { }
    public static void TJ_SendEvent_CompletedPurchase_iOS(
        string? productId, string? currencyCode, int quantity, double unitPrice, string? transactionId, string? receipt) { }
    public static void TJ_UpdatePostbackConversionValue(int value) { }
    public static void TJ_SendEvent(string? eventName, int value) { }

    public static new void SendEvent(string? eventName) { }
    public static void FB_SendEvent(string? eventName) { }
    public static void FB_SendEvent(string? eventName, string? parameterName, string? parameterValue) { }
    /// <summary>
    /// A float argument lands here, since it converts to double but not to long or int.
    /// </summary>
    public static void FB_SendEvent(string? eventName, string? parameterName, double parameterValue) { }
    public static void FB_SendEvent(string? eventName, string? parameterName, long parameterValue) { }
    public static void FB_SendEvent(string? eventName, string? parameterName, int parameterValue) { }
    public static void FB_SetUserId(string? id) { }
    public static void FB_SetUserProperty(string? name, string? property) { }
    public static void FB_SendEventFromId(int dataCollectCfgId, bool withTenjin) { }
    public static void AF_SendEvent(string? eventName, string? fieldName, string? value) { }
    public static void AF_SendEvent(string? eventName, (string, string)[]? values) { }

    public static void GravityEngine_InitSDK(string? clientId) { }
    /// <summary>
    /// Always No, whatever was passed to the methods around it.
    /// </summary>
    public static Ternary GravityEngine_GetStatus() => Ternary.No;
    public static void GravityEngine_ResetClientID(string? clientId) { }
    public static void GravityEngine_Track(string? eventName, Dictionary<string, object>? properties) { }
    public static void GravityEngine_TrackPayEvent(int payAmount, string? payType, string? orderId, string? payReason, string? payMethod) { }
    public static void GravityEngine_UserSet(Dictionary<string, object>? properties) { }
    public static void GravityEngine_UserSetOnce(Dictionary<string, object>? properties) { }
    public static void GravityEngine_TrackWechatAdShowEvent(string? adType, string? adUnitId, Dictionary<string, object>? otherProperties) { }
    public static void GravityEngine_Login(string? account) { }
    public static void GravityEngine_Logout() { }

    public static void ZarvoPlatform_SetRoleInfo(string? serverId, string? serverName, string? roleId, string? roleName) { }
    public static void MPSDK_ReportEvent(int eventid, string? param1, string? param2) { }
    public static void MPSDK_ReportLogin(int gold, int level, int levelType) { }
    public static void MPSDK_ReportGold(int changeGold, int newGold, string? param1, int reason) { }
    public static void MPSDK_ReportUserLevelChangeEvent(int level) { }
    public static void MPSDK_TFAPI_ReportCreateRoleEvent() { }
    public static void MPSDK_TFAPI_ReportLevelChangeEvent(int level) { }
    public static void MPSDK_TFAPI_ReportWatchVideoEvent() { }

    /// <summary>The secret gets into no log.</summary>
    public static void TV_SetAppIdAndSecret() => ULogFile.Shared.instance.Log("TV_SetAppIdAndSecret: app_id = '{0}'", ReadTovar("app_id"));

    public static void TV_Report_GameZoneId(string? zoneId) { }
    /// <summary>
    /// Differs from the other role reports by mainTask at the end, after level and power. All three
    /// are ints, so their order has to be watched.
    /// </summary>
    public static void TV_Report_MainTask(long roldId, string? roleName, int serverId, string? serverName, int level, int power, int mainTask) { }
    public static void TV_Report_CreateRole(long roldId, string? roleName, int serverId, string? serverName, int level, int power) { }
    public static void TV_Report_RoleEnterGame(long roldId, string? roleName, int serverId, string? serverName, int level, int power) { }
    public static void TV_Report_RoleLevelUp(long roldId, string? roleName, int serverId, string? serverName, int level, int power) { }
    public static void TV_Report_RoleCeatePage() { }
    public static void TV_Report_SelectServer() { }
    public static void TV_Report_FinishServer() { }
    public static void TV_Report_GameCert() { }
    public static void TV_Report_Initialize() { }
    public static void TV_Report_EnterGame() { }
    public static void TV_SetRoleData_Create(string? roldId, string? roleName, string? serverId, string? serverName, string? createTime, string? power) { }
    public static void TV_SetRoleData_LevelUp(
        string? roldId, string? roleName, string? serverId, string? serverName, string? createTime, string? level, string? power) { }
    public static void TV_SetRoleData_EnterServer(
        string? roldId, string? roleName, string? serverId, string? serverName, string? createTime, string? level, string? power) { }

    /// <summary>
    /// Returns "" instead of null when the section, the name or a text value is missing, so the log
    /// line of TV_SetAppIdAndSecret then shows app_id = ''. Only the name asked for is read.
    /// </summary>
    static string ReadTovar(string name) =>
        ApplicationStreamingAssetsLoader.Config.builtin["sdk"]?["tovar"]?[name] is { IsString: true } value ? value.Text! : "";
}
