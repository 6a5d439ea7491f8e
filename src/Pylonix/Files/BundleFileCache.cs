/*
 * Keeps a table of bundle files by path, with running totals of size and open files, and evicts
 * unused copies once a limit is passed. OnOpened enters a file and adds to the totals, and
 * OnClosed takes back what was added. Warmup fills the table from the copies already on disk. Both
 * OnOpened and Warmup end in EnsureSpace, which drops idle copies from the table, renames their
 * files and leaves the deletion to a worker. Table and totals are changed without a lock, so only
 * that deletion may run elsewhere.
 */
using System;
using System.Collections.Generic;
using System.IO;
using System.Linq;
using Morvek.Base;
using Morvek.Core.Internal;

namespace Morvek.Pylonix;

/// <summary>
/// Every bundle file in use. The copies that nobody uses go, oldest first, when they grow too many. Main thread.
/// </summary>
static class BundleFileCache
{
    const long DefaultSize = 512L << 20;
    const int DefaultOpenCount = 400;

    /// <summary>
    /// Copies stay listed while idle; other files leave the table when they are closed.
    /// </summary>
    static readonly Dictionary<string, FileItem> files = [];

    sealed class FileItem(long size, bool isCopy)
    {
        internal readonly long size = size;
        /// <summary>It lies in the folder of copies, and can go.</summary>
        internal readonly bool isCopy = isCopy;
        internal DateTime lastTouch;
        /// <summary>
        /// Flags, not counters: a second OnOpened of the same kind adds nothing, and one OnClosed
        /// clears both.
        /// </summary>
        internal bool isOpen, isInMemory;
        /// <summary>
        /// Above zero, the copy is not evicted even when the engine has closed it.
        /// </summary>
        internal int locks;
    }

    internal static bool enabled = true;
    /// <summary>1 when a worker ran out of disk space and waits for files to go.</summary>
    internal static int ensureSpaceRequired;

    internal static long maxFileSizeInTotal
    {
        get;
        // The assignment happens inside the log call's argument. A lower limit evicts nothing by
        // itself; the next EnsureSpace applies it.
        set => ULogFile.Shared.instance.Log("ABM: BundleFileCache.maxFileSizeInTotal = {0}", field = value < 1 ? DefaultSize : value);
    } = DefaultSize;

    internal static int maxOpenedFileCount
    {
        get;
        set => ULogFile.Shared.instance.Log("ABM: BundleFileCache.maxOpenCount = {0}", field = value < 1 ? DefaultOpenCount : value);
    } = DefaultOpenCount;

    /// <summary>Of the copies.</summary>
    internal static long curFileSizeInTotal { get; private set; }
    internal static long curMemoryFileSizeInTotal { get; private set; }
    internal static int curOpenedFileCount { get; private set; }
    internal static int curLoadedFileCount { get; private set; }

    internal static void LockFile(string path)
    {
        // A path that is not in the table is ignored, so a lock holds only after the file was
        // registered.
        if (!files.TryGetValue(path, out FileItem? item)) return;
        item.locks++;
        item.lastTouch = DateTime.UtcNow;
    }

    internal static void UnlockFile(string path)
    {
        if (files.TryGetValue(path, out FileItem? item) && item.locks > 0) item.locks--;
    }

    /// <summary>The engine has the bundle.</summary>
    internal static void OnOpened(BundleSource source, bool fromMemory)
    {
        if (!enabled) return;
        FileItem item = Register(source.path, source.size, source.place == BundleSource.Place.Copy);
        // Must run before the flags are set: a file that is both open and in memory counts as one
        // loaded file.
        if (!item.isOpen && !item.isInMemory) curLoadedFileCount++;
        if (fromMemory && !item.isInMemory) (item.isInMemory, curMemoryFileSizeInTotal) = (true, curMemoryFileSizeInTotal + item.size);
        if (!fromMemory && !item.isOpen) (item.isOpen, curOpenedFileCount) = (true, curOpenedFileCount + 1);
        EnsureSpace(!fromMemory);
    }

    internal static void OnClosed(BundleSource source)
    {
        if (!files.TryGetValue(source.path, out FileItem? item)) return;
        if (item.isOpen || item.isInMemory) curLoadedFileCount--;
        if (item.isInMemory) (item.isInMemory, curMemoryFileSizeInTotal) = (false, curMemoryFileSizeInTotal - item.size);
        if (item.isOpen) (item.isOpen, curOpenedFileCount) = (false, curOpenedFileCount - 1);
        item.lastTouch = DateTime.UtcNow;
        // Only copies count in curFileSizeInTotal, so another file can go without Forget.
        if (!item.isCopy) files.Remove(source.path);
    }

    /// <summary>Keeps the copies of bundles that the manifest still names, and deletes all else in their folder.</summary>
    internal static void Warmup(AssetBundleManifest manifest)
    {
        foreach (FileInfo file in Copies())
        {
            try
            {
                string path = file.FullName.Replace('\\', '/');
                // Files already in the table keep their entry, with its flags, locks and last use.
                if (files.ContainsKey(path)) continue;
                // The path comparison admits only files directly in the root; one in a subfolder
                // is deleted even if its name fits.
                if (enabled && file.Extension == ".ab" && path == $"{AssetBundleCache.ROOT}/{file.Name}" && manifest.FindById(IdOf(file.Name)) != null) Register(path, file.Length, true);
                else file.Delete();
            }
            catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
            {
                ULogFile.Shared.instance.LogException(failure);
            }
        }
        EnsureSpace(false);
    }

