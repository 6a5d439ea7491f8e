using System;
using System.Collections.Concurrent;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using System.Text;
using System.Text.RegularExpressions;
using System.Threading.Tasks;
using Engine;

namespace Content;

/// <summary>One run of the tool: reads the sources, packs what changed, and writes the package, and another one for each later resource version.</summary>
sealed partial class ContentBuild(string[] sourceFolders, string outputFolder, CodeModules? code = null)
{
    /// <summary>All faults, numbered as they were found: of several on one line the first is the cause of the others.</summary>
    readonly ConcurrentDictionary<string, int> _faults = new();

    string PackageFile => Path.Combine(outputFolder, "base.apk");
    string UpdatesFolder => Path.Combine(outputFolder, "updates");
    string CacheFolder => Path.Combine(outputFolder, "cache");
    string StateFile => Path.Combine(outputFolder, "built-from");

    /// <summary>Hints that stop no build: which files of the game an update replaces.</summary>
    internal List<string> Notes { get; } = [];

    /// <summary>Returns false when nothing changed since the last build.</summary>
    internal bool Run()
    {
        foreach (string folder in sourceFolders)
            if (!Directory.Exists(folder)) throw new ContentException($"error: there is no source folder '{folder}'");
        var digests = new SourceDigests(sourceFolders);
        if (File.Exists(PackageFile) && File.Exists(StateFile) && File.ReadAllText(StateFile) == StateOf(digests)) return false;

        var versions = ReadVersions(digests);
        if (!_faults.IsEmpty) throw new ContentException(string.Join('\n', SortFaults()));
        Write([.. versions.Select(version => version.MakePackage(versions[0], code))]);
        File.WriteAllText(StateFile, StateOf(digests));
        return true;
    }

    void Tell(string fault) => _faults.TryAdd(fault, _faults.Count);

    IEnumerable<string> SortFaults() => _faults.Select(static fault => (Place: Place().Match(fault.Key).Groups, fault.Key, Number: fault.Value))
        .OrderBy(static fault => fault.Place[1].Value, StringComparer.Ordinal).ThenBy(static fault => int.Parse("0" + fault.Place[2].Value))
        .ThenBy(static fault => fault.Number).Select(static fault => fault.Key);

    /// <summary>File and line at the start of a fault.</summary>
    [GeneratedRegex(@"^(.*?)\(([0-9]{1,9})\): ")]
    private static partial Regex Place();

    List<ResourceVersion> ReadVersions(SourceDigests digests)
    {
        var updateFaults = new List<string>();
        List<string> folders = [.. sourceFolders], caches = [CacheFolder];
        List<ResourceVersion> versions = [Read(1)];
        foreach (var (number, folder) in UpdateFolders.Find(sourceFolders, updateFaults))
        {
            updateFaults.AddRange(UpdateFolders.FindUnreachable(folder));
            if (updateFaults.Count > 0) break;
            NoteReplaced(folder, versions[^1].Tree);
            folders.Add(folder);
            caches.Insert(0, $"{CacheFolder}-{number}");
            versions.Add(Read(number));
        }
        foreach (string fault in updateFaults) Tell(fault);
        return versions;

        ResourceVersion Read(int number)
        {
            Directory.CreateDirectory(caches[0]);
            var tree = new SourceTree(folders);
            foreach (string sidecar in tree.NewSidecars) digests.Add(sidecar);
            List<PackedAsset> packed = Pack(tree, new PackCache([.. caches], tree, digests));
            foreach (string fault in tree.Faults.Concat(FindFaults(tree, packed))) Tell(fault);
            return new ResourceVersion(number, tree, packed);
        }
    }

    /// <summary>Faults of files that the game gets as they are, and of what the game's classes are to read.</summary>
    IEnumerable<string> FindFaults(SourceTree tree, List<PackedAsset> packed)
    {
        GameClasses? classes = code?.Load(tree);
        var checkTable = classes?.FindTableCheck();
        foreach (var (name, file) in tree.PlainFiles)
        {
            foreach (string fault in DataFile.FindFaults(file, (field, value) => checkTable?.Invoke(name, field, value), tree.Reaches)) yield return fault;
        }
        if (classes == null) yield break;
        var entries = packed.ToDictionary(static asset => asset.Entry.Id, static asset => asset.Entry);
        var documents = new DocumentCheck(tree, classes, entries);
        foreach (string fault in tree.Assets.Where(asset => entries.ContainsKey(asset.Id)).SelectMany(documents.FindFaults)) yield return fault;
    }

    void NoteReplaced(string update, SourceTree before)
    {
        foreach (var (file, path) in SourceTree.Files(update))
        {
            bool isSidecar = path.EndsWith(Sidecar.Extension, StringComparison.Ordinal);
            if (!isSidecar && (before.FindFile(path) ?? code?.FindBuilt(path)) is { } replaced) Notes.Add($"{file}: takes the place of {replaced}");
        }
    }

    /// <summary>Packs all assets in parallel. The faults of all are collected, so that one build tells them together.</summary>
    List<PackedAsset> Pack(SourceTree tree, PackCache cache)
    {
        var packed = new ConcurrentDictionary<SourceAsset, IReadOnlyList<PackedAsset>>();
        Parallel.ForEach(tree.Assets, asset =>
        {
            try
            {
                packed[asset] = cache.Get(asset);
            }
            catch (ContentException fault)
            {
                foreach (string line in fault.Message.Split('\n')) Tell(line);
            }
            catch (Exception failure)
            {
                Tell(new ContentException(asset.File, ContentException.LineOf(failure), failure.Message).Message);
            }
        });
        return [.. tree.Assets.Where(packed.ContainsKey).SelectMany(asset => packed[asset])];
    }

    /// <summary>A build that was killed leaves a part of a package under a name of its own. Another one may be at work at this moment.</summary>
    void DeleteLeftovers()
    {
        foreach (string file in Directory.GetFiles(outputFolder, "*.tmp"))
        {
            if (File.GetLastWriteTimeUtc(file) < DateTime.UtcNow.AddHours(-1)) File.Delete(file);
        }
    }

    /// <summary>The state file goes first and comes back last: a build that is stopped meanwhile is done again by the next one.</summary>
    void Write(List<(int Version, Package Package)> packages)
    {
        File.Delete(StateFile);
        DeleteLeftovers();
        if (Directory.Exists(UpdatesFolder)) Directory.Delete(UpdatesFolder, true);
        Directory.CreateDirectory(UpdatesFolder);
        foreach (var (version, update) in packages.Skip(1)) AtomicFile.Write(Path.Combine(UpdatesFolder, $"{version}.apk"), update.Write);
        Package package = packages[0].Package;
        // A game that has an update looks for a newer one only. To one with another package the updates are new again.
        package.Add(BuiltinAssets.BuildGuidFileName, Encoding.ASCII.GetBytes(package.Digest(packages.Skip(1).Select(static update => update.Package))));
        AtomicFile.Write(PackageFile, package.Write);
    }

    /// <summary>A text that changes with any source, with the game's code and with this tool.</summary>
    string StateOf(SourceDigests digests) => ToolVersion.Current + digests.State + code?.State();
}
