/*
 * Puts static calls in front of delegate slots, so that callers can report events, player roles
 * and analytics without referring to the code that carries them out. Each wrapper invokes its slot
 * with a null check: on an empty slot it does nothing, or answers false, Unknown or null where a
 * result is due. SDK_APIBridgeBase and IQuickSDK pass an implementation's name to Facade.Bind from
 * their static constructors, while ITovarSDK, IMPSDK and IGravityEngineSDK have no such step and
 * depend on outside assignment. IThinkingDataSDK works by subclassing instead, and its instance is
 * fetched through API_get_ThinkingData. The reward video event carries its own count of pending
 * listeners.
 */
using System;
using System.Collections.Generic;
using Morvek.Base;
using Morvek.SDK.ThinkingData.Base;
using PlumeGame;

namespace Morvek.SDK;

/// <summary>
/// The way of the game's code to the services that a channel's build may carry: videos for a reward, analytics, reports of the player's role.
/// </summary>
public class SDK_APIBridgeBase
{
    /// <summary>Events of the network that the videos come from. Raised on the main thread.</summary>
    public static BetterEvent<RewardVideoEvent> onRewardVideoEvent;

    public static Action<string>? API_SendEvent;
    /// <summary>
    /// Holds a function and not the instance, so the service is asked for again at each read of
    /// IThinkingDataSDK.sharedInstance.
    /// </summary>
    public static Func<IThinkingDataSDK?>? API_get_ThinkingData;

    /// <summary>
    /// Runs before the first use of a static member here, so binding is tried before SendEvent
    /// reads its slot. An exception that left a static constructor would make the class unusable
    /// for the rest of the process, so keep the work inside PCall.
    /// </summary>
    static SDK_APIBridgeBase() => Utils.PCall(ExportAPIs);

    public static void ExportAPIs() => Bind("Morvek.SDK.SDK_APIBridge");

    public static void SendEvent(string eventName) => API_SendEvent?.Invoke(eventName);

    static void Bind(string implementation) => Facade.Bind(typeof(SDK_APIBridgeBase), implementation, AssemblyID.Assembly_Host);

    /// <summary>
    /// One object is shared by the listeners of an event: those that will handle it later call
    /// Sink, and each handling is then claimed with DoSink.
    /// </summary>
    public class RewardVideoEvent
    {
        /// <summary>
        /// The numbers follow from the order, from Unknown = 0, which a new event has by default,
        /// to RewardVideoAllLoaded = 18. A name put in between shifts those after it, so add new
        /// ones at the end if numbers are stored or passed on.
        /// </summary>
        public enum Type
        {
            Unknown,
            RewardVideoLoaded,
            RewardVideoLoadFailed,
            RewardVideoImpression,
            RewardVideoShowFailed,
            RewardVideoClicked,
            RewardVideoClosed,
            RewardVideoReward,
            RewardVideoRevenuePaid,
            RewardVideoOneLayerLoadFailed,
            RewardVideoStartLoad,
            RewardVideoBiddingStart,
            RewardVideoBiddingEnd,
            RewardVideoIsLoading,
            RewardVideoOneLayerStartLoad,
            RewardVideoOneLayerLoaded,
            RewardVideoPlayStart,
            RewardVideoPlayEnd,
            RewardVideoAllLoaded,
        }

        public Type type;
        public string? unit;
        public Dictionary<string, object>? info, error;
        /// <summary>
        /// Null is a third answer beside true and false: no result was given. Test it against true
        /// or false explicitly.
        /// </summary>
        public bool? success;
        /// <summary>How many listeners still have to handle the event.</summary>
        public int sink;

        public void Sink() => sink++;

        /// <summary>
        /// Takes one handling off the count and tells whether there was one to take. After two
        /// calls of Sink, it returns true, true, then false.
        /// </summary>
        public bool DoSink()
        {
            // Keeps the count from going below zero; otherwise an extra call would cancel out a
            // later Sink.
            if (sink < 1) return false;
            sink--;
            return true;
        }
    }

    /// <summary>The player's role, as channels want to be told of it.</summary>
    public class SDKRoleInfo
    {
        /// <summary>
        /// Every value is text, numbers and times included, so the caller does the formatting.
        /// Fields left out stay null, and the role methods of IQuickSDK pass them on like that.
        /// </summary>
        public string? serverName, serverID, gameRoleName, gameRoleID, gameRoleBalance, vipLevel, gameRoleLevel, partyName, roleCreateTime, profession,
            gameRoleGender, gameRolePower;
        public string? partyId, professionId, partyRoleId, partyRoleName, friendlist;
    }

