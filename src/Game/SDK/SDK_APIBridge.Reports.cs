/*
 * Takes the game's reports for services such as analytics, attribution and advertising, and mostly
 * drops them. The empty methods look at none of their arguments, so null or odd values do no harm
 * and the order of calls does not matter. A few members do answer: two return fixed values, and
 * TV_SetAppIdAndSecret logs the app id that ReadTovar finds in the built-in configuration.
 * UlvoEventReporter keeps the player's role in one shared object, where its setters put defaults
 * in place of null, while its Send passes nothing on.
 */
using System;
using System.Collections.Generic;
using Morvek.Base;

namespace Morvek.SDK;

// What the game reports to services of other channels. No build here carries them: the game calls, and nothing happens.
partial class SDK_APIBridge
{
    public class EventNames : BaseEventNames
    {
        /// <summary>
        /// The chain assigns from right to left, so all five names end up holding the same empty
        /// string. Callers can then pass any of them to SendEvent without a null check.
        /// </summary>
        public static void ExportAPIs() => TUTORIAL_COMPLETION = COMPLETE_REGISTRATION = LOGIN = AD_VIEW = PURCHASE = "";
    }

    public class FB_EventNames
    {
        /// <summary>
        /// These are set when the type is first used and are readonly, so unlike EventNames they
        /// need no export call before they are read.
        /// </summary>
        public static readonly string LOGIN = "", AD_VIEW = "", PURCHASE = "";
    }

    public class TovarSDK : ITovarSDK
    {
        /// <summary>
        /// Registers nothing, so whatever ITovarSDK provides stays as it is. The TV_ methods of the
        /// bridge can be called whether or not this has run.
        /// </summary>
        public static void ExportAPIs() { }
    }

    public class MPSDK : IMPSDK
    {
        /// <summary>
        /// Does nothing when run at the start; the MPSDK_ methods do not depend on it.
        /// </summary>
        public static void ExportAPIs() { }
    }

    public class GravityEngineSDK : IGravityEngineSDK
    {
        /// <summary>
        /// Installs no hooks. GravityEngine_GetStatus gives the same answer before and after it.
        /// </summary>
        public static void ExportAPIs() { }
    }

    /// <summary>Asked at the start by builds with the attribution service.</summary>
    public static bool TenjinSDK_Connect() => true;
    /// <summary>
    /// This form takes both transactionId and signature. The Android form below leaves out
    /// transactionId, and the iOS form leaves out signature.
    /// </summary>
    public static void TJ_SendEvent_CompletedPurchase(string? productId, string? currencyCode, int quantity, double unitPrice, string? transactionId, string? receipt, string? signature) { }
    public static void TJ_SendEvent_CompletedPurchase_Android(string? productId, string? currencyCode, int quantity, double unitPrice, string? receipt, string? signature) { }
    public static void TJ_SendEvent_CompletedPurchase_iOS(string? productId, string? currencyCode, int quantity, double unitPrice, string? transactionId, string? receipt) { }
    public static void TJ_UpdatePostbackConversionValue(int value) { }
    public static void TJ_SendEvent(string? eventName, int value) { }

    public static new void SendEvent(string? eventName) { }
    public static void FB_SendEvent(string? eventName) { }
    /// <summary>
    /// The type of the third argument picks the overload: 5 goes to int, 5L to long, 5f and 5.0 to
    /// double, and a text or a bare null to string. Removing one overload can silently send its
    /// callers to another, as an int also fits long and double.
    /// </summary>
    public static void FB_SendEvent(string? eventName, string? parameterName, string? parameterValue) { }
    public static void FB_SendEvent(string? eventName, string? parameterName, double parameterValue) { }
    public static void FB_SendEvent(string? eventName, string? parameterName, long parameterValue) { }
    public static void FB_SendEvent(string? eventName, string? parameterName, int parameterValue) { }
    public static void FB_SetUserId(string? id) { }
    public static void FB_SetUserProperty(string? name, string? property) { }
    public static void FB_SendEventFromId(int dataCollectCfgId, bool withTenjin) { }
    public static void AF_SendEvent(string? eventName, string? fieldName, string? value) { }
    /// <summary>
    /// Takes several name and value pairs in one event, where the form above takes a single pair. A
    /// null array is allowed by the signature.
    /// </summary>
    public static void AF_SendEvent(string? eventName, (string, string)[]? values) { }

