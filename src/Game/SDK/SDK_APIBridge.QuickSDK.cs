using Morvek.Base;
using quicksdk;

namespace Morvek.SDK;

partial class SDK_APIBridge
{
    /// <summary>The channel that the player signs in through.</summary>
    public class QuickSDK : IQuickSDK
    {
        public static new void ExportAPIs()
        {
            API_QuickSDK_HasExitDialog = QuickSDK_HasExitDialog;
            API_QuickSDK_Exit = QuickSDK_Exit;
            API_QuickSDK_CreateRole = QuickSDK_CreateRole;
            API_QuickSDK_EnterGame = QuickSDK_EnterGame;
            API_QuickSDK_UpdateRole = QuickSDK_UpdateRole;
        }

        /// <summary>The channel's SDK fails on null, so missing texts become empty ones.</summary>
        internal static GameRoleInfo ToQuickSDK(SDKRoleInfo? role) => new()
        {
            serverName = role?.serverName ?? "", serverID = role?.serverID ?? "", gameRoleName = role?.gameRoleName ?? "", gameRoleID = role?.gameRoleID ?? "",
            gameRoleBalance =
                role?.gameRoleBalance ?? "", vipLevel = role?.vipLevel ?? "", gameRoleLevel = role?.gameRoleLevel ?? "", partyName = role?.partyName ?? "",
            roleCreateTime =
                role?.roleCreateTime ?? "", profession =
                    role?.profession ?? "", gameRoleGender = role?.gameRoleGender ?? "", gameRolePower = role?.gameRolePower ?? "",
            partyId =
                role?.partyId ?? "", professionId =
                    role?.professionId ?? "", partyRoleId =
                        role?.partyRoleId ?? "", partyRoleName = role?.partyRoleName ?? "", friendlist = role?.friendlist ?? "",
        };
    }
}
