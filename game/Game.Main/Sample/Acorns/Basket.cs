using System;
using Morvek.Base;
using NetProto;
using Network;
using Network.Messages.PlumeGame.Bridge;

namespace PlumeGame;

/// <summary>
/// How many acorns the player has found. The game server keeps them from visit to visit, and says so for each; until then they are kept on the device too,
/// since a line can be dead for long before anybody notices.
/// </summary>
static class Basket
{
    /// <summary>From this number of acorns on the hero carries a lantern.</summary>
    internal const int ForLantern = 5;
    const string Untold = "UntoldAcorns";

    static NetMessageReg? s_fromServer;
    static string s_player = "";
    /// <summary>True from the login of another player until the server has sent that player's count.</summary>
    static bool s_isOfAnother;
    /// <summary>What was sent on the last line may be lost; the server's first count on a new one shows it.</summary>
    static bool s_isNewLine;

    static string KeyOfUntold => GameSetting.KeyOf(Untold, isGlobal: false);

    internal static int Count { get; private set; }

    internal static event Action? Changed;

    /// <summary>Has to be called before the first login, since the server sends the count after it.</summary>
    internal static void ListenToServer() => s_fromServer ??= new NetMessageReg(
        NetMessageReg.BindProxy<G2U_LoginSuccess>(static _ =>
            (s_isNewLine, s_isOfAnother, s_player) = (true, GameSetting.PlayerKey != s_player, GameSetting.PlayerKey)),
        NetMessageReg.BindProxy<G2U_ReconectResult>(static _ => s_isNewLine = true),
        FormMessage.On("G2U_Acorns", static message => Hear(message.Get<int>("m_count"))));

    internal static void Add()
    {
        Set(Count + 1);
        LocalPrefs.SetInt(KeyOfUntold, Count);
        LocalPrefs.Save();
        Send();
    }

    /// <summary>What was found while the line was broken counts too: the server learns of it now.</summary>
    static void Hear(int count)
    {
        int untold = GameSetting.Get(Untold), found = s_isOfAnother ? untold : Count;
        s_isOfAnother = false;
        Set(Math.Max(found, count));
        // That it goes from the disk too has time until something else is saved.
        if (untold <= count) LocalPrefs.DeleteKey(KeyOfUntold);
        if (s_isNewLine && found > count) Send();
        s_isNewLine = false;
    }

    static void Send()
    {
        if (!Networker.valid || !Networker.sharedInstance!.isConnected) return;
        FormMessage message = FormMessage.Create("U2G_Acorns");
        message.Fields.Set("m_count", Count);
        Networker.sharedInstance.SendMessage(message);
    }

    static void Set(int count)
    {
        Count = count;
        Changed?.Invoke();
    }
}
