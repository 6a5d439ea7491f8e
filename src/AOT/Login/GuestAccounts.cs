using System.Collections.Generic;
using System.Linq;
using Engine;

namespace PlumeGame.Login;

/// <summary>Where a guest plays.</summary>
/// <param name="Id">Below 1 when the list of servers gave none.</param>
/// <param name="Name">Empty where the server was not listed.</param>
/// <param name="Address">Empty for an account of an earlier build, which did not store where it belongs.</param>
public readonly record struct GuestServer(int Id, string Name, string Address)
{
    internal bool Is(GuestServer other) => Address == other.Address && (Id == other.Id || Id < 1 || other.Id < 1);

    /// <summary>A server can move, or get another number. The smaller the better, null for another server.</summary>
    internal int? DistanceTo(GuestServer other) =>
        Is(other) ? 0
        : Id >= 1 && Id == other.Id ? 1
        : Address == other.Address ? 2
        : Name.Length > 0 && Name == other.Name ? 3
        : Address.Length == 0 ? 4 : null;
}

/// <summary>
/// The guests' accounts on this device: each game server has its own. Nothing but the account proves who a guest was, so none is ever dropped for another:
/// one that its server refuses is laid aside.
/// </summary>
public static class GuestAccounts
{
    const string Key = "LOGIN_SERVER_GUEST_ACCOUNTS";

    sealed record Entry(GuestServer Server, string Account, bool IsAside);

    /// <summary>The account with which the guest plays there; empty for a new guest.</summary>
    public static string Find(GuestServer server)
    {
        List<Entry> entries = Read();
        HashSet<string> refused = [.. entries.Where(entry => entry.IsAside && entry.Server.Is(server)).Select(static entry => entry.Account)];
        return entries.Where(entry => !entry.IsAside && entry.Server.DistanceTo(server) != null && !refused.Contains(entry.Account))
            .MinBy(entry => entry.Server.DistanceTo(server))?.Account ?? "";
    }

    /// <summary>What the server has given to a guest, or has taken from one.</summary>
    public static void Save(GuestServer server, string account)
    {
        List<Entry> entries = Read();
        var present = new Entry(server, account, false);
        if (entries.Contains(present)) return;
        entries.RemoveAll(entry => entry.Account == account && entry.Server.Is(server));
        for (int i = 0; i < entries.Count; i++)
        {
            if (entries[i].Server.Is(server)) entries[i] = entries[i] with { IsAside = true };
        }
        entries.Add(present);
        Write(entries);
    }

    /// <summary>
    /// The next login there takes the account before it, as a server that has lost its players may have got them back since; without one a new game begins. A
    /// server that refuses new guests too knows nobody at the moment: then its last account gets another chance.
    /// </summary>
    /// <param name="account">Empty for a new guest.</param>
    public static void Refuse(GuestServer server, string account)
    {
        List<Entry> entries = Read();
        int place = account.Length == 0 ? entries.Count : entries.FindIndex(entry => entry.Account == account && entry.Server.Is(server));
        // One from elsewhere is older than all that this server has given.
        if (place < 0) entries.Insert(place = 0, new(server, account, true));
        else if (place < entries.Count) entries[place] = entries[place] with { IsAside = true };
        int before = entries.GetRange(0, place).FindLastIndex(entry => entry.IsAside && entry.Server.Is(server));
        if (before >= 0) entries[before] = entries[before] with { IsAside = false };
        Write(entries);
    }

    internal static void Forget(string account)
    {
        List<Entry> entries = Read();
        if (entries.RemoveAll(entry => entry.Account == account) > 0) Write(entries);
    }

    static List<Entry> Read()
    {
        List<Entry> entries = [];
        // All accounts lie in one value, and a game that runs beside this one may have got one, too.
        SecureStore.Refresh();
        if (JsonNode.Parse(LoginSecrets.Get(Key)) is { IsArray: true } stored)
        {
            foreach (JsonNode entry in stored.Children)
            {
                var server = new GuestServer(entry.Get("server", 0), entry.Get("name", ""), entry.Get("address", ""));
                entries.Add(new(server, entry.Get("account", ""), entry.Get("aside", false)));
            }
        }
        // Earlier builds had but one, which they sent to every server.
        string last = LoginFlowBase.GetLoginAccountFromPrefs(guest: true);
        if (last.Length > 0 && !entries.Exists(entry => entry.Account == last)) entries.Add(new(new(0, "", ""), last, false));
        return entries;
    }

    static void Write(List<Entry> entries)
    {
        JsonNode stored = JsonNode.NewArray();
        foreach (Entry entry in entries)
        {
            JsonNode node = JsonNode.NewObject();
            node.Add("server", entry.Server.Id);
            node.Add("name", entry.Server.Name);
            node.Add("address", entry.Server.Address);
            node.Add("account", entry.Account);
            node.Add("aside", entry.IsAside);
            stored.Add(node);
        }
        LoginSecrets.Set(Key, stored.ToString());
    }
}
