/*
 * Holds one player's role for the Ulvo channel in a single shared object, reached through static
 * properties. A setter given null stores a default, so the getters always return a value even
 * though their types are nullable. The shared instance must exist before a property is used. Send
 * takes an action and does nothing with it or with the stored role.
 */
using System;
using Morvek.Base;

namespace Morvek.SDK;

partial class SDK_APIBridge
{
    /// <summary>The player's role, as the Ulvo channel wants it. Values that the game does not know get those of a new player.</summary>
    public sealed class UlvoEventReporter : Singleton<UlvoEventReporter>
    {
        /// <summary>
        /// Callers may rely on the explicit numbers: SelectServerScene is 5, as 4 is skipped. Keep
        /// them when adding a member.
        /// </summary>
        public enum Action { None = 0, CreatePlayer = 1, FirstTimeEnterStage = 2, PlayerUpgrade = 3, SelectServerScene = 5, ClickLogin = 6, PlayerRename = 7 }

        string _gameType = "Unknown", _serverName = "1", _oldServerName = "1", _roleId = "1", _roleName = "1";
        /// <summary>
        /// Fields without an initializer start at 0, so createTime reads 0 until it is set.
        /// </summary>
        int _serverId = 1, _oldServerId = 1, _level = 1, _viplevel = 1, _coinNumber, _createTime, _lastUpgradeTime;
        long _power = 1;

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
        /// <summary>
        /// Null means now: the clock is read once, when the setter runs, and later reads return
        /// that same number.
        /// </summary>
        public static int? createTime { get => Own._createTime; set => Own._createTime = value ?? Now; }
        public static int? lastUpgradeTime { get => Own._lastUpgradeTime; set => Own._lastUpgradeTime = value ?? Now; }

        /// <summary>
        /// Every property goes through here, so they all work on the same object.
        /// </summary>
        static UlvoEventReporter Own => sharedInstance!;
        static int Now => (int)DateTimeOffset.UtcNow.ToUnixTimeSeconds();

        public static void Send(Action action) { }
    }
}
