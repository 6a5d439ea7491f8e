/*
 * Offers static methods for reporting roles, logins, gold, payments and events to three channels,
 * each with its own class of delegate slots. A method forwards its arguments to its slot and
 * returns at once if the slot is null. None of these classes has a static constructor or a binding
 * step, so a slot stays null until other code assigns it, and reports made before that are dropped
 * and not queued. The slots are plain public fields: = replaces a handler, while += adds one to
 * those already there.
 */
using System;
using System.Collections.Generic;
using Morvek.Base;

namespace Morvek.SDK;

// Reports to channels that no build here carries. The game's code may fill the slots; while they are empty, nothing is reported.
partial class SDK_APIBridgeBase
{
    public class ITovarSDK
    {
        /// <summary>
        /// Shared by the three reports on creating a role, entering the game and gaining a level,
        /// so a change of its parameters touches all of them. Level comes before power, and both
        /// are int, so the compiler does not notice a swap.
        /// </summary>
        public delegate void RoleReport(long roldId, string? roleName, int serverId, string? serverName, int level, int power);
        /// <summary>
        /// Here each value is text, ids and numbers included, unlike in RoleReport. Seven strings
        /// in a row make the order the only guard: createTime, then level, then power.
        /// </summary>
        public delegate void RoleData(string? roldId, string? roleName, string? serverId, string? serverName, string? createTime, string? level, string? power);

        public static Action? API_SetAppIdAndSecret, API_Report_RoleCeatePage, API_Report_SelectServer, API_Report_FinishServer;
        public static Action? API_Report_GameCert, API_Report_Initialize, API_Report_EnterGame;
        public static Action<string?>? API_Report_GameZoneId;
        /// <summary>
        /// Follows the order of RoleReport and adds the main task as a last int after power.
        /// </summary>
        public static Action<long, string?, int, string?, int, int, int>? API_Report_MainTask;
        public static RoleReport? API_Report_CreateRole, API_Report_RoleEnterGame, API_Report_RoleLevelUp;
        /// <summary>
        /// Six strings and no level, so this slot cannot take a RoleData handler, and power comes
        /// straight after createTime.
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
        public static void SetRoleData_LevelUp(string? roldId, string? roleName, string? serverId, string? serverName, string? createTime, string? level, string? power) =>
            API_SetRoleData_LevelUp?.Invoke(roldId, roleName, serverId, serverName, createTime, level, power);
        public static void SetRoleData_EnterServer(string? roldId, string? roleName, string? serverId, string? serverName, string? createTime, string? level, string? power) =>
            API_SetRoleData_EnterServer?.Invoke(roldId, roleName, serverId, serverName, createTime, level, power);
    }

    /// <summary>
    /// Its methods pass numbers through unchecked, negative ones too, so a handler must deal with
    /// the ranges that it accepts.
    /// </summary>
    public class IMPSDK
    {
        public static Action<int, string, string>? API_ReportEvent;
        public static Action<int, int, int>? API_ReportLogin;
        public static Action<int, int, string?, int>? API_ReportGold;
        public static Action<int>? API_ReportUserLevelChangeEvent, API_TFAPI_ReportLevelChangeEvent;
        public static Action? API_TFAPI_ReportCreateRoleEvent, API_TFAPI_ReportWatchVideoEvent;

        /// <summary>
        /// The slot takes strings that are not null, so null becomes "" here; ReportEvent(5, null,
        /// "x") reaches the handler as 5, "", "x". The handler cannot tell a missing parameter from
        /// an empty one.
        /// </summary>
        public static void ReportEvent(int eventid, string? param1, string? param2) => API_ReportEvent?.Invoke(eventid, param1 ?? "", param2 ?? "");
        public static void ReportLogin(int gold, int level, int levelType) => API_ReportLogin?.Invoke(gold, level, levelType);
        /// <summary>
        /// Unlike ReportEvent, this passes a null param1 on as null, as the type of its slot
        /// allows. The two gold amounts are both int, with the change first and the new amount
        /// second.
        /// </summary>
        public static void ReportGold(int changeGold, int newGold, string? param1, int reason) => API_ReportGold?.Invoke(changeGold, newGold, param1, reason);
        public static void ReportUserLevelChangeEvent(int level) => API_ReportUserLevelChangeEvent?.Invoke(level);
        public static void TFAPI_ReportCreateRoleEvent() => API_TFAPI_ReportCreateRoleEvent?.Invoke();
        public static void TFAPI_ReportLevelChangeEvent(int level) => API_TFAPI_ReportLevelChangeEvent?.Invoke(level);
        public static void TFAPI_ReportWatchVideoEvent() => API_TFAPI_ReportWatchVideoEvent?.Invoke();
    }

    /// <summary>
    /// Wraps one service whose events carry free properties; the dictionaries are handed on by
    /// reference and not copied here, so a handler that keeps one sees later changes by the caller.
    /// </summary>
    public class IGravityEngineSDK
    {
        public static Action<string?>? API_InitSDK, API_ResetClientID, API_Login;
        /// <summary>
        /// The one slot of this class that returns a value; if several handlers are combined in it,
        /// the caller gets the result of the last.
        /// </summary>
        public static Func<Ternary>? API_GetStatus;
        public static Action<string?, Dictionary<string, object>?>? API_Track;
        public static Action<int, string?, string?, string?, string?>? API_TrackPayEvent;
        public static Action<Dictionary<string, object>?>? API_UserSet, API_UserSetOnce;
        public static Action<string?, string?, Dictionary<string, object>?>? API_TrackWechatAdShowEvent;
        public static Action? API_Logout;

        public static void InitSDK(string? clientId) => API_InitSDK?.Invoke(clientId);
        /// <summary>
        /// An empty slot gives Unknown instead of a definite answer, so callers need a branch for
        /// it; a handler may return Unknown as well.
        /// </summary>
        public static Ternary GetStatus() => API_GetStatus?.Invoke() ?? Ternary.Unknown;
        public static void ResetClientID(string? clientId) => API_ResetClientID?.Invoke(clientId);
        public static void Track(string? eventName, Dictionary<string, object>? properties) => API_Track?.Invoke(eventName, properties);
        /// <summary>
        /// Four strings follow the amount, in the order type, order id, reason, method; swapped
        /// ones still compile and would be reported under the wrong heading.
        /// </summary>
        public static void TrackPayEvent(int payAmount, string? payType, string? orderId, string? payReason, string? payMethod) =>
            API_TrackPayEvent?.Invoke(payAmount, payType, orderId, payReason, payMethod);
        public static void UserSet(Dictionary<string, object>? properties) => API_UserSet?.Invoke(properties);
        /// <summary>
        /// Goes to a slot of its own, so a handler for UserSet alone does not receive these
        /// properties.
        /// </summary>
        public static void UserSetOnce(Dictionary<string, object>? properties) => API_UserSetOnce?.Invoke(properties);
        public static void TrackWechatAdShowEvent(string? adType, string? adUnitId, Dictionary<string, object>? otherProperties) =>
            API_TrackWechatAdShowEvent?.Invoke(adType, adUnitId, otherProperties);
        public static void Login(string? account) => API_Login?.Invoke(account);
        public static void Logout() => API_Logout?.Invoke();
    }
}
