using Morvek.Base;
using Network;
using Network.Messages.PlumeGame.Bridge;
using NetProto;

namespace PlumeGame;

/// <summary>What holds for the line to the game server at all times, during a login and after it.</summary>
static class GameLine
{
    /// <summary>Stays: each new line brings a new key.</summary>
    static NetMessageReg? s_key;

    /// <summary>Before the first login, which would miss its key otherwise.</summary>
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