    /// <summary>Deletes all copies; open ones stay readable for whoever has them. Gives their size.</summary>
    internal static long ClearAll()
    {
        long total = 0;
        foreach (FileInfo file in Copies())
        {
            total += file.Length;
            TryDelete(file.FullName);
            // An entry in use stays, because OnClosed needs it to take back the open and memory
            // totals.
            if (files.TryGetValue(file.FullName, out FileItem? item) && item is { isOpen: false, isInMemory: false, locks: 0 }) Forget(file.FullName, item);
        }
        ULogFile.Shared.instance.Log("ABM: ClearAll: Root = {0}, totalSize = {1}", AssetBundleCache.ROOT, StringUtils.FormatMemorySize(total));
        return total;
    }

    /// <summary>A copy that proved to be no bundle.</summary>
    internal static void Discard(string path)
    {
        if (files.TryGetValue(path, out FileItem? item)) Forget(path, item);
        TryDelete(path);
    }

    /// <param name="force">Bundles that nobody holds are closed at once.</param>
    internal static void EnsureSpace(bool force)
    {
        if (!IsOverLimit(curFileSizeInTotal, curOpenedFileCount)) return;
        // Comes before the candidates are chosen, since only closed copies qualify.
        if (AssetBundleManager.valid) AssetBundleManager.sharedInstance!.Sweep(force);
        List<string> removed = [];
        int openCount = curOpenedFileCount;
        // ToList takes a snapshot, as Forget changes the table during the loop. The path decides
        // between equal times, which keeps the order definite.
        foreach ((string path, FileItem item) in files.Where(static file => file.Value is { isCopy: true, isOpen: false, isInMemory: false, locks: 0 })
            .OrderBy(static file => file.Value.lastTouch).ThenBy(static file => file.Key, StringComparer.Ordinal).ToList())
        {
            // Checked before each removal, so eviction stops as soon as the limits are met. With
            // 512 MB allowed and idle copies of 300, 200 and 100 MB, oldest first, the total of
            // 600 falls to 300 and the other two stay.
            if (!IsOverLimit(curFileSizeInTotal, openCount--)) break;
            Forget(path, item);
            if (TrySetAside(path) is { } aside) removed.Add(aside);
        }
        if (removed.Count > 0) WorkerPool.Shared.Queue(() => removed.ForEach(TryDelete));
        if (!IsOverLimit(curFileSizeInTotal, curOpenedFileCount)) return;
        ULogFile.Shared.instance.Log("ABM: BundleFileCache EnsureSpace failed, cur/size {0}/{1}", curOpenedFileCount, StringUtils.FormatMemorySize(curFileSizeInTotal));
    }

    /// <summary>
    /// Exactly at a limit is still allowed.
    /// </summary>
    static bool IsOverLimit(long size, int openCount) => size > maxFileSizeInTotal || openCount > maxOpenedFileCount;

    static FileItem Register(string path, long size, bool isCopy)
    {
        if (!files.TryGetValue(path, out FileItem? item))
        {
            // The size given first stays with the entry, so Forget subtracts just what was added
            // here.
            files.Add(path, item = new FileItem(size, isCopy));
            if (isCopy) curFileSizeInTotal += size;
        }
        item.lastTouch = DateTime.UtcNow;
        return item;
    }

    static void Forget(string path, FileItem item)
    {
        files.Remove(path);
        if (item.isCopy) curFileSizeInTotal -= item.size;
    }

    /// <summary>Frees the name at once; a worker deletes the file, which takes long when it is large.</summary>
    static string? TrySetAside(string path)
    {
        try
        {
            // Overwriting replaces a leftover of the same name. Should the deletion not happen,
            // Warmup removes the file later, as its extension is no longer ".ab".
            File.Move(path, path + ".deleted", overwrite: true);
            return path + ".deleted";
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            ULogFile.Shared.instance.LogException(failure);
            return null;
        }
    }

    static void TryDelete(string path)
    {
        try
        {
            File.Delete(path);
        }
        catch (Exception failure) when (failure is IOException or UnauthorizedAccessException)
        {
            ULogFile.Shared.instance.LogException(failure);
        }
    }

    /// <summary>
    /// The listing is a complete array, so callers can delete while they go through it.
    /// </summary>
    static FileInfo[] Copies() => Directory.Exists(AssetBundleCache.ROOT) ? new DirectoryInfo(AssetBundleCache.ROOT).GetFiles("*", SearchOption.AllDirectories) : [];

    /// <summary>File names are the bundle's id, and a hash behind the last "_".</summary>
    static ReadOnlySpan<char> IdOf(ReadOnlySpan<char> fileName)
    {
        // Needs a dot in the name, which Warmup ensures by testing the extension first.
        fileName = fileName[..fileName.LastIndexOf('.')];
        int hash = fileName.LastIndexOf('_');
        // "ui_main.ab" has only 4 characters behind the last "_", so the id is "ui_main"; with "_"
        // and 32 more characters before the extension, these are cut and the id is the same.
        return hash > 0 && fileName.Length - hash - 1 == 32 ? fileName[..hash] : fileName;
    }
}
