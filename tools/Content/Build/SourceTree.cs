using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using Engine;

namespace Content;

/// <summary>All sources of a build by project path, which uses "/" on every system.</summary>
sealed class SourceTree
{
    /// <summary>Updates are no part of the package: they come from the content server.</summary>
    const string PlainFolder = "StreamingAssets/", UpdateFolder = "Updates/";

    readonly SortedDictionary<string, SourceAsset> _assets = new(StringComparer.OrdinalIgnoreCase);
    readonly Dictionary<string, SourceAsset> _byId = [];
    readonly Dictionary<string, SourceAsset> _resources = new(StringComparer.OrdinalIgnoreCase);
    readonly List<string> _faults = [];

    internal SourceTree(IEnumerable<string> folders)
    {
        var fresh = new List<(string File, string Path)>();
        foreach (string folder in folders)
            foreach (var (file, path) in Files(folder))
            {
                if (path.StartsWith(UpdateFolder, StringComparison.Ordinal)) continue;
                if (path.StartsWith(PlainFolder, StringComparison.Ordinal)) PlainFiles[path[PlainFolder.Length..]] = file;
                else if (path.EndsWith(Sidecar.Extension, StringComparison.Ordinal)) Add(path[..^Sidecar.Extension.Length], file, Sidecar.Read(file));
                else if (!File.Exists(file + Sidecar.Extension)) fresh.Add((file, path));
            }
        foreach (var (file, path) in fresh) Add(path, file + Sidecar.Extension, Sidecar.Create(file + Sidecar.Extension, path, _byId.ContainsKey));
        if (_faults.Count > 0) throw new ContentException(string.Join('\n', _faults));
    }

    /// <summary>In the order of their paths.</summary>
    internal IReadOnlyCollection<SourceAsset> Assets => _assets.Values;

    /// <summary>Files that the package holds as they are, by their name in it.</summary>
    internal SortedDictionary<string, string> PlainFiles { get; } = new(StringComparer.Ordinal);

    internal SourceAsset? Find(string pathOrId) => _assets.GetValueOrDefault(pathOrId) ?? _byId.GetValueOrDefault(pathOrId);

    /// <summary>Not those in folders below.</summary>
    internal IEnumerable<SourceAsset> AssetsIn(string folder) => _assets.Values.Where(asset => Path.GetDirectoryName(asset.Path) == folder);

    /// <summary>Different when an asset comes or goes, or gets other options.</summary>
    internal string ListFolder(string folder) => string.Join(' ', AssetsIn(folder).Select(static asset => $"{asset.Path} {asset.Sidecar.Options.GetRawText()}"));

    internal static IEnumerable<(string File, string Path)> Files(string folder) =>
        from file in Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories)
        let path = Path.GetRelativePath(folder, file).Replace('\\', '/')
        where !path.StartsWith('.') && !path.Contains("/.")
        orderby path
        select (file, path);

    /// <summary>A line with size and time: cheap to ask, and different after every change.</summary>
    internal static string StateOf(string file, string name)
    {
        var info = new FileInfo(file);
        return $"\n{name} {info.Length} {info.LastWriteTimeUtc.Ticks}";
    }

    void Add(string path, string sidecarFile, Sidecar sidecar)
    {
        string file = sidecarFile[..^Sidecar.Extension.Length];
        var asset = new SourceAsset(path, file, sidecar);
        if (_assets.TryGetValue(path, out var other))
            _faults.Add($"{file}(1): error: the path differs only in letter case from {other.File}; the game could not tell them apart");
        else if (_byId.TryGetValue(sidecar.Id, out other))
            _faults.Add($"{sidecarFile}(1): error: {other.File} has the same id; delete this file to get a new one");
        else if (BuiltinAssets.ShortPath(path) is { } resource && !_resources.TryAdd(resource, asset))
            _faults.Add($"{file}(1): error: resources are found without extension; {_resources[resource].File} has the same name");
        else _byId[sidecar.Id] = _assets[path] = asset;
    }
}
