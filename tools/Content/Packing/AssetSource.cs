using System;
using System.Collections.Generic;
using System.Linq;
using System.Text;
using System.Text.Json;

namespace Content;

/// <summary>What a packer gets to read. It notes everything that was read, so that an asset is packed again only when some of it changed.</summary>
sealed class AssetSource(SourceAsset asset, SourceTree tree, SortedDictionary<string, string> inputs)
{
    readonly SortedSet<string> _references = new(StringComparer.Ordinal);

    /// <summary>The project path: from the source folder on, with "/" on every system.</summary>
    internal string Path => asset.Path;

    internal string File => asset.File;

    internal string Id => asset.Id;

    /// <summary>The sidecar, with the options of this asset.</summary>
    internal JsonElement Options => asset.Sidecar.Options;

    /// <summary>Ids of the assets that this one refers to.</summary>
    internal IReadOnlyCollection<string> References => _references;

    /// <summary>All files and folders that the packer has read, each with its digest or list.</summary>
    internal SortedDictionary<string, string> Inputs => inputs;

    internal byte[] ReadBytes() => asset.DataFile == asset.File ? Read(asset.File, Path) : Read(asset.DataFile, asset.DataFile);

    internal byte[] ReadText() => WithoutMark(ReadBytes());

    /// <summary>A text without the mark that some editors put before it.</summary>
    internal static byte[] WithoutMark(byte[] text) => text.AsSpan().StartsWith(Encoding.UTF8.Preamble) ? text[Encoding.UTF8.Preamble.Length..] : text;

    /// <summary>Another file that becomes part of this asset, by its path from the folder of this one; null when there is none.</summary>
    internal byte[]? ReadText(string relativePath) =>
        FindFile(relativePath) is { } file ? WithoutMark(Read(file, FromFolder(relativePath))) : null;

    internal string? FindFile(string relativePath) => tree.FindFile(FromFolder(relativePath));

    /// <summary>The id of an asset that this one names by project path or by id; null when there is none.</summary>
    internal string? Refer(string pathOrId)
    {
        string? id = tree.Find(pathOrId)?.Id;
        Inputs["asset " + pathOrId] = id ?? "";
        if (id != null) _references.Add(id);
        return id;
    }

    /// <summary>Another asset whose content goes into this one.</summary>
    internal AssetSource Open(string id) => new(tree.Find(id) ?? throw Fault(1, $"there is no asset '{id}'"), tree, Inputs);

    /// <summary>The folder whose pictures make up this one, if it is made so.</summary>
    internal string? AtlasFolder => asset.Sidecar.AtlasFolder;

    /// <summary>All assets that lie right in a folder; their content goes into this one.</summary>
    internal IEnumerable<AssetSource> OpenFolder(string folder)
    {
        Inputs["folder " + folder] = tree.ListFolder(folder);
        return tree.AssetsIn(folder).Select(member => new AssetSource(member, tree, Inputs));
    }

    /// <summary>The id of an asset that the packer makes beside this one.</summary>
    internal string CompanionId(string name)
    {
        string id = $"{Id}.{name}";
        _references.Add(id);
        return id;
    }

    /// <summary>Drops references that the packed bytes no longer hold.</summary>
    internal void KeepReferences(Predicate<string> isUsed) => _references.RemoveWhere(id => !isUsed(id));

    internal ContentException Fault(int line, string message) => new(asset.File, line, message);

    /// <summary>The fault of a wrong option, told with the place of the sidecar.</summary>
    internal ContentException OptionFault(string option, string message) =>
        new(asset.SidecarFile, ContentException.LineOf(System.IO.File.ReadAllBytes(asset.SidecarFile), option), $"\"{option}\": {message}");

    /// <summary>An option that is true or false.</summary>
    internal bool ReadFlag(string option, bool fallback)
    {
        if (!Options.TryGetProperty(option, out JsonElement value)) return fallback;
        if (value.ValueKind is JsonValueKind.True or JsonValueKind.False) return value.GetBoolean();
        throw OptionFault(option, $"true or false, not {value.GetRawText()}");
    }

    /// <summary>The state that an input has now, to be compared with the noted one.</summary>
    internal static string StateOf(string input, SourceTree tree, SourceDigests digests)
    {
        if (input.StartsWith("asset ", StringComparison.Ordinal)) return tree.Find(input["asset ".Length..])?.Id ?? "";
        if (input.StartsWith("folder ", StringComparison.Ordinal)) return tree.ListFolder(input["folder ".Length..]);
        string path = input["file ".Length..];
        return digests.Of(tree.FindFile(path) ?? path);
    }

    string FromFolder(string relativePath) => $"{System.IO.Path.GetDirectoryName(Path)}/{relativePath}";

    /// <param name="name">Under which the file is noted: its project path, as an update may bring another file for it, else its path on the disk.</param>
    byte[] Read(string file, string name)
    {
        byte[] bytes = System.IO.File.ReadAllBytes(file);
        Inputs["file " + name] = SourceDigests.Of(bytes);
        return bytes;
    }
}
