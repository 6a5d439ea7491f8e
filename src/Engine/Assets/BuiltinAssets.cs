using System;
using System.Collections.Generic;

namespace Engine;

/// <summary>The bundle that comes with the program. Its assets have short paths: without extension, from the folder "Resources" on.</summary>
static partial class BuiltinAssets
{
    const string Root = "Resources/", GameRoot = "Assets/";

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
        int root = path.StartsWith(Root, StringComparison.Ordinal) ? 0 : path.IndexOf("/" + Root, StringComparison.Ordinal) + 1;
        if (root == 0 && !path.StartsWith(Root, StringComparison.Ordinal)) return null;
        int start = root + Root.Length, end = path.LastIndexOf('.');
        return end > path.LastIndexOf('/') ? path[start..end] : path[start..];
    }
}
