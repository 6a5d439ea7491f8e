using Morvek.Base;
using Network;
using Network.Messages.PlumeGame.Bridge;
using NetProto;

namespace PlumeGame;

/// <summary>Prepares the connection to the game server, for logins and for what follows them.</summary>
static class GameLine
{
    /// <summary>Is never removed: each new connection brings a new key.</summary>
    static NetMessageReg? s_key;

    /// <summary>Has to be called before the first login, which would miss its key otherwise.</summary>
    internal static void SetUp()
    {
        Networker client = Networker.sharedInstance!;
        s_key ??= new NetMessageReg(NetMessageReg.BindProxy<G2U_ClientMsgKey>(static message => Networker.sharedInstance!.SetSignedKey(message.m_key)));
        client.defaultHandler = static message =>
        {
            ULogFile.Shared.instance.Log("Nobody here wants the message {0}.", (message as FormMessage)?.Name);
            return true;
        };
    }
}
