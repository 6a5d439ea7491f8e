using System;
using System.IO;
using Engine;
using Morvek.Base;
using Asset = Morvek.Modules.PatchSystem.AssetsVersionManifest.Asset;

namespace Launcher;

public static partial class StreamingAssetsPackage
{
    const int NotFound = -1, NoSuchBundle = -2;

    static (long, Stream?) FindFile(string path)
    {
        ZipEntry? entry = FindEntry(path);
        if (entry != null)
        {
            FileUtils.SendFileLoadEvent(path);
            return (entry.Size, entry.Open());
        }
        if (FindNetworkBundle(path) is { } asset) return (asset.size, LoadedData(asset)?.Open());
        using var scope = new ULogFile.EnableStackTraceScope(0);
        ULogFile.Shared.instance.LogError("Load file from package failed: '{0}'", path);
        return (SizeOfMissing(path), null);
    }

    static long FindSize(string path) =>
        FindEntry(path)?.Size ?? FindNetworkBundle(path)?.size ?? SizeOfMissing(path);

    static int SizeOfMissing(string path) => _ExPackages != null && IsBundlePath(path) ? NoSuchBundle : NotFound;

    static ZipEntry? FindEntry(string path) => s_base?.Find(path) ?? FindExpansionEntry(path);

    static ZipEntry? FindExpansionEntry(string path)
    {
        if (!IsBundlePath(path)) return null;
        string name = path[BundleFolder.Length..];
        foreach ((_, Package package) in _ExPackages ?? [])
        {
            if (package.Find(name) is { } entry) return entry;
        }
        return null;
    }

    static bool IsBundlePath(string path) => path.StartsWith(BundleFolder, StringComparison.OrdinalIgnoreCase);

    static Asset? FindNetworkBundle(string path)
    {
        if (!IsBundlePath(path) || !path.EndsWith(BundleExtension, StringComparison.OrdinalIgnoreCase) || !DefaultResources.valid) return null;
        Asset? asset = null;
        DefaultResources.sharedInstance!.networkBundles?.TryGetValue(path[BundleFolder.Length..^BundleExtension.Length], out asset);
        return asset;
    }

    /// <summary>Answers "info" and "download" for bundles; the caller gives the answer back to the pool.</summary>
    static Dataset RunCommand(Dataset arguments)
    {
        Dataset answer = Dataset.FromPool(Dataset.Type.HashTable);
        string path = arguments.Get<string>("path") ?? "";
        string? command = arguments.Get<string>("cmd");
        if (command is not ("info" or "download") || !IsBundlePath(path)) return answer;
        if (FindNetworkBundle(path) is { } asset)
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
