/*
 * Connects the game's role and exit calls to the sign-in channel, and turns the game's role record
 * into the one the channel takes. ExportAPIs stores the QuickSDK_ methods in the API_QuickSDK_
 * hooks, so it has to run before anybody calls through those hooks. The methods of the bridge that
 * send a role pass it through ToQuickSDK first.
 */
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
        internal static GameRoleInfo ToQuickSDK(SDKRoleInfo? role)
        {
            // A null role is treated like a blank one, so the result is never null. A role with
            // only serverName "S1" set keeps "S1", and its null fields become "".
            role ??= new SDKRoleInfo();
            return new GameRoleInfo
            {
                serverName = role.serverName ?? "", serverID = role.serverID ?? "",
                gameRoleName = role.gameRoleName ?? "", gameRoleID = role.gameRoleID ?? "", gameRoleLevel = role.gameRoleLevel ?? "",
                gameRoleGender = role.gameRoleGender ?? "", gameRolePower = role.gameRolePower ?? "", gameRoleBalance = role.gameRoleBalance ?? "",
                vipLevel = role.vipLevel ?? "", roleCreateTime = role.roleCreateTime ?? "", friendlist = role.friendlist ?? "",
                profession = role.profession ?? "", professionId = role.professionId ?? "",
                partyName = role.partyName ?? "", partyId = role.partyId ?? "", partyRoleId = role.partyRoleId ?? "", partyRoleName = role.partyRoleName ?? "",
            };
        }
    }
}
