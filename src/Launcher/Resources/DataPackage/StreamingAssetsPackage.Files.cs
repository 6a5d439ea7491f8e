/*
 * Finds files by path in the data packages and reports their size, stream or location. FindFile
 * and FindSize ask the base package first, then the expansion packages, then the bundles on the
 * network; the last two only for paths in the bundle folder. TryOpenFile looks in the base package
 * alone, while RunCommand leaves it out and answers through a pooled Dataset.
 */
using System;
using System.IO;
using Engine;
using Morvek.Base;
using Asset = Morvek.Modules.PatchSystem.AssetsVersionManifest.Asset;

namespace Launcher;

public static partial class StreamingAssetsPackage
{
    /// <summary>
    /// Both stand in for a size and are negative, so they can't be mistaken for the length of a
    /// real file.
    /// </summary>
    const int NotFound = -1, NoSuchBundle = -2;

    /// <summary>Opens a file of the data folder's own package.</summary>
    public static (bool found, ZipEntry? entry) TryOpenFile(string path, out Stream? stream, out long streamLength)
    {
        ZipEntry? entry = s_base?.Find(path);
        (stream, streamLength) = entry == null ? (null, NotFound) : (Open(entry, path), entry.Size);
        return (entry != null, entry);
    }

    static Stream Open(ZipEntry entry, string path)
    {
        FileUtils.SendFileLoadEvent(path);
        return entry.Open();
    }

    static (long, Stream?) FindFile(string path)
    {
        if (FindEntry(path) is { } entry) return (entry.Size, Open(entry, path));
        // A network bundle whose data is not loaded gives its real size with a null stream, so a
        // size of zero or more does not prove that there is something to read.
        if (FindNetworkFile(path) is { } asset) return (asset.size, LoadedData(asset)?.Open());
        using var scope = new ULogFile.EnableStackTraceScope(0);
        ULogFile.Shared.instance.LogError("Load file from package failed: '{0}'", path);
        return (SizeOfMissing(path), null);
    }

    /// <summary>
    /// Uses the same order as FindFile but opens nothing and logs nothing when the file is missing.
    /// </summary>
    static long FindSize(string path) =>
        FindEntry(path)?.Size ?? FindNetworkFile(path)?.size ?? SizeOfMissing(path);

    /// <summary>
    /// NoSuchBundle needs both a bundle path and a list of expansion packages; without the list, a
    /// missing bundle is plain NotFound.
    /// </summary>
    static int SizeOfMissing(string path) => _ExPackages != null && IsBundlePath(path) ? NoSuchBundle : NotFound;

    static ZipEntry? FindEntry(string path) => s_base?.Find(path) ?? FindExpansionEntry(path);

    static ZipEntry? FindExpansionEntry(string path)
    {
        if (!IsBundlePath(path)) return null;
        // Expansion packages are searched by the name without the folder; the first package that
        // has it wins.
        string name = path[BundleFolder.Length..];
        foreach ((_, Package package) in _ExPackages ?? [])
        {
            if (package.Find(name) is { } entry) return entry;
        }
        return null;
    }

    static bool IsBundlePath(string path) => path.StartsWith(BundleFolder, StringComparison.OrdinalIgnoreCase);

    /// <summary>
    /// Cuts off folder and extension, so BundleFolder + "ui" + BundleExtension is looked up as
    /// "ui".
    /// </summary>
    static Asset? FindNetworkFile(string path) =>
        IsBundlePath(path) && path.EndsWith(BundleExtension, StringComparison.OrdinalIgnoreCase) ? FindNetworkBundle(path[BundleFolder.Length..^BundleExtension.Length]) : null;

    /// <summary>Answers "info" and "download" for bundles; the caller gives the answer back to the pool.</summary>
    static Dataset RunCommand(Dataset arguments)
    {
        Dataset answer = Dataset.FromPool(Dataset.Type.HashTable);
        string path = arguments.Get<string>("path") ?? "";
        string? command = arguments.Get<string>("cmd");
        // Any other command, or none, gets an empty answer rather than null.
        if (command is not ("info" or "download") || !IsBundlePath(path)) return answer;
        // The network comes before the expansion packages here, the reverse of FindFile, so a
        // bundle known to both is reported as "Web".
        if (FindNetworkFile(path) is { } asset)
        {
            answer.Set("location", "Web");
            answer.Set("size", (long)asset.size);
            if (command == "download") Download(asset, answer);
        }
        else if (FindExpansionEntry(path) is { } entry)
        {
            answer.Set("location", "Builtin");
            answer.Set("size", entry.Size);
        }
        else
        {
            ULogFile.Shared.instance.Log("Run package command for file '{0}' is failed.", path);
        }
        return answer;
    }
}
