using System;
using System.Collections.Generic;
using Morvek.Base;

namespace Morvek.SDK;

/// <summary>The way of the game's code to the services that a channel's build may carry: videos for a reward, analytics, reports of the player's role.</summary>
public partial class SDK_APIBridgeBase
{
    /// <summary>What the network of the videos tells, on the main thread.</summary>
    public static BetterEvent<RewardVideoEvent> onRewardVideoEvent;

    public static Action<string>? API_SendEvent;
    public static Func<IThinkingDataSDK?>? API_get_ThinkingData;

    static SDK_APIBridgeBase() => Utils.PCall(ExportAPIs);

    public static void ExportAPIs() => Bind("Morvek.SDK.SDK_APIBridge");

    public static void SendEvent(string eventName) => API_SendEvent?.Invoke(eventName);

    static void Bind(string implementation) => Utils.RflxStaticCall(Utils.FindTypeInAssembly(implementation, EngineUtils.Assembly_Host), nameof(ExportAPIs));

    public class RewardVideoEvent
    {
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
        public bool? success;
        /// <summary>Those who still have to take note.</summary>
        public int sink;

        public void Sink() => sink++;

        public bool DoSink()
        {
            if (sink < 1) return false;
            sink--;
            return true;
        }
    }

    /// <summary>The player's role, as channels want to be told of it.</summary>
    public class SDKRoleInfo
    {
        public string? serverName, serverID, gameRoleName, gameRoleID, gameRoleBalance, vipLevel, gameRoleLevel, partyName, roleCreateTime, profession, gameRoleGender, gameRolePower;
        public string? partyId, professionId, partyRoleId, partyRoleName, friendlist;
    }

    /// <summary>Names of the usual events; each service has its own.</summary>
    public class BaseEventNames
    {
        public static string? TUTORIAL_COMPLETION, COMPLETE_REGISTRATION, LOGIN, AD_VIEW, PURCHASE;
    }

    /// <summary>The channel that this build signs in through: its own exit dialog, and reports of the player's role.</summary>
    public class IQuickSDK
    {
        public static Func<bool>? API_QuickSDK_HasExitDialog;
        public static Action? API_QuickSDK_Exit;
        public static Action<SDKRoleInfo?>? API_QuickSDK_CreateRole, API_QuickSDK_EnterGame, API_QuickSDK_UpdateRole;

        static IQuickSDK() => Utils.PCall(ExportAPIs);

        public static void ExportAPIs() => Bind("Morvek.SDK.SDK_APIBridge+QuickSDK");

        public static bool HasExitDialog() => API_QuickSDK_HasExitDialog?.Invoke() ?? false;
        public static void Exit() => API_QuickSDK_Exit?.Invoke();
        public static void CreateRole(SDKRoleInfo? role) => API_QuickSDK_CreateRole?.Invoke(role);
        public static void EnterGame(SDKRoleInfo? role) => API_QuickSDK_EnterGame?.Invoke(role);
        public static void UpdateRole(SDKRoleInfo? role) => API_QuickSDK_UpdateRole?.Invoke(role);
    }
}
