using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using Engine;

namespace Content;

/// <summary>
/// All sources of a build by project path, which uses "/" on every system. Several folders count as one tree: a file of a later one takes the place
/// of the same file in those before, and keeps its sidecar unless it brings one.
/// </summary>
sealed class SourceTree
{
    /// <summary>The folder of the updates. Each update is a tree of its own; nothing in it belongs to the installed package.</summary>
    internal const string UpdateFolder = "Updates/";
    const string PlainFolder = "StreamingAssets/", CodeFolder = "Code/", Backup = "~";

    readonly SortedDictionary<string, string> _files = new(StringComparer.Ordinal);
    readonly SortedDictionary<string, SourceAsset> _assets = new(StringComparer.OrdinalIgnoreCase);
    readonly Dictionary<string, SourceAsset> _byId = [];
    readonly Dictionary<string, SourceAsset> _resources = new(StringComparer.OrdinalIgnoreCase);
    readonly List<string> _faults = [];

    internal SourceTree(IEnumerable<string> folders)
    {
        foreach (string folder in folders) AddFolder(folder);
        FindBuriedFolders();
        foreach (var (path, file) in _files)
        {
            if (path.StartsWith(PlainFolder, StringComparison.Ordinal)) PlainFiles[path[PlainFolder.Length..]] = file;
            else if (path.EndsWith(Sidecar.Extension, StringComparison.Ordinal)) Add(path[..^Sidecar.Extension.Length], file);
        }
        foreach (var (path, file) in _files)
        {
            if (IsAsset(path) && !_files.ContainsKey(path + Sidecar.Extension)) AddNew(path, file);
        }
    }

    /// <summary>Faults of sidecars and names. The assets without such a fault are packed all the same.</summary>
    internal IReadOnlyList<string> Faults => _faults;

    /// <summary>All assets that can be packed, sorted by path.</summary>
    internal IEnumerable<SourceAsset> Assets => _assets.Values.Where(static asset => asset.Sidecar != Sidecar.Faulty);

    /// <summary>Files that the package holds as they are, by their name in it.</summary>
    internal SortedDictionary<string, string> PlainFiles { get; } = new(StringComparer.Ordinal);

    /// <summary>Sidecars that were written for new assets.</summary>
    internal List<string> NewSidecars { get; } = [];

    /// <summary>The compiled code modules among the sources, which replace the game's own, also those with wrong names.</summary>
    internal IEnumerable<string> Modules =>
        from source in _files
        where source.Key.StartsWith(CodeFolder, StringComparison.Ordinal) && source.Key.EndsWith(".dll", StringComparison.Ordinal)
        select source.Value;

    /// <summary>The compiled code module among the sources that replaces the game's own of this name.</summary>
    internal string? FindModule(string name) => _files.GetValueOrDefault($"{CodeFolder}{name}.dll");

    /// <summary>The file of a project path that may hold "..".</summary>
    internal string? FindFile(string path) => _files.GetValueOrDefault(ComposedName.Of(Path.GetFullPath("/" + path)[1..]));

    internal SourceAsset? Find(string pathOrId) => _assets.GetValueOrDefault(ComposedName.Of(pathOrId)) ?? _byId.GetValueOrDefault(pathOrId);

    /// <summary>A fault of what an asset refers to, told where it names the other one: in itself, or in its sidecar.</summary>
    /// <param name="user">The id of the asset, as is the other.</param>
    internal ContentException ReferenceFault(string user, string target, string message)
    {
        SourceAsset asset = _byId[user];
        string[] names = _byId.TryGetValue(target, out SourceAsset? other) ? [other.Path, other.Id] : [];
        foreach (string file in ((string[])[asset.File, asset.SidecarFile]).Where(File.Exists))
        {
            byte[] text = File.ReadAllBytes(file);
            foreach (string name in names)
                if (ContentException.FindWord(text, name) >= 0) return new ContentException(file, ContentException.LineOf(text, name), message);
        }
        return new ContentException(asset.File, 1, message);
    }

    /// <summary>Whether the game finds an asset by this path, which may also lead to a built-in one, or to one that only some languages have.</summary>
    internal bool Reaches(string path)
    {
        const string Root = "Assets/", Resources = Root + "Resources/", Localized = Resources + "Localized/";
        return Find(path) != null || path.StartsWith(Resources, StringComparison.Ordinal) && (Find(path[Root.Length..]) != null || _assets.Keys.Any(
            other => other.StartsWith(Localized, StringComparison.Ordinal) && other.EndsWith(path[(Resources.Length - 1)..], StringComparison.OrdinalIgnoreCase)));
    }

