using System;
using System.IO;
using System.Linq;
using System.Text.Json;
using Engine;

namespace Content;

/// <summary>Packed assets of earlier builds: a small bundle each, with a list of everything that it was made from.</summary>
sealed class PackCache(string folder, SourceTree tree)
{
    const string InputList = "inputs";

    /// <summary>Changes with the packers.</summary>
    internal static readonly string ToolVersion = typeof(PackCache).Module.ModuleVersionId.ToString();

    /// <summary>Any thread.</summary>
    internal PackedAsset Get(SourceAsset asset)
    {
        string file = Path.Combine(folder, asset.Id);
        return TryRead(file, asset) ?? Pack(file, asset);
    }

    PackedAsset Pack(string file, SourceAsset asset)
    {
        var source = new AssetSource(asset, tree);
        var data = AssetPackers.Find(asset).Pack(source);
        var entry = new BundleEntry(asset.Path, data.Type, asset.Id) { Parts = data.Parts, References = [.. source.References] };
        var packed = PackedAsset.Pack(entry, data.Bytes);

        source.Inputs["options"] = OptionsOf(asset);
        var writer = new BundleWriter();
        writer.Add(packed);
        writer.Add(new BundleEntry(InputList, "", ""), JsonSerializer.SerializeToUtf8Bytes(source.Inputs));
        Output.Replace(file, writer.Write);
        return packed;
    }

    PackedAsset? TryRead(string file, SourceAsset asset)
    {
        if (!File.Exists(file)) return null;
        try
        {
            using var bundle = BundleFile.Open(new BundleFileData(file, 0));
            var entries = bundle.Directory.Assets;
            using var inputs = JsonDocument.Parse(bundle.Read(entries[1]));
            bool isCurrent = entries[0].Path == asset.Path && inputs.RootElement.EnumerateObject().All(input => input.Value.ValueEquals(StateOf(input.Name, asset)));
            return isCurrent ? new PackedAsset(entries[0], bundle.ReadPacked(entries[0])) : null;
        }
        catch (Exception failure) when (failure is BundleException or JsonException or IOException)
        {
            return null;
        }
    }

    string StateOf(string input, SourceAsset asset) => input == "options" ? OptionsOf(asset) : AssetSource.StateOf(input, tree);

    static string OptionsOf(SourceAsset asset) => ToolVersion + asset.Sidecar.Options.GetRawText();
}
