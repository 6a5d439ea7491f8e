/*
 * Plain data passed between the channel's package and its listener, with every field nullable.
 */
namespace quicksdk;

public class ErrorMsg
{
    public string? errMsg;
}

public sealed class UserInfo : ErrorMsg
{
    /// <summary>
    /// After a login with an empty name, QuickSDK remembers userName for the next one.
    /// </summary>
    public string? uid, userName, token;
}

/// <summary>The player's character, as the channel wants it reported.</summary>
public sealed class GameRoleInfo
{
    public string? serverName, serverID, gameRoleName, gameRoleID, gameRoleBalance, vipLevel, gameRoleLevel, partyName, roleCreateTime;
    public string? profession, gameRoleGender, gameRolePower, partyId, professionId, partyRoleId, partyRoleName, friendlist;
}
