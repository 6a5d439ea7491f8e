using Engine;
using Morvek.Base;
using AssetLocation = Morvek.Base.StreamingAssetsLoader.AssetLocation;

namespace Launcher;

/// <summary>
/// Keeps the last list that came from a server, for when none can be had: it knows the servers that have opened since the game was installed. It tells of
/// persons, so it lies where others cannot read it.
/// </summary>
static class LastServerList
{
    const string Key = "SERVERLIST_LAST";

    /// <summary>Another version, region or set of servers has other lists.</summary>
    static string Origin => ServerListAddress.GetDefaultUrl();

    internal static void Keep(string text)
    {
        string entry = $"{Origin}\n{text}";
        if (SecureStore.GetString(Key) == entry) return;
        SecureStore.SetString(Key, entry);
        SecureStore.Save();
    }

    internal static bool TryRead(ServerListDataHelper.Data list)
    {
        string entry = SecureStore.GetString(Key), origin = Origin;
        if (!entry.StartsWith(origin + "\n", System.StringComparison.Ordinal)) return false;
        return ServerListReader.LoadFromText(list, entry[(origin.Length + 1)..], 0, new AssetLocation(AssetLocation.Type.Web, origin));
    }
}
