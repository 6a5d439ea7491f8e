using Morvek.Base;
using Morvek.Modules.PatchSystem;
using AssetLocation = Morvek.Base.StreamingAssetsLoader.AssetLocation;

namespace Launcher;

public partial class ServerListDataHelper
{
    public static string GetCurrentAppVersion() => PatchSystem.GetAppVersion();

    /// <summary>Fills the record from the data files. <paramref name="force"/> and <paramref name="externalFilePath"/> have no effect.</summary>
    public static bool Load(Data data, bool force = false, bool print = false, string? externalFilePath = null)
    {
        using var scope = StreamingAssetsLoader.FallbackToBuiltinResources.Scope();
        // An updated copy that is of no use gives way to the installed file.
        return Load(data, false, print, out AssetLocation location) || (location.type == AssetLocation.Type.PersistentFile && Load(data, true, print, out _));
    }

    static bool Load(Data data, bool builtin, bool print, out AssetLocation location)
    {
        string text = StreamingAssetsLoader.LoadText(FileName, ref builtin, out location);
        if (print && text.Length > 0) ULogFile.Shared.instance.Log(ToPrintable(text));
        return LoadFromText(data, text, 0, location);
    }

    /// <summary>Makes the list of the data files the current one, unless it has no server.</summary>
    public void Load()
    {
        var list = new Data();
        if (Load(list)) data = list;
    }

    public static void SetDataFromJSON(string? json, AssetLocation? location = null) => _SetDataFromText(json, location);

    static void _SetDataFromText(string? text, AssetLocation? location = null)
    {
        var list = new Data();
        if (!LoadFromText(list, text, 0, location ?? AssetLocation.Empty))
        {
            ULogFile.Shared.instance.LogError("Fallback to local ServerList...");
            list = new Data();
            Load(list, print: UDebug.enabled);
            list.fallback = true;
        }
        string listVersion = list.appVersion ?? "", appVersion = GetCurrentAppVersion();
        if (listVersion != appVersion)
        {
            ULogFile.Shared.instance.LogError(
                "{0} version '{1}' does not match with the application's '{2}': '{3}'", FileName, listVersion, appVersion, list.location.pathOrUrl);
        }
        if (sharedInstance is { } holder) holder.data = list;
    }
}
