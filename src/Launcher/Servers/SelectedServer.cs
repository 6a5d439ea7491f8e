using Morvek.Base;
using static Launcher.ServerListDataHelperAPI;

namespace Launcher;

/// <summary>The player's server in the preferences: by name, with its id beside it.</summary>
static class SelectedServer
{
    const string StandInKey = "SERVERLIST_STANDIN", StandInIdKey = "SERVERLIST_STANDIN_ID";

    /// <summary>The name of the server on which the player plays while their own cannot be used. It stays the same, as they have a game there, too.</summary>
    internal static string StandIn => LocalPrefs.GetString(StandInKey);

    /// <summary>The id with which the player's server of this name was listed, or the one that stands in for it; 0 when it is not known.</summary>
    internal static int IdOf(string name) =>
        name == LocalPrefs.GetString(CurrentServerKey) ? LocalPrefs.GetInt(CurrentServerIdKey) : name == StandIn ? LocalPrefs.GetInt(StandInIdKey) : 0;

    /// <summary>Whether it has the id of the player's server. False when that has none.</summary>
    internal static bool Is(IServerInfo server) => server.GetId() >= 1 && server.GetId() == LocalPrefs.GetInt(CurrentServerIdKey);

    internal static void StoreStandIn(IServerInfo server)
    {
        if (server.GetName() == StandIn && server.GetId() == LocalPrefs.GetInt(StandInIdKey)) return;
        LocalPrefs.SetString(StandInKey, server.GetName());
        LocalPrefs.SetInt(StandInIdKey, server.GetId());
        LocalPrefs.Save();
    }

    /// <param name="id">Below 1 it is not stored.</param>
    internal static void Store(string name, int id)
    {
        if (StoreName(name) | StoreId(id)) LocalPrefs.Save();
    }

    static bool StoreName(string name)
    {
        if (name.Length == 0) return Delete(CurrentServerKey, "name");
        if (name == LocalPrefs.GetString(CurrentServerKey)) return false;
        LocalPrefs.SetString(CurrentServerKey, name);
        ULogFile.Shared.instance.Log("[LocalPrefs] Save current server name: '{0}'", name);
        return true;
    }

    static bool StoreId(int id)
    {
        if (id < 1) return Delete(CurrentServerIdKey, "id");
        if (id == LocalPrefs.GetInt(CurrentServerIdKey)) return false;
        LocalPrefs.SetInt(CurrentServerIdKey, id);
        ULogFile.Shared.instance.Log("[LocalPrefs] Save current server id: {0}", id);
        return true;
    }

    static bool Delete(string key, string what)
    {
        if (!LocalPrefs.HasKey(key)) return false;
        LocalPrefs.DeleteKey(key);
        ULogFile.Shared.instance.Log("[LocalPrefs] Delete current server {0}", what);
        return true;
    }
}
