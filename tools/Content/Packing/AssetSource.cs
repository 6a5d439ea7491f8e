using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Security.Cryptography;
using System.Text.Json;

namespace Content;

/// <summary>What a packer gets to read. It notes everything that was read, so that an asset is packed again only when some of it changed.</summary>
sealed class AssetSource(SourceAsset asset, SourceTree tree, SortedDictionary<string, string> inputs)
{
    readonly SortedSet<string> _references = new(StringComparer.Ordinal);

    /// <summary>From the source folder on, with "/" on every system.</summary>
    internal string Path => asset.Path;

    internal string Id => asset.Id;

    /// <summary>The sidecar, with the options of this asset.</summary>
    internal JsonElement Options => asset.Sidecar.Options;

    /// <summary>Ids of the assets that this one refers to.</summary>
    internal IReadOnlyCollection<string> References => _references;

    /// <summary>What was read, with the state it was in.</summary>
    internal SortedDictionary<string, string> Inputs => inputs;

    internal byte[] ReadBytes() => Read(asset.DataFile);

    /// <summary>Another file that becomes part of this asset, by its path from the folder of this one.</summary>
    internal byte[] ReadBytes(string relativePath, int line)
    {
        string file = System.IO.Path.Combine(System.IO.Path.GetDirectoryName(asset.DataFile)!, relativePath);
        return File.Exists(file) ? Read(file) : throw Fault(line, $"there is no file '{relativePath}'");
    }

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

    /// <summary>The state that an input has now, to be compared with the noted one.</summary>
    internal static string StateOf(string input, SourceTree tree)
    {
        if (input.StartsWith("asset ", StringComparison.Ordinal)) return tree.Find(input["asset ".Length..])?.Id ?? "";
        if (input.StartsWith("folder ", StringComparison.Ordinal)) return tree.ListFolder(input["folder ".Length..]);
        string file = input["file ".Length..];
        return File.Exists(file) ? Digest(File.ReadAllBytes(file)) : "";
    }

    byte[] Read(string file)
    {
        byte[] bytes = File.ReadAllBytes(file);
        Inputs["file " + file] = Digest(bytes);
        return bytes;
    }

    static string Digest(byte[] bytes) => Convert.ToHexStringLower(SHA256.HashData(bytes));
}
