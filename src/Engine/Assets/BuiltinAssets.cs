using System;
using System.Collections.Generic;
using System.IO;
using System.Text;

namespace Engine;

/// <summary>The bundle that comes with the program. Its assets have short paths: without extension, from the folder "Resources" on.</summary>
static class BuiltinAssets
{
    const string Root = "Resources/", GameRoot = "Assets/";

    /// <summary>Names below the data folder.</summary>
    internal const string FileName = "engine/builtin.bundle", BuildGuidFileName = "engine/build-guid";

    static readonly Dictionary<string, BundleAsset> s_byPath = new(StringComparer.OrdinalIgnoreCase);

    /// <summary>Several may be mounted; where they share a path the later one counts.</summary>
    internal static void Mount(BundleContents contents)
    {
        AssetCatalog.Add(contents);
        SceneCatalog.Add(contents);
        foreach (var asset in contents.Assets)
            if (ShortPath(asset.Entry.Path) is { } path) s_byPath[path] = asset;
    }

    internal static BundleAsset? Find(string? path) => path != null ? s_byPath.GetValueOrDefault(path) : null;

    /// <summary>Null for an asset outside of the root, which others refer to, and for what the game keeps in bundles of its own.</summary>
    internal static string? ShortPath(string path)
    {
        if (path.StartsWith(GameRoot, StringComparison.OrdinalIgnoreCase)) return null;
        int root = $"/{path}".IndexOf($"/{Root}", StringComparison.Ordinal);
        if (root < 0) return null;
        int start = root + Root.Length, end = path.LastIndexOf('.');
        return end > path.LastIndexOf('/') ? path[start..end] : path[start..];
    }

    /// <summary>Opens the bundle that lies in the installed package, or in the data folder of hosts without one.</summary>
    internal static void MountPackage()
    {
        string package = Application.dataPath;
        if (!File.Exists(package) && !Directory.Exists(package)) return;
        try
        {
            Mount(package);
        }
        catch (Exception failure)
        {
            Debug.LogError($"The program goes without the assets in '{package}': {failure.Message}");
        }
    }

    static void Mount(string package)
    {
        if (Open(package, FileName) is { } assets) Mount(new BundleContents(BundleFile.Open(assets), "the package", isInstalled: true));
        if (Open(package, BuildGuidFileName) is not { } guid) return;
        using (guid)
        {
            var digits = new byte[32];
            guid.Read(0, digits);
            Application.Profile = Application.Profile with { BuildGuid = Encoding.ASCII.GetString(digits) };
        }
    }

    static BundleFileData? Open(string package, string name)
    {
        if (Directory.Exists(package)) return File.Exists($"{package}/{name}") ? new BundleFileData($"{package}/{name}", 0) : null;
        using var zip = ZipPackage.Open(package);
        return zip.Find("assets/" + name) is { IsStored: true } entry ? new BundleFileData(package, entry.FindData()) : null;
    }
}
