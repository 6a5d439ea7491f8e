using System;
using NetProto;
using Network;
using Network.Messages.PlumeGame.Bridge;

namespace PlumeGame;

/// <summary>
/// How many acorns the player has found. The game server keeps them from visit to visit; what it could not be told is kept on the device until it can.
/// </summary>
static class Basket
{
    /// <summary>From this number of acorns on the hero carries a lantern.</summary>
    internal const int ForLantern = 5;

    const string Key_Untold = "UntoldAcorns";

    static NetMessageReg? s_fromServer;
    static long s_player;
    /// <summary>True from the login of another player until the server has sent that player's count.</summary>
    static bool s_isOfAnother;

    internal static int Count { get; private set; }

    internal static event Action? Changed;

    /// <summary>Has to be called before the first login, since the server sends the count after it.</summary>
    internal static void ListenToServer() => s_fromServer ??= new NetMessageReg(
        NetMessageReg.BindProxy<G2U_LoginSuccess>(static message => (s_isOfAnother, s_player) = (message.m_userId != s_player, message.m_userId)),
        FormMessage.On("G2U_Acorns", static message => Hear(message.Get<int>("m_count"))));

    internal static void Add()
    {
        Set(Count + 1);
        Send();
    }

    /// <summary>What was found while the line was broken counts too: the server learns of it now.</summary>
    static void Hear(int count)
    {
        int untold = IGameSettings.Get(Key_Untold, 0, isGlobal: false), found = s_isOfAnother ? untold : Count;
        s_isOfAnother = false;
        Set(Math.Max(found, count));
        if (untold > 0) Keep(0);
        if (found > count) Send();
    }

    static void Send()
    {
        if (!Networker.valid || !Networker.sharedInstance!.isConnected)
        {
            Keep(Count);
            return;
        }
        FormMessage message = FormMessage.Create("U2G_Acorns");
        message.Fields.Set("m_count", Count);
        Networker.sharedInstance.SendMessage(message);
    }

    static void Keep(int untold) => IGameSettings.Save(Key_Untold, untold, isGlobal: false);

    static void Set(int count)
    {
        Count = count;
        Changed?.Invoke();
    }
}
