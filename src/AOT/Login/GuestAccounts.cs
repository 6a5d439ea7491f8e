using System.Collections.Generic;
using System.Linq;
using Engine;

namespace PlumeGame.Login;

/// <summary>
/// The guests' accounts on this device: each game server has its own. Nothing but the account proves who a guest was, so none is ever dropped for another:
/// one that its server refuses is laid aside.
/// </summary>
public static class GuestAccounts
{
    const string Key = "LOGIN_SERVER_GUEST_ACCOUNTS";

    /// <param name="ServerId">Below 1 when the list of servers gave none.</param>
    /// <param name="Address">Empty for an account of an earlier build, which did not store where it belongs.</param>
    sealed record Entry(int ServerId, string Address, string Account, bool IsAside)
    {
        internal bool IsAt(int serverId, string address) => Address == address && (ServerId == serverId || ServerId < 1 || serverId < 1);

        /// <summary>A server can move, or get another number. The smaller the better, null for the account of another server.</summary>
        internal int? DistanceTo(int serverId, string address) =>
            IsAt(serverId, address) ? 0 : serverId >= 1 && ServerId == serverId ? 1 : Address == address ? 2 : Address.Length == 0 ? 3 : null;
    }

    /// <summary>The account with which the guest plays there; empty for a new guest.</summary>
    public static string Find(int serverId, string address)
    {
        List<Entry> entries = Read();
        HashSet<string> refused = [.. entries.Where(entry => entry.IsAside && entry.IsAt(serverId, address)).Select(static entry => entry.Account)];
        return entries.Where(entry => !entry.IsAside && entry.DistanceTo(serverId, address) != null && !refused.Contains(entry.Account))
            .MinBy(entry => entry.DistanceTo(serverId, address))?.Account ?? "";
    }

    /// <summary>What the server has given to a guest, or has taken from one.</summary>
    public static void Save(int serverId, string address, string account)
    {
        List<Entry> entries = Read();
        var present = new Entry(serverId, address, account, false);
        if (entries.Contains(present)) return;
        entries.RemoveAll(entry => entry.Account == account && entry.IsAt(serverId, address));
        LayAside(entries, serverId, address);
        entries.Add(present);
        Write(entries);
    }

    /// <summary>
    /// The next guest there begins a new game. A server that refuses new guests too knows nobody at the moment: then the account which it has refused before
    /// gets another chance.
    /// </summary>
    /// <param name="account">Empty for a new guest.</param>
    public static void Refuse(int serverId, string address, string account)
    {
        List<Entry> entries = Read();
        if (account.Length > 0)
        {
            entries.RemoveAll(entry => entry.Account == account && entry.IsAt(serverId, address));
            entries.Add(new(serverId, address, account, true));
        }
        else if (entries.FindLastIndex(entry => entry.IsAside && entry.IsAt(serverId, address)) is >= 0 and var last)
        {
            entries[last] = entries[last] with { IsAside = false };
        }
        Write(entries);
    }

    internal static void Forget(string account)
    {
        List<Entry> entries = Read();
        if (entries.RemoveAll(entry => entry.Account == account) > 0) Write(entries);
    }

    static void LayAside(List<Entry> entries, int serverId, string address)
    {
        for (int i = 0; i < entries.Count; i++)
        {
            if (entries[i].IsAt(serverId, address)) entries[i] = entries[i] with { IsAside = true };
        }
    }

    static List<Entry> Read()
    {
        List<Entry> entries = [];
        if (JsonNode.Parse(LoginSecrets.Get(Key)) is { IsArray: true } stored)
        {
            foreach (JsonNode entry in stored.Children)
                entries.Add(new(entry.Get("server", 0), entry.Get("address", ""), entry.Get("account", ""), entry.Get("aside", false)));
        }
        // Earlier builds had but one, which they sent to every server.
        string last = LoginFlowBase.GetLoginAccountFromPrefs(guest: true);
        if (last.Length > 0 && !entries.Exists(entry => entry.Account == last)) entries.Add(new(0, "", last, false));
        return entries;
    }

    static void Write(List<Entry> entries)
    {
        JsonNode stored = JsonNode.NewArray();
        foreach (Entry entry in entries)
        {
            JsonNode node = JsonNode.NewObject();
            node.Add("server", entry.ServerId);
            node.Add("address", entry.Address);
            node.Add("account", entry.Account);
            node.Add("aside", entry.IsAside);
            stored.Add(node);
        }
        LoginSecrets.Set(Key, stored.ToString());
    }
}
