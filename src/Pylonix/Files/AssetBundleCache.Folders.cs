using System;
using System.Collections.Generic;
using System.IO;
using Morvek.Base;
using Morvek.Core.Internal;

namespace Morvek.Pylonix;

// Where the plain copies lie, and how many there may be.
partial class AssetBundleCache
{
    const string Folder = "/__cache__", Extension = ".ab";
    const int HashDigits = 32;

    public static string BASE_ROOT { get; private set; } = ProjectPath.persistentDataPath;
    /// <summary>Holds the plain copies, and nothing else.</summary>
    public static string ROOT { get; private set; } = BASE_ROOT + Folder;

    public static bool fileCacheEnabled
    {
        get => BundleFileCache.enabled;
        set => ULogFile.Shared.instance.Log("ABM: BundleFileCache.enabled = {0}", BundleFileCache.enabled = value);
    }

    public static long maxCacheFileSize
    {
        get => BundleFileCache.maxFileSizeInTotal;
        set => ULogFile.Shared.instance.Log("ABM: BundleFileCache.maxFileSizeInTotal = {0}", BundleFileCache.maxFileSizeInTotal = value < 1 ? BundleFileCache.DefaultSize : value);
    }

    public static int maxOpenedFileCount
    {
        get => BundleFileCache.maxOpenedFileCount;
        set => ULogFile.Shared.instance.Log("ABM: BundleFileCache.maxOpenCount = {0}", BundleFileCache.maxOpenedFileCount = value < 1 ? BundleFileCache.DefaultOpenCount : value);
    }

    public static long curCacheFileSize => BundleFileCache.curFileSizeInTotal;
    public static long curMemoryFileSize => BundleFileCache.curMemoryFileSizeInTotal;
    public static int curOpenedFileCount => BundleFileCache.curOpenedFileCount;
    public static int curLoadedFileCount => BundleFileCache.curLoadedFileCount;

    /// <summary>Another place for the copies, if a folder can be made there; gives the one that counts afterwards.</summary>
    public static string SetBaseRoot(string? path)
    {
        if (string.IsNullOrEmpty(path)) return BASE_ROOT;
        path = path.Replace('\\', '/');
        if (!MakeFolder(path + Folder)) return BASE_ROOT;
        ULogFile.Shared.instance.Log("ABM: SetBaseRoot: {0} -> {1}", BASE_ROOT, path);
        (BASE_ROOT, ROOT) = (path, path + Folder);
        return BASE_ROOT;
    }

    public static string GetOutputFilePath(string abName) => $"{ROOT}/{abName}{Extension}";

    /// <summary>The copy has the name of the file that it is made of.</summary>
    public static string MakeCachedFilePath(string path) => $"{ROOT}/{path.AsSpan(path.LastIndexOf('/') + 1)}";

    /// <summary>Keeps the copies of bundles that the manifest still names, and deletes all else in their folder.</summary>
    public void Warmup(AssetBundleManifest manifest)
    {
        foreach (string path in _GetFiles())
        {
            Utils.PCall(() =>
            {
                string name = Path.GetFileNameWithoutExtension(path);
                if (fileCacheEnabled && GetOutputFilePath(name) == path && manifest.FindById(IdOf(name)) != null)
                    BundleFileCache.EnCache(path, "", new FileInfo(path).Length, opened: false, readOnly: false, loadFile: false);
                else File.Delete(path);
            });
        }
    }

    /// <summary>Deletes all copies; open ones stay readable for whoever has them. Gives their size.</summary>
    public static long ClearAll()
    {
        ULogFile.Shared.instance.Log("ABM: ClearAll Root = {0}", ROOT);
        long total = 0;
        int count = 0;
        foreach (string path in _GetFiles())
        {
            total += Math.Max(0, Glue.GetFileSize(path));
            if (BundleFileCache.Delete(path, null) || Glue.DeleteFile(path)) count++;
        }
        ULogFile.Shared.instance.Log("ABM: ClearAll: files = {0}, totalSize = {1}", count, StringUtils.FormatMemorySize(total));
        return total;
    }

    static List<string> _GetFiles() => Directory.Exists(ROOT) ? [.. Directory.GetFiles(ROOT, "*", SearchOption.AllDirectories)] : [];

    /// <summary>Names are the bundle's id, and a hash behind the last "_" for those that have one.</summary>
    static ReadOnlySpan<char> IdOf(ReadOnlySpan<char> name)
    {
        int hash = name.LastIndexOf('_');
        return hash > 0 && name.Length - hash - 1 == HashDigits ? name[..hash] : name;
    }

    /// <summary>Hidden, where the system knows that of a folder: nothing in it is for the player.</summary>
    static bool MakeFolder(string path)
    {
        if (!FileUtils.CreateDirectory(path, pathIsFileName: false)) return false;
        Utils.PCall(static path => File.SetAttributes(path, File.GetAttributes(path) | FileAttributes.Hidden), path);
        return true;
    }
}
