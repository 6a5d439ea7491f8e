/*
 * Leads one connection from its key through login to play. Run sends the key, then reads one
 * message after another and hands each to Answer, which picks the handler by message name and by
 * whether a player is known. The ways in, LogIn, LogInFast and ComeBack, set _player and register
 * the session with GameServer, which ends the hold of an older connection on that player. Changes
 * to a player go through Players.Change, which makes them under its lock and saves them.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Security.Cryptography;
using System.Threading;
using System.Threading.Tasks;
using NetProto;

namespace DevServer;

/// <summary>One connection of a game, from its key on.</summary>
sealed class Session(GameServer server, Frames frames)
{
    /// <summary>Kinds of accounts, as games number them.</summary>
    const int GuestAndroid = 2, GuestIos = 5, Quick = 14;
    const int WrongToken = -3, UnknownSign = -8;
    const int LongestWish = 60;

    /// <summary>
    /// Null until Enter or ComeBack has accepted the game.
    /// </summary>
    Player? _player;

    /// <summary>Answers the game's messages until the connection breaks or a message is invalid; both end it with an exception.</summary>
    internal async Task Run(CancellationToken end)
    {
        // This has to go first, because the game masks its frames with this key. The cast keeps
        // the bits: 200 becomes -56.
        Send(new Message("G2U_ClientMsgKey") { ["m_key"] = frames.Key.Select(static value => (sbyte)value).ToArray() });
        while (true)
        {
            var (id, body) = await frames.Read(end);
            if (!MessageForms.ById.TryGetValue(id, out MessageForm? form)) throw new InvalidDataException($"there is no message {id}");
            // Answer runs to its end before the next frame is read, so messages of one game are
            // handled in the order of their arrival.
            Answer(Message.Read(form, body));
        }
    }

    /// <summary>
    /// Only queues the message, so GameServer can also call it on behalf of other connections
    /// without waiting for this game.
    /// </summary>
    internal void Send(Message message) => frames.Send(message);

    void Answer(Message message)
    {
        // The cases with a player pattern match only after a login. Before it, such a message is
        // dropped without an answer, as is one whose name has no case.
        switch (message.Form.Name, _player)
        {
            case ("U2G_RequestLogin", _): LogIn(message.Inner("m_info"), message.Text("m_parm1"), ""); break;
            case ("U2G_RequestLoginAndBind", _): LogIn(message.Inner("m_info"), message.Text("m_parm1"), message.Text("m_bindToken")); break;
            case ("U2G_LoginFast", _): LogInFast(message.Inner("m_info"), message.Text("m_sign")); break;
            case ("U2G_UserIsExist", _): Send(new Message("G2U_UserIsExistResult") { ["m_result"] = Knows(AccountOf(message)) ? 1 : 0 }); break;
            case ("U2G_Reconect", _): ComeBack(message.Number("m_userId"), message.Text("m_sign")); break;
            case ("U2G_GuideStep", { } player):
                server.Players.Change(() => player.Guide[(sbyte)message.Number("m_group")] = (sbyte)message.Number("m_process"));
                break;
            case ("U2G_Acorns", { } player):
                server.Players.Change(() => player.Acorns = (int)message.Number("m_count"));
                // The game keeps its count on the device until it hears that it is safe here.
                SendAcorns(player);
                break;
            case ("U2G_Wish", { } player): HangUp(player, (byte)message.Number("m_lantern"), message.Text("m_text")); break;
        }
    }

    bool Knows(string account) => server.Players.Find(player => player.Account == account) != null;

    static string AccountOf(Message info) => $"{info.Number("m_accountType")}:{info.Text("m_uid")}";

    /// <summary>
    /// Settles first whether the account may be used, then whether a guest's progress moves to it,
    /// and only then lets the player in. A refusal leaves the connection open for another try.
    /// </summary>
    void LogIn(Message info, string token, string guestToBind)
    {
        string account = AccountOf(info), uid = info.Text("m_uid");
        switch (info.Number("m_accountType"))
        {
            case GuestAndroid or GuestIos:
                // A guest has no token: the random user id, which nobody else can know, is the proof.
                if (uid == "") account += uid = "g-" + Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(16));
                else if (!Knows(account)) goto default;
                Send(new Message("G2U_VisitorUid") { ["m_uid"] = uid });
                break;
            case Quick when server.Accounts.Holds(uid, token): break;
            case 0 when uid != "": break;   // developers' own devices, which name any player
            default:
                Send(new Message("G2U_LoginFailed") { ["m_failed"] = WrongToken, ["m_time"] = 0, ["m_reason"] = "the token is not of this account" });
                return;
        }
        // A guest is bound only to an account that has no player yet; otherwise both players stay
        // as they are.
        Player? guest = guestToBind == "" || Knows(account) ? null
            : server.Players.Find(player => player.Account == $"{GuestAndroid}:{guestToBind}" || player.Account == $"{GuestIos}:{guestToBind}");
        // The rename must come before FindOrAdd, which then finds the guest under the new account
        // and keeps id, acorns and guide. In the other order it would add an empty player.
        if (guest != null) server.Players.Change(() => guest.Account = account);
        var (found, isNew) = server.Players.FindOrAdd(account);
        Enter(found, isNew);
    }

    void LogInFast(Message info, string sign)
    {
        // A player who has never been let in has an empty sign, so an empty one must not count as
        // a match.
        if (server.Players.Find(player => player.Sign == sign && player.Account == AccountOf(info)) is { } known && sign != "") Enter(known, false);
        else Send(new Message("G2U_LoginFailed") { ["m_failed"] = UnknownSign, ["m_time"] = 0, ["m_reason"] = "the sign is out of date" });
    }

    /// <summary>
    /// Unlike Enter, this keeps the sign, so the game can use it again after the next break. It
    /// also sends neither the login data nor the guide.
    /// </summary>
    void ComeBack(long id, string sign)
    {
        Player? known = sign == "" ? null : server.Players.Find(player => player.Id == id && player.Sign == sign);
        Send(new Message("G2U_ReconectResult") { ["m_result"] = known == null ? UnknownSign : 0 });
        if (known == null) return;
        server.Take(_player = known, this);
        SendWorld(known);
    }

    void Enter(Player player, bool isNew)
    {
        server.Take(_player = player, this);
        // Replaces the sign, so the one from the previous login stops working. This change also
        // writes a player whom FindOrAdd has just added, as that method does not save.
        server.Players.Change(() => player.Sign = Convert.ToHexStringLower(RandomNumberGenerator.GetBytes(16)));
        Send(new Message("G2U_ReconectSign") { ["m_sign"] = player.Sign });
        Send(new Message("G2U_LoginSuccess")
        {
            ["m_userId"] = player.Id,
            ["m_timeZone"] = (int)DateTimeOffset.Now.Offset.TotalSeconds,
            ["m_utcTime"] = Now(),
            ["m_newAccount"] = isNew,
        });
        var guide = new List<Message>();
        MessageForm step = MessageForms.ByName["G2U_GuideInfoList"].Nested[0];
        foreach (var (group, process) in player.Guide) guide.Add(new Message(step) { ["m_group"] = group, ["m_process"] = process });
        Send(new Message("G2U_GuideInfoList") { ["m_list"] = guide });
        SendWorld(player);
    }

    void SendWorld(Player player)
    {
        SendAcorns(player);
        Send(server.TellWishes());
    }

    void SendAcorns(Player player) => Send(new Message("G2U_Acorns") { ["m_count"] = player.Acorns });

    void HangUp(Player player, byte lantern, string text)
    {
        // Lengths from 1 to 60 pass; other texts are dropped, and the player is not told.
        if (text.Length is 0 or > LongestWish || TextCheck.Refuses(text)) return;
        // The account "14:u-3f2a" is cut after its colon to "u-3f2a", the form that NameOf
        // expects. A guest's id has no name there, so the wish hangs with an empty one.
        server.Players.Add(new Wish(lantern, text, server.Accounts.NameOf(player.Account[(player.Account.IndexOf(':') + 1)..]), Now()));
        // The whole list goes out, not just the new wish, so a replaced one disappears from the
        // other games too.
        server.SendToAll(server.TellWishes());
    }

    static int Now() => (int)DateTimeOffset.UtcNow.ToUnixTimeSeconds();
}