    public static void GravityEngine_InitSDK(string? clientId) { }
    /// <summary>
    /// The answer is fixed and does not change after GravityEngine_InitSDK or GravityEngine_Login,
    /// so code that waits for another status here would wait for ever.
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
    /// The TV_Report_ methods that describe a role take its id as a long and the server id as an
    /// int, while the TV_SetRoleData_ methods take both as texts. The parameter is spelled roldId,
    /// which matters to callers that name their arguments.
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
    /// <summary>
    /// Creation has no level parameter; the level-up and enter-server forms take one just before
    /// power. As these are all texts, the compiler does not notice swapped arguments.
    /// </summary>
    public static void TV_SetRoleData_Create(string? roldId, string? roleName, string? serverId, string? serverName, string? createTime, string? power) { }
    public static void TV_SetRoleData_LevelUp(string? roldId, string? roleName, string? serverId, string? serverName, string? createTime, string? level, string? power) { }
    public static void TV_SetRoleData_EnterServer(string? roldId, string? roleName, string? serverId, string? serverName, string? createTime, string? level, string? power) { }

    /// <summary>
    /// Looks up sdk, then tovar, then the name. A missing step makes the chain null, the pattern
    /// fails and the result is "". A value that is not a text gives "" as well: a number 123 is not
    /// turned into "123".
    /// </summary>
    static string ReadTovar(string name) => ApplicationStreamingAssetsLoader.Config.builtin["sdk"]?["tovar"]?[name] is { IsString: true } value ? value.Text! : "";

    /// <summary>The player's role, as the Ulvo channel wants it. Values that the game does not know get those of a new player.</summary>
    public sealed class UlvoEventReporter : Singleton<UlvoEventReporter>
    {
        /// <summary>
        /// The numbers are written out, and 4 is not used, so a new member does not shift the
        /// others. Within this class the name Action means this enum and not the delegate
        /// System.Action.
        /// </summary>
        public enum Action { None = 0, CreatePlayer = 1, FirstTimeEnterStage = 2, PlayerUpgrade = 3, SelectServerScene = 5, ClickLogin = 6, PlayerRename = 7 }

        /// <summary>
        /// These are the values before any setter has run. They are not always what a null leads
        /// to: gameType starts as "Unknown", but setting it to null stores the text in its setter.
        /// </summary>
        string _gameType = "Unknown", _serverName = "1", _oldServerName = "1", _roleId = "1", _roleName = "1";
        /// <summary>
        /// The two times start at 0, while setting them to null stores the current time. Likewise
        /// coinNumber starts at 0, and the rest start at 1, which is also what null gives them.
        /// </summary>
        int _serverId = 1, _oldServerId = 1, _level = 1, _viplevel = 1, _coinNumber, _createTime, _lastUpgradeTime;
        long _power = 1;

        /// <summary>
        /// The types of these properties are nullable only for the setters' sake. A getter reads a
        /// field that cannot be null, so after level = null it returns 1.
        /// </summary>
        public static string? gameType { get => Own._gameType; set => Own._gameType = value ?? "枪战"; }
        public static int? serverId { get => Own._serverId; set => Own._serverId = value ?? 1; }
        public static int? oldServerId { get => Own._oldServerId; set => Own._oldServerId = value ?? 1; }
        public static string? serverName { get => Own._serverName; set => Own._serverName = value ?? "1"; }
        public static string? oldServerName { get => Own._oldServerName; set => Own._oldServerName = value ?? "1"; }
        public static string? roleId { get => Own._roleId; set => Own._roleId = value ?? "1"; }
        public static string? roleName { get => Own._roleName; set => Own._roleName = value ?? "1"; }
        public static int? level { get => Own._level; set => Own._level = value ?? 1; }
        public static int? viplevel { get => Own._viplevel; set => Own._viplevel = value ?? 1; }
        public static long? power { get => Own._power; set => Own._power = value ?? 1; }
        public static int? coinNumber { get => Own._coinNumber; set => Own._coinNumber = value ?? 0; }
        public static int? createTime { get => Own._createTime; set => Own._createTime = value ?? Now; }
        public static int? lastUpgradeTime { get => Own._lastUpgradeTime; set => Own._lastUpgradeTime = value ?? Now; }

        /// <summary>
        /// The exclamation mark only quiets the compiler. The shared instance has to exist before a
        /// property is touched, or the access throws.
        /// </summary>
        static UlvoEventReporter Own => sharedInstance!;
        /// <summary>
        /// Whole seconds since the Unix epoch, counted in UTC, so the time zone of the device does
        /// not change them.
        /// </summary>
        static int Now => (int)DateTimeOffset.UtcNow.ToUnixTimeSeconds();

        /// <summary>
        /// Reads neither the action nor the stored role, so setting the properties first has no
        /// effect beyond their own later reads.
        /// </summary>
        public static void Send(Action action) { }
    }
}
