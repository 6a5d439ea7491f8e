/*
 * Holds the one player record, whose uid is filled in by the server's login message, and offers it
 * to other code through the hooks that ExportAPIs sets on INetPlayer.
 */
using Network.Messages.PlumeGame.Bridge;
using PlumeGame;

namespace Network.Messages.PlumeGame;

/// <summary>The player as the game server knows them.</summary>
public sealed class NetPlayer : INetPlayer
{
    static readonly NetPlayer s_instance = new();
    static NetMessageReg? s_handlers;

    readonly PlayerDataBase _data = new();

    public static void ExportAPIs()
    {
        // With a uid of 0 the player does not count as valid, though the instance can be had.
        INetPlayer.Static.API_get_valid = static () => s_instance._data.uid != 0;
        INetPlayer.Static.API_get_sharedInstance = static () => s_instance;
        // A repeated call keeps the first registration.
        s_handlers ??= new NetMessageReg(NetMessageReg.BindProxy<G2U_LoginSuccess>(static message => s_instance._data.uid = message.m_userId));
    }

    public PlayerDataBase GetPlayerData() => _data;
}
