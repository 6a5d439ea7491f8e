using System;
using System.Collections.Generic;
using System.Globalization;
using System.IO;
using System.Linq;
using System.Security.Cryptography;
using System.Text;
using Engine;

namespace Content;

/// <summary>
/// All that the package holds in bundles: each folder below "Assets/" is one, and each scene there; so is each "Bundles/ID/", which the launcher loads
/// at every start. In the game the path of a file in the latter is what follows the id, below "Assets/Resources/".
/// </summary>
sealed class BundleSet
{
    const string DefaultFolder = "Bundles/", GameFolder = "Assets/",
        RawFolder = "Assets/RawAssets/", ResourcesFolder = "Assets/Resources/", SceneExtension = ".engine";
    const int MostDigits = 16;

    readonly SourceTree _tree;
    readonly SortedDictionary<string, ContentBundle> _byPath = new(StringComparer.Ordinal);
    readonly Dictionary<string, ContentBundle> _byAsset = [];

    internal BundleSet(SourceTree tree, IReadOnlyCollection<PackedAsset> assets)
    {
        _tree = tree;
        HashSet<string> used = [.. assets.SelectMany(static asset => asset.Entry.References)];
        foreach (var asset in assets)
        {
            // Raw pictures are material for atlases: one goes into a bundle only when an asset refers to it.
            if (IsIn(asset.Entry.Path) && (!asset.Entry.Path.StartsWith(RawFolder, StringComparison.Ordinal) || used.Contains(asset.Entry.Id))) Add(asset);
        }
        CheckNumbers();
        CheckPaths();
        foreach (ContentBundle bundle in All) FindDependencies(bundle);
        foreach (ContentBundle bundle in All) bundle.Write();
    }

    internal IReadOnlyCollection<ContentBundle> All => _byPath.Values;

    /// <summary>Whether an asset goes into a bundle, and so is not built into the program.</summary>
    internal static bool IsIn(string path) => path.StartsWith(GameFolder, StringComparison.Ordinal) || path.StartsWith(DefaultFolder, StringComparison.Ordinal);

    void Add(PackedAsset asset)
    {
        string path = asset.Entry.Path;
        ContentBundle bundle;
        if (path.StartsWith(DefaultFolder, StringComparison.Ordinal))
        {
            string id = path[DefaultFolder.Length..].Split('/')[0];
            bundle = Require(DefaultFolder + id, id, isDefault: true);
            asset = asset with { Entry = asset.Entry with { Path = ResourcesFolder + path[(DefaultFolder.Length + id.Length + 1)..] } };
        }
        else
        {
            // Companions of a scene, such as its joined mesh, have paths below the scene's own: they share its bundle.
            int scene = path.IndexOf(SceneExtension, StringComparison.OrdinalIgnoreCase);
            string folder = scene > 0 ? path[..(scene + SceneExtension.Length)] : Path.GetDirectoryName(path)!;
            bundle = Require(folder, Convert.ToHexStringLower(SHA256.HashData(Encoding.UTF8.GetBytes(folder)).AsSpan(0, MostDigits / 2)), isDefault: false);
        }
        bundle.Assets.Add(asset);
        _byAsset[asset.Entry.Id] = bundle;
    }

    ContentBundle Require(string path, string id, bool isDefault) =>
        _byPath.TryGetValue(path, out ContentBundle? bundle) ? bundle : _byPath[path] = new ContentBundle(id, path, isDefault);

    /// <summary>The running game identifies bundles by number, so each id must be a hexadecimal number of its own.</summary>
    void CheckNumbers()
    {
        var numbers = new Dictionary<ulong, ContentBundle>();
        foreach (ContentBundle bundle in All)
        {
            if (bundle.Id.Length > MostDigits
                || !ulong.TryParse(bundle.Id, NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out ulong number) || number == 0)
                throw Fault(bundle.Assets[0], $"'{bundle.Path}' has no bundle's name: 1 to {MostDigits} hexadecimal digits, not all 0");
            if (!numbers.TryAdd(number, bundle)) throw Fault(bundle.Assets[0], $"'{bundle.Path}' and '{numbers[number].Path}' are the same number");
        }
    }

    ContentException Fault(PackedAsset asset, string message) => new(_tree.Find(asset.Entry.Id)?.File ?? asset.Entry.Path, 1, message);

    void CheckPaths()
    {
        var paths = new Dictionary<string, ContentBundle>(StringComparer.OrdinalIgnoreCase);
        foreach (ContentBundle bundle in All)
        {
            foreach (PackedAsset asset in bundle.Assets)
            {
                if (!paths.TryAdd(asset.Entry.Path, bundle))
                    throw Fault(asset, $"'{bundle.Path}' and '{paths[asset.Entry.Path].Path}' both give the game '{asset.Entry.Path}'");
            }
        }
    }

    /// <summary>Lists the bundles that one needs, in the order in which they have to be opened. Bundles may need each other.</summary>
    void FindDependencies(ContentBundle bundle)
    {
        HashSet<ContentBundle> seen = [bundle];
        Visit(bundle);

        void Visit(ContentBundle user)
        {
            foreach (var (asset, reference) in user.Assets.SelectMany(static asset => asset.Entry.References.Select(reference => (asset, reference))))
            {
                if (!_byAsset.TryGetValue(reference, out ContentBundle? needed) || !seen.Add(needed)) continue;
                if (bundle.IsDefault && !needed.IsDefault)
                    throw _tree.ReferenceFault(asset.Entry.Id, reference, $"'{bundle.Path}' is loaded before the game, and needs '{needed.Path}'");
                Visit(needed);
                bundle.Dependencies.Add(needed);
                needed.Users++;
            }
        }
    }
}