    /// <summary>The assets right in a folder, without those of its subfolders.</summary>
    internal IEnumerable<SourceAsset> AssetsIn(string folder) => _assets.Values.Where(asset => Path.GetDirectoryName(asset.Path) == folder);

    /// <summary>A text that changes when an asset in the folder comes, goes or gets other options.</summary>
    internal string ListFolder(string folder) =>
        string.Join(' ', AssetsIn(folder).Select(static asset => $"{asset.Path} {asset.Sidecar.Options.GetRawText()}"));

    /// <summary>The files of a folder and its subfolders, without hidden ones and backups of editors.</summary>
    internal static IEnumerable<(string File, string Path)> Files(string folder) =>
        from file in Directory.EnumerateFiles(folder, "*", SearchOption.AllDirectories)
        let path = ComposedName.Of(Path.GetRelativePath(folder, file).Replace('\\', '/'))
        where !path.StartsWith('.') && !path.Contains("/.") && !path.EndsWith(Backup, StringComparison.Ordinal)
        orderby path
        select (file, path);

    void AddFolder(string folder)
    {
        var there = new HashSet<string>();
        foreach (var (file, path) in Files(folder))
        {
            if (path.StartsWith(UpdateFolder, StringComparison.Ordinal)) continue;
            if (!there.Add(path)) _faults.Add($"{file}(1): error: another file has the same name, with its accents stored in another way; delete one");
            _files[path] = file;
        }
    }

    /// <summary>A folder can be laid over another, but not a file over a folder, nor a folder over a file: nobody could unpack both.</summary>
    void FindBuriedFolders()
    {
        var told = new HashSet<string>();
        foreach (var (path, file) in _files)
        {
            for (int end = path.LastIndexOf('/'); end > 0; end = path.LastIndexOf('/', end - 1))
            {
                if (_files.TryGetValue(path[..end], out string? other) && told.Add(other))
                    _faults.Add($"{other}(1): error: '{path[..end]}' is a folder elsewhere, with {file}");
            }
        }
    }

    static bool IsAsset(string path) => !path.StartsWith(PlainFolder, StringComparison.Ordinal) && !path.StartsWith(CodeFolder, StringComparison.Ordinal)
        && !path.EndsWith(Sidecar.Extension, StringComparison.Ordinal);

    void Add(string path, string sidecarFile)
    {
        string file = _files.GetValueOrDefault(path) ?? sidecarFile[..^Sidecar.Extension.Length];
        try
        {
            Add(new SourceAsset(path, file, sidecarFile, Sidecar.Read(sidecarFile)));
        }
        catch (ContentException fault)
        {
            _faults.Add(fault.Message);
            // The asset stays known, or those that refer to it would be reported too.
            _assets.TryAdd(path, new SourceAsset(path, file, sidecarFile, Sidecar.Faulty));
        }
    }

    /// <summary>Adds a source without a sidecar, and writes one. Files that no packer knows get none: it would stay behind when the file goes.</summary>
    void AddNew(string path, string file)
    {
        if (AssetPackers.TryFind(path) == null)
        {
            _faults.Add($"{file}(1): error: nothing packs files of this kind");
            return;
        }
        string sidecar = file + Sidecar.Extension;
        Add(new SourceAsset(path, file, sidecar, Sidecar.Create(sidecar, path, _byId.ContainsKey)));
        NewSidecars.Add(sidecar);
    }

    void Add(SourceAsset asset)
    {
        if (_assets.TryGetValue(asset.Path, out var other))
        {
            _faults.Add($"{asset.File}(1): error: the path differs only in letter case from {other.File}; the game could not tell them apart");
        }
        else if (_byId.TryGetValue(asset.Id, out other))
        {
            _faults.Add($"{asset.SidecarFile}(1): error: {other.SidecarFile} has the same id; one is a copy: delete that one, and it gets its own");
            _assets[asset.Path] = asset with { Sidecar = Sidecar.Faulty };
        }
        else
        {
            _byId[asset.Id] = _assets[asset.Path] = asset;
            if (BuiltinAssets.ShortPath(asset.Path) is { } resource && !_resources.TryAdd(resource, asset))
                _faults.Add($"{asset.File}(1): error: resources are found without extension; {_resources[resource].File} has the same name");
        }
    }
}