    /// <summary>Names of the usual events; each service has its own.</summary>
    public class BaseEventNames
    {
        /// <summary>
        /// These are assignable fields, not constants: they are null until something sets them, and
        /// can't serve as case labels.
        /// </summary>
        public static string? TUTORIAL_COMPLETION, COMPLETE_REGISTRATION, LOGIN, AD_VIEW, PURCHASE;
    }

    /// <summary>The channel that this build signs in through: its own exit dialog, and reports of the player's role.</summary>
    public class IQuickSDK
    {
        public static Func<bool>? API_QuickSDK_HasExitDialog;
        public static Action? API_QuickSDK_Exit;
        public static Action<SDKRoleInfo?>? API_QuickSDK_CreateRole, API_QuickSDK_EnterGame, API_QuickSDK_UpdateRole;

        /// <summary>
        /// A nested class has a static constructor of its own, run at the first use of IQuickSDK's
        /// static members. It calls the outer class's Bind, which makes the outer static
        /// constructor run first if it hasn't yet.
        /// </summary>
        static IQuickSDK() => Utils.PCall(ExportAPIs);

        public static void ExportAPIs() => Bind("Morvek.SDK.SDK_APIBridge+QuickSDK");

        /// <summary>
        /// An empty slot counts as "no dialog", so a caller can't tell a missing channel from one
        /// without an exit dialog.
        /// </summary>
        public static bool HasExitDialog() => API_QuickSDK_HasExitDialog?.Invoke() ?? false;
        public static void Exit() => API_QuickSDK_Exit?.Invoke();
        /// <summary>
        /// The role isn't checked in these three: a null goes through to the slot, whose type
        /// allows it.
        /// </summary>
        public static void CreateRole(SDKRoleInfo? role) => API_QuickSDK_CreateRole?.Invoke(role);
        public static void EnterGame(SDKRoleInfo? role) => API_QuickSDK_EnterGame?.Invoke(role);
        public static void UpdateRole(SDKRoleInfo? role) => API_QuickSDK_UpdateRole?.Invoke(role);
    }

    /// <summary>Tells an analytics service what the player does. Its names are those of the service's events and of their values.</summary>
    public abstract class IThinkingDataSDK
    {
        /// <summary>
        /// Null when the slot is empty or its function returns null, so callers need a null check.
        /// Reading the slot also sets off the outer class's static constructor, and with it the
        /// binding.
        /// </summary>
        public static IThinkingDataSDK? sharedInstance => API_get_ThinkingData?.Invoke();

        public static DateTime Now() => DateTime.Now;
        /// <summary>
        /// Counts in milliseconds despite the common use of seconds: 1000 is one second after the
        /// epoch. UnixEpoch is marked as UTC, which is why ToLocalTime shifts the result to the
        /// device's zone. A value beyond the range of DateTime throws.
        /// </summary>
        public static DateTime UnixTimeStampToDateTime(double unixTimeStamp) => DateTime.UnixEpoch.AddMilliseconds(unixTimeStamp).ToLocalTime();

        /// <summary>
        /// From here on each method has a body that does nothing or gives a neutral answer, so a
        /// service overrides just what it supports and callers needn't ask first.
        /// </summary>
        public virtual string GetAppId() => "";
        public virtual void Setup() { }
        /// <summary>
        /// Stays false until a subclass overrides it, so a service that overrides only the reports
        /// still counts as disabled.
        /// </summary>
        public virtual bool IsEnabled() => false;
        public virtual void Login(string? account) { }
        public virtual void Logout() { }
        public virtual void Track(string eventName) { }
        /// <summary>
        /// Independent of the overload without properties: neither calls the other, so a service
        /// has to override both to catch every event.
        /// </summary>
        public virtual void Track(string eventName, Dictionary<string, object>? properties) { }
        public virtual void UpdateUserProperty(UpdateUserMode mode, string propertyName, object? value) { }
        /// <summary>
        /// Carries no mode, unlike the overload by name. An override can get the property's mode
        /// and type from ThinkingData_User.Get.
        /// </summary>
        public virtual void UpdateUserProperty(ThinkingData_User.PropertyName property, object? value) { }
        public virtual void DeleteUserProperty(string propertyName) { }

