using System;
using System.Collections.Generic;
using System.Globalization;
using System.Linq;
using System.Security.Cryptography;
using System.Text.Json;
using Engine;

namespace Content;

/// <summary>
/// The bundles that the launcher loads at every start, one for each folder "Bundles/ID". In the game a file's path is what follows the id,
/// below "Assets/Resources/".
/// </summary>
sealed class DefaultBundles
{
    const string SourceFolder = "Bundles/", PackageFolder = "AssetBundles/", AssetRoot = "Assets/Resources/";
    const int MostDigits = 16;

    /// <summary>Default bundle, hidden, with its hash in the file's name; as the game's manifest counts them.</summary>
    const int Flags = 0x10 | 0x40 | 0x40000;

    readonly SortedDictionary<string, List<PackedAsset>> _bundles = new(StringComparer.Ordinal);
    readonly Dictionary<string, string> _bundleOfAsset = [];

    internal DefaultBundles(IEnumerable<PackedAsset> assets)
    {
        foreach (var asset in assets.Where(asset => IsIn(asset.Entry.Path)))
        {
            string path = asset.Entry.Path[SourceFolder.Length..], id = path[..Math.Max(0, path.IndexOf('/'))];
            if (!_bundles.TryGetValue(id, out var bundle)) _bundles[id] = bundle = [];
            bundle.Add(asset with { Entry = asset.Entry with { Path = AssetRoot + path[(id.Length + 1)..] } });
            _bundleOfAsset[asset.Entry.Id] = id;
        }
        CheckIds();
    }

    internal static bool IsIn(string path) => path.StartsWith(SourceFolder, StringComparison.Ordinal);

    internal void AddTo(Package package)
    {
        var files = _bundles.ToDictionary(bundle => bundle.Key, bundle => Write(bundle.Key, bundle.Value));
        var hashes = files.ToDictionary(file => file.Key, file => Convert.ToHexStringLower(MD5.HashData(file.Value)));
        foreach (var (id, file) in files) package.Add($"{PackageFolder}{id}_{hashes[id]}.ab", file);
        package.Add(PackageFolder + "DefaultAssetBundleManifest.json", JsonSerializer.SerializeToUtf8Bytes(new
        {
            header = new { target = "Android" },
            assets = _bundles.SelectMany(bundle => bundle.Value.Select(asset => (asset.Entry.Path, bundle.Key))).ToDictionary(asset => asset.Path, asset => asset.Key),
            bundles = _bundles.Keys.ToDictionary(id => id, id => new { flags = Flags, etype = 1, fileHash = hashes[id], deps = DependenciesOf(id) }),
        }));
        package.Add(PackageFolder + "BundleInfo.json", JsonSerializer.SerializeToUtf8Bytes(new
        {
            files = files.Keys,
            md5 = hashes.Values,
            hash = hashes.Values,
            size = files.Values.Select(file => file.Length),
            totalCount = files.Count,
            totalSize = files.Values.Sum(file => (long)file.Length),
        }));
    }

    /// <summary>The running game knows a bundle by the number that its id reads as.</summary>
    void CheckIds()
    {
        var numbers = new Dictionary<ulong, string>();
        foreach (string id in _bundles.Keys)
        {
            if (id.Length > MostDigits || !ulong.TryParse(id, NumberStyles.AllowHexSpecifier, CultureInfo.InvariantCulture, out ulong number) || number == 0)
                throw new ContentException($"error: '{SourceFolder}{id}' has no bundle's name: 1 to {MostDigits} hexadecimal digits, not all 0");
            if (!numbers.TryAdd(number, id)) throw new ContentException($"error: '{SourceFolder}{id}' and '{SourceFolder}{numbers[number]}' are the same number");
        }
    }

    byte[] Write(string id, List<PackedAsset> assets)
    {
        var writer = new BundleWriter();
        writer.Dependencies.AddRange(DependenciesOf(id));
        foreach (var asset in assets) writer.Add(asset);
        byte[] container = writer.ToArray();
        StoredBundle.Hide(container);
        // The seed comes from the content: the same sources give the same file.
        return [.. StoredBundle.MakePad((int)Crc32.Compute(container)), .. container];
    }

    /// <summary>All bundles that the assets of this one refer to, those first that others need.</summary>
    List<string> DependenciesOf(string id)
    {
        var found = new List<string>();
        var seen = new HashSet<string> { id };
        Visit(id);
        return found;

        void Visit(string bundle)
        {
            foreach (string reference in _bundles[bundle].SelectMany(asset => asset.Entry.References))
            {
                if (!_bundleOfAsset.TryGetValue(reference, out string? other) || !seen.Add(other)) continue;
                Visit(other);
                found.Add(other);
            }
        }
    }
}
