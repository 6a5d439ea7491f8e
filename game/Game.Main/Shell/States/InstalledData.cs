using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using Engine;
using Morvek.Base;
using Morvek.Modules.PatchSystem;
using Morvek.NativeCore;

namespace PlumeGame;

/// <summary>
/// The data in the installed package, and its way out of there. It is unpacked on a worker thread, while the loading screen asks how far that is.
/// </summary>
sealed class InstalledData
{
    const string Root = "assets/", VersionFile = Root + "AssetsVersion.json";

    long _done;

    internal int FileCount { get; private set; }
    internal long TotalSize { get; private set; }
    internal string FileName { get; private set; } = "";
    internal float Progress => TotalSize > 0 ? (float)_done / TotalSize : 0;

    internal static bool Has(string path) => StreamingAssetsLoader.InstalledPackageHas(path) || File.Exists($"{ProjectPath.streamingAssetsPath}/{path}");

    /// <summary>The list of versions comes last: it says that the copy is whole.</summary>
    internal void Unpack(string package, string folder, PatchSystem.UIApi ui, Func<int, long, bool> hasRoom)
    {
        using var archive = Engine.ZipPackage.Open(package);
        List<ZipEntry> wanted = [.. archive.Entries.Where(static entry => BelongsToCopy(entry.Name))];
        (FileCount, TotalSize) = (wanted.Count, wanted.Sum(static entry => entry.Size));
        if (!hasRoom(FileCount, TotalSize))
        {
            string size = StringUtils.FormatMemorySize(TotalSize);
            ULogFile.Shared.instance.GLogError(PatchSystem.GroupName, "There is no room for the game's data in '{0}': it needs {1}.", folder, size);
            return;
        }
        string[] left = [.. archive.Entries.Except(wanted).Select(static entry => entry.Name)];
        int[] result = UnzipHelper.Unzip(
            package, folder, [Root.TrimEnd('/')], left, null, Count, null, useSubUnzipPath: true, scanOnly: false, showFileNameInProgress: true, usage: 0);
        if (result[0] != 0 || result[1] != wanted.Count) return;
        if (archive.Entries.FirstOrDefault(static entry => entry.Name == VersionFile) is not { } version) return;
        FileUtils.MakeFile($"{folder}/{Path.GetFileName(VersionFile)}", overwrite: true, unfinished =>
        {
            using Stream source = version.Open(), target = File.Create(unfinished);
            source.CopyTo(target);
        });
    }

    /// <summary>Bundles are read in the package. The list of versions has its own turn.</summary>
    static bool BelongsToCopy(string name) => name.StartsWith(Root, StringComparison.Ordinal) && AssetsVersionManifest.IsVersioned(name[Root.Length..])
        && !name.EndsWith(".ab", StringComparison.Ordinal) && name != VersionFile;

    void Count(string name, int size)
    {
        FileName = name;
        _done += size;
    }
}