        public virtual void game_loading(int loading_step_id, string? loading_step_description) { }
        public virtual void tutorial(string? tutorial_type, string? action, int step_id, string? step_description) { }
        /// <summary>
        /// Differs from Login above only in the case of its first letter: this one is an event with
        /// its values, that one takes just the account. Overriding one leaves the other empty.
        /// </summary>
        public virtual void login(string? account_id, int reg_channel, bool first_login) { }
        public virtual void register(string? account_id, string? open_id, int reg_channel, DateTime register_time) { }
        public virtual void orderCreated(string? order_id, int amount, string? item_id, string? item_name, string? pay_method) { }
        public virtual void purchase(string? order_id, int amount, string? item_id, string? item_name, string? pay_method, bool is_first_pay) { }
        /// <param name="action">1 when a video for a reward begins, 2 when it ends.</param>
        public virtual void ad_event(int action) { }
        public virtual void propFlow(
            int resources, string? resource_name, string? before, string? after, string? values, int reason, int updateType, string? gs_id) { }
        public virtual void fightFlow(string? account_id, int type, int battle_card, int result, int power) { }
        public virtual void fight_start(int type, int battleCard, int power) { }
        public virtual void voucher(string? order_id, int amount, string? item_id, string? item_name) { }
    }

    // Reports to channels that no build here carries. The game's code may fill the slots; while they are empty, nothing is reported.

    public class ITovarSDK
    {
        /// <summary>
        /// Serves three slots. The last two values are both int, so level and power swapped by
        /// mistake would still compile.
        /// </summary>
        public delegate void RoleReport(long roldId, string? roleName, int serverId, string? serverName, int level, int power);
        /// <summary>
        /// The same role as text, with the creation time put before the level. All seven are
        /// strings, so only their order tells them apart.
        /// </summary>
        public delegate void RoleData(string? roldId, string? roleName, string? serverId, string? serverName, string? createTime, string? level, string? power);

        public static Action? API_SetAppIdAndSecret, API_Report_RoleCeatePage, API_Report_SelectServer, API_Report_FinishServer;
        public static Action? API_Report_GameCert, API_Report_Initialize, API_Report_EnterGame;
        public static Action<string?>? API_Report_GameZoneId;
        /// <summary>
        /// The values of RoleReport in the same order, with the main task as a seventh at the end.
        /// </summary>
        public static Action<long, string?, int, string?, int, int, int>? API_Report_MainTask;
        public static RoleReport? API_Report_CreateRole, API_Report_RoleEnterGame, API_Report_RoleLevelUp;
        /// <summary>
        /// Six strings, not the seven of RoleData: there is no level, so power comes straight after
        /// createTime. A handler written for RoleData doesn't fit here.
        /// </summary>
        public static Action<string?, string?, string?, string?, string?, string?>? API_SetRoleData_Create;
        public static RoleData? API_SetRoleData_LevelUp, API_SetRoleData_EnterServer;

        public static void SetAppIdAndSecret() => API_SetAppIdAndSecret?.Invoke();
        public static void Report_GameZoneId(string? zoneId) => API_Report_GameZoneId?.Invoke(zoneId);
        public static void Report_MainTask(long roldId, string? roleName, int serverId, string? serverName, int level, int power, int mainTask) =>
            API_Report_MainTask?.Invoke(roldId, roleName, serverId, serverName, level, power, mainTask);
        public static void Report_CreateRole(long roldId, string? roleName, int serverId, string? serverName, int level, int power) =>
            API_Report_CreateRole?.Invoke(roldId, roleName, serverId, serverName, level, power);
        public static void Report_RoleEnterGame(long roldId, string? roleName, int serverId, string? serverName, int level, int power) =>
            API_Report_RoleEnterGame?.Invoke(roldId, roleName, serverId, serverName, level, power);
        public static void Report_RoleLevelUp(long roldId, string? roleName, int serverId, string? serverName, int level, int power) =>
            API_Report_RoleLevelUp?.Invoke(roldId, roleName, serverId, serverName, level, power);
        public static void Report_RoleCeatePage() => API_Report_RoleCeatePage?.Invoke();
        public static void Report_SelectServer() => API_Report_SelectServer?.Invoke();
        public static void Report_FinishServer() => API_Report_FinishServer?.Invoke();
        public static void Report_GameCert() => API_Report_GameCert?.Invoke();
        public static void Report_Initialize() => API_Report_Initialize?.Invoke();
        public static void Report_EnterGame() => API_Report_EnterGame?.Invoke();
        public static void SetRoleData_Create(string? roldId, string? roleName, string? serverId, string? serverName, string? createTime, string? power) =>
            API_SetRoleData_Create?.Invoke(roldId, roleName, serverId, serverName, createTime, power);
        public static void SetRoleData_LevelUp(
            string? roldId, string? roleName, string? serverId, string? serverName, string? createTime, string? level, string? power) =>
            API_SetRoleData_LevelUp?.Invoke(roldId, roleName, serverId, serverName, createTime, level, power);
        public static void SetRoleData_EnterServer(
            string? roldId, string? roleName, string? serverId, string? serverName, string? createTime, string? level, string? power) =>
            API_SetRoleData_EnterServer?.Invoke(roldId, roleName, serverId, serverName, createTime, level, power);
    }

