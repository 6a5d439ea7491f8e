using System;
using System.Collections.Generic;
using Morvek.Base;
using NetProto;
using Network;

namespace PlumeGame;

/// <param name="From">The name of the player; empty for a guest.</param>
readonly record struct Wish(string Text, string From);

/// <summary>What players have written on the lanterns, as the game server tells it: at the login, and after each new wish.</summary>
static class Wishes
{
    static readonly Dictionary<int, Wish> s_wishes = [];
    static NetMessageReg? s_fromServer;

    /// <summary>Gets the number of the lantern on which somebody has written.</summary>
    internal static event Action<int>? Written;

    /// <summary>Has to be called before the first login, since the server sends all wishes after it.</summary>
    internal static void ListenToServer() => s_fromServer ??= new NetMessageReg(
        FormMessage.On("G2U_Wishes", static message => Hear(message.Get<Dataset>("m_list"))));

    internal static Wish? Find(int lantern) => s_wishes.TryGetValue(lantern, out Wish wish) ? wish : null;

    /// <summary>The list is whole: a wish that is missing there has been taken down.</summary>
    static void Hear(Dataset? list)
    {
        var before = new Dictionary<int, Wish>(s_wishes);
        s_wishes.Clear();
        for (int i = 0; i < list?.GetArrayCount(); i++)
        {
            Dataset wish = list.Get<Dataset>(i)!;
            s_wishes[wish.Get<byte>("m_lantern")] = new Wish(wish.Get<string>("m_text") ?? "", wish.Get<string>("m_from") ?? "");
        }
        foreach ((int lantern, Wish wish) in s_wishes)
        {
            if (!before.TryGetValue(lantern, out Wish old) || old != wish) Written?.Invoke(lantern);
        }
    }
}
