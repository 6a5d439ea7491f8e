using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Text.Json;
using Engine;

namespace Content;

/// <summary>Packed assets of earlier builds: a small bundle each, with a list of everything that it was made from.</summary>
/// <param name="folders">The first gets what is packed now. An update looks into those of earlier versions too, as most of its assets are the same.</param>
sealed class PackCache(string[] folders, SourceTree tree, SourceDigests digests)
{
    const string InputList = "inputs";

    /// <summary>The packed asset, followed by the companions that its packer made. May be called from any thread.</summary>
    internal IReadOnlyList<PackedAsset> Get(SourceAsset asset)
    {
        foreach (string folder in folders)
            if (TryRead(Path.Combine(folder, asset.Id), asset) is { } packed) return packed;
        return Pack(Path.Combine(folders[0], asset.Id), asset);
    }

    List<PackedAsset> Pack(string file, SourceAsset asset)
    {
        var source = new AssetSource(asset, tree, new SortedDictionary<string, string>(StringComparer.Ordinal));
        var data = AssetPackers.Find(asset).Pack(source);
        var entry = new BundleEntry(asset.Path, data.Type, asset.Id) { Parts = data.Parts, References = [.. source.References] };
        List<PackedAsset> packed = [PackedAsset.Pack(entry, data.Bytes)];
        foreach (var (name, companion) in data.Companions)
        {
            var part = new BundleEntry($"{asset.Path}/{name}", companion.Type, source.CompanionId(name)) { Parts = companion.Parts };
            packed.Add(PackedAsset.Pack(part, companion.Bytes));
        }

        source.Inputs["options"] = OptionsOf(asset);
        var writer = new BundleWriter();
        writer.Add(new BundleEntry(InputList, "", ""), JsonSerializer.SerializeToUtf8Bytes(source.Inputs));
        foreach (var one in packed) writer.Add(one);
        AtomicFile.Write(file, writer.Write);
        return packed;
    }

    List<PackedAsset>? TryRead(string file, SourceAsset asset)
    {
        if (!File.Exists(file)) return null;
        try
        {
            using var bundle = BundleFile.Open(new BundleFileData(file, 0));
            var entries = bundle.Directory.Assets;
            using var inputs = JsonDocument.Parse(bundle.Read(entries[0]));
            bool isCurrent = entries[1].Path == asset.Path
                && inputs.RootElement.EnumerateObject().All(input => input.Value.ValueEquals(StateOf(input.Name, asset)));
            return isCurrent ? [.. entries.Skip(1).Select(entry => new PackedAsset(entry, bundle.ReadPacked(entry)))] : null;
        }
        catch (Exception failure) when (failure is BundleException or JsonException or IOException)
        {
            return null;
        }
    }

    string StateOf(string input, SourceAsset asset) => input == "options" ? OptionsOf(asset) : AssetSource.StateOf(input, tree, digests);

    static string OptionsOf(SourceAsset asset) => ToolVersion.Current + asset.Sidecar.Options.GetRawText();
}