    public class IMPSDK
    {
        public static Action<int, string, string>? API_ReportEvent;
        public static Action<int, int, int>? API_ReportLogin;
        public static Action<int, int, string?, int>? API_ReportGold;
        public static Action<int>? API_ReportUserLevelChangeEvent, API_TFAPI_ReportLevelChangeEvent;
        public static Action? API_TFAPI_ReportCreateRoleEvent, API_TFAPI_ReportWatchVideoEvent;

        /// <summary>
        /// This slot's strings may not be null, so a missing parameter becomes empty text before
        /// the call. ReportGold passes its null on, because its slot allows one.
        /// </summary>
        public static void ReportEvent(int eventid, string? param1, string? param2) => API_ReportEvent?.Invoke(eventid, param1 ?? "", param2 ?? "");
        public static void ReportLogin(int gold, int level, int levelType) => API_ReportLogin?.Invoke(gold, level, levelType);
        public static void ReportGold(int changeGold, int newGold, string? param1, int reason) => API_ReportGold?.Invoke(changeGold, newGold, param1, reason);
        public static void ReportUserLevelChangeEvent(int level) => API_ReportUserLevelChangeEvent?.Invoke(level);
        public static void TFAPI_ReportCreateRoleEvent() => API_TFAPI_ReportCreateRoleEvent?.Invoke();
        /// <summary>
        /// Has a slot apart from that of ReportUserLevelChangeEvent. A level change told to one
        /// doesn't reach the other.
        /// </summary>
        public static void TFAPI_ReportLevelChangeEvent(int level) => API_TFAPI_ReportLevelChangeEvent?.Invoke(level);
        public static void TFAPI_ReportWatchVideoEvent() => API_TFAPI_ReportWatchVideoEvent?.Invoke();
    }

    public class IGravityEngineSDK
    {
        public static Action<string?>? API_InitSDK, API_ResetClientID, API_Login;
        public static Func<Ternary>? API_GetStatus;
        public static Action<string?, Dictionary<string, object>?>? API_Track;
        public static Action<int, string?, string?, string?, string?>? API_TrackPayEvent;
        public static Action<Dictionary<string, object>?>? API_UserSet, API_UserSetOnce;
        public static Action<string?, string?, Dictionary<string, object>?>? API_TrackWechatAdShowEvent;
        public static Action? API_Logout;

        public static void InitSDK(string? clientId) => API_InitSDK?.Invoke(clientId);
        /// <summary>
        /// With an empty slot the call yields null, which becomes Unknown; callers must therefore
        /// handle three answers, not two.
        /// </summary>
        public static Ternary GetStatus() => API_GetStatus?.Invoke() ?? Ternary.Unknown;
        public static void ResetClientID(string? clientId) => API_ResetClientID?.Invoke(clientId);
        /// <summary>
        /// The dictionary is handed over itself, not a copy. If the handler keeps it, changes that
        /// the caller makes afterwards show there too; the same goes for the other methods here
        /// that take properties.
        /// </summary>
        public static void Track(string? eventName, Dictionary<string, object>? properties) => API_Track?.Invoke(eventName, properties);
        public static void TrackPayEvent(int payAmount, string? payType, string? orderId, string? payReason, string? payMethod) =>
            API_TrackPayEvent?.Invoke(payAmount, payType, orderId, payReason, payMethod);
        public static void UserSet(Dictionary<string, object>? properties) => API_UserSet?.Invoke(properties);
        public static void UserSetOnce(Dictionary<string, object>? properties) => API_UserSetOnce?.Invoke(properties);
        public static void TrackWechatAdShowEvent(string? adType, string? adUnitId, Dictionary<string, object>? otherProperties) =>
            API_TrackWechatAdShowEvent?.Invoke(adType, adUnitId, otherProperties);
        public static void Login(string? account) => API_Login?.Invoke(account);
        public static void Logout() => API_Logout?.Invoke();
    }
}
